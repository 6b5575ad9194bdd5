#pragma once
#include "game/Engine.h"

namespace brawl {

class Controller;
class Standing;
class TargetHolder;

// Effects of a projectile on the body that it hit. The projectile's template combines these components, and its event
// lists call "GO".

/// Attaches its object to the first body that it touches, until a strong force breaks the connection.
///
/// A kinematic object holds bodies only while it touches the ground. Otherwise, for example after a hit on a fighter,
/// it falls down. This prevents fighters from hanging in the air.
class Glue : public Component {
public:
    void Start() override;
    void Update() override;
    void ContactBegin(const Contact& contact) override;

private:
    bool sticksToGround = false;  // whether the object was kinematic when it was created
    Ref<Rigidbody> rig;
    Ref<FixedJoint> joint;
    Ref<Standing> info;  // the fighter to whom the object is attached
    Ref<Collider> col;
};

/// Slows down the body part that was hit. Several hits add up, up to a limit.
class IceEffect : public Component {
public:
    void IceSpecial(Ref<Rigidbody> body);
};

/// Only marks its object. Projectiles still hit it.
class IgnoreBullets : public Component {};

/// Pushes the body that its object sticks to.
class ForceEvent : public Component {
public:
    float force = 0;       ///< impulse on the body
    float torsoForce = 0;  ///< impulse on the torso of the same fighter
    void GO();
};

/// Damages the fighter that its object sticks to.
class DamageEvent : public Component {
public:
    float damage = 25;
    bool inverse = false;  ///< true: the blood flies backward
    void GO();
};

/// Kills fighters that touch the object while it moves fast.
class KillIfFast : public Component {
public:
    float threshold = 0;    ///< speed in units/s above which the object kills
    bool onlyDown = false;  ///< true: only the downward speed counts

    void Start() override;
    void Update() override;

private:
    Ref<Rigidbody> rig;
};

namespace GameRuntime {

/// Notifies the scripts when a shot or an explosion hits its object. Used for objects that aren't fighters, such as the
/// weapon box.
class ProjectileTrigger : public Component {
public:
    void OnTrigger(Vector3 position, Vector3 normal, Ref<Controller> damager, float damage);
};

}  // namespace GameRuntime
}  // namespace brawl
