/*
 * Decides the result of each hit that a projectile reports through HitObject. That method first
 * filters out the hits that don't end the flight, such as bouncing armor, glue, a fresh block or a
 * bounce component. Other hits cause damage and a push, and then EndFlight plays the effects,
 * creates objects and schedules the removal. Update maintains a factor for young projectiles that
 * scales both damage and push. Start has to run before the first hit, because it looks up the
 * optional components on the same object, which the other methods test before use.
 */
#include "game/arena/shots/ProjectileCollision.h"

#include <algorithm>

#include "engine/audio/AudioClip.h"
#include "engine/physics/Physics.h"
#include "engine/render/ParticleSystem.h"
#include "engine/scene/Message.h"
#include "game/arena/Damage.h"
#include "game/arena/props/DestructiblePiece.h"
#include "game/arena/shots/BlackHole.h"
#include "game/arena/shots/Flight.h"
#include "game/arena/shots/HitEffects.h"
#include "game/arena/shots/RayCastForward.h"
#include "game/arena/shots/ShotDirection.h"
#include "game/arena/shots/Spawners.h"
#include "game/arena/shots/StickyObject.h"
#include "game/arena/weapons/Weapon.h"
#include "game/fighter/body/BodyMarkers.h"
#include "game/fighter/body/BodyPart.h"
#include "game/fighter/combat/BlockHandler.h"
#include "game/fighter/core/CharacterInformation.h"
#include "game/fighter/core/CharacterStats.h"
#include "game/fighter/core/Controller.h"
#include "game/framework/lua/CSCallback.h"
#include "game/framework/util/Layer.h"
#include "game/framework/util/SceneMarkers.h"
#include "game/netplay/MultiplayerManager.h"
#include "game/netplay/fighters/NetworkPlayer.h"
#include "game/presentation/sound/AudioManager.h"

