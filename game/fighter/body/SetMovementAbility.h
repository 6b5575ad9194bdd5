#pragma once
#include "game/Engine.h"

namespace brawl {

class CodeStateAnimation;
class Controller;
class HealthHandler;

/// An ability that a fighter can get during a match, for example the wings and the health of a boss.
struct SCRIPT MovementAbility {
    SCRIPT std::vector<Ref<SceneObject>> objects;  ///< shown while the fighter has the ability
    SCRIPT bool canFly = false;
    SCRIPT float flySpeed = 1;
    SCRIPT float maxHP = 100;  ///< HealthHandler::bossHealthZ is set to this value times the number of players
    SCRIPT bool showHPBar = true;
    SCRIPT Ref<Material> wingMat;  ///< material for the particles of "objects"
};

/// Gives the fighter one of several abilities, or removes the current one.
class SCRIPT SetMovementAbility : public Component {
public:
    SCRIPT std::vector<MovementAbility> abilities;
    SCRIPT Ref<SceneObject> bossHealth;

    void Created() override;
    /// Gives the fighter the ability with this index. The more players take part in the match, the less damage the
    /// fighter takes.
    SCRIPT void SetAbility(int i);
    SCRIPT void Reset();

private:
    void ShowBossHealthBar(bool isShown);

    Ref<Controller> controller;
    Ref<HealthHandler> health;
    Ref<CodeStateAnimation> anim;
};

}  // namespace brawl
