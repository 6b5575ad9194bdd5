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

/// Shows the names, titles and flags of players above their fighters, and the emoticons that they send. All public
/// lists are in the order of the player slots.
class SCRIPT OnlinePlayerUI : public Component {
public:
    std::vector<Color> mPlayerColors;  ///< colors of the names until the fighters' own colors are known
    std::vector<Ref<engine::Text>> mPlayerTexts, mPlayerTitleTexts;
    std::vector<Ref<CodeStateAnimation>> mCodeStateAnimation;  ///< the animations of the flags
    std::vector<Ref<SceneObject>> mPlayerHeaders;              ///< each contains a name, a title and a flag

    SCRIPT static Ref<OnlinePlayerUI> get_instance();

    void Created() override;
    void Update() override;
    /// Loads the list of fighters from the scripts.
    SCRIPT void Init();
    SCRIPT void OnUpdated();
    SCRIPT void SetActive(bool active);

    /// Shows an object above a fighter for three seconds. Does nothing if the fighter already has such an object.
    SCRIPT void SetTarget(Ref<SceneObject> target, int id);
    SCRIPT bool isShowing(int id);  ///< whether there is such an object above a fighter
    SCRIPT Vector3 getEmoticonPos(int id);

private:
    void Populate();
    void ShowNameAboveFighter(size_t slot, Controller& fighter);
    /// Moves names upwards if they would overlap with other names.
    void SeparateOverlappingNames(const std::vector<size_t>& slots);
    void ShowFlag(size_t slot, const std::string& nation);
    Routine RemoveEmoticonLater(size_t slot);

    static Ref<OnlinePlayerUI> instance;
    std::vector<Ref<Controller>> mClients;
    bool mIsActive = true;
    std::map<size_t, std::string> flags;      // the nations whose flags are shown
    std::array<Ref<SceneObject>, 4> targets;  // the objects from SetTarget
};

}  // namespace brawl
