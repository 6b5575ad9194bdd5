/*
 * A LaserRaycast waits for its countdown and then casts a ray in each direction along a fixed
 * line. Each accepted hit moves the shared particle systems and the shared explosion to its point,
 * triggers them, and then damages a body part or notifies a script. The small components below
 * serve a continuous beam instead: they look up a RayCast in Start and use its measured distance
 * in every frame for sound, effect position and beam length.
 */
#include "game/arena/shots/LaserRaycast.h"

#include "engine/audio/AudioSource.h"
#include "engine/physics/Physics.h"
#include "engine/render/ParticleSystem.h"
#include "game/arena/Damage.h"
#include "game/arena/shots/Explosion.h"
#include "game/arena/shots/Flight.h"
#include "game/arena/shots/HitEffects.h"
#include "game/arena/weapons/Weapon.h"
#include "game/fighter/body/BodyPart.h"
#include "game/fighter/core/Controller.h"
#include "game/presentation/camera/ScreenshakeHandler.h"

namespace brawl {

void LaserRaycast::Start() {
    // Both ends are stored once, so the beam stays in place even if the transforms move during the
    // countdown. Both transforms must be set.
    startPoint = startTransform->get_position();
    endPoint = endTransform->get_position();
    holder = GetComponent<DamagerHolder>();
    if (holder) damager = holder->damager;
}

void LaserRaycast::Update() {
    if (done) return;
    countDown -= Time::get_deltaTime();
    if (countDown >= 0) return;
    // This flag limits the countdown to one shot. A direct call of Fire neither checks nor sets
    // it.
    done = true;
    Fire();
}

void LaserRaycast::Fire() { StartRoutine(FireInBothDirections()); }

Routine LaserRaycast::FireInBothDirections() {
    ScreenshakeHandler::Shake(get_object()->get_forward() * shake);
    RayCast(startPoint, endPoint);
    co_await EndOfFrame{};
    // The ray back reaches objects from the other side, so effects also appear where the beam
    // leaves them. An object that both rays hit takes the damage twice.
    RayCast(endPoint, startPoint);
}

void LaserRaycast::RayCast(Vector3 start, Vector3 end) {
    for (const engine::Hit& hit : engine::Physics::RaycastAll(start, end - start, Distance(start, end), mask)) {
        if (!hit.collider || Distance(hit.point, get_object()->get_position()) < minDistance) continue;
        Ref<Controller> fighter = hit.collider->get_object()->get_root()->GetComponent<Controller>();
        // The check for a missing fighter is needed because without an attacker both values would
        // be null and equal, and walls and crates would be skipped.
        if (!fighter || fighter != damager) ApplyDamageAndEffects(hit);
    }
}

void LaserRaycast::ApplyDamageAndEffects(const engine::Hit& hit) {
    for (size_t i = 0; i < hitParts.size(); ++i) {
        hitParts[i]->get_object()->set_pose({hit.point, Quaternion::LookRotation(hit.normal)});
        // If particleNumbers is shorter than hitParts, the remaining particle systems are moved
        // but emit nothing.
        if (i < particleNumbers.size()) hitParts[i]->Emit(particleNumbers[i]);
    }
    // This comes before the check for a body, so that the explosion also goes off on walls. The
    // position and the owner have to be set before Explode uses them.
    if (explosion) {
        explosion->get_object()->set_position(hit.point);
        explosion->SetOwner(damager, holder ? holder->fromWeapon : nullptr);
        explosion->Explode();
    }
    if (!hit.rigidbody) return;
    if (Ref<BodyPart> bodyPart = hit.rigidbody->GetComponent<BodyPart>())
        DealDamage(bodyPart, {.damage = damage,
                              .damager = damager,
                              .weapon = holder ? holder->fromWeaponId : CommonDefinition::NoneWeaponId,
                              .cause = RecordAttack::laserRay,
                              .position = hit.point,
                              .direction = get_object()->get_forward()});
    if (Ref<GameRuntime::ProjectileTrigger> trigger = hit.rigidbody->GetComponent<GameRuntime::ProjectileTrigger>())
        trigger->OnTrigger(hit.point, hit.normal, damager, damage);
}

// --- Components of a continuous laser beam

void LaserAudioHandler::Start() { rayCast = GetComponentInChildren<RayCast>(); }

void LaserAudioHandler::Update() {
    if (!rayCast || !hitSource) return;
    // Hits at a distance of 25 or more count as silent. The volume approaches its target
    // gradually, which avoids abrupt starts and stops.
    bool hits = rayCast->hitSomething && rayCast->distanceToHit < 25;
    hitSource->volume = Lerp(hitSource->volume, hits ? 0.1f : 0, Time::get_deltaTime() * 10);
    // The pitch is 0.3 at distance 0, 0.2 at 10, and 0.1 from 20 on.
    hitSource->pitch = 0.3f - Clamp(rayCast->distanceToHit, 0, 20) * 0.01f;
}

void SetPositionByRayCast::Start() {
    rayCast = GetComponent<RayCast>();
    Ref<SceneObject> root = get_object()->get_root();
    if (root->GetComponent<Controller>())
        if (Ref<SceneObject> magma = root->Find("Effects/MagmaParts")) target = magma;
}

void SetPositionByRayCast::LateUpdate() {
    if (target && rayCast)
        target->set_position(rayCast->get_object()->get_position() +
                             rayCast->get_object()->get_forward() * rayCast->distanceToHit);
}

void SetScaleByRayCast::Start() { rayCast = GetComponent<RayCast>(); }

void SetScaleByRayCast::LateUpdate() {
    if (!rayCast) return;
    Vector3 scale = get_object()->get_localScale();
    // Only the length changes. The distance is used directly as the z scale, so the beam has to be
    // one unit long at scale 1.
    get_object()->set_localScale({scale.x, scale.y, rayCast->distanceToHit});
}

}  // namespace brawl
