/*
 * Turns contacts, fast movement and ray hits into particles, sound and screen shake. The Start
 * methods look up the particle systems, sounds or bodies, and the contact callbacks and Update
 * methods then work with what was found. Callbacks that could fire too often share a counter with
 * Update: Update adds the frame time, and the callback waits for a minimum before it sets the
 * counter back to 0. The saw effects work the other way round, because a strength value falls by
 * itself and every ray that hits raises it again.
 */
#include "game/arena/triggers/TouchParticles.h"

#include "engine/audio/AudioSource.h"
#include "engine/audio/LowPassFilter.h"
#include "engine/physics/Physics.h"
#include "engine/render/ParticleSystem.h"
#include "game/arena/shots/Flight.h"
#include "game/fighter/body/BodyMarkers.h"
#include "game/fighter/core/Controller.h"
#include "game/presentation/camera/ScreenshakeHandler.h"

namespace brawl {

// Turns the forward axis of the particle object along the direction, which must not be zero. The
// particle system must exist, so callers check it first.
static void PlaceParticles(const Ref<ParticleSystem>& part, Vector3 position, Vector3 direction) {
    part->get_object()->set_pose({position, Quaternion::LookRotation(direction)});
}

// --- Particles of objects

void ParticleTrigger::Start() { au = GetComponent<AudioSource>(); }
void ParticleTrigger::Update() { counter += Time::get_deltaTime(); }

// Particles are emitted on every call, but the sound needs more than 10 units/s and more than half
// a second since the last one.
void ParticleTrigger::TriggerStay(Ref<Collider> other) {
    Ref<Rigidbody> body = other->get_rigidbody();
    if (!body || !part) return;
    Vector3 velocity = body->get_velocity();
    float speed = velocity.get_magnitude();
    if (counter > 0.5f && speed > 10) {
        counter = 0;
        if (au) au->pitch = Random::Range(0.95f, 1.05f);
        if (au && !clips.empty())
            au->PlayOneShot(clips[Random::RangeInt(0, static_cast<int>(clips.size()))],
                            Random::Range(0.95f, 1.05f) * 0.2f);
    }
    // A resting body has no direction to look in, so the last rotation is kept.
    if (speed > 0) part->get_object()->set_rotation(Quaternion::LookRotation(velocity));
    // With a multiplier of 0.2 and a cap of 5, a speed of 15 gives 3 particles and a start speed
    // factor of 31. A speed of 40 would give 8, but is capped to 5. Fractions are cut off when
    // emitting, so a count of 0.6 emits nothing.
    float count = Clamp(speed * multiplier, 0, static_cast<float>(cap));
    part->startSpeedMultiplier = count * 10 + 1;
    part->Emit(static_cast<int>(count));
}

void CollisionParticle::Start() { part = GetComponentInChildren<ParticleSystem>(); }
void CollisionParticle::Update() { counter += Time::get_deltaTime(); }

void CollisionParticle::ContactStay(const Contact& contact) {
    // All contacts of this object share one counter, so several touching objects together cause
    // one burst per 0.1 seconds. Contacts without a point leave the counter alone and don't use up
    // the burst.
    if (counter <= 0.1f || !contact.hasPoint || !part) return;
    counter = 0;
    part->get_object()->set_position(contact.point);
    part->Emit(15);
}

// --- Fighters

void FootDust::Start() { particle = FindOn<ParticleSystem, FootParticle>(get_object()->get_root()); }

void FootDust::ContactBegin(const Contact& contact) {
    constexpr float kSteepestGround = 70;
    // The angle is 0 for a flat floor and 90 for a vertical wall, so walls and ceilings raise no
    // dust.
    if (!particle || !contact.hasPoint || Angle(Vector3::up, contact.normal) > kSteepestGround) return;
    Ref<SceneObject> ground = contact.collider->get_object()->get_root();
    // Neither the fighter's own body nor another fighter counts as ground.
    if (ground == get_object()->get_root() || ground->GetComponent<Controller>()) return;
    particle->get_object()->set_position(contact.point);
    particle->Play();
}

void BodyParticle::Start() { body = FindOn<Rigidbody, Torso>(get_object()->get_root()); }

void BodyParticle::Update() {
    mUpdateTime += Time::get_deltaTime();
    // An updateTime of 0 checks the speed in each frame with a positive duration. Between two
    // checks, the children stay where the last check put them.
    if (mUpdateTime < updateTime || !body) return;
    mUpdateTime = 0;
    Vector3 velocity = body->get_velocity();
    bool isFast = velocity.get_magnitude() > magnitudeLimit;
    for (const Ref<SceneObject>& child : get_object()->get_children()) {
        child->SetActive(isFast);
        if (isFast) child->set_pose({body->get_object()->get_position(), Quaternion::LookRotation(velocity)});
    }
}

void MimicRotationParticle::Start() { parts = GetComponent<ParticleSystem>(); }

void MimicRotationParticle::Update() {
    parts->startRotationXMultiplier = 1;
    parts->startRotationX = get_object()->get_eulerAngles().x;
}

// --- Rays

void MutlipleRaycastParticles::Start() {
    au = GetComponent<AudioSource>();
    filter = GetComponent<engine::LowPassFilter>();
    part = GetComponentInChildren<ParticleSystem>();
}

void MutlipleRaycastParticles::Update() {
    constexpr float kRayLength = 0.8f;
    float dt = Time::get_deltaTime();
    // Try again to start the sound of a saw, because it can't start while too many other saws are playing.
    if (au && au->loop && !au->get_isPlaying()) au->Play();
    // Without hits, the strength sinks towards 0.1. In a frame of 0.02 seconds it covers 30% of
    // the way, for example from 1 to 0.73.
    hitValue = Lerp(hitValue, 0.1f, Clamp01(dt * 15));
    // The filter opens with the strength, from 2200 at 0.1 to 22000 at 1, so an idle saw sounds
    // muffled. The volume below follows in the same way, from 0.08 to 0.8.
    if (filter) filter->cutoffFrequency = Lerp(filter->cutoffFrequency, hitValue * 22000, Clamp01(dt * 25));
    if (au) au->volume = Lerp(au->volume, hitValue * 0.8f, Clamp01(dt * 25));
    for (const Ref<SceneObject>& rayObject : raycastObjects) {
        engine::Hit hit;
        Vector3 up = rayObject->get_up();
        // The ray starts 0.5 units behind the ray object and is 0.8 long, so it reaches 0.3 units
        // beyond the object. Starting behind it also finds surfaces that the blade has already
        // entered.
        if (!engine::Physics::Raycast(rayObject->get_position() - up * 0.5f, up, hit, kRayLength, mask)) continue;
        if (part) {
            PlaceParticles(part, hit.point, hit.normal);
            if (Time::get_frameHasFixedStep())
                part->Emit(1);  // otherwise sparks would accumulate while the game is paused
        }
        ScreenshakeHandler::Shake(hit.point.get_normalized() * (Random::Range(0, 1) * dt));
        // Each ray that hits closes part of the gap to 1, so more hits make the effects stronger
        // with less and less gain. At 0.02 seconds per frame, one hit raises 0.1 to 0.244.
        hitValue += dt * (1 - hitValue) * 8;
    }
    ScreenshakeHandler::Shake(Random::GetPointInUnitSphere() * (dt * 0.2f));
}

void EnableParticlesByRaycast::Start() { parts = GetComponentsInChildren<ParticleSystem>(); }

void EnableParticlesByRaycast::Update() {
    bool hits = rayCaster && rayCaster->hitSomething && rayCaster->get_object()->get_activeInHierarchy();
    // The particle systems are touched only when the state changes. As isOn starts as false, they
    // keep their initial emission setting until the first hit.
    if (hits == isOn) return;
    isOn = hits;
    for (const Ref<ParticleSystem>& part : parts)
        if (part) part->emission = isOn;
}

}  // namespace brawl
