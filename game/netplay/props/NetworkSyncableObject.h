#pragma once
#include "game/Engine.h"

namespace brawl {

/// Keeps a loose thing in step in an online match: the host moves it and tells where it is five times a second, the
/// other devices carry theirs along. Whoever pushes it elsewhere does so at once and tells the host.
class SCRIPT NetworkSyncableObject : public Component {
public:
    static constexpr uint16_t kNoIndex = 0xffff;

    SCRIPT Ref<SceneObject> mObjectToSync;  ///< whose place counts: its own, if none is given
    SCRIPT float mSendRatePerSecond = 5;
    SCRIPT int m_Index = kNoIndex;  ///< its number on all devices
    SCRIPT bool m_AllowForceFromClient = true;
    SCRIPT bool m_HardSync = false;              ///< moves by itself everywhere, and is pulled towards the host's
    SCRIPT bool m_OnlyRecieveInitState = false;  ///< goes its way by itself once it knows where to begin
    SCRIPT bool m_SyncRotation = true;
    SCRIPT bool needForceSetPos = true;    ///< jumps when it is too far off …
    SCRIPT float ForceSetPosDistance = 2;  ///< … by more than this

    void Created() override;
    void Start() override;
    void Update() override;
    void LateUpdate() override;

    /// For what is made during the match. It goes its own way for so long before it follows the host's.
    SCRIPT void InitNetworkIndex(int syncIndex, bool syncRotation, float dontSyncForSeconds);
    /// For what came with the arena.
    SCRIPT void Init();
    SCRIPT int get_Index();

    /// A push on this device.
    void ForceAdded(uint8_t index, Vector3 force, int mode);
    /// Somebody here holds it, and says so in every fixed step. The host's is drawn after it.
    void KeepInHand();
    /// The host's snake hunts somebody else: a player's slot, 255 for nobody.
    void NewSnakeTarget(uint8_t index);

    // --- What other devices tell
    SCRIPT void SyncObjectUpdate(float posy, float posz, float ry, float rz);
    SCRIPT void SyncObjectForce(int index, float fy, float fz, int tmod);
    SCRIPT void SyncSnakeUpdate(int target);
    SCRIPT void SyncObjectHelloPakage(int positionIndex);

private:
    bool TakesPart();
    bool IsClient();
    void SendUpdate();
    void DisableAllRigidBodies();
    void LetAge(bool itself);
    void TakeOver();
    void SetFree();
    void Pull(Vector3 hostsVelocity);
    bool Flies();
    bool IsGoneElsewhere();
    void Lerp();
    void PullCloser();
    Vector3 get_place();

    int mUpdateIndex = 0;
    int mTurn = 0;  // when the host last told of it
    float mSendRate = 0.2f, mCurrentSendTickCount = 0;
    bool mIsListening = false, mIsLerping = false, mHasRecievedHelloPackage = false;
    std::vector<Ref<Rigidbody>> mAllRigidBodies;
    std::vector<Ref<Rigidbody>> mHeld;  // those that would move by themselves if this device were the host
    Vector3 m_EndPos, m_DistanceToTravel, m_TargetAngle;
    float m_PositionSpeed = 0, m_RotationSpeed = 0;
    float m_TimeBetweenPackages = 0.0001f, m_TimeOfLastPackage = 0;
    float mLastSnakeSendTime = -1;
    float mInHandUntil = -1, mFreeUntil = -1;
};

}  // namespace brawl
