/*
 * Moves a snake by adding forces to its body parts, and lets it hunt fighters. Update always makes
 * the waves, and then either wanders and looks for a target, or follows the one it has.
 * FollowTarget leads to HoldAndBiteTarget when the victim is close, and from there to BiteTarget
 * after a short time. Offline, ChooseTarget sets the target itself. Online, the host announces its
 * choice, and NetworkForceNewTarget sets the target, so the snake wanders until then.
 */
#include "game/fighter/opponents/SnakeAI.h"

#include <cmath>

#include "engine/console/Log.h"
#include "engine/physics/Rigidbody.h"
#include "engine/render/LineRenderer.h"
#include "game/arena/Damage.h"
#include "game/arena/shots/DamageSource.h"
#include "game/fighter/body/BodyMarkers.h"
#include "game/fighter/core/CharacterInformation.h"
#include "game/fighter/core/Controller.h"
#include "game/framework/boot/GameEntry.h"
#include "game/framework/resources/ResourceComponent.h"
#include "game/match/flow/ControllerHandler.h"
#include "game/match/flow/GameManager.h"
#include "game/netplay/MatchmakingHandler.h"
#include "game/netplay/MultiplayerManager.h"
#include "game/netplay/fighters/NetworkPlayer.h"
#include "game/netplay/props/NetworkSyncableObject.h"

