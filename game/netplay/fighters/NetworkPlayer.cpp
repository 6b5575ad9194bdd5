/*
 * Runs a fighter's side of an online match on the device that controls it: it samples the fighter
 * and passes its state and events to the other devices. Created collects the components and
 * bodies, Start numbers the bodies, and set_HasLocalControl decides whether physics or received
 * states drive them. From then on Update paces SendState, while damage, falls, throws and forces
 * are sent at the moment they happen. Receivers find a body by its position in mAllRigidBodies, so
 * that list must keep its order and length.
 */
#include "game/netplay/fighters/NetworkPlayer.h"

#include <cmath>

#include "engine/physics/Rigidbody.h"
#include "engine/render/ParticleSystem.h"
#include "game/fighter/body/BodyMarkers.h"
#include "game/fighter/body/Standing.h"
#include "game/fighter/combat/Fighting.h"
#include "game/fighter/combat/GrabHandler.h"
#include "game/fighter/combat/PunchForce.h"
#include "game/fighter/core/CharacterInformation.h"
#include "game/fighter/core/Controller.h"
#include "game/framework/boot/Log.h"
#include "game/framework/lua/CSCallback.h"
#include "game/match/menus/OptionsHolder.h"
#include "game/netplay/MatchmakingHandler.h"
#include "game/netplay/MultiplayerManager.h"
#include "game/netplay/chat/ChatManager.h"
#include "game/netplay/props/RigidBodyIndexHolder.h"
#include "game/netplay/wire/Cly2SvoRpc.h"
#include "game/netplay/wire/CompactValues.h"

