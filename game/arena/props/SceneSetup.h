#pragma once
#include "game/Engine.h"

namespace brawl {

// Components that change their object once, when the scene starts.

class SetRigidbodySettings : public Component {
public:
    float maxAngular = 0;  ///< maximum angular velocity of the object's body, in radians/s
    void Start() override;
};

/// Moves all child objects to the top level of the scene, and then destroys its own object.
class SetChildrenFree : public Component {
public:
    bool allowForParent = false;  ///< true: also runs if this object has a parent itself
    void Start() override;
    void SetFree();
};

// The following components have no function of their own. They only mark objects of an arena.

class PhysicsPath : public Component {};
class HostLeverHandler : public Component {};
class RaycastEvent : public Component {};
class WeaponCategoryTAG : public Component {};
class SpawnEnemy : public Component {
public:
    Ref<SceneObject> enemy;
};

}  // namespace brawl
