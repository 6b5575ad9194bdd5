#include "game/fighter/body/HealthHandler.h"

#include "engine/audio/AudioClip.h"
#include "engine/console/Log.h"
#include "engine/physics/Rigidbody.h"
#include "game/arena/Strike.h"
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
#include "game/presentation/sound/AudioManager.h"

namespace brawl {

constexpr float kSpawnGrace = 0.5f;
constexpr float kBetweenReports = 0.05f;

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
    if (untold.damage > 0 && Time::get_time() - mLastSend > kBetweenReports) TellOthers();
    bool isOurs = controller->get_HasControl();
    // Online also that of others' fighters: whoever strikes them decides here whether it was the last blow
    if (OptionsHolder::regen == 1 && health > 0 && (isOurs || MatchmakingHandler::get_IsNetworkMatch()))
        health = Clamp(health + Scaled(dt * 10), 0, 100);
    if (!isOurs) return;
    constexpr float kBottomOfTheWorld = -200, kMoreThanAnybodyHas = 10000;
    if (!info || !info->headTransform || info->headTransform->get_position().y >= kBottomOfTheWorld) return;
    if (MatchmakingHandler::get_IsNetworkMatch())  // or the others would wait for him for ever
        TakeDamage(kMoreThanAnybodyHas, nullptr, DamageType::Other, false);
    else
        Die(0);
}

void HealthHandler::Refill() {
    const auto usual = static_cast<float>(GameManager::get_Instance()->RealivePlayerMaxHp);
    health = Corvale::ISceneManager::Get().GetCharHP(controller->global_id, usual);
    maxHealth = std::max(maxHealth, health);
}

// --- Damage

/// Tough fighters and the health option make everything smaller.
float HealthHandler::Scaled(float damage) {
    return damage * (100 / bossHealthZ) * (100 / static_cast<float>(OptionsHolder::HP));
}

bool HealthHandler::IsDoneHere(const Ref<Controller>& damager, DamageType dmgType) {
    bool byAttacker = damager && dmgType != DamageType::LocalDamage;
    return byAttacker ? damager->get_HasControl() : controller->ActsHere();
}

bool HealthHandler::Refuses(const Ref<Controller>& damager, DamageType dmgType) {
    if (info && info->isDead) return true;
    if (!Corvale::ISceneManager::Get().CanHurt() || sinceSpawn < kSpawnGrace) return true;
    if (!IsDoneHere(damager, dmgType)) {
        if (damager) engine::Log::Error("Tried to add damage locally but dont have control!");
        return true;
    }
    return !info || health <= 0 || !(GameManager::inFight || GameManager::stillInMenu);
}

bool HealthHandler::TakeDamage(float damage, Ref<Controller> damager, DamageType dmgType, bool playParticles,
                               Vector3 position, Vector3 direction) {
    if (!std::isfinite(damage)) throw std::invalid_argument("damage that is no finite number");
    if (Refuses(damager, dmgType)) return false;
    if (damager && damager != controller->damager) {
        if (untold.damage > 0) TellOthers();
        controller->damager = damager;
    }

    auto rules = Corvale::ISceneManager::Get();
    float before = health;
    damage = Scaled(damage);
    if (Ref<BlockHandler> block = GetComponent<BlockHandler>()) damage *= block->GetProtectedScale();
    int attacker = damager ? damager->global_id : -1;
    damage = rules.GetCharAttackDamage(attacker, controller->global_id, damage);
    health -= damage;
    bool killed = before > 0 && health <= 0;
    if (killed) rules.KillChar(attacker, controller->global_id);
    if (MatchmakingHandler::get_IsNetworkMatch()) {
        untold = {untold.damage + damage, dmgType, playParticles, position, direction};
        if (health <= 0 || Time::get_time() - mLastSend > kBetweenReports) TellOthers();
    } else if (killed && (controller->get_HasControl() || canBeKilledWithoutOwnership)) {
        Die(0);
    }
    Suffer(damage);
    return true;
}

