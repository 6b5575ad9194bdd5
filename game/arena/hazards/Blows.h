#pragma once
#include "game/Engine.h"

namespace brawl {

class Controller;

/// Hurts whoever touches it, and throws them off.
class CollisionDamage : public Component {
public:
    float damage = 0;
    float force = 0;      ///< speed given to the torso, which drags the rest along: 50 lift a fighter by 1, 200 by 4
    float selfForce = 0;  ///< speed that it gets itself, the other way

    void Start() override;
    void ContactBegin(const Contact& contact) override;

private:
    Ref<Rigidbody> rig;
};

/// Hurts and pushes everybody in its volume, each fighter once; not the one who holds it.
class TriggerDamageOnce : public Component {
public:
    float damage = 0;
    float force = 0;  ///< speed given to the torso, along the object's forward axis
    float shake = 1;  ///< of the picture, along that axis, too

    void Created() override;
    void TriggerStay(Ref<Collider> other) override;

private:
    Ref<Controller> mUser;
    std::vector<Ref<Controller>> controllers;  // those it has hit
};

}  // namespace brawl
