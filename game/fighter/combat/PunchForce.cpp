#include "game/fighter/combat/PunchForce.h"

#include <algorithm>

#include "engine/audio/AudioClip.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/render/Camera.h"
#include "engine/render/ParticleSystem.h"
#include "game/arena/Damage.h"
#include "game/arena/weapons/WeaponPickUp.h"
#include "game/fighter/body/BodyMarkers.h"
#include "game/fighter/body/BodyPart.h"
#include "game/fighter/body/Standing.h"
#include "game/fighter/combat/BlockHandler.h"
#include "game/fighter/combat/Fighting.h"
#include "game/fighter/combat/PunchBullet.h"
#include "game/fighter/combat/PunchFistEffect.h"
#include "game/fighter/core/CharacterInformation.h"
#include "game/fighter/core/CharacterStats.h"
#include "game/fighter/core/Controller.h"
#include "game/framework/lua/CSCallback.h"
#include "game/framework/lua/ISceneManager.h"
#include "game/framework/util/Layer.h"
#include "game/framework/util/ObjectExtensions.h"
#include "game/framework/util/SceneMarkers.h"
#include "game/netplay/MatchmakingHandler.h"
#include "game/netplay/fighters/NetworkPlayer.h"
#include "game/netplay/props/NetworkSyncableObject.h"
#include "game/netplay/props/RigidBodyIndexHolder.h"
#include "game/presentation/camera/ScreenshakeHandler.h"
#include "game/presentation/effects/PlayParticles.h"
#include "game/presentation/sound/AudioManager.h"

