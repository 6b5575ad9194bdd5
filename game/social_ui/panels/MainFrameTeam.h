#pragma once
#include "game/social_ui/list/UmboLoopScrollData.h"
#include "game/social_ui/list/UmboLoopScrollRect.h"

namespace brawl::engine {
class Text;
}

namespace brawl {

class LoopScrollTeamData : public UmboLoopScrollData {
public:
    LoopScrollTeamData();
    void ProvideData(const Ref<SceneObject>& cell, int32_t idx) override;

private:
    void OnClickItem(const std::string& user);
};

/// Shows the members of the player's team, and a button that starts a match with them.
class SCRIPT MainFrameTeam : public Component {
public:
    void Created() override;
    void Destroyed() override;

    void Refresh();

private:
    Ref<UmboLoopScrollRect> m_loopScrollRect;
    Ref<engine::Text> m_teamTitle, m_teamInfoText;
    Ref<SceneObject> m_tipsObject, m_togetherObject;
};

}  // namespace brawl
