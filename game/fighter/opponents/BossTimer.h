#pragma once
#include "game/Engine.h"

namespace brawl::engine {
class Text;
}

namespace brawl {

class CountDown;
class Fighting;
class Weapon;

/// Shows which weapon a flying boss fights with, and for how long.
class SCRIPT BossTimer : public Component {
public:
    SCRIPT Ref<Weapon> weapon;
    SCRIPT Ref<engine::Image> phaseRing;  ///< half full when the weapon's time is over
    Ref<SceneObject> canvas;
    SCRIPT Ref<engine::Text> text;
    SCRIPT Ref<CountDown> count;  ///< of the weapon's last second

    void Start() override;
    void Update() override;
    /// None hides it.
    SCRIPT void ConnectWeapon(Ref<Weapon> to, std::string phase);

private:
    std::string phaseText, shown;
    bool hasSwitched = false;  // the last second is counted
    Ref<Fighting> fight;
};

}  // namespace brawl