namespace brawl {

using engine::ForceMode;

constexpr float kFollowTime = 1, kReactionTime = 0.4f;  // in seconds
// Strength with which a snake pulls its victim. If playerForceMultiplier is 1, the acceleration is 600 units/s².
constexpr float kGrip = 30000;

void SnakeAI::Created() {
    healHandler = GetComponent<HealthHandler>();
    info = GetComponent<CharacterInformation>();
    holder = GetComponent<DamagerHolder>();
    if (Ref<SceneObject> line = get_object()->Find("snakeRenderer")) snakeRender = line->GetComponent<LineRenderer>();
    LoadSkin();
}

void SnakeAI::LoadSkin() {
    if (!snakeRender || !GameEntry::Resource) return;
    auto onSuccess = [this](auto... result) { LoadMaterialSuccess(result...); };
    auto onFailure = [this](auto... result) { LoadMaterialFailed(result...); };
    GameEntry::Resource->LoadAsset("Assets/2 Materials/Snake.mat", nullptr, 0,
                                   {{this, "skin", onSuccess}, {.failure = {this, "skin", onFailure}}});
}

void SnakeAI::LoadMaterialSuccess(std::string, Ref<Object> asset, float, std::any) {
    // The cast gives null for an asset of another type, and the snake then keeps the material it
    // has.
    if (auto* skin = dynamic_cast<Material*>(asset.get()); skin && snakeRender) snakeRender->sharedMaterial = skin;
}

void SnakeAI::LoadMaterialFailed(std::string, LoadResourceStatus, std::string reason, std::any) {
    engine::Log::Error("加载蛇材质出错:{}", reason);
}

/// Chooses random speeds for this snake. In an online match, they are calculated from the snake's network index
/// instead, so that the snake moves in the same way on all devices.
void SnakeAI::SetStats() {
    auto networkObject = GetComponent<NetworkSyncableObject>();
    bool isShared = networkObject && MatchmakingHandler::get_IsNetworkMatch();
    constexpr float kGoldenRatio = 0.618f;  // makes consecutive indices give very different values
    // Index 3 gives 1.854, of which 0.854 remains, and index 4 gives 0.472. With 0.854,
    // randomOffset becomes 8, the factor for movementSpeed about 1.07, and randomSpeed about 1.74.
    float fixedFraction = isShared ? std::fmod(static_cast<float>(networkObject->get_Index()) * kGoldenRatio, 1.0f) : 0;
    auto chooseBetween = [&](float from, float to) {
        return isShared ? from + (to - from) * fixedFraction : Random::Range(from, to);
    };
    randomOffset = std::floor(chooseBetween(0, 10));
    movementSpeed *= chooseBetween(0.9f, 1.1f);
    randomSpeed = chooseBetween(0.25f, 2);
}

void SnakeAI::Start() {
    SetStats();
    if (Ref<GameManager> match = GameManager::get_Instance())
        match->OnMatchEnded.Add({this, "OnMatchEnded", [this] { OnMatchEnded(); }});
}

void SnakeAI::Disabled() {
    if (Ref<GameManager> match = GameManager::get_Instance())
        match->OnMatchEnded.Remove({this, "OnMatchEnded", nullptr});
}

void SnakeAI::OnMatchEnded() {}

void SnakeAI::Update() {
    lifeCounter += Time::get_deltaTime();
    if (lifeCounter < 0.5f || info->isDead || healHandler->health <= 0) return;
    // Drops the target after a second of following, even if it is still close. The snake can so
    // switch to a fighter that has come nearer. It wanders in this frame, and ChooseTarget runs at
    // its end.
    if (snakeCounter > kFollowTime) {
        snakeCounter = 0;
        target = nullptr;
    }
    MoveInWaves();
    if (!target || (targetInformation && targetInformation->isDead)) {
        Wander();
        ChooseTarget();
    } else {
        FollowTarget();
    }
}

/// Moves the body in waves that run from the head to the tail.
void SnakeAI::MoveInWaves() {
    // The phase falls as time passes, so a crest moves to higher indices, which means towards the
    // tail. Neighboring parts are 1 radian apart, so a full wave spans about six parts.
    float wavePhase = (lifeCounter + randomOffset) * -15 * randomSpeed;
    // Apply gravity only in frames with a fixed step. In slow motion, several frames belong to one step, and their
    // forces would add up.
    bool applyGravity = Time::get_frameHasFixedStep();
    for (size_t i = 0; i < rigs.size(); ++i) {
        if (!rigs[i]) continue;
        // The term in parentheses runs from -1.3 to 0.7, so the waves push down more than up on
        // average. In a frame of 0.02 seconds, the lift lies between -78 and 42.
        float lift = (std::cos(static_cast<float>(i) + wavePhase) - 0.3f) * Time::get_deltaTime() * 3000;
        rigs[i]->AddForce(Vector3::up * (lift - (applyGravity ? gravity : 0)), ForceMode::Acceleration);
    }
}

void SnakeAI::Wander() {
    float now = lifeCounter + randomOffset, dt = Time::get_deltaTime();
    mainRig->AddForce(Vector3::forward * (std::cos(now * randomSpeed) * dt * 4000), ForceMode::Acceleration);
    // The factor cos + 1 lies between 0 and 2, so this force never changes its sign, unlike the
    // one along the z axis. Coming down is left to gravity and the waves.
    mainRig->AddForce(Vector3::up * (dt * (std::cos(now + 100) + 1) * movementSpeed * 0.3f), ForceMode::Acceleration);
}

void SnakeAI::ChooseTarget() {
    // Starts with the largest allowed distance, so that the loop needs no separate range check. A
    // targetRange above 100 has no further effect.
    float nearestDistance = std::min(100.0f, targetRange);
    Ref<Controller> nearestFighter;
    for (const Ref<Controller>& fighter : ControllerHandler::get_players()) {
        if (!fighter || fighter->inactive || fighter->info->isDead || !fighter->get_Hip()) continue;
        float distance = Distance(fighter->get_Hip()->get_position(), mainRig->get_object()->get_position());
        if (distance >= nearestDistance) continue;
        nearestDistance = distance;
        nearestFighter = fighter;
    }
    if (!nearestFighter) return;
    targetInformation = nearestFighter->info;
    mTargetController = nearestFighter;
    auto networkObject = GetComponent<NetworkSyncableObject>();
    // Offline, the snake can follow the fighter at once. Online, "target" stays empty here on all
    // devices, and only the host reports its choice, because devices may see different fighters as
    // the nearest.
    if (!networkObject || !MatchmakingHandler::get_IsNetworkMatch())
        target = nearestFighter->get_Hip()->GetComponent<Rigidbody>();
    else if (MultiplayerManager::get_IsServer())
        networkObject->NewSnakeTarget(static_cast<uint8_t>(nearestFighter->get_NetworkPlayer()->get_NetworkSpawnID()));
}

void SnakeAI::NetworkForceNewTarget(Ref<Controller> controller) {
    // Cleared before the check, so that an empty controller releases the old target.
    target = nullptr;
    if (!controller) return;
    snakeCounter = 0;  // gives the snake the full time to follow the new target
    target = FindOn<Rigidbody, Hip>(controller->get_object());
    targetInformation = controller->info;  // the snake bites this fighter, even if another one is closer on this device
    mTargetController = controller;
    engine::Log::Info("New Snake target Assigned! {}", controller->get_name());
}

void SnakeAI::FollowTarget() {
    float dt = Time::get_deltaTime();
    snakeCounter += dt;
    Vector3 toTarget = target->get_object()->get_position() - mainRig->get_object()->get_position();
    // The push has the same strength at any distance; only its direction along z depends on the
    // target. The snake is pushed up towards a higher target, but not down towards a lower one.
    Vector3 push = Vector3::forward * (toTarget.z < 0 ? -movementSpeed : movementSpeed);
    if (toTarget.y > 0) push += Vector3::up * (movementSpeed * 0.5f);
    mainRig->AddForce(push * dt, ForceMode::Acceleration);

    float distance = toTarget.get_magnitude();
    // The bite zone reaches 0.5 units beyond the zone in which the victim is pulled. With
    // rangeMultiplier = 1, a victim at 1.3 isn't held, but the time until the bite still runs. The
    // division by -distance gives a unit vector from the victim to the snake, and the check before
    // it avoids a division by zero. Outside the zone, the time runs backwards instead of
    // restarting: 0.3 seconds near and 0.1 away leave 0.2.
    if (distance < rangeMultiplier + 0.5f)
        HoldAndBiteTarget(distance < 0.00001f ? Vector3() : toTarget / -distance, distance);
    else if (reactionCounter > 0)
        reactionCounter -= dt;
}

/// Pulls the victim closer, and bites it after a moment.
void SnakeAI::HoldAndBiteTarget(Vector3 directionToSnake, float distance) {
    float dt = Time::get_deltaTime(), grip = dt * kGrip;
    if (distance < rangeMultiplier) {
        target->AddForce(directionToSnake * (playerForceMultiplier * grip), ForceMode::Acceleration);
        target->AddForce(Vector3::down * (playerForceMultiplierUp * grip), ForceMode::Acceleration);
    }
    reactionCounter += dt;
    if (reactionCounter > kReactionTime) BiteTarget(directionToSnake);
}

void SnakeAI::BiteTarget(Vector3 directionToSnake) {
    Ref<Controller> owner = holder && holder->damager
                                ? MultiplayerManager::get_Instance()->GetPlayerController(holder->damager->global_id)
                                : nullptr;
    Ref<Controller> responsibleFighter = owner ? owner : mTargetController;
    // One device carries out the bite: that of the weapon's owner, or that of the victim if the
    // snake has no owner. Without this check, several devices would deal the damage of the same
    // bite.
    if (!responsibleFighter || !responsibleFighter->IsLocalFighter()) return;
    reactionCounter = 0;
    // The absolute value makes the bite throw the victim away even if playerForceMultiplier is
    // negative. A multiplier of 1 gives a strength of 0.5: the victim gets 125 units/s away from
    // the snake, and the head follows in the same direction with 25.
    float strength = std::abs(playerForceMultiplier) * 0.5f;
    target->AddForce(directionToSnake * (strength * -250), ForceMode::VelocityChange);
    mainRig->AddForce(directionToSnake * (strength * -50), ForceMode::VelocityChange);
    // The victim is mTargetController, which is set wherever "target" is set. The owner is named
    // only as the source of the damage.
    DealDamage(mTargetController->get_HeaderHandler(),
               {.damage = 5 * damageMultiplier,
                .damager = owner,
                .weapon = holder ? holder->fromWeaponId : CommonDefinition::NoneWeaponId,
                .cause = RecordAttack::snake});
}

}  // namespace brawl
