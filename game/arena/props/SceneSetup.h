#pragma once
#include "game/Engine.h"

namespace brawl {

// Components that change their object once, at the start.

class SetRigidbodySettings : public Component {
public:
    float maxAngular = 0;  ///< of the own body, radians a second
    void Start() override;
};

/// Lets go of the children, and vanishes.
class SetChildrenFree : public Component {
public:
    bool allowForParent = false;  ///< also when it hangs below something itself
    void Start() override;
    void SetFree();
};

// What follows only marks objects of an arena.

class PhysicsPath : public Component {};
class HostLeverHandler : public Component {};
class RaycastEvent : public Component {};
class WeaponCategoryTAG : public Component {};
class SpawnEnemy : public Component {
public:
    Ref<SceneObject> enemy;
};

}  // namespace brawl