namespace brawl {

constexpr float kMessageDelay = 0.05f;  // seconds until a message arrives, approximately

void NetworkPlayer::Created() {
    const Ref<SceneObject>& fighter = get_object();
    mAllRigidBodies = fighter->GetComponentsInChildren<Rigidbody>(true);
    mHipRigidBody = FindOn<Rigidbody, Hip>(fighter);
    mController = GetComponent<Controller>();
    mFighting = GetComponent<Fighting>();
    mHealthHandler = GetComponent<HealthHandler>();
    mStanding = GetComponent<Standing>();
    mPunchForce = GetComponentInChildren<PunchForce>();
    mChatManager = GetComponentInChildren<ChatManager>();
    mDamageParticleSystem = FindOn<ParticleSystem, DamageParticle>(fighter);
    mFallOutParticleSystem = FindOn<ParticleSystem, FallOutPart>(fighter);
    // A script can override the jump distance, the lerp time and the choice of who moves remote
    // fighters, in this order. Without the function, the defaults from the header stay: 2 units,
    // 0.02 seconds and no script.
    if (CSCallback::HasFunction("GetNetPlayerForceSetPosDistance"))
        std::tie(ForceSetPosDistance, mTimeTakenDuringLerp, isLerpUseLuaMethod) =
            CSCallback::Get().CallWithoutSelf<std::tuple<float, float, bool>>("GetNetPlayerForceSetPosDistance", this);
}

void NetworkPlayer::Start() {
    RigidBodyIndexHolder::AssignBodyIndices(*get_object());
    // FollowHolder measures its pull from this position. Without a start value, a fighter held
    // before its first state arrives would be pulled towards the origin.
    lastPackagePosition = get_object()->get_position();
    hasStarted = true;
}

// --- Identity and control

void NetworkPlayer::InitNetworkSpawnID(int networkSpawnID) { mNetworkSpawnID = networkSpawnID; }
// Throws until InitNetworkSpawnID has been called. Methods of this class that read the field
// directly skip this check.
int NetworkPlayer::get_NetworkSpawnID() {
    if (mNetworkSpawnID == MAX_NETWORK_SPAWNID) throw std::logic_error("Network spawnid is default value! Not inited!");
    return mNetworkSpawnID;
}

bool NetworkPlayer::get_HasLocalControl() { return mHasLocalControl; }
// Without local control the bodies become kinematic, so physics doesn't move the fighter before
// its first state arrives. SyncClientState then releases them.
void NetworkPlayer::set_HasLocalControl(bool to) {
    mHasLocalControl = to;
    SetBodiesKinematic(!to);
}
void NetworkPlayer::SetBodiesKinematic(bool isKinematic) {
    // A missing body is skipped but keeps its place in the list, because removing it would shift
    // the numbers of the bodies after it.
    for (const Ref<Rigidbody>& body : mAllRigidBodies)
        if (body) body->isKinematic = isKinematic;
}

void NetworkPlayer::TakeLocalControl() {
    set_HasLocalControl(true);
    for (const Ref<SceneObject>& marker : {mHelpSphere, mHelpPredictionSphere})
        if (marker) marker->SetActive(false);
    if (mChatManager && MatchmakingHandler::get_IsNetworkMatch()) mChatManager->set_enabled(true);
}

// An inactive fighter sends no states, since Update returns early. Movement type 0 replaces
// whatever movement was last set.
void NetworkPlayer::SetActive(bool active) {
    mIsActive = active;
    if (!active) mController->SetNewMovementType(0);
}
// Replaces the remaining count instead of adding to it. FixedStep counts it down, and received
// positions don't move the fighter until it reaches 0.
void NetworkPlayer::DelaySyncingBy(int nrOfFrames) { mDontSyncForFrames = nrOfFrames; }
void NetworkPlayer::FlushChannels() {
    // Each slot has two neighbouring channels: slot 0 uses 2 and 3, slot 1 uses 4 and 5.
    MultiplayerManager::FlushChannel(2 * mNetworkSpawnID + 2);
    MultiplayerManager::FlushChannel(2 * mNetworkSpawnID + 3);
}
Ref<ParticleSystem> NetworkPlayer::get_FallOutParticleSystem() { return mFallOutParticleSystem; }

void NetworkPlayer::SyncClientChat(const std::vector<uint8_t>& data) {
    if (OptionsHolder::chat == 1 || !mChatManager) return;
    std::string message(data.begin(), data.end());
    Log::Info("Recieving chat message: " + message);
    mChatManager->Talk(message);
}

// --- Sending the state of the fighter, fifty times a second

void NetworkPlayer::Update() {
    if (!mHasLocalControl || !mIsActive) return;
    mCurrentSendTickCount += Time::get_unscaledDeltaTime();
    if (!Time::Reached(mCurrentSendTickCount, mSendRate)) return;
    // Keeps the time beyond the last interval, so that the average rate doesn't depend on the
    // frame rate. After a frame of 0.05 seconds, one state is sent and 0.01 seconds remain; missed
    // states are not made up for. The rounding term matches a count just below the interval that
    // already passes as reached, and the maximum prevents a tiny negative rest.
    mCurrentSendTickCount =
        std::max(0.0f, std::fmod(mCurrentSendTickCount + Time::kRounding, mSendRate) - Time::kRounding);
    if (MatchmakingHandler::get_IsNetworkMatch()) SendState();
}

Vector3 NetworkPlayer::get_meanPosition() {
    Vector3 sum;
    int count = 0;
    for (const Ref<Rigidbody>& body : mAllRigidBodies) {
        if (!body) continue;
        sum += body->get_object()->get_position();
        ++count;
    }
    // Without any body, the position of the object itself is used, which also avoids a division by
    // zero.
    return count > 0 ? sum / static_cast<float>(count) : get_object()->get_position();
}

/// Returns the average velocity of all bodies. The hip alone would be wrong: a hit moves it at 200 units per second for
/// a moment, and the remote fighters would fly away.
Vector3 NetworkPlayer::get_meanVelocity() {
    Vector3 sum;
    for (const Ref<Rigidbody>& body : mAllRigidBodies)
        if (body) sum += body->get_velocity();
    return sum / static_cast<float>(std::max<size_t>(mAllRigidBodies.size(), 1));
}

void NetworkPlayer::SendState() {
    // Sends where the fighter will probably be when the message arrives. At height 10 and rising
    // at 20 units per second, it sends 10 + 20 * 0.05 = 11.
    ShortVector2 position(get_meanPosition() + get_meanVelocity() * kMessageDelay, false);
    ByteVector2 lookDirection(mController->get_LookRotation());
    int stickY = ShortVector2(Vector2(mController->GetPlayerActionsMovementY(), 0)).get_X();
    int movement = mController->get_MovementState(), fightState = mFighting->get_FightState();
    int weapon = mFighting->get_CurrentWeaponIndex(), ownId = mController->global_id;
    // The flags share a byte with the movement type, so the type must stay below 32. Type 3 of a
    // lying fighter becomes 3 + 128 = 131, and SyncClientState removes the flags again to get 3.
    if (mController->info && mController->info->sinceFallen < 0) movement |= kLiesFlag;
    if (Ref<GrabHandler> grabHandler = GetComponent<GrabHandler>()) {
        // Reading the flag also clears it, so one grab is reported in a single state and its
        // effects don't start again with each following state.
        if (std::exchange(grabHandler->hasGrabbed, false)) movement |= kGrabsFlag;
        if (std::exchange(grabHandler->hasThrown, false)) movement |= kThrowsFlag;
    }
    // Between attacks, the shots of the last attack are sent again after each state. The other devices ignore them.
    if (fightState == static_cast<int>(Fighting::FightingState::Attacking)) mShots = mFighting->GetProjectilePackages();
    // Everything above is read before this call, so the cleared flags and the fight state are the
    // same however often the lambda runs.
    SendToMatch([&](auto& rpc, int) {
        // The state must go before the shots, because SyncProjectilePackage fires a shot only
        // while the fight state set by this message is "Attacking".
        rpc.SendPlayerFightingState(ownId, position.get_X(), position.get_Y(), lookDirection.get_X(),
                                    lookDirection.get_Y(), stickY, movement, fightState, weapon);
        for (const ProjectilePackageStruct& shot : mShots)
            rpc.SendProjectilePackage(ownId, shot.shootPosition.x, shot.shootPosition.y, shot.shootVector.x,
                                      shot.shootVector.y, weapon);
    });
}

// --- Sending events

/// Sends damage to the other devices. The device that controls the attacker sends a hit. If there was no attacker, or
/// if the damage type is LocalDamage, the device of the victim sends the damage. The last attacker gets the kill, even
/// if another device sends it.
void NetworkPlayer::UnitWasDamaged(float damage, bool killingBlow, DamageType dmgType, bool playParticles, Vector3,
                                   Vector3 particleDirection) {
    Ref<Controller> lastAttacker = mController->damager;  // the last attacker, who may not have caused this damage
    // If this device controls the last attacker, that fighter is the sender; otherwise it is the
    // victim. A device that controls neither of them stops at the next check, so the damage isn't
    // reported by every device.
    Ref<Controller> sender = lastAttacker && lastAttacker->get_HasControl() ? lastAttacker : mController;
    if (!sender->get_HasControl()) return;
    // When a victim dies on its own device after a remote fighter hit it, the victim is the sender
    // but the remote fighter is named as the attacker.
    Ref<Controller> attacker = killingBlow && lastAttacker ? lastAttacker : sender;
    SendToMatch([&](auto& rpc, int) {
        // A kill sends a marker instead of the amount. SyncClienthealth sets the health to 0 on
        // this marker, so a different health value there can't keep the victim alive.
        rpc.UnitWasDamaged(sender->global_id, attacker->global_id, mController->global_id,
                           killingBlow ? Network::Protocol::kKillingBlow : damage, playParticles, particleDirection.y,
                           particleDirection.z, static_cast<uint8_t>(dmgType),
                           MultiplayerManager::get_CurBattleCount());
    });
}

void NetworkPlayer::FallOut(Quaternion rot, Vector3 point) {
    SendToMatch([&](auto& rpc, int) {
        rpc.FallOut(mController->global_id, rot.x, rot.y, rot.z, rot.w, point.x, point.y, point.z,
                    MultiplayerManager::get_CurBattleCount());
    });
}

void NetworkPlayer::ThrowWeapon(bool justDrop, int index, Vector3 position, Vector3 rotation, Vector3 aimVector,
                                int player_global_id) {
    ShortVector2 sentPosition(position, false);
    // Only y and z of the rotation are sent; x is lost.
    ByteVector2 sentRotation(Vector2(rotation.y, rotation.z)), sentAim(aimVector);
    SendToMatch([&](auto& rpc, int) {
        rpc.RequestingWeaponThrow(player_global_id, justDrop, index, sentPosition.get_X(), sentPosition.get_Y(),
                                  sentRotation.get_X(), sentRotation.get_Y(), sentAim.get_X(), sentAim.get_Y(),
                                  MultiplayerManager::get_CurBattleCount());
    });
}

void NetworkPlayer::DropWeapon(int index, Vector3 position, Vector3 rotation) {
    ShortVector2 sentPosition(position, false);
    ByteVector2 sentRotation(Vector2(rotation.y, rotation.z));
    // Unlike a throw, a drop goes through the MultiplayerManager and names no player.
    MultiplayerManager::get_Instance()->OnPlayerRequestingWeaponDrop(index, sentPosition.get_X(), sentPosition.get_Y(),
                                                                     sentRotation.get_X(), sentRotation.get_Y());
}

void NetworkPlayer::WonWithRicochet() {
    SendToMatch([&](auto& rpc, int connection) { rpc.WonWithRicochet(connection, mController->global_id); });
}

void NetworkPlayer::SendAddedForce(int index, Vector3 force, int mode) {
    // SyncAddedForce decodes with FromCompactForce, so this conversion must remain its
    // counterpart. Lava forces use a different scale, which SyncAddedLavaForce reads as
    // hundredths, so the two messages can't be exchanged.
    ByteVector2 compactForce = ToCompactForce(force);
    SendToMatch([&](auto& rpc, int connection) {
        rpc.SendAddedForce(connection, mController->global_id, index, compactForce.get_X(), compactForce.get_Y(), mode);
    });
}
void NetworkPlayer::SendAddedLavaForce(int index, Vector3 force, int mode) {
    ByteVector2 compactForce(force);
    SendToMatch([&](auto& rpc, int connection) {
        rpc.SendAddedLavaForce(connection, mController->global_id, index, compactForce.get_X(), compactForce.get_Y(),
                               mode);
    });
}
void NetworkPlayer::SendAddedForceAndPlayBlock(int index, Vector3 force, int mode, int playerIndex) {
    SendToMatch([&](auto& rpc, int connection) {
        // This force is sent uncompressed and with its x component. "playerIndex" selects the
        // player for whom the receiver triggers the block, while "index" is still the body.
        rpc.SendAddedForceAndPlayBlock(connection, mController->global_id, index, force.x, force.y, force.z, mode,
                                       playerIndex);
    });
}

}  // namespace brawl
