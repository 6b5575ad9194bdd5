#pragma once
#include "game/Engine.h"

namespace brawl {

namespace engine {
struct Hit;
}

class Gravity;
class ProjectileCollision;

/// Moves a projectile forward in every fixed step, and detects hits on the way. ProjectileCollision determines what
/// happens after a hit.
class RayCastForward : public Component {
public:
    float speed = 150;  ///< 150 moves the projectile by 2.49 units per fixed step, which is 124.5 units/s
    float friction = 0;
    bool hardFriction = false;    ///< true: friction grows with the speed; false: with the square of the speed
    int mask = 0;                 ///< bit mask of the layers that the projectile can hit
    bool dontChangeMask = false;  ///< true: weapons don't replace "mask" when they shoot
    float spread = 0;             ///< maximum random deviation from the direction, in degrees
    bool ignorePlayers = false;
    bool ignoreRotation = false;  ///< true: no spread, and the projectile may leave the plane of the fight
    bool onlyBosses = false;      ///< true: flies through fighters who can't fly

    void Start() override;
    void FixedStep() override;

private:
    void SlowDownByFriction();
    bool FindHit(Vector3 start, Vector3 path, engine::Hit& hit);
    bool FliesThrough(const engine::Hit& hit);

    Ref<ProjectileCollision> projectileCollision;
    Vector3 lastPosition;
};

}  // namespace brawl
