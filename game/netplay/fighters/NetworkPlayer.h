#pragma once
#include "game/Engine.h"
#include "game/fighter/body/HealthHandler.h"
#include "game/fighter/combat/Fighting.h"

namespace brawl {

class ChatManager;
class Controller;
class MultiplayerManager;
class PunchForce;
class Standing;

/// Synchronizes one fighter of an online match. The device that controls the fighter sends its state fifty times a
/// second, and falls, throws and hits immediately. On all other devices, this component applies the received messages:
/// see NetworkPlayerRemote.cpp.
class SCRIPT NetworkPlayer : public Component {
public:
    static constexpr uint16_t MAX_NETWORK_SPAWNID = 0xffff;

    SCRIPT bool isLerping = false;   ///< whether the fighter is moving to the last received position
    SCRIPT bool hasStarted = false;  ///< whether the fighter can receive messages
    Ref<SceneObject> mHelpSphere, mHelpPredictionSphere;  ///< markers that show the received position in tests

    void Created() override;
    void Start() override;
    void Update() override;
    void FixedStep() override;

    // --- Identity and control
    SCRIPT void InitNetworkSpawnID(int networkSpawnID);
    SCRIPT int get_NetworkSpawnID();  ///< the slot of the player
    SCRIPT bool get_HasLocalControl();
    SCRIPT void set_HasLocalControl(bool to);
    SCRIPT void TakeLocalControl();
    SCRIPT void SetActive(bool active);
    /// Ignores received positions for some fixed steps, so that a push can move the fighter.
    SCRIPT void DelaySyncingBy(int nrOfFrames);
    /// Must be called in every fixed step while a local fighter holds this remote fighter. Lets the local fighter move
    /// it, and sends forces so that it follows on its own device.
    void FollowHolder();

    // --- Sending
    SCRIPT void UnitWasDamaged(float damage, bool killingBlow, DamageType dmgType, bool playParticles,
                               Vector3 particlePosition, Vector3 particleDirection);
    SCRIPT void FallOut(Quaternion rot, Vector3 point);
    SCRIPT void ThrowWeapon(bool justDrop, int index, Vector3 position, Vector3 rotation, Vector3 aimVector,
                            int player_global_id);
    SCRIPT void DropWeapon(int index, Vector3 position, Vector3 rotation);
    SCRIPT void WonWithRicochet();
    /// Send a force that was applied to one of the fighter's bodies. "index" is the number of the body.
    SCRIPT void SendAddedForce(int index, Vector3 force, int mode);
    SCRIPT void SendAddedLavaForce(int index, Vector3 force, int mode);
    SCRIPT void SendAddedForceAndPlayBlock(int index, Vector3 force, int mode, int playerIndex);

    // --- Applying received messages. Most positions and directions are in hundredths, see CompactValues.h
    SCRIPT void SyncClientState(float py, float pz, float rx, float ry, int stickY, int movementType, int fightState,
                                int weaponType);
    SCRIPT void SyncProjectilePackage(float px, float py, float vx, float vy, int weapontype);
    /// Moves a rolling shot of this fighter, such as a bomb. "startY" and "startZ" identify the shot, see NetworkShot.
    SCRIPT void SyncShot(float startY, float startZ, float y, float z, float velocityY, float velocityZ);
    SCRIPT void SyncAddedForce(int index, float forcey, float forcez, int mode);
    SCRIPT void SyncAddedLavaForce(int index, float forcey, float forcez, int mode);
    SCRIPT void SyncAddedForceAndPlayBlock(int index, float forcex, float forcey, float forcez, int mode,
                                           int playerIndex);
    SCRIPT void SyncClientFallOut(int global_id, float rotx, float roty, float rotz, float rotw, float ptx, float pty,
                                  float ptz);
    SCRIPT void SyncClienthealth(int from_gid, int to_gid, float damage, int playParticles, float dy, float dz,
                                 int damageType);
    SCRIPT void DoDie();
    /// Shows a chat message (UTF-8) above the fighter.
    SCRIPT void SyncClientChat(const std::vector<uint8_t>& data);
    SCRIPT void SyncClientWeaponThrow(int justDrop, int weaponIndex, float posx, float posy, float rotx, float roty,
                                      float aimx, float aimy, int weaponSpawnIndex, int syncIndex);

    // --- Only for external scripts and patches
    SCRIPT void FlushChannels();
    SCRIPT Ref<ParticleSystem> get_FallOutParticleSystem();
    SCRIPT void SyncClientWonWithRicochet(int atk_gid);

private:
    /// Flags that are sent in the same byte as the movement type: the fighter grabs, throws, or lies on the ground.
    enum MovementFlag { kGrabsFlag = 32, kThrowsFlag = 64, kLiesFlag = 128 };

    void SendState();
    Vector3 get_meanPosition();
    Vector3 get_meanVelocity();
    void SetBodiesKinematic(bool isKinematic);
    void StartAttackOfRemoteFighter();
    void CallMovementScript();
    void MoveToReceivedPosition();

    int mNetworkSpawnID = MAX_NETWORK_SPAWNID;
    bool mHasLocalControl = false, mIsActive = false;
    float mSendRate = 0.02f, mCurrentSendTickCount = 0;  // seconds between two states, and since the last one
    std::vector<ProjectilePackageStruct> mShots;

    double mTimeStartedLerping = 0;
    double mAwaySince = 0;  // game time from which on the fighter couldn't get close to the received position
    float mTimeTakenDuringLerp = 0.02f;
    Vector3 mStartPos, mEndPos, lastPackagePosition;
    int mDontSyncForFrames = 0;
    float secondsSinceForce = 0;  // seconds since a force was sent to a fighter who is held here
    // A weapon that was just thrown. The next states may still contain it and must not give it back.
    int mThrownWeapon = Network::Protocol::kNoWeapon;
    // If isLerpUseLuaMethod is true, a script moves the remote fighter instead of this component.
    bool isLerpUseLuaMethod = false, mHasRecievedFirstPackage = false;
    float ForceSetPosDistance = 2;  // distance from which the fighter jumps to the received position

    std::vector<Ref<Rigidbody>> mAllRigidBodies;
    Ref<Rigidbody> mHipRigidBody;
    Ref<Controller> mController;
    Ref<ChatManager> mChatManager;
    Ref<Fighting> mFighting;
    Ref<HealthHandler> mHealthHandler;
    Ref<Standing> mStanding;
    Ref<PunchForce> mPunchForce;
    Ref<ParticleSystem> mDamageParticleSystem, mFallOutParticleSystem;
};

}  // namespace brawl
