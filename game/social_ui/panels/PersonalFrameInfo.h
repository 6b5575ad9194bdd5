#pragma once
#include <memory>
#include <string>
#include <vector>

#include "game/Engine.h"

namespace brawl::engine {
class Button;
class Text;
}  // namespace brawl::engine

namespace brawl {

class PersonalPanel;
class UmboUserProfile;
namespace Umbo {
class GameEntry;
}

/// Shows the profile of a user, with buttons to follow the user and to send messages.
class SCRIPT PersonalFrameInfo : public Component {
public:
    void Created() override;
    void Destroyed() override;

    void SetParentPanel(const Ref<PersonalPanel>& panel);
    void SetProfile(const std::shared_ptr<UmboUserProfile>& profile);
    void UpdateMyProfile();

private:
    void OnClickFollow();
    void OnClickChat();

    std::shared_ptr<UmboUserProfile> my_profile;
    Ref<PersonalPanel> parent;
    Ref<SceneObject> setting_button_, m_followBtn, m_chatBtn;
    Ref<engine::Image> player_head_icon, gender_icon, flag_icon;
    Ref<engine::Text> player_name_text_, player_intro_text_, player_id_text_, player_count_text_, fans_text,
        follow_text;
};

/// Lists the games that a user has played, with the time.
class SCRIPT PersonalGameList : public Component {
public:
    void Created() override;
    void SetUserData(const std::vector<std::shared_ptr<Umbo::GameEntry>>& games);

private:
    Ref<engine::Text> m_totalTime;
    Ref<SceneObject> m_itemObject;
    std::vector<Ref<SceneObject>> listItems;
};

}  // namespace brawl
