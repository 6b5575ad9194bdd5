#pragma once
#include "game/Engine.h"

namespace brawl {

namespace engine {
struct Hit;
}

class ProjectileCollision;
class RayCastForward;

// What changes a projectile's flight, beside `RayCastForward`.

/// Turns it back from what it hits, some times.
class ProjectileBounce : public Component {
public:
    int bounces = 5;
    bool loseTeamOnBounce = true;  ///< then it also hits who shot it
    engine::EventList bounceEvent;

    void Start() override;
    void Bounce(const engine::Hit& hit);

private:
    Ref<RayCastForward> rayCaster;
    Ref<ProjectileCollision> collision;
};

/// Makes it fall.
class Gravity : public Component {
public:
    float amount = 0;  ///< units per second, gained in a second
    float force = 0;   ///< speed downwards

    void Update() override;
};

/// Turns the nose of a thrown thing to where it flies.
class LookAtVelocity : public Component {
public:
    void Start() override;
    void Update() override;

private:
    Ref<Rigidbody> rig;
};

/// Measures how far it is to the next thing ahead.
class RayCast : public Component {
public:
    int mask = -1;
    float distanceToHit = 0;
    bool hitSomething = false;

    void LateUpdate() override;
};

}  // namespace brawl
