#pragma once
#include "game/Engine.h"

namespace brawl {

namespace engine {
struct Hit;
}

class Gravity;
class ProjectileCollision;

/// Carries a projectile forward, a piece in every fixed step, and feels along that piece. What it finds is the business
/// of `ProjectileCollision`.
class RayCastForward : public Component {
public:
    float speed = 150;  ///< 2.49 units a step
    float friction = 0;
    bool hardFriction = false;    ///< takes a share of the speed; otherwise more, the faster it is
    int mask = 0;                 ///< of the layers that it hits; set by whoever shoots …
    bool dontChangeMask = false;  ///< … unless it keeps its own
    float spread = 0;             ///< degrees to either side
    bool ignorePlayers = false;
    bool ignoreRotation = false;  ///< starts without spread and may leave the plane
    bool onlyBosses = false;      ///< flies through fighters who can't fly

    void Start() override;
    void FixedStep() override;

private:
    void SlowDown();
    bool Feel(Vector3 from, Vector3 way, engine::Hit& hit);
    bool Passes(const engine::Hit& hit);

    Ref<ProjectileCollision> projectileCollision;
    Vector3 lastPosition;
};

}  // namespace brawl
