#include "game/netplay/props/NetworkSyncableObject.h"

#include <cmath>

#include "engine/physics/Joint.h"
#include "engine/physics/Rigidbody.h"
#include "game/arena/movers/MoveAlongPathUsingForce.h"
#include "game/arena/movers/Mover.h"
#include "game/arena/weapons/WeaponPickUp.h"
#include "game/fighter/core/Controller.h"
#include "game/fighter/opponents/SnakeAI.h"
#include "game/framework/boot/Log.h"
#include "game/framework/lua/CSCallback.h"
#include "game/framework/util/SceneMarkers.h"
#include "game/match/flow/GameManager.h"
#include "game/netplay/MatchmakingHandler.h"
#include "game/netplay/MultiplayerManager.h"
#include "game/netplay/fighters/NetworkPlayer.h"
#include "game/netplay/props/RigidBodyIndexHolder.h"
#include "game/netplay/wire/Cly2SvoRpc.h"
#include "game/netplay/wire/CompactValues.h"

namespace brawl {

constexpr float kMinHeight = -50;  // objects below this height have fallen out of the arena and never return
// The time on the host in seconds, as far as the received updates show it. It stops while no updates arrive, so that no
// object disappears because of a bad connection.
static double hostTime = 1;

void NetworkSyncableObject::Created() {
    if (!mObjectToSync) mObjectToSync = get_object();
    if (!MatchmakingHandler::get_IsNetworkMatch()) return;
    mUpdateIndex = UpdateIndexHandler::get_UPDATE_INDEX();
    mSendRate = 1 / mSendRatePerSecond;
    // Fighters send their state in NetworkPlayer.
    bool isFighter = GetComponent<NetworkPlayer>() && !m_HardSync;
    if (GetComponent<MoveAlongPathUsingForce>() || isFighter) m_OnlyRecieveInitState = true;
    if (CSCallback::HasFunction("GetNetSyncableObjectForceSetPosDistance"))
        std::tie(needForceSetPos, ForceSetPosDistance) =
            CSCallback::Get().CallWithoutSelf<std::tuple<bool, float>>("GetNetSyncableObjectForceSetPosDistance", this);
}

int NetworkSyncableObject::get_Index() { return m_Index; }
Vector3 NetworkSyncableObject::get_syncedPosition() { return mObjectToSync->get_position(); }
bool NetworkSyncableObject::IsClient() { return !MultiplayerManager::IsHostOrOffline(); }
bool NetworkSyncableObject::IsSyncEnabled() {
    return mIsListening && mObjectToSync && MatchmakingHandler::get_IsNetworkMatch();
}

void NetworkSyncableObject::InitNetworkIndex(int syncIndex, bool syncRotation, float dontSyncForSeconds) {
    mFlyingUntil = Time::get_time() + dontSyncForSeconds;
    m_SyncRotation = syncRotation;
    m_Index = syncIndex;
    mAllRigidBodies = RigidBodyIndexHolder::AssignBodyIndices(*get_object());
    if (IsClient()) SetRemovalTimerEnabled(false);
    m_EndPos = get_syncedPosition();
    mIsListening = true;
}

void NetworkSyncableObject::Init() {
    if (m_Index != kNoIndex) MultiplayerManager::get_Instance()->AddSyncableObject(m_Index, this);
    InitNetworkIndex(m_Index, m_SyncRotation, 0);
    if (IsClient()) DisableAllRigidBodies();
}

/// Stops the physics simulation of the bodies, because clients copy the positions from the host. Skips inactive bodies,
/// for example the splinters inside a crate: every device simulates them itself.
void NetworkSyncableObject::DisableAllRigidBodies() {
    if (m_HardSync || m_OnlyRecieveInitState) return;
    for (const Ref<Rigidbody>& body : mAllRigidBodies) {
        if (!body || body->isKinematic || !body->get_object()->get_activeInHierarchy()) continue;
        body->isKinematic = true;
        mDisabledBodies.push_back(body);
    }
}

/// Switches the timer on or off that removes a weapon after a while. Only the host uses this timer, because other
/// devices may be slower.
void NetworkSyncableObject::SetRemovalTimerEnabled(bool isEnabled) {
    Ref<RemoveAfterSeconds> removalTimer = GetComponent<RemoveAfterSeconds>();
    Ref<WeaponPickUp> weapon = GetComponent<WeaponPickUp>();
    if (removalTimer && weapon && !weapon->unEnding) removalTimer->set_enabled(isEnabled);
}

/// Starts to simulate the object, because this device has become the host. Removes joints whose ends are apart, because
/// they have broken on the previous host.
void NetworkSyncableObject::StartSimulationAsHost() {
    constexpr float kMaxJointGap = 0.5f;
    for (const Ref<engine::Joint>& joint : GetComponentsInChildren<engine::Joint>())
        if (joint->get_anchorDistance() > kMaxJointGap) Scene::Destroy(joint);
    SetRemovalTimerEnabled(true);
    EnableDisabledBodies();
}

void NetworkSyncableObject::EnableDisabledBodies() {
    if (Ref<Mover> mover = GetComponent<Mover>()) Scene::Destroy(mover);
    for (const Ref<Rigidbody>& body : std::exchange(mDisabledBodies, {}))
        if (body) body->isKinematic = false;
    mIsLerping = false;
}

// --- Objects that a fighter holds

void NetworkSyncableObject::FollowHolder() {
    if (!IsClient() || !IsSyncEnabled()) return;
    constexpr float kHoldSeconds = 0.1f;
    mHeldUntil = Time::get_time() + kHoldSeconds;
    if (!mDisabledBodies.empty()) EnableDisabledBodies();
}

/// Sends a force that pulls the host's object to the position on this device. The damping keeps it from swinging.
void NetworkSyncableObject::SendPullForceToHost(Vector3 hostVelocity) {
    constexpr float kCatchUpSeconds = 0.3f;  // time to reach the position
    const Ref<Rigidbody>& body = mAllRigidBodies.front();
    Vector3 difference = get_syncedPosition() - m_EndPos;
    ByteVector2 compactForce = ToCompactForce((difference / kCatchUpSeconds - hostVelocity * 0.5f) * body->mass);
    SendToMatch([&](auto& rpc, int connection) {
        rpc.SyncalbeOjbAddedForce(connection, m_Index, 0, compactForce.get_X(), compactForce.get_Y(),
                                  static_cast<int>(engine::ForceMode::Impulse),
                                  MultiplayerManager::get_CurBattleCount());
    });
}

// --- Platforms on a path: only the point to which they move is synchronized

void NetworkSyncableObject::Start() {
    Ref<MoveAlongPathUsingForce> path = GetComponent<MoveAlongPathUsingForce>();
    if (!MatchmakingHandler::get_IsNetworkMatch() || !m_OnlyRecieveInitState || !path) return;
    if (IsClient() && mHasRecievedHelloPackage) return;
    if (IsClient()) Log::Info("Requesting hello package");
    constexpr float kLatency = 100;  // milliseconds
    int index = path->GetCurrentPositionIndexWithLatency(kLatency);
    SendToMatch([&](auto& rpc, int connection) { rpc.ObjectHello(connection, m_Index, index); });
}

void NetworkSyncableObject::SyncObjectHelloPakage(int positionIndex) {
    if (std::exchange(mHasRecievedHelloPackage, true)) return;
    if (auto path = GetComponent<MoveAlongPathUsingForce>())
        path->SetNewPositionIndex(static_cast<uint8_t>(positionIndex));
}

// --- Sending, on the host

void NetworkSyncableObject::LateUpdate() {
    if (!IsSyncEnabled() || m_OnlyRecieveInitState || IsClient()) return;
    if (GameManager::get_Instance()->matchTime < 1) return;
    mCurrentSendTickCount += Time::get_unscaledDeltaTime();
    bool hasFallenOut = get_syncedPosition().y < kMinHeight;
    bool isDue =
        Time::Reached(mCurrentSendTickCount, mSendRate) && UpdateIndexHandler::get_FRAME_UPDATE_INDEX() == mUpdateIndex;
    if (!isDue && !hasFallenOut) return;
    SendPose();
    mCurrentSendTickCount = 0;
    if (hasFallenOut) mIsListening = false;
}

void NetworkSyncableObject::SendPose() {
    Vector3 position = get_syncedPosition(), up = mObjectToSync->get_up();
    SendToMatch(
        [&](auto& rpc, int connection) { rpc.ObjectUpdate(connection, m_Index, position.y, position.z, up.y, up.z); });
}

// --- Following the host, on all other devices

void NetworkSyncableObject::Update() {
    if (!IsSyncEnabled() || m_OnlyRecieveInitState) return;
    if (!IsClient() && !mDisabledBodies.empty()) StartSimulationAsHost();
    if (WasRemovedOnHost()) return Scene::Destroy(get_object());
    if (IsClient() && mIsLerping) m_HardSync ? PullTowardsHostPosition() : Lerp();
}

/// Returns whether this object no longer exists on the host. The host sends updates for all its objects, so an object
/// without updates was removed there.
bool NetworkSyncableObject::WasRemovedOnHost() {
    constexpr int kMaxMissedUpdates = 5;
    return IsClient() && mIsListening && mLastUpdateTime > 0 &&
           hostTime - mLastUpdateTime > kMaxMissedUpdates * mSendRate;
}

/// Moves the object to the received position, and continues at the same speed until the next update arrives. If the
/// update is late, the host's object has probably stopped, so the object returns to the last received position.
void NetworkSyncableObject::Lerp() {
    float seconds = Time::get_deltaTime();
    double delay = Time::get_time() - m_TimeOfLastPackage - m_TimeBetweenPackages;
    Vector3 step = m_DistanceToTravel.get_normalized() * (m_PositionSpeed * seconds);
    auto mover = Mover::GetOrAdd(get_object());
    Vector3 position = mover->get_position(), target(position.x, m_EndPos.y, m_EndPos.z);
    mover->MoveTo(delay > mSendRate / 2 ? MoveTowards(position, target, m_PositionSpeed * seconds) : position + step);
    if (m_RotationSpeed == 0) return;
    Vector3 up = get_object()->get_up();
    constexpr float kSpeedShare = 0.573f;  // share of the speed that would complete the turn before the next update
    float remainingAngle = SignedAngle(up, m_TargetAngle, Vector3::right),
          maxAngle = m_RotationSpeed * kSpeedShare * seconds;
    mover->Turn(Vector3(Clamp(remainingAngle, -maxAngle, maxAngle), 0, 0));
}

/// Pulls all parts of a locally simulated object towards the position on the host. The ground can still stop them.
void NetworkSyncableObject::PullTowardsHostPosition() {
    constexpr float kStiffness = 100, kDamping = 10;  // acceleration per unit of distance, and per unit of speed
    if (!Time::get_frameHasFixedStep()) return;
    Vector3 averageVelocity;
    for (const Ref<Rigidbody>& body : mAllRigidBodies)
        averageVelocity += body->get_velocity() / static_cast<float>(mAllRigidBodies.size());
    for (const Ref<Rigidbody>& body : mAllRigidBodies)
        body->AddForce((m_EndPos - get_syncedPosition()) * kStiffness - averageVelocity * kDamping,
                       engine::ForceMode::Acceleration);
}

/// Returns whether the object is still flying after it was thrown. Every device simulates this flight, because the
/// device of the thrower decides whom it hits.
bool NetworkSyncableObject::IsFlying() {
    constexpr float kMaxExtraSeconds = 1;  // seconds that are added while the weapon is fast enough to cause damage
    double elapsed = Time::get_time() - mFlyingUntil;
    Ref<WeaponPickUp> weapon = GetComponent<WeaponPickUp>();
    return elapsed < 0 || (elapsed < kMaxExtraSeconds && weapon && weapon->canDealDamage);
}

void NetworkSyncableObject::SyncObjectUpdate(float posy, float posz, float ry, float rz) {
    if (!IsClient() || !mIsListening) return;
    double now = Time::get_time();
    float elapsed = static_cast<float>(now - m_TimeOfLastPackage);
    // After a delay, several updates arrive at once. The time between them says nothing about the speed.
    if (elapsed > 0) m_TimeBetweenPackages = std::max(elapsed, mSendRate / 2);
    m_TimeOfLastPackage = now;
    if (mLastUpdateTime == hostTime) hostTime += mSendRate;  // no other object has been updated more often
    mLastUpdateTime = hostTime;
    Vector3 previousEndPos = std::exchange(m_EndPos, Vector3(0, posy, posz));
    if (IsFlying()) return;
    bool isInHand = Time::get_time() < mHeldUntil;
    if (!isInHand) DisableAllRigidBodies();  // a local collision may have started the simulation before the host did
    if (isInHand) return SendPullForceToHost((m_EndPos - previousEndPos) / m_TimeBetweenPackages);
    Vector3 position = get_syncedPosition();
    position.x = 0;
    m_DistanceToTravel = m_EndPos - position;
    m_PositionSpeed = m_DistanceToTravel.get_magnitude() / m_TimeBetweenPackages;
    bool hasFallenOut = posy < kMinHeight;  // this is the last update of the object
    if (hasFallenOut || (needForceSetPos && m_DistanceToTravel.get_magnitude() > ForceSetPosDistance)) {
        if (m_HardSync)
            get_object()->set_position(get_object()->get_position() + m_DistanceToTravel);
        else
            Mover::GetOrAdd(get_object())->MoveTo(m_EndPos);
        m_DistanceToTravel = {};
        m_PositionSpeed = 0;
    }
    m_TargetAngle = Vector3(0, ry, rz);
    m_RotationSpeed = Angle(get_object()->get_up(), m_TargetAngle) / m_TimeBetweenPackages;
    mIsLerping = true;
    if (hasFallenOut) mIsListening = false;
}

// --- Snakes: the host chooses their target

void NetworkSyncableObject::NewSnakeTarget(uint8_t index) {
    constexpr float kSecondsBetweenMessages = 0.5f;
    if (Time::get_time() - mLastSnakeSendTime < kSecondsBetweenMessages) return;
    mLastSnakeSendTime = Time::get_time();
    SendToMatch([&](auto& rpc, int connection) { rpc.SnakeUpdate(connection, m_Index, index); });
    SyncSnakeUpdate(index);
}

void NetworkSyncableObject::SyncSnakeUpdate(int target) {
    Ref<SnakeAI> snake = GetComponent<SnakeAI>();
    std::vector<Ref<Controller>> players = MultiplayerManager::get_Instance()->get_PlayerControllers();
    bool isSlot = target >= 0 && target < static_cast<int>(players.size());
    if (snake) snake->NetworkForceNewTarget(isSlot ? players[target] : nullptr);
}

// --- Forces

void NetworkSyncableObject::ForceAdded(uint8_t index, Vector3 force, int mode) {
    if (!m_AllowForceFromClient) return;
    engine::AddForce(mAllRigidBodies.at(index), force, static_cast<engine::ForceMode>(mode));
    ByteVector2 compactForce = ToCompactForce(force);
    SendToMatch([&](auto& rpc, int connection) {
        rpc.SyncalbeOjbAddedForce(connection, m_Index, index, compactForce.get_X(), compactForce.get_Y(), mode,
                                  MultiplayerManager::get_CurBattleCount());
    });
}

void NetworkSyncableObject::SyncObjectForce(int index, float fy, float fz, int mode) {
    if (!mIsListening) return;  // the map was just loaded, or the object has fallen out of the arena
    engine::AddForce(mAllRigidBodies.at(index), FromCompactForce(fy, fz), static_cast<engine::ForceMode>(mode));
}

}  // namespace brawl
