#pragma once
#include "game/Engine.h"

namespace brawl::engine {
class Text;
}

namespace brawl {

class CountDown;
class Fighting;
class Weapon;

/// Shows which weapon a flying boss uses, and how long it has already used this weapon.
class SCRIPT BossTimer : public Component {
public:
    SCRIPT Ref<Weapon> weapon;
    SCRIPT Ref<engine::Image> phaseRing;  ///< half full when the boss loses the weapon
    Ref<SceneObject> canvas;
    SCRIPT Ref<engine::Text> text;
    SCRIPT Ref<CountDown> count;  ///< counts down the last second

    void Start() override;
    void Update() override;
    /// Shows the timer for a weapon, with "phase" as its text. Hides the timer if there is no weapon.
    SCRIPT void ConnectWeapon(Ref<Weapon> newWeapon, std::string phase);

private:
    std::string phaseText, shown;
    bool hasSwitched = false;  // true when the countdown has started
    Ref<Fighting> fight;
};

}  // namespace brawl
