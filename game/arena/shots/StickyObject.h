#pragma once
#include "game/Engine.h"

namespace brawl {

class BodyPart;
class Controller;

/// Attaches its object to the body that it hit, such as an arrow that sticks in a crate. The object is destroyed
/// together with the body.
class StickyObject : public Component {
public:
    bool ignoreRotation = false;
    float rotationSpeed = 25;
    float offset = 1;  ///< distance along the x axis, so that the object is drawn behind the body

    void Update() override;
    void Destroyed() override;
    /// Attaches the object. Only the first call has an effect.
    void Stick(Ref<Rigidbody> hitRig, Quaternion rotation, Ref<Controller> shooter);
    /// Returns the body that the object sticks to. The result is empty if the object sticks in the ground, or to
    /// nothing yet.
    Ref<Rigidbody> get_hitR();

private:
    Ref<Rigidbody> hitR;
    bool done = false;
    Ref<SceneObject> stickObject;  // child of the body; this object follows it
};

/// Stores the body that its object sticks to. ForceEvent and DamageEvent use this body.
class TargetHolder : public Component {
public:
    Ref<Rigidbody> rig;
    Ref<BodyPart> part;
    Ref<Controller> controller;  ///< the shooter

    void Set(Ref<Rigidbody> rig, Ref<Controller> shooter);
};

}  // namespace brawl
