/*
 * Turns contacts and hits on a single body part into effects on the whole fighter. Hits either
 * wear down the held weapon or go through HealthHandler, which decides whether they count; only
 * then do particles appear. Contacts lead to weapon pickups, which are carried out directly in a
 * local match and requested from the host in an online one. Lasting contacts can also crush the
 * fighter. Start must have found the HealthHandler and the Controller before any of this works.
 */
#include "game/fighter/body/BodyPart.h"

#include "engine/physics/Rigidbody.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/ParticleSystem.h"
#include "game/arena/props/DestructiblePiece.h"
#include "game/arena/weapons/Weapon.h"
#include "game/arena/weapons/WeaponPickUp.h"
#include "game/fighter/body/BodyMarkers.h"
#include "game/fighter/combat/BlockHandler.h"
#include "game/fighter/combat/Fighting.h"
#include "game/fighter/core/CharacterInformation.h"
#include "game/fighter/core/CharacterStats.h"
#include "game/fighter/core/Controller.h"
#include "game/fighter/opponents/AI.h"
#include "game/framework/lua/ISceneManager.h"
#include "game/match/menus/OptionsHolder.h"
#include "game/netplay/MatchmakingHandler.h"
#include "game/netplay/MultiplayerManager.h"
#include "game/netplay/fighters/NetworkPlayer.h"

