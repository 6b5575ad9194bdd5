#pragma once
#include "game/Engine.h"

namespace brawl {

class Controller;
class Standing;
class TargetHolder;

// What shots and their remains do to whom they hit. Templates combine these; `GO` is called by their event lists.

/// Binds itself to the first body that it touches, until it is torn off.
class Glue : public Component {
public:
    void Start() override;
    void Update() override;
    void ContactBegin(const Contact& contact) override;

private:
    Ref<FixedJoint> joint;
    Ref<Standing> info;  // of the fighter who is stuck
    Ref<Collider> col;
};

/// Freezes: every hit slows the limb further, up to a point.
class IceEffect : public Component {
public:
    void IceSpecial(Ref<Rigidbody> body);
};

class IgnoreBullets : public Component {};

/// Pushes what the object sticks to.
class ForceEvent : public Component {
public:
    float force = 0;       ///< impulse on the body it sticks to …
    float torsoForce = 0;  ///< … and on the torso of that fighter
    void GO();
};

/// Hurts whom the object sticks to.
class DamageEvent : public Component {
public:
    float damage = 25;
    bool inverse = false;  ///< the blood flies backwards
    void GO();
};

/// Kills by touch while it moves fast.
class KillIfFast : public Component {
public:
    float threshold = 0;
    bool onlyDown = false;

    void Start() override;
    void Update() override;

private:
    Ref<Rigidbody> rig;
};

namespace GameRuntime {

/// Tells the scripts that it was hit.
class ProjectileTrigger : public Component {
public:
    void OnTrigger(Vector3 position, Vector3 normal, Ref<Controller> damager, float damage);
};

}  // namespace GameRuntime
}  // namespace brawl
