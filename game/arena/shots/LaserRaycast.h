#pragma once
#include "game/arena/shots/Owner.h"

namespace brawl {

namespace engine {
struct Hit;
}

class Explosion;
class RayCast;

/// Waits a moment, then burns everything on a straight line, once there and once back.
class LaserRaycast : public Component {
public:
    Ref<SceneObject> startTransform, endTransform;
    int mask = -1;
    float countDown = 0.8f;
    std::vector<Ref<ParticleSystem>> hitParts;  ///< put where it hits …
    std::vector<int> particleNumbers;           ///< … to emit so many
    Ref<Explosion> explosion;                   ///< goes off at each point that it hits
    float damage = 0;                           ///< to each limb, each time
    float shake = 1;

    void Start() override;
    void Update() override;
    void Fire();

private:
    Routine Sweep();
    void Burn(Vector3 start, Vector3 end);
    void BurnAt(const engine::Hit& hit);

    Vector3 startPoint, endPoint;
    Ref<DamagerHolder> holder;
    Ref<Controller> damager;
    bool done = false;
};

// What a standing beam shows of the distance that a `RayCast` measures.

/// It hums where it hits, lower further away.
class LaserAudioHandler : public Component {
public:
    Ref<AudioSource> hitSource;
    void Start() override;
    void Update() override;

private:
    Ref<RayCast> rayCast;
};

/// Keeps an effect at the beam's end; in a fighter's hand that fighter's "Effects/MagmaParts".
class SetPositionByRayCast : public Component {
public:
    Ref<SceneObject> target;
    void Start() override;
    void LateUpdate() override;

private:
    Ref<RayCast> rayCast;
};

/// Makes it as long as the way is free.
class SetScaleByRayCast : public Component {
public:
    void Start() override;
    void LateUpdate() override;

private:
    Ref<RayCast> rayCast;
};

}  // namespace brawl
