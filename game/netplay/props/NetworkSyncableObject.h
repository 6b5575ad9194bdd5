#pragma once
#include "game/Engine.h"

namespace brawl {

/// Synchronizes a movable object in an online match. The host simulates the object and sends its position five times a
/// second. All other devices move their copy to this position. If a fighter on a client pushes the object, the client
/// sends the force to the host.
class SCRIPT NetworkSyncableObject : public Component {
public:
    static constexpr uint16_t kNoIndex = 0xffff;

    SCRIPT Ref<SceneObject> mObjectToSync;  ///< the object whose position is sent; default: the own object
    SCRIPT float mSendRatePerSecond = 5;
    SCRIPT int m_Index = kNoIndex;  ///< identifies the object on all devices
    SCRIPT bool m_AllowForceFromClient = true;
    /// If true, every device simulates the object, and clients pull it towards the host's position.
    SCRIPT bool m_HardSync = false;
    SCRIPT bool m_OnlyRecieveInitState = false;  ///< only the start is synchronized; then the object moves by itself
    SCRIPT bool m_SyncRotation = true;
    /// If true, the object jumps to the received position if it is too far away from it.
    SCRIPT bool needForceSetPos = true;
    SCRIPT float ForceSetPosDistance = 2;  ///< distance from which the object jumps

    // The following fields have no effect.
    SCRIPT bool m_VelocitySync = false;
    SCRIPT float m_DeadZone = 0.1f;
    SCRIPT float mDirectionFractor = 0.04f;
    SCRIPT float mLerpFriction = 0.8f;
    SCRIPT float roationLerpSpeed = 5;

    void Created() override;
    void Start() override;
    void Update() override;
    void LateUpdate() override;

    /// Starts the synchronization of an object that was created during the match. Clients simulate it themselves for
    /// some seconds before they follow the host.
    SCRIPT void InitNetworkIndex(int syncIndex, bool syncRotation, float dontSyncForSeconds);
    /// Starts the synchronization of an object that belongs to the arena.
    SCRIPT void Init();
    SCRIPT int get_Index();

    /// Applies a force on this device and sends it to the others.
    void ForceAdded(uint8_t index, Vector3 force, int mode);
    /// Must be called in every fixed step while a local fighter holds the object. The host's object is then pulled to
    /// the position on this device.
    void FollowHolder();
    /// Sets and sends the target of a snake: the slot of a player, or Protocol::kNobody. Does nothing if the last
    /// target was sent less than half a second ago.
    void NewSnakeTarget(uint8_t index);

    // --- Applying received messages
    SCRIPT void SyncObjectUpdate(float posy, float posz, float ry, float rz);
    SCRIPT void SyncObjectForce(int index, float fy, float fz, int mode);
    SCRIPT void SyncSnakeUpdate(int target);
    SCRIPT void SyncObjectHelloPakage(int positionIndex);

private:
    bool IsSyncEnabled();
    bool IsClient();
    void SendPose();
    void DisableAllRigidBodies();
    void SetRemovalTimerEnabled(bool isEnabled);
    void StartSimulationAsHost();
    void EnableDisabledBodies();
    void SendPullForceToHost(Vector3 hostVelocity);
    bool IsFlying();
    bool WasRemovedOnHost();
    void Lerp();
    void PullTowardsHostPosition();
    Vector3 get_syncedPosition();

    int mUpdateIndex = 0;        // the frame slot in which the host sends this object, see UpdateIndexHandler
    double mLastUpdateTime = 0;  // the host's time of the last received update
    float mSendRate = 0.2f, mCurrentSendTickCount = 0;
    // mIsListening is true while updates of this object are sent and received.
    bool mIsListening = false, mIsLerping = false, mHasRecievedHelloPackage = false;
    std::vector<Ref<Rigidbody>> mAllRigidBodies;
    // Bodies that are simulated again if this device becomes the host, or while a local fighter holds the object.
    std::vector<Ref<Rigidbody>> mDisabledBodies;
    Vector3 m_EndPos, m_DistanceToTravel, m_TargetAngle;
    float m_PositionSpeed = 0, m_RotationSpeed = 0;
    float m_TimeBetweenPackages = 0.0001f;
    // Points in game time, in seconds
    double m_TimeOfLastPackage = 0, mLastSnakeSendTime = -1, mHeldUntil = -1, mFlyingUntil = -1;
};

}  // namespace brawl
