#pragma once
#include "game/Engine.h"

namespace brawl {

class BodyPart;
class Controller;

/// Stays on the body that it hit, and goes with it.
class StickyObject : public Component {
public:
    bool ignoreRotation = false;
    float rotationSpeed = 25;
    float offset = 1;  ///< along x, so that it is seen

    void Update() override;
    void Destroyed() override;
    /// Once.
    void Stick(Ref<Rigidbody> hitRig, Quaternion rotation, Ref<Controller> shooter);
    /// The body; empty before it sticks, and on the ground.
    Ref<Rigidbody> get_hitR();

private:
    Ref<Rigidbody> hitR;
    bool done = false;
    Ref<SceneObject> stickObject;  // moves with the body
};

/// Remembers whom the object sticks to, for `ForceEvent` and `DamageEvent`.
class TargetHolder : public Component {
public:
    Ref<Rigidbody> rig;
    Ref<BodyPart> part;
    Ref<Controller> controller;  ///< who shot

    void Set(Ref<Rigidbody> rig, Ref<Controller> shooter);
};

}  // namespace brawl
