#pragma once
#include "game/Engine.h"

namespace brawl {

class CodeStateAnimation;
class Controller;
class HealthHandler;

/// An ability that a fighter can get during a match, for example wings and the health of a boss.
struct SCRIPT MovementAbility {
    SCRIPT std::vector<Ref<SceneObject>> objects;  ///< shown while the fighter has the ability
    SCRIPT bool canFly = false;
    SCRIPT float flySpeed = 1;
    SCRIPT float maxHP = 100;  ///< toughness per player, see HealthHandler::bossHealthZ
    SCRIPT bool showHPBar = true;
    SCRIPT Ref<Material> wingMat;  ///< for the particles of these objects
};

/// Gives the fighter one of its abilities, or takes it away.
class SCRIPT SetMovementAbility : public Component {
public:
    SCRIPT std::vector<MovementAbility> abilities;
    SCRIPT Ref<SceneObject> bossHealth;

    void Created() override;
    /// Gives the fighter the ability with this index and revives all players, so that they can fight the new boss.
    SCRIPT void SetAbility(int i);
    SCRIPT void Reset();

private:
    void ShowHealthBar(bool on);

    Ref<Controller> controller;
    Ref<HealthHandler> health;
    Ref<CodeStateAnimation> anim;
};

}  // namespace brawl
