#pragma once
#include "game/Engine.h"

namespace brawl::engine {
class LowPassFilter;
}

namespace brawl {

class RayCast;

// Particles that begin where something touches something.

/// Splashes where a body moves through its volume: water, leaves, snow.
class ParticleTrigger : public Component {
public:
    Ref<ParticleSystem> part;
    float multiplier = 0;  ///< particles for each unit of speed
    int cap = 5;           ///< the most in one step
    std::vector<Ref<AudioClip>> clips;

    void Start() override;
    void Update() override;
    void TriggerStay(Ref<Collider> other) override;

private:
    Ref<AudioSource> au;
    float counter = 0;  // seconds since the last sound
};

/// Sparks, as long as something rubs against it.
class CollisionParticle : public Component {
public:
    void Start() override;
    void Update() override;
    void ContactStay(const Contact& contact) override;

private:
    Ref<ParticleSystem> part;
    float counter = 0;
};

/// Dust under a foot that comes down on the ground.
class FootDust : public Component {
public:
    void Start() override;
    void ContactBegin(const Contact& contact) override;

private:
    Ref<ParticleSystem> particle;
};
class FootParticle : public Component {};
/// Stands on some templates, and does nothing.
class DamageByColor : public Component {};

/// What hangs below it is shown behind the torso of a fighter who flies fast.
class BodyParticle : public Component {
public:
    float updateTime = 0;  ///< seconds between two looks
    float magnitudeLimit = 5;
    void Start() override;
    void Update() override;

private:
    Ref<Rigidbody> body;
    float mUpdateTime = 0;
};

/// Particles are born turned like their object.
class MimicRotationParticle : public Component {
public:
    void Start() override;
    void Update() override;

private:
    Ref<ParticleSystem> parts;
};

/// A grinding edge: sparks, noise and rumble wherever one of its short rays touches something.
class MutlipleRaycastParticles : public Component {
public:
    std::vector<Ref<SceneObject>> raycastObjects;
    int mask = -1;       ///< layers
    float hitValue = 0;  ///< how much it grinds now, 0.1 to 1

    void Start() override;
    void Update() override;

private:
    Ref<AudioSource> au;
    Ref<engine::LowPassFilter> filter;
    Ref<ParticleSystem> part;
};

/// Emits while a ray hits something.
class EnableParticlesByRaycast : public Component {
public:
    Ref<RayCast> rayCaster;
    void Start() override;
    void Update() override;

private:
    std::vector<Ref<ParticleSystem>> parts;
    bool isOn = false;
};

}  // namespace brawl
