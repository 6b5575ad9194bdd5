#pragma once
#include "game/arena/shots/DamageSource.h"

namespace brawl {

namespace engine {
struct Hit;
}

class Explosion;
class RayCast;

/// Fires a laser after a short delay. Everything on the line between two points is hit twice, first from the start and
/// then from the end.
class LaserRaycast : public Component {
public:
    Ref<SceneObject> startTransform, endTransform;
    int mask = -1;
    float countDown = 0.8f;
    std::vector<Ref<ParticleSystem>> hitParts;  ///< shown at each point that was hit
    std::vector<int> particleNumbers;           ///< number of particles for each element of "hitParts"
    Ref<Explosion> explosion;                   ///< explodes at each point that was hit
    float damage = 0;                           ///< for each hit on a body part
    float minDistance = 0.6f;                   ///< points closer than this to the component's object aren't hit
    float shake = 1;

    void Start() override;
    void Update() override;
    void Fire();

private:
    Routine FireInBothDirections();
    /// Hits everything on the line between two points.
    void RayCast(Vector3 start, Vector3 end);
    void ApplyDamageAndEffects(const engine::Hit& hit);

    Vector3 startPoint, endPoint;
    Ref<DamagerHolder> holder;
    Ref<Controller> damager;
    bool done = false;
};

// Components of a continuous laser beam. They use the distance that the beam's RayCast component measures.

/// Plays a sound while the beam hits something. The pitch falls with the distance.
class LaserAudioHandler : public Component {
public:
    Ref<AudioSource> hitSource;
    void Start() override;
    void Update() override;

private:
    Ref<RayCast> rayCast;
};

/// Moves an effect to the end of the beam. If a fighter holds the weapon, the effect is the fighter's object
/// "Effects/MagmaParts".
class SetPositionByRayCast : public Component {
public:
    Ref<SceneObject> target;
    void Start() override;
    void LateUpdate() override;

private:
    Ref<RayCast> rayCast;
};

/// Scales the beam so that it ends at the next obstacle.
class SetScaleByRayCast : public Component {
public:
    void Start() override;
    void LateUpdate() override;

private:
    Ref<RayCast> rayCast;
};

}  // namespace brawl
