#pragma once
#include "game/Engine.h"

namespace brawl {

class CodeStateAnimation;
class Controller;
class HealthHandler;

/// What a fighter can be given during a match: wings, and the health of a boss.
struct SCRIPT MovementAbility {
    SCRIPT std::vector<Ref<SceneObject>> objects;  ///< shown while it is on
    SCRIPT bool canFly = false;
    SCRIPT float flySpeed = 1;
    SCRIPT float maxHP = 100;  ///< for each player
    SCRIPT bool showHPBar = true;
    SCRIPT Ref<Material> wingMat;  ///< of the particles below the shown objects
};

class SCRIPT SetMovementAbility : public Component {
public:
    SCRIPT std::vector<MovementAbility> abilities;
    SCRIPT Ref<SceneObject> bossHealth;

    void Created() override;
    SCRIPT void SetAbility(int i);
    SCRIPT void Reset();

private:
    void ShowHealthBar(bool on);

    Ref<Controller> controller;
    Ref<HealthHandler> health;
    Ref<CodeStateAnimation> anim;
};

}  // namespace brawl