namespace brawl {

using engine::ForceMode;
using engine::Hit;

void ProjectileCollision::Start() {
    spawnStickyObject = GetComponent<SpawnStickyObject>();
    stickyObject = GetComponent<StickyObject>();
    bounce = GetComponent<ProjectileBounce>();
    forward = GetComponent<RayCastForward>();
    gravity = GetComponent<Gravity>();
}

/// Updates the damage, which can be lower at the start of the flight. See "secondsToReachFullDamage".
void ProjectileCollision::Update() {
    // If full damage is reached after 0.2 seconds, a projectile that is 0.05 seconds old has the
    // gradual factor 0.25. With "hardDamageScale", the factor is 0.1 up to and including 0.2
    // seconds, and 1 after that.
    if (secondsToReachFullDamage != 0) {
        bool isYoung = lifeCounter <= secondsToReachFullDamage;
        damageScale = hardDamageScale ? (isYoung ? 0.1f : 1) : Clamp01(lifeCounter / secondsToReachFullDamage);
        // The first child is also the one whose particles PlayParticles starts, so the effects of
        // an early hit are small, too.
        if (hardDamageScale && get_object()->get_childCount() > 0)
            get_object()->GetChild(0)->set_localScale(Vector3::one * (isYoung ? 0.3f : 1));
    }
    // Counted after the factor was calculated, so the first update still sees an age of 0.
    lifeCounter += Time::get_deltaTime();
}

bool ProjectileCollision::HitObject(const Hit& hit) {
    // EndFlight sets "done", so one projectile can't cause damage twice, unless it is meant to fly
    // through its targets.
    if (done && !neverStop) return false;
    // This case returns before "done" is set, and without effects, spawned objects or removal.
    if (stopMovingWhenHitSomething) {
        if (forward) forward->set_enabled(false);
        get_object()->set_position(hit.point);
        return false;
    }
    for (const Ref<RemoveParticles>& particles : GetComponentsInChildren<RemoveParticles>(true))
        Scene::Destroy(particles->get_object());

    Ref<Rigidbody> rig = hit.rigidbody;
    float knockbackFactor = 1, damageFactor = 1;
    // Armor redirects the hit to its own body and weakens it: "healthProt" 0.5 halves the damage.
    // With 0, the body part is skipped below, so the hit causes no damage and counts as a miss,
    // but it still pushes.
    if (Ref<Armor> armor = hit.collider->GetComponent<Armor>()) {
        if (armor->bounce) return BounceOffArmor(hit), false;
        rig = armor->rig;
        knockbackFactor = armor->knockBackProt;
        damageFactor = armor->healthProt;
    }
    // Glue doesn't end the flight: the hit is dropped here, before any damage, push or effect.
    if (rig && rig->GetComponent<Glue>()) return false;
    if (rig) NotifyHitObject(*rig, hit);

    // A kinematic body takes the other branch, where it is pushed but not damaged.
    Ref<BodyPart> bodyPart = rig && !rig->isKinematic && damageFactor > 0 ? rig->GetComponent<BodyPart>() : nullptr;
    if (bodyPart) {
        // A blocked projectile must skip EndFlight, because it needs "done" to stay false to hit
        // somebody on its way back.
        if (ReflectIfBlocked(*bodyPart, hit)) return true;
        AddForce(rig, knockbackFactor * DamageAndGetKnockbackFactor(bodyPart, hit, damageFactor));
    } else {
        if (!rig) DestroyOtherProjectile(hit);
        // The bounce component takes over completely: there is no miss in the statistics, no push
        // and no end of the flight.
        if (bounce) return bounce->Bounce(hit), false;
        if (damager && (!rig || !rig->isKinematic)) ++damager->GetComponent<CharacterStats>()->bulletsMissed;
        if (rig) AddForce(rig, knockbackFactor);  // even if it is kinematic, because the host may move it
    }
    EndFlight(hit, rig);
    return false;
}

/// Bounces the projectile off armor. After that, it can also hit its shooter.
void ProjectileCollision::BounceOffArmor(const Hit& hit) {
    // A projectile that flies along (0, 0, 1) into a surface with the normal (0, 0, -1) leaves
    // along (0, 0, -1).
    RotateInPlane(*get_object(), Reflect(get_object()->get_forward(), hit.normal));
    // RayCastForward reads this position after the hit and begins its next search there.
    get_object()->set_position(hit.point);
    if (forward) forward->mask = AllLayersExcept({Layer::HeldWeapons});
    PlayParticles(hit.normal);
}

/// Passes the hit on to objects that react to it, such as destructible pieces.
void ProjectileCollision::NotifyHitObject(const Rigidbody& body, const Hit& hit) {
    if (Ref<DestructiblePiece> piece = body.GetComponent<DestructiblePiece>(); piece && damager) {
        piece->damager = damager;
        // Weak projectiles push pieces with double strength: 10 damage gives 20, while 15 damage
        // stays 15.
        float strength = damage < 15 ? 2 * damage : damage;
        // The attacker is stored on every device that gets here, but the piece is pushed only
        // where the shooter is controlled.
        if (damager->get_HasControl()) piece->Collide(get_object()->get_forward() * strength, 1, false);
    }
    if (Ref<GameRuntime::ProjectileTrigger> trigger = body.GetComponent<GameRuntime::ProjectileTrigger>())
        trigger->OnTrigger(hit.point, hit.normal, damager, damage);
}

/// Sends the projectile back if the fighter began to block it less than 0.3 seconds ago, and returns whether this
/// happened. After that, the projectile can hit its shooter.
bool ProjectileCollision::ReflectIfBlocked(const BodyPart& bodyPart, const Hit& hit) {
    // The block is tested against the real direction of flight, which includes the fall. If the
    // block is too old, HitObject continues with the damage.
    Ref<BlockHandler> block = bodyPart.get_object()->get_root()->GetComponent<BlockHandler>();
    if (!block || !block->BlocksHit(GetFlightDirection()) || block->sinceBlockStart >= 0.3f) return false;
    // Only the blocker is remembered here. "damager" doesn't change, so damage on the way back is
    // still dealt in the name of the first shooter.
    ricochetCauser = block->GetComponent<Controller>();
    get_object()->set_position(hit.point);
    // The projectile leaves at the angle of the block, not at the mirrored angle as it does with
    // armor.
    RotateInPlane(*get_object(), block->blockAngle);
    block->DoBlock();
    // The new mask excludes the blocker's layer instead of the shooter's, so the blocker isn't hit
    // by the projectile that was just sent back.
    if (forward) forward->mask = GetHittableLayers(*bodyPart.get_object());
    return true;
}

/// Damages the body part. Returns the factor for the knockback, which the scripts determine for each shooter.
float ProjectileCollision::DamageAndGetKnockbackFactor(const Ref<BodyPart>& bodyPart, const Hit& hit,
                                                       float damageFactor) {
    if (damager) ++damager->GetComponent<CharacterStats>()->bulletsHit;
    // Run the special effect on all devices, because only the victim's device can slow down the victim.
    if (!SpecialEffect.empty())
        engine::Message::Send(*get_object(), SpecialEffect, bodyPart->GetComponent<Rigidbody>());
    DamageType type = m_GiveLocalDamageOnly ? DamageType::LocalDamage : DamageType::Other;
    // A device that doesn't apply the damage still returns a neutral factor, because HitObject
    // pushes the body in any case.
    if (!bodyPart->health || !bodyPart->health->ShouldApplyDamageLocally(damager, type)) return 1;
    float knockbackFactor = 1;
    if (damager && !m_GiveLocalDamageOnly)
        knockbackFactor = Corvale::ISceneManager::Get().GetImpaceAssistance(damager->global_id, fromWeaponId);
    // For example, 18 damage on armor with the factor 0.5, from a young projectile with the factor
    // 0.1, results in 0.9.
    DealDamage(bodyPart, {.damage = damageFactor * damage * damageScale,
                          .damager = damager,
                          .weapon = fromWeaponId,
                          .position = hit.point,
                          .direction = get_object()->get_forward(),
                          .type = type});
    // Has to follow the damage, because it counts the fighters who still have health.
    NotifyScriptsOfRicochetWin();
    return knockbackFactor;
}

/// Notifies the scripts if a fighter has won the round by blocking the projectile and sending it back.
void ProjectileCollision::NotifyScriptsOfRicochetWin() {
    if (!ricochetCauser) return;
    auto players = MultiplayerManager::get_Instance()->get_PlayerControllers();
    // Empty slots and fighters without health don't count. With two or more left, the round isn't
    // decided yet.
    auto isAlive = [](const Ref<Controller>& player) { return player && player->get_HeaderHandler()->health > 0; };
    if (std::count_if(players.begin(), players.end(), isAlive) > 1) return;
    if (ricochetCauser->IsLocalFighter())
        CSCallback::CallIfDefined("OnWonWithRicochet", ricochetCauser->global_id);
    else
        ricochetCauser->get_NetworkPlayer()->WonWithRicochet();
}

/// Destroys the other projectile if this projectile has hit one.
void ProjectileCollision::DestroyOtherProjectile(const Hit& hit) {
    // The collider may belong to a child of the other projectile, so the parents are searched as
    // well.
    Ref<ProjectileCollision> other = hit.collider->GetComponentInParent<ProjectileCollision>();
    if (!other) return;
    // The other projectile only shows its effects. Its EndFlight isn't called, so it doesn't
    // create its "spawnObject".
    other->PlayParticles(hit.normal);
    Scene::Destroy(other->get_object());
}

/// Returns the direction of flight. Gravity pulls the projectile down without rotating it, so this can differ from its
/// forward axis.
Vector3 ProjectileCollision::GetFlightDirection() {
    // With a speed of 100 and a gravity force of 100, a horizontal projectile is treated as flying
    // 45 degrees downward.
    Vector3 forwardAxis = get_object()->get_forward();
    return gravity && forward ? (forwardAxis * forward->speed + Vector3::down * gravity->force).get_normalized()
                              : forwardAxis;
}

void ProjectileCollision::AddForce(const Ref<Rigidbody>& rig, float factor) {
    bool isFighter = bool(rig->get_object()->get_root()->GetComponent<CharacterInformation>());
    // On a fighter, the impulse is proportional to the mass between 1 and 100, so light and heavy
    // body parts get the same speed. Other bodies get the square: a mass of 50 gives 0.5 on a
    // fighter, but 0.25 on a crate.
    float massFactor = Clamp(rig->mass / 100, 0.01f, 1);
    if (!isFighter) massFactor *= massFactor;
    PushOnAllDevices(rig, GetFlightDirection() * (force * factor * massFactor * damageScale), ForceMode::Impulse,
                     damager);
    // This extra push follows the forward axis, and neither armor, mass nor the factor from the
    // scripts reduces it.
    if (torsoForce != 0)
        PushOnAllDevices(FindOn<Rigidbody, Torso>(rig->get_object()->get_root()),
                         get_object()->get_forward() * (torsoForce * damageScale), ForceMode::Impulse, damager);
}

void ProjectileCollision::EndFlight(const Hit& hit, const Ref<Rigidbody>& hitBody) {
    SceneObject& self = *get_object();
    if (!neverStop) {
        if (forward) forward->set_enabled(false);
        self.set_position(hit.point);
    }
    done = true;
    hitEvent.Invoke();
    PlayParticles(hit.normal);
    Quaternion rotation = useNormalRotationForSpawning ? Quaternion::LookRotation(hit.normal) : self.get_rotation();
    if (spawnObject) CreateObjectAtImpact(spawnNoRotation ? Quaternion() : rotation);
    // Uses the body chosen by HitObject, which is the armor's own body if armor was hit.
    if (spawnStickyObject) spawnStickyObject->Hit(hit.point, rotation, hitBody, damager);
    // Stick places its anchor at the current position of this object, so the position must be set
    // first, even for a projectile that never stops.
    if (stickyObject) {
        self.set_position(hit.point);
        stickyObject->Stick(hitBody, rotation, damager);
    }
    // An infinite delay means that the projectile stays in the scene.
    if (!neverStop && std::isfinite(secondsToDestroyAfterCollision))
        StartRoutine(DestroyAfterDelay(secondsToDestroyAfterCollision));
}

void ProjectileCollision::CreateObjectAtImpact(Quaternion rotation) {
    // This is the hit point for a stopped projectile. One that never stops is already at the end
    // of its step.
    Vector3 endPosition = get_object()->get_position();
    bool isBlackHole = bool(spawnObject.get_root()->GetComponentInChildren<BlackHole>(true));
    // One device creates the black hole for all, so that it has the same position everywhere.
    Ref<SceneObject> copy =
        isBlackHole ? MultiplayerManager::CreateOnAllDevices(spawnObject, endPosition, rotation, false, damager)
                    : spawnObject.CopyAt(endPosition, rotation);
    if (copy) CopyAttackerTo(*copy);
}

void ProjectileCollision::PlayParticles(Vector3 direction) {
    if (get_object()->get_childCount() > 0) {
        Ref<SceneObject> effects = get_object()->GetChild(0);
        effects->set_rotation(Quaternion::LookRotation(direction));
        for (const Ref<ParticleSystem>& effect : effects->GetComponentsInChildren<ParticleSystem>()) effect->Play();
    }
    // Hits within the first 0.1 seconds are played at a fifth of the volume.
    float volume = lifeCounter < 0.1f ? 0.2f : 1;
    AudioManager::PlayFrom(get_object(), clips, volume);
    AudioManager::PlayFrom(get_object(), clips2, volume);
}

Routine ProjectileCollision::DestroyAfterDelay(float seconds) {
    co_await Seconds{seconds};
    Scene::Destroy(get_object());
}

}  // namespace brawl
