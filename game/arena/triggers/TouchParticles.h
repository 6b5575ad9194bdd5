#pragma once
#include "game/Engine.h"

namespace brawl::engine {
class LowPassFilter;
}

namespace brawl {

class RayCast;

// Components that emit particles where two objects touch.

/// Emits particles and plays a sound when a body moves through its trigger, such as water, leaves or snow.
class ParticleTrigger : public Component {
public:
    Ref<ParticleSystem> part;
    float multiplier = 0;  ///< number of particles per unit/s of speed
    int cap = 5;           ///< maximum number of particles in one step
    std::vector<Ref<AudioClip>> clips;

    void Start() override;
    void Update() override;
    void TriggerStay(Ref<Collider> other) override;

private:
    Ref<AudioSource> au;
    float counter = 0;  // seconds since the last sound
};

/// Emits particles at the point of contact while another object touches this one.
class CollisionParticle : public Component {
public:
    void Start() override;
    void Update() override;
    void ContactStay(const Contact& contact) override;

private:
    Ref<ParticleSystem> part;
    float counter = 0;  // seconds since the last particles
};

/// Shows dust when a fighter's foot touches the ground.
class FootDust : public Component {
public:
    float shake = 0;  ///< has no effect

    void Start() override;
    void ContactBegin(const Contact& contact) override;

private:
    Ref<ParticleSystem> particle;
};
/// Marks the particle system that FootDust uses.
class FootParticle : public Component {};
/// Used by some templates, but has no function.
class DamageByColor : public Component {};

/// Shows its child objects at the torso of a fighter who moves fast.
class BodyParticle : public Component {
public:
    float updateTime = 0;      ///< seconds between two checks of the speed
    float magnitudeLimit = 5;  ///< minimum speed in units/s
    void Start() override;
    void Update() override;

private:
    Ref<Rigidbody> body;
    float mUpdateTime = 0;  // seconds since the last check
};

/// Gives new particles the rotation of their object.
class MimicRotationParticle : public Component {
public:
    void Start() override;
    void Update() override;

private:
    Ref<ParticleSystem> parts;
};

/// Plays the effects of a saw blade: sparks, a grinding noise and screen shake. They appear where one of the short rays
/// around the blade hits something.
class MutlipleRaycastParticles : public Component {
public:
    std::vector<Ref<SceneObject>> raycastObjects;
    float cd = 0.1f;     ///< has no effect
    int mask = -1;       ///< bit mask of the layers that the rays can hit
    float hitValue = 0;  ///< current strength of the effects, from 0.1 to 1

    void Start() override;
    void Update() override;

private:
    Ref<AudioSource> au;
    Ref<engine::LowPassFilter> filter;
    Ref<ParticleSystem> part;
};

/// Emits particles while a RayCast component hits something.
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
