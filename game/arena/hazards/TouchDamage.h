#pragma once
#include "game/Engine.h"

namespace brawl {

class Controller;

/// Damages fighters that touch this object, and throws them away from it.
class CollisionDamage : public Component {
public:
    float damage = 0;
    /// Speed in units/s that the fighter's torso gets. The torso pulls the other body parts along. A value of 50 lifts
    /// a fighter by 1 unit, and 200 by 4 units.
    float force = 0;
    float selfForce = 0;  ///< speed that this object gets in the opposite direction

    void Start() override;
    void ContactBegin(const Contact& contact) override;

private:
    Ref<Rigidbody> rig;
};

/// Damages and pushes each fighter inside its trigger once. If a fighter holds this object, that fighter isn't
/// affected.
class TriggerDamageOnce : public Component {
public:
    float damage = 0;
    float force = 0;  ///< speed in units/s that the torso gets, along the forward axis of this object
    float shake = 1;  ///< strength of the screen shake, along the same axis

    void Created() override;
    void TriggerStay(Ref<Collider> other) override;

private:
    Ref<Controller> mUser;
    std::vector<Ref<Controller>> controllers;  // fighters that were hit
};

}  // namespace brawl