namespace brawl {

using engine::ForceMode;

void PunchForce::Start() {
    Ref<SceneObject> root = get_object()->get_root();
    aimDir = FindPart<AimTarget>(root);
    fighting = root->GetComponent<Fighting>();
    controller = root->GetComponent<Controller>();
    info = root->GetComponent<CharacterInformation>();
    stand = root->GetComponent<Standing>();
    torso = FindOn<Rigidbody, Torso>(root);
    punchParticle = FindOn<ParticleSystem, PunchParticle>(root);
    punch_bullet_prefab = root->GetComponentInChildren<PunchBullet>(true);
    punch_fist_effect = root->GetComponentInChildren<PunchFistEffect>(true);
    connectedPuncers = root->GetComponentsInChildren<PunchForce>();
}

void PunchForce::Update() { meCounter += Time::get_deltaTime(); }

Vector3 PunchForce::get_direction() {
    return fighting->punchDir == Vector3::zero || usingWeapon ? aimDir->get_forward() : fighting->punchDir;
}

// --- Starting a punch

void PunchForce::SetPunch(bool using_weapon) {
    usingWeapon = using_weapon;
    Vector3 direction = get_direction();
    engine::Pose fist{get_object()->get_position(), Quaternion::LookRotation(direction)};
    if (punchParticle) {
        punchParticle->get_object()->set_pose(fist);
        punchParticle->Play();
    }
    if (punch_fist_effect) punch_fist_effect->get_object()->set_pose(fist);
    fighting->attackedTargets.clear();
    fighting->attackedNonTargetRigs.clear();
    meCounter = 0;
    hasHitGroundYet = false;
    chargeDamangeMultiplier = chargeImpaceMultiplier = 1;
    if (useBullet && punch_bullet_prefab) LaunchHitbox(direction);
}

void PunchForce::LaunchHitbox(Vector3 direction) {
    Vector3 start = get_object()->get_position();
    if (Ref<Camera> camera = Camera::get_main(); camera && punch_bullet_fire_delta_y != 0)
        start =
            camera->ScreenToWorldPoint(camera->WorldToScreenPoint(start) + Vector3(0, punch_bullet_fire_delta_y, 0));
    float size = 1, reach = 1, duration = 1, damage = 1, impact = 1;
    if (!usingWeapon) {
        auto config = CSCallback::CallIfDefined<engine::LuaTable>("GetPunchChargeCfg", controller->global_id);
        auto read = [&](const char* key, float& value) {
            if (config) value = config.Get<std::optional<float>>(key).value_or(1);
        };
        read("bullet_scale", size);
        read("attack_distance", reach);
        read("exist_time", duration);
        read("damage", damage);
        read("impact_force", impact);
    }
    Ref<SceneObject> copy = Scene::Copy(punch_bullet_prefab->get_object());
    VentrelExtension::GetOrAddComponent<RemoveAfterSeconds>(copy)->time = bulletAliveSec * duration;
    VentrelExtension::GetOrAddComponent<RemoveOnLevelChange>(copy);
    copy->SetActive(true);
    Ref<PunchBullet> bullet = copy->GetComponent<PunchBullet>();
    bullet->InitParams(this, start, direction, flySeconds, reach * flySpeed, !usingWeapon, size, duration, impact,
                       damage);
    bullet->Fire();
    if (!usingWeapon) CSCallback::CallIfDefined("OnSetPunch", controller->global_id, false);
}

void PunchForce::PlayPunchSound() {
    AudioManager::PlayFrom(get_object(), clips);
    ScreenshakeHandler::Shake(get_direction() * 0.3f);  // as strong as the hit of a thrown weapon
}

Routine PunchForce::HitStop(float stop) {
    struct Freeze {
        Freeze() { Time::SetScale("hit", 0); }
        ~Freeze() { Time::SetScale("hit", 1); }  // also runs if the fighter is destroyed during the pause
    } freeze;
    co_await RealSeconds{stop};
}

// --- Handling hits

void PunchForce::ContactBegin(const Contact& contact) {
    if (!useBullet) DoCollisionEnter(contact);
}

/// Lets a strike hurt an opponent even if the blade has already touched this opponent before. There are two exceptions:
/// - The weapon in the opponent's hand. Crossed blades would use up the strike, because it hits an opponent only once.
/// - Opponents behind the fighter. A sword touches them while it is pulled back.
void PunchForce::ContactStay(const Contact& contact) {
    if (useBullet || !fighting || !contact.rigidbody) return;
    Ref<BodyPart> part = contact.rigidbody->GetComponent<BodyPart>();
    if (!part || part->isGun || !part->get_ParentController()) return;
    Ref<SceneObject> target = part->get_ParentController()->get_Torso();
    if (!target) target = part->get_object();  // snakes have no torso
    Vector3 toTarget = target->get_position() - torso->get_object()->get_position();
    if (Dot(toTarget, get_direction()) > 0) DoCollisionEnter(contact);
}

void PunchForce::DoBulletCollisionEnter(const Contact& collision, float impactForceScale, float damageScale) {
    float damage = std::exchange(damageMultiplier, damageScale),
          force = std::exchange(forceMultiplier, impactForceScale);
    DoCollisionEnter(collision);
    damageMultiplier = damage;
    forceMultiplier = force;
}

void PunchForce::DoCollisionEnter(const Contact& collision) {
    if (!collision.collider || !fighting) return;
    Hit hit{collision, collision.collider->get_object()->get_root()};
    if (hit.root == get_object()->get_root() || (!useBullet && IsStrikeOver())) return;
    if (!collision.rigidbody) return OnLimbHitGround(collision);
    if (info->isDead || (onlyMe && meCounter > fighting->punchTime)) return;
    hit.fighter = hit.root->GetComponent<Controller>();
    if (IsBehindWall(collision) || !TryMarkTargetAsHit(hit)) return;

    hit.direction = get_direction();
    hit.block = hit.root->GetComponent<BlockHandler>();
    hit.blocked = hit.block && !unblockable && hit.block->BlocksHit(hit.direction);
    if (hit.blocked) hit.strength *= 0.5f;
    bool resistsKnockback = hit.block && !unblockable && (hit.block->isBlocking || hit.block->sinceBlockStart <= 0.3f);
    if (!resistsKnockback) KnockTargetBack(hit);
    if (!hit.fighter) return;

    ScreenshakeHandler::Shake(hit.direction * (hit.strength * 0.01f));
    if (hit.blocked && hit.block->sinceBlockStart < 0.3f) return ThrowAttackerBack(hit);
    if (IsParried(hit)) return Parry(hit);
    ApplyDamageAndKnockback(hit);
}

/// Returns whether the strike began too long ago to hit. Punches that take more than a second can hit until they end.
/// Only used if the limb hits without a hitbox.
bool PunchForce::IsStrikeOver() {
    return fighting->punchTime <= 1 ? fighting->sincePunch > fighting->punchfistCanHitTime : !fighting->isSwinging;
}

void PunchForce::OnLimbHitGround(const Contact& contact) {
    if (hasHitGroundYet || IsDebris(*contact.collider->get_object())) return;
    hasHitGroundYet = true;
    if (stopHitOnGroundCollision) fighting->stopHit = true;
    if (GroundCollisionParticles) GroundCollisionParticles->MoveAndGo(contact.point);
    groundCollisionEvent.Invoke();
}

/// Returns whether a wall or a platform is between the attacker and the point that was hit. Crates and other movable
/// objects don't protect from hits.
bool PunchForce::IsBehindWall(const Contact& contact) {
    constexpr float kTolerance = 0.1f;  // the point can be slightly below the surface on which the target stands
    auto isWall = [&](const engine::Hit& hit) {
        const Ref<Rigidbody>& body = hit.rigidbody;
        if (!body) return true;
        // In online matches, crates can be kinematic, too. They are synchronized objects.
        return body->isKinematic && body != contact.rigidbody && !body->GetComponentInParent<NetworkSyncableObject>();
    };
    auto isHiddenFrom = [&](const Ref<SceneObject>& part) {
        Vector3 start = part->get_position(), way = contact.point - start;
        float distance = way.get_magnitude() - kTolerance;
        return distance > 0 &&
               std::ranges::any_of(engine::Physics::RaycastAll(start, way, distance, GetLayerMask({Layer::Default})),
                                   isWall);
    };
    // Somebody below a ledge can hit over its edge, so the head has to be behind the wall, too.
    return contact.hasPoint && isHiddenFrom(torso->get_object()) && isHiddenFrom(info->headTransform);
}

/// Returns true if the current punch hits this fighter or object for the first time, and stores that it has been hit.
/// Each punch hits a target only once.
bool PunchForce::TryMarkTargetAsHit(const Hit& hit) {
    auto addIfNew = [](auto& targets, const auto& target) {
        if (std::find(targets.begin(), targets.end(), target) != targets.end()) return false;
        targets.push_back(target);
        return true;
    };
    return hit.fighter ? addIfNew(fighting->attackedTargets, hit.fighter)
                       : addIfNew(fighting->attackedNonTargetRigs, hit.contact.rigidbody);
}

void PunchForce::KnockTargetBack(const Hit& hit) {
    if (!controller->IsLocalFighter()) return;
    const Ref<Rigidbody>& body = hit.contact.rigidbody;
    Ref<WeaponPickUp> weapon = body->GetComponent<WeaponPickUp>();
    if (weapon && !weapon->canDealDamage) return;  // a weapon on the ground would fly out of the arena
    constexpr float kMaxLightMass = 300;
    // Slow down light bodies, such as fighters, before the push. Otherwise, their previous movement would change the
    // direction in which they fly.
    if (body->mass < kMaxLightMass) body->set_velocity(body->get_velocity() * 0.3f);
    float force = hit.strength * forceMultiplier * chargeImpaceMultiplier * 100;
    PushOnAllDevices(body, hit.direction * force, ForceMode::Impulse, controller);
}

/// Throws the attacker back. This happens if the other fighter began to block just before the hit.
void PunchForce::ThrowAttackerBack(const Hit& hit) {
    fighting->counter = -1.5f;
    if (!controller->IsLocalFighter()) return;
    Vector3 back = -hit.direction * (hit.strength * 1000);
    if (MatchmakingHandler::get_IsNetworkMatch())
        controller->get_NetworkPlayer()->SendAddedForceAndPlayBlock(
            torso->GetComponent<RigidBodyIndexHolder>()->get_Index(), back, static_cast<int>(ForceMode::Impulse),
            hit.root->GetComponent<NetworkPlayer>()->get_NetworkSpawnID());
    engine::AddForce(torso, back, ForceMode::Impulse);
    hit.block->DoBlock();
    ++hit.root->GetComponent<CharacterStats>()->blocks;
}

/// Returns whether the other fighter parries the hit by striking at the same time. Its strike must have begun before
/// this one, but less than 0.3 seconds ago. A strike that began in the last 0.05 seconds always parries.
bool PunchForce::IsParried(const Hit& hit) {
    Ref<Fighting> other = hit.root->GetComponent<Fighting>();
    if (!other || unblockable) return false;
    return (other->sincePunch > fighting->sincePunch && other->sincePunch < 0.3f) || other->sincePunch < 0.05f;
}

void PunchForce::Parry(const Hit& hit) {
    AudioManager::PlayFrom(get_object(), clipsBlock);
    if (Ref<SceneObject> sparks = FindPart<ParryParticle>(hit.root))
        for (const Ref<ParticleSystem>& spark : sparks->GetComponentsInChildren<ParticleSystem>()) {
            if (hit.contact.hasPoint)
                spark->get_object()->set_position(hit.contact.point + Random::GetPointInUnitSphere() * 0.3f);
            spark->Play();
        }
    float chargeFactor = chargeImpaceMultiplier * chargeImpaceMultiplier;
    engine::AddForce(torso, -hit.direction * (chargeFactor * hit.strength * forceMultiplier * 200), ForceMode::Impulse);
}

void PunchForce::ApplyDamageAndKnockback(const Hit& hit) {
    info->sinceGrounded = 0;  // a hit in the air delays the attacker's fall
    stand->gravity = 0;
    Ref<BodyPart> part = hit.contact.rigidbody->GetComponent<BodyPart>();
    if (!part) return;
    if (controller->IsLocalFighter()) {
        AudioManager::PlayFrom(get_object(), clips);
        ScreenshakeHandler::Shake(hit.direction * (hit.strength * 0.02f));
    }
    auto rules = Corvale::ISceneManager::Get();
    int weapon = fighting->get_WeaponId();
    rules.RecordAttack(weapon, RecordAttack::none, false, "");
    float assistFactor = rules.GetImpaceAssistance(controller->global_id, weapon);
    if (hit.contact.hasPoint)
        part->TakeDamageWithParticle(hit.strength * 1.5f * damageMultiplier * chargeDamangeMultiplier,
                                     hit.contact.point, hit.direction, true, controller);
    ++controller->GetComponent<CharacterStats>()->punchesLanded;
    if (Ref<Standing> victim = hit.root->GetComponent<Standing>()) victim->gravity = 0;
    fighting->counter = -0.1f;
    if (!controller->IsLocalFighter()) return;
    float force = hit.strength * forceMultiplier * part->weakness * assistFactor * 200;
    PushOnAllDevices(FindOn<Rigidbody, Torso>(hit.root), hit.direction * force, ForceMode::Impulse);
    PushOnAllDevices(torso, hit.direction * (hit.strength * 100), ForceMode::Impulse);
}

}  // namespace brawl
