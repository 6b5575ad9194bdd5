#pragma once
#include <array>
#include <map>

#include "game/Engine.h"

namespace brawl {

namespace engine {
class Text;
}

class CodeStateAnimation;
class Controller;

/// Names, titles and flags over the fighters' heads, and what their players send: pictures that stay for a moment. All
/// lists count by the player's slot.
class SCRIPT OnlinePlayerUI : public Component {
public:
    std::vector<Color> mPlayerColors;  ///< of names, until their fighters' own colours are known
    std::vector<Ref<engine::Text>> mPlayerTexts, mPlayerTitleTexts;
    std::vector<Ref<CodeStateAnimation>> mCodeStateAnimation;  ///< on the picture of each flag
    std::vector<Ref<SceneObject>> mPlayerHeaders;

    SCRIPT static Ref<OnlinePlayerUI> get_instance();

    void Created() override;
    void Update() override;
    /// Asks the scripts who fights.
    SCRIPT void Init();
    SCRIPT void OnUpdated();
    SCRIPT void SetActive(bool active);

    /// Lets something of the world float over a fighter for three seconds, unless something does already.
    SCRIPT void SetTarget(Ref<SceneObject> target, int id);
    SCRIPT bool isShowing(int id);
    SCRIPT Vector3 getEmoticonPos(int id);

private:
    void Populate();
    void ShowHeader(size_t slot, Controller& fighter);
    /// Where fighters stand close together, the names stand one above the other.
    void Stack(const std::vector<size_t>& slots);
    void ShowFlag(size_t slot, const std::string& nation);
    Routine HideLater(size_t id);

    std::vector<Ref<Controller>> mClients;
    bool mIsActive = true;
    std::map<size_t, std::string> flags;  // the nations that are shown
    std::array<Ref<SceneObject>, 4> targets;
};

}  // namespace brawl