namespace brawl {

constexpr float kMaxDamage = 101;  // limit for a hit with particles, before the multiplier of the body part is applied

void BodyPart::Start() {
    health = GetComponentInParent<HealthHandler>();
    // Without a HealthHandler in a parent, isGun isn't set here, and the damage methods then stop
    // at their check of health.
    if (!health) return;
    mParentController = health->GetComponent<Controller>();
    damagePart = FindOn<ParticleSystem, DamageParticle>(health->get_object());
    maxHp = health->health;
    isGun = GetComponent<Weapon>() && !isNeverGun;
}

// Restores the weapon's durability whenever the part is enabled, so earlier damage doesn't carry
// over.
void BodyPart::Enabled() { currentGunHp = gunHp; }

void BodyPart::LateUpdate() {
    // With maxHp 100 and 40 health left, weakness is 60 / 100 + 1 = 1.6. Once the fighter has no
    // health left, it drops to 0.5.
    if (health && health->hasWeakness) weakness = health->health <= 0 ? 0.5f : (maxHp - health->health) / 100 + 1;
}

Ref<Controller> BodyPart::get_ParentController() { return mParentController; }

void BodyPart::TakeDamage(float damage, Ref<Controller> damager) {
    if (isGun) return DamageHeldWeapon(damage, damager);
    if (!health || !health->ShouldApplyDamageLocally(damager)) return;
    health->TakeDamage(multiplier * damage, damager, DamageType::Other, false);
}

void BodyPart::TakeDamageWithParticle(float damage, Vector3 position, Vector3 direction, Ref<Controller> damager,
                                      DamageType type) {
    if (isGun) return DamageHeldWeapon(damage, damager);
    // A hit counts on the device that controls the attacker. Without an attacker, or for
    // LocalDamage, the victim's side decides. Testing this first also avoids the error that
    // HealthHandler logs when another device is responsible for the attacker.
    if (!health || !health->ShouldApplyDamageLocally(damager, type)) return;
    // The limit comes before the multiplier, so a hit of 150 on a part with multiplier 2 deals
    // 202. Negative damage becomes 0 and can't heal.
    damage = Clamp(damage, 0, kMaxDamage) * multiplier;
    // TakeDamage returns false for ignored hits, for example right after spawning, and then no
    // particles appear.
    if (health->TakeDamage(damage, damager, type, true, position, direction))
        ShowHitParticles(damage, position, direction);
}

void BodyPart::TakeDamageWithParticle(float damage, Vector3 position, Vector3 direction, bool,
                                      Ref<Controller> damager) {
    if (isGun) {
        DamageHeldWeapon(damage, damager);
        // The other damage methods only lower currentGunHp. A weapon worn out by them stays in the
        // hand until the next punch finds the value below 0.
        if (currentGunHp < 0) health->GetComponent<Fighting>()->DropWeapon(true);
        return;
    }
    if (!health || !health->ShouldApplyDamageLocally(damager)) return;
    damage = Clamp(damage, 0, kMaxDamage);
    // Must be read before TakeDamage changes the health. Otherwise, a kill couldn't be told from a
    // hit on a fighter without health.
    bool lived = health->health > 0;
    if (health->TakeDamage(damage, damager, DamageType::Punch, true, position, direction))
        ShowHitParticles(damage, position, direction);
    if (lived && health->health <= 0 && damager) CountDaggerKill(*damager);
}

void BodyPart::CountDaggerKill(Controller& killer) {
    Ref<Weapon> weapon = killer.fighting->weapon;
    // What counts is the weapon that the killer holds at this moment. The search also accepts
    // names with additions before or after these words.
    if (!weapon || weapon->get_object()->get_name().find("Blink Dagger") == std::string::npos) return;
    MemoryBucket& bucket = killer.GetMemoryBucket(EMemoryBucketType::Transient);
    int kills = bucket.Copy<int>("BlinkDaggerKills").GetValue(0);
    killer.PutMemoryBucketForLua<int>(bucket, "BlinkDaggerKills", kills + 1);
}

void BodyPart::ShowHitParticles(float damage, Vector3 position, Vector3 direction) {
    if (!damagePart) return;
    // The particles start 1 unit beyond the point of impact, in the direction of the hit.
    damagePart->get_object()->set_pose({position + direction.get_normalized(), Quaternion::LookRotation(direction)});
    damagePart->startSpeedMultiplier = 2 * damage + 1;
    // A hit of 30 emits 15 + 5 = 20 particles with a speed multiplier of 61. Even the weakest hit
    // emits 5.
    damagePart->Emit(static_cast<int>(damage * 0.5f) + 5);
    for (const Ref<SceneObject>& child : damagePart->get_object()->get_children())
        if (Ref<ParticleSystem> particles = child->GetComponent<ParticleSystem>()) particles->Play();
}

/// Damages the weapon in the fighter's hand. The fighter itself isn't hurt.
void BodyPart::DamageHeldWeapon(float damage, const Ref<Controller>& damager) {
    currentGunHp -= Corvale::ISceneManager::Get().GetCharAttackDamage(damager ? damager->global_id : -1,
                                                                      mParentController->global_id, damage);
}

// --- Contacts

void BodyPart::ContactBegin(const Contact& contact) { TryPickUpWeapon(contact); }

/// Tries to pick up a weapon for as long as the fighter touches it. The first attempt may fail, because new weapons
/// can't be picked up immediately.
void BodyPart::ContactStay(const Contact& contact) {
    TryPickUpWeapon(contact);
    TakeCrushDamage(contact);
}

void BodyPart::TryPickUpWeapon(const Contact& contact) {
    if (isGun || !contact.rigidbody || !health) return;
    Ref<WeaponPickUp> pickUp = contact.rigidbody->GetComponent<WeaponPickUp>();
    if (!pickUp || !CanPickUp(*pickUp)) return;
    // In an online match, nothing changes here yet: neither the weapon nor the movement ability is
    // given before the host has decided.
    if (MatchmakingHandler::get_IsNetworkMatch()) return RequestWeaponFromHost(*pickUp);
    Ref<Fighting> fighting = health->GetComponent<Fighting>();
    if (pickUp->sendTheMovementAbility != -1) fighting->SetMovementAbility(pickUp->sendTheMovementAbility);
    fighting->PickUpWeapon(pickUp->id, pickUp->get_object());
    // The weapon index shows whether the pickup worked. If it didn't, the object stays in the
    // scene, and the next contact tries again.
    bool hasPickedUp = fighting->get_CurrentWeaponIndex() == static_cast<uint8_t>(pickUp->id);
    if (!hasPickedUp) return;
    if (!pickUp->unEnding) Scene::Destroy(pickUp->get_object());
    ++health->GetComponent<CharacterStats>()->weaponsPickedUp;
}

/// Asks the host of an online match for the weapon. If several fighters touch it at the same time, the host decides who
/// gets it.
void BodyPart::RequestWeaponFromHost(WeaponPickUp& pickUp) {
    if (Time::get_time() <= pickUp.get_CurrentDeadTime()) return;
    MultiplayerManager::get_Instance()->RequestWeaponPickUp(
        pickUp.get_NetworkSpawnIndex(), mParentController->get_NetworkPlayer()->get_NetworkSpawnID(),
        mParentController->global_id);
    if (!MultiplayerManager::get_IsServer()) pickUp.DelayBy(0.5f);  // don't ask again before the host can answer
}

bool BodyPart::CanPickUp(const WeaponPickUp& pickUp) {
    const Ref<Controller>& fighter = mParentController;
    if (!fighter || !fighter->info || fighter->info->isDead || !fighter->get_HasControl() || !fighter->canPickUp ||
        fighter->canFly)
        return false;
    if (pickUp.counter <= 0.3f || pickUp.cantBePickledUpFor >= 0) return false;
    if (fighter->GetComponent<BlockHandler>()->isBlocking) return false;
    // An armed fighter keeps its weapon unless the pickup option is 1. Objects that grant a
    // movement ability are accepted in either case.
    bool keepsWeapon = fighter->fighting->get_HasWeapon() && OptionsHolder::pickup != 1;
    if (keepsWeapon && pickUp.sendTheMovementAbility == -1) return false;
    Ref<AI> ai = fighter->GetComponent<AI>();
    // AI fighters pick up weapons only if goForGuns is set. A disabled AI component doesn't count.
    return !ai || !ai->get_enabled() || ai->goForGuns;
}

/// Damages a fighter that lies flat under a heavy object.
void BodyPart::TakeCrushDamage(const Contact& contact) {
    constexpr float kMinMass = 700, kDamagePerSecond = 25;
    if (!contact.rigidbody || contact.rigidbody->mass <= kMinMass || contact.rigidbody->isKinematic) return;
    Ref<DestructiblePiece> heavyObject = contact.rigidbody->GetComponent<DestructiblePiece>();
    // IsFighterLyingUnder uses health without a check, so it has to come last.
    if (!heavyObject || !health || !IsFighterLyingUnder(*contact.rigidbody)) return;
    Corvale::ISceneManager::Get().RecordAttack(CommonDefinition::NoneWeaponId, RecordAttack::none, false,
                                               get_object()->get_name());
    // With fixed steps of 0.02 seconds, this is 0.5 damage per step before the multiplier. Each
    // part that touches the object adds its own share, so a fighter pinned by several parts dies
    // faster.
    TakeDamage(kDamagePerSecond * Time::get_fixedDeltaTime(), heavyObject->damager);
}

bool BodyPart::IsFighterLyingUnder(const Rigidbody& heavyBody) {
    constexpr float kMaxHeightDifference = 0.25f;
    Ref<engine::MeshRenderer> renderer = heavyBody.GetComponent<engine::MeshRenderer>();
    float height = get_object()->get_position().y;
    if (!renderer || height >= renderer->get_bounds().center.y) return false;
    // All parts must be within 0.25 units of this part's height. A head that is 0.3 units higher
    // means that the fighter isn't flat. The held weapon is skipped, because it may stick up.
    for (const Ref<BodyPart>& part : health->GetComponentsInChildren<BodyPart>())
        if (!part->isGun && std::abs(part->get_object()->get_position().y - height) > kMaxHeightDifference)
            return false;
    return true;
}

float BodyPart::KineticEnergy(const Rigidbody& rig) {
    // A body with mass 800 and speed 10 gives 0.5 * 500 * 100 = 25000.
    return 0.5f * Clamp(rig.mass, 0, 500) * rig.get_velocity().get_sqrMagnitude();
}

}  // namespace brawl
