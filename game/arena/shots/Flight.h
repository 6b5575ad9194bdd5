#pragma once
#include "game/Engine.h"

namespace brawl {

namespace engine {
struct Hit;
}

class ProjectileCollision;
class RayCastForward;

// Components that change the path of a projectile. RayCastForward moves it.

/// Makes a projectile bounce off the objects that it hits.
class ProjectileBounce : public Component {
public:
    int bounces = 5;               ///< the projectile bounces once more than this number
    bool loseTeamOnBounce = true;  ///< true: after a bounce, the projectile can also hit its shooter
    engine::EventList bounceEvent;

    void Start() override;
    void Bounce(const engine::Hit& hit);

private:
    Ref<RayCastForward> rayCaster;
    Ref<ProjectileCollision> collision;
};

/// Pulls a projectile down.
class Gravity : public Component {
public:
    float amount = 0;  ///< acceleration in units/s²
    float force = 0;   ///< current downward speed in units/s

    void Update() override;
};

/// Turns a thrown object so that its front points in the direction of flight.
class LookAtVelocity : public Component {
public:
    void Start() override;
    void Update() override;

private:
    Ref<Rigidbody> rig;
};

/// Measures the distance to the next object in front of this one.
class RayCast : public Component {
public:
    int mask = -1;
    float distanceToHit = 0;  ///< 50 if there is no object in front
    bool hitSomething = false;

    void LateUpdate() override;
};

}  // namespace brawl