/// All harm since the last time, so that nobody's count is left behind. Who dies here dies everywhere when the message
/// is back.
void HealthHandler::TellOthers() {
    if (Ref<NetworkPlayer> network = GetComponent<NetworkPlayer>())
        network->UnitWasDamaged(untold.damage, health <= 0, untold.type, untold.particles, untold.position,
                                untold.direction);
    untold = {};
    mLastSend = Time::get_time();
}

void HealthHandler::TakeDamage(float damage, int from_gid, int to_gid, bool) {
    if (!std::isfinite(damage) || to_gid != controller->global_id || info->isDead) {
        engine::Log::Warning("Ignored damage {} from {} for {}", damage, from_gid, to_gid);
        return;
    }
    if (sinceSpawn < kSpawnGrace) return;
    controller->damager = MultiplayerManager::get_Instance()->GetPlayerController(from_gid);
    if (!controller->damager || !controller->damager->get_HasControl()) health -= damage;  // else it was taken off here
    if (damage == kKillingBlow) {
        engine::Log::Info("Killing Blow!!");
        health = 0;
    } else {
        if (health <= 0) engine::Log::Info("DIED LOCALLY, SHOULD NOT DIE!");
        health = Clamp(health, 1, 999);
    }
    engine::Log::Info("Player Got damaged by Player globalid : {}", from_gid);
    if (health <= 0) Die(from_gid);
    Suffer(damage);
}

void HealthHandler::Suffer(float damage) {
    constexpr float kOuch = 0.03f;  // a punch of 10 makes one in three cry out
    if (health > 0 && sinceDamage > 0.2f && Random::Range(0, 1) < damage * kOuch)
        AudioManager::PlayFrom(get_object(), hurtClips, 0.7f);
    if (grabbing) grabbing->grabStrength -= damage / 25;
    if (ai && ai->get_enabled() && ai->reactionHitReset != 0) fighting->counter = ai->reactionHitReset;
    if (sinceDamage > 0.2f) sinceDamage = 0;
    controller->OnTakeDamage(damage);
}

void HealthHandler::DealLavaDamage(Vector3 dir) {
    if (sinceLavaDamage < 0.3f || !IsDoneHere(nullptr)) return;
    sinceLavaDamage = 0;
    Push(FindOn<Rigidbody, Hip>(get_object()), dir * 200, engine::ForceMode::VelocityChange);
    TakeDamage(35, nullptr, DamageType::Other, false);
}

// --- The end

void HealthHandler::FallOut() { AudioManager::PlayFrom(get_object(), fallOutClips); }

void HealthHandler::Die(int) {
    if (info && info->isDead) return;
    if (info) info->isDead = true;
    if (!fighting) return;
    LetGo(true);
    AudioManager::PlayFrom(get_object(), deathClips);
    if (controller->isAI) {
        if (Ref<AI> driver = GetComponent<AI>()) driver->Die();
    } else if (LevelEditor::WorkshopStateHandler::get_IsPlayTestingMode()) {
        CSCallback::CallIfThere("OnControlCharDie");
    } else if (GameManager::get_Instance()) {
        GameManager::get_Instance()->KillPlayer(controller);
    }
}

void HealthHandler::ForcedDie() {
    if (info) info->isDead = true;
    DeathFlagTime = Time::get_unscaledTime();
    if (Ref<NetworkPlayer> network = GetComponent<NetworkPlayer>(); network && controller->get_HasControl())
        network->UnitWasDamaged(10000, true, DamageType::Other, false, {}, {});
    LetGo(false);
}

/// A block would make it come back ten times as heavy, and a grip hold others for good.
void HealthHandler::LetGo(bool networkSpawn) {
    controller->EndBlock();
    if (grabbing) grabbing->EndGrab();
    if (fighting) fighting->DropWeapon(networkSpawn);
}

bool HealthHandler::DiedWithinSeconds(float time) { return Time::get_unscaledTime() - DeathFlagTime < time; }

Routine HealthHandler::WaitThen(float t, Callback<> a) {
    co_await Seconds{t};
    a();
}

}  // namespace brawl
