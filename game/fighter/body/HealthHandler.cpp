#include "game/fighter/body/HealthHandler.h"

#include "engine/audio/AudioClip.h"
#include "engine/console/Log.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/Loop.h"
#include "game/arena/Damage.h"
#include "game/editor/creator/WorkshopStateHandler.h"
#include "game/fighter/body/BodyMarkers.h"
#include "game/fighter/combat/BlockHandler.h"
#include "game/fighter/combat/Fighting.h"
#include "game/fighter/combat/GrabHandler.h"
#include "game/fighter/core/CharacterInformation.h"
#include "game/fighter/core/Controller.h"
#include "game/fighter/opponents/AI.h"
#include "game/fighter/opponents/SnakeAI.h"
#include "game/framework/lua/CSCallback.h"
#include "game/framework/lua/ISceneManager.h"
#include "game/match/flow/GameManager.h"
#include "game/match/menus/OptionsHolder.h"
#include "game/netplay/MatchmakingHandler.h"
#include "game/netplay/MultiplayerManager.h"
#include "game/netplay/fighters/NetworkPlayer.h"
#include "game/netplay/wire/Protocol.h"
#include "game/presentation/sound/AudioManager.h"

namespace brawl {

constexpr float kSpawnProtection = 0.5f;  // a new or revived fighter takes no damage for this number of seconds
constexpr float kSendInterval = 0.05f;    // seconds between two messages about damage; deadly hits are sent immediately

void HealthHandler::Created() {
    info = GetComponent<CharacterInformation>();
    controller = GetComponent<Controller>();
    fighting = GetComponent<Fighting>();
    grabbing = GetComponent<GrabHandler>();
    canBeKilledWithoutOwnership = bool(GetComponent<SnakeAI>());
}

void HealthHandler::Start() {
    ai = GetComponent<AI>();
    maxHealth = health;
}

void HealthHandler::Update() {
    float dt = Time::get_deltaTime();
    sinceLavaDamage += dt;
    sinceSpawn += dt;
    sinceDamage += dt;
    if (unsentDamage.damage > 0 && Time::get_time() - mLastSend > kSendInterval) SendUnsentDamage();
    bool isLocal = controller->get_HasControl();
    // In an online match, remote fighters also regenerate on this device. Otherwise, this device wouldn't know their
    // current health when its own fighters hit them. Snakes never regenerate.
    bool isRemoteFighter = MatchmakingHandler::get_IsNetworkMatch() && !canBeKilledWithoutOwnership;
    if (OptionsHolder::regen == 1 && health > 0 && (isLocal || isRemoteFighter))
        health = Clamp(health + ScaleByToughness(dt * 10), 0, 100);
    if (!isLocal) return;
    constexpr float kLowestHeight = -200, kFallDamage = 10000;  // enough damage to kill any fighter
    if (!info || !info->headTransform || info->headTransform->get_position().y >= kLowestHeight) return;
    // In an online match, call TakeDamage, because it also notifies the other devices of the death. Otherwise, the
    // round would never end there.
    if (MatchmakingHandler::get_IsNetworkMatch())
        TakeDamage(kFallDamage, nullptr, DamageType::Other, false);
    else
        Die(0);
}

void HealthHandler::RestoreHealth() {
    const auto defaultHealth = static_cast<float>(GameManager::get_Instance()->RealivePlayerMaxHp);
    health = Corvale::ISceneManager::Get().GetCharHP(controller->global_id, defaultHealth);
    maxHealth = std::max(maxHealth, health);
}

// --- Damage

/// Returns the damage that remains after the fighter's toughness and the "health" option are applied. The regeneration
/// of health is reduced in the same way. Otherwise, tough fighters would recover from a punch too quickly.
float HealthHandler::ScaleByToughness(float damage) {
    return damage * (100 / bossHealthZ) * (100 / static_cast<float>(OptionsHolder::HP));
}

bool HealthHandler::ShouldApplyDamageLocally(const Ref<Controller>& damager, DamageType dmgType) {
    bool isAttackerResponsible = damager && dmgType != DamageType::LocalDamage;
    return isAttackerResponsible ? damager->get_HasControl() : controller->IsLocalFighter();
}

bool HealthHandler::ShouldIgnoreDamage(const Ref<Controller>& damager, DamageType dmgType) {
    if (info && info->isDead) return true;
    if (!Corvale::ISceneManager::Get().CanHurt() || sinceSpawn < kSpawnProtection) return true;
    if (!ShouldApplyDamageLocally(damager, dmgType)) {
        if (damager) engine::Log::Error("Tried to add damage locally but dont have control!");
        return true;
    }
    return !info || health <= 0 || !(GameManager::inFight || GameManager::stillInMenu);
}

bool HealthHandler::TakeDamage(float damage, Ref<Controller> damager, DamageType dmgType, bool playParticles,
                               Vector3 position, Vector3 direction) {
    if (!std::isfinite(damage)) throw std::invalid_argument("damage must be a finite number");
    if (ShouldIgnoreDamage(damager, dmgType)) return false;
    if (damager && damager != controller->damager) {
        if (unsentDamage.damage > 0) SendUnsentDamage();
        controller->damager = damager;
    }

    auto rules = Corvale::ISceneManager::Get();
    float healthBefore = health;
    damage = ScaleByToughness(damage);
    if (Ref<BlockHandler> block = GetComponent<BlockHandler>()) damage *= block->GetProtectedScale();
    int attacker = damager ? damager->global_id : -1;
    damage = rules.GetCharAttackDamage(attacker, controller->global_id, damage);
    // Only log errors of the scripts. Otherwise, they would prevent the damage, and the fighter couldn't die.
    engine::Loop::CallAndLogErrors(*this, "OnFighterHit", [&] {
        CSCallback::CallIfDefined("OnFighterHit", attacker, controller->global_id, damage);
    });
    health -= damage;
    bool killed = healthBefore > 0 && health <= 0;
    if (killed) rules.KillChar(attacker, controller->global_id);
    if (MatchmakingHandler::get_IsNetworkMatch()) {
        unsentDamage = {unsentDamage.damage + damage, dmgType, playParticles, position, direction};
        if (health <= 0 || Time::get_time() - mLastSend > kSendInterval) SendUnsentDamage();
    } else if (killed && (controller->get_HasControl() || canBeKilledWithoutOwnership)) {
        Die(0);
    }
    ApplyDamageSideEffects(damage);
    return true;
}

/// Sends the damage since the last message, so that all devices know the fighter's current health. After a deadly hit,
/// the relay answers with a message that makes the fighter die on all devices, including this one.
void HealthHandler::SendUnsentDamage() {
    if (Ref<NetworkPlayer> network = GetComponent<NetworkPlayer>())
        network->UnitWasDamaged(unsentDamage.damage, health <= 0, unsentDamage.type, unsentDamage.particles,
                                unsentDamage.position, unsentDamage.direction);
    unsentDamage = {};
    mLastSend = Time::get_time();
}

void HealthHandler::TakeDamage(float damage, int from_gid, int to_gid, bool) {
    if (!std::isfinite(damage) || to_gid != controller->global_id || info->isDead) {
        engine::Log::Warning(
            "Ignored damage of {} from fighter {} to fighter {}: the victim is dead, or the message is invalid", damage,
            from_gid, to_gid);
        return;
    }
    if (sinceSpawn < kSpawnProtection) return;
    controller->damager = MultiplayerManager::get_Instance()->GetPlayerController(from_gid);
    // If this device controls the attacker, it has already subtracted the damage.
    if (!controller->damager || !controller->damager->get_HasControl()) health -= damage;
    if (damage == Network::Protocol::kKillingBlow) {
        engine::Log::Info("Killing Blow!!");
        health = 0;
    } else {
        if (health <= 0) engine::Log::Info("DIED LOCALLY, SHOULD NOT DIE!");
        health = Clamp(health, 1, 999);
    }
    engine::Log::Info("Player Got damaged by Player globalid : {}", from_gid);
    if (health <= 0) Die(from_gid);
    ApplyDamageSideEffects(damage);
}

void HealthHandler::ApplyDamageSideEffects(float damage) {
    constexpr float kCryProbability = 0.03f;  // probability that the fighter cries out, per point of damage
    if (health > 0 && sinceDamage > 0.2f && Random::Range(0, 1) < damage * kCryProbability)
        AudioManager::PlayFrom(get_object(), hurtClips, 0.7f);
    if (grabbing) grabbing->grabStrength -= damage / 25;
    if (ai && ai->get_enabled() && ai->reactionHitReset != 0) fighting->counter = ai->reactionHitReset;
    if (sinceDamage > 0.2f) sinceDamage = 0;
    controller->OnTakeDamage(damage);
}

void HealthHandler::DealLavaDamage(Vector3 dir) {
    if (sinceLavaDamage < 0.3f || !ShouldApplyDamageLocally(nullptr)) return;
    sinceLavaDamage = 0;
    PushOnAllDevices(FindOn<Rigidbody, Hip>(get_object()), dir * 200, engine::ForceMode::VelocityChange);
    TakeDamage(35, nullptr, DamageType::Other, false);
}

// --- Death

void HealthHandler::FallOut() { AudioManager::PlayFrom(get_object(), fallOutClips); }

void HealthHandler::Die(int) {
    if (info && info->isDead) return;
    if (info) info->isDead = true;
    if (!fighting) return;
    DropWeaponAndStopActions(true);
    AudioManager::PlayFrom(get_object(), deathClips);
    if (controller->isAI) {
        if (Ref<AI> aiComponent = GetComponent<AI>()) aiComponent->Die();
    } else if (LevelEditor::WorkshopStateHandler::get_IsPlayTestingMode()) {
        CSCallback::CallIfDefined("OnControlCharDie");
    } else if (GameManager::get_Instance()) {
        GameManager::get_Instance()->KillPlayer(controller);
    }
}

void HealthHandler::ForcedDie() {
    if (info) info->isDead = true;
    DeathFlagTime = Time::get_unscaledTime();
    if (Ref<NetworkPlayer> network = GetComponent<NetworkPlayer>(); network && controller->get_HasControl())
        network->UnitWasDamaged(10000, true, DamageType::Other, false, {}, {});
    DropWeaponAndStopActions(false);
}

/// Ends blocking and grabbing, and drops the weapon. Otherwise, the fighter would start the next round with the higher
/// weight of a blocking fighter, and would still hold what it has grabbed.
void HealthHandler::DropWeaponAndStopActions(bool dropOnAllDevices) {
    controller->EndBlock();
    if (grabbing) grabbing->EndGrab();
    if (fighting) fighting->DropWeapon(dropOnAllDevices);
}

bool HealthHandler::DiedWithinSeconds(float time) { return Time::get_unscaledTime() - DeathFlagTime < time; }

Routine HealthHandler::WaitThen(float t, Callback<> a) {
    co_await Seconds{t};
    a();
}

}  // namespace brawl
