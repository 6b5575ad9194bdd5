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

/// Shows the names, titles and flags of players above their fighters, and the emoticons that they send. All lists are
/// in the order of the player slots.
class SCRIPT OnlinePlayerUI : public Component {
public:
    std::vector<Color> mPlayerColors;  ///< colours of the names until the fighters' own colours are known
    std::vector<Ref<engine::Text>> mPlayerTexts, mPlayerTitleTexts;
    std::vector<Ref<CodeStateAnimation>> mCodeStateAnimation;  ///< the animations of the flags
    std::vector<Ref<SceneObject>> mPlayerHeaders;

    SCRIPT static Ref<OnlinePlayerUI> get_instance();

    void Created() override;
    void Update() override;
    /// Gets the list of fighters from the scripts.
    SCRIPT void Init();
    SCRIPT void OnUpdated();
    SCRIPT void SetActive(bool active);

    /// Shows an object above a fighter for three seconds. Does nothing if there already is one.
    SCRIPT void SetTarget(Ref<SceneObject> target, int id);
    SCRIPT bool isShowing(int id);
    SCRIPT Vector3 getEmoticonPos(int id);

private:
    void Populate();
    void ShowHeader(size_t slot, Controller& fighter);
    /// Moves names upwards that would overlap with others.
    void AvoidOverlaps(const std::vector<size_t>& slots);
    void ShowFlag(size_t slot, const std::string& nation);
    Routine HideLater(size_t id);

    std::vector<Ref<Controller>> mClients;
    bool mIsActive = true;
    std::map<size_t, std::string> flags;  // the nations whose flags are shown
    std::array<Ref<SceneObject>, 4> targets;
};

}  // namespace brawl
