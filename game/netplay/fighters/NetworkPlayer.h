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

/// One fighter of an online match as the other devices know it. The device that plays it tells its state fifty times a
/// second, and its falls, throws and blows at once; on all others this component makes the fighter do the same. See
/// NetworkPlayerRemote.cpp for what arrives.
class SCRIPT NetworkPlayer : public Component {
public:
    static constexpr uint16_t MAX_NETWORK_SPAWNID = 0xffff;

    SCRIPT bool isLerping = false;                        ///< on its way to where the other device saw it
    SCRIPT bool hasStarted = false;                       ///< before that, nobody can tell it anything
    Ref<SceneObject> mHelpSphere, mHelpPredictionSphere;  ///< show that place while a test runs

    void Created() override;
    void Start() override;
    void Update() override;
    void FixedStep() override;

    // --- Who it is and who plays it
    SCRIPT void InitNetworkSpawnID(int networkSpawnID);
    SCRIPT int get_NetworkSpawnID();  ///< the player's slot
    SCRIPT bool get_HasLocalControl();
    SCRIPT void set_HasLocalControl(bool to);
    SCRIPT void TakeLocalControl();
    SCRIPT void SetActive(bool active);
    /// Lets a push act for so many steps before the fighter is drawn back to its place.
    SCRIPT void DelaySyncingBy(int nrOfFrames);
    /// Somebody here holds it, and says so in every fixed step. Its own device is told to follow.
    void KeepInHand();
    SCRIPT void FlushChannels();
    SCRIPT Ref<ParticleSystem> get_FallOutParticleSystem();

    // --- What this device tells
    SCRIPT void UnitWasDamaged(float damage, bool killingBlow, DamageType dmgType, bool playParticles,
                               Vector3 particlePosition, Vector3 particleDirection);
    SCRIPT void FallOut(Quaternion rot, Vector3 point);
    SCRIPT void ThrowWeapon(bool justDrop, int index, Vector3 position, Vector3 rotation, Vector3 aimVector,
                            int player_global_id);
    SCRIPT void DropWeapon(int index, Vector3 position, Vector3 rotation);
    SCRIPT void WonWithRicochet();
    /// Pushes on one of this fighter's bodies, by its number.
    SCRIPT void SendAddedForce(int index, Vector3 force, int mode);
    SCRIPT void SendAddedLavaForce(int index, Vector3 force, int mode);
    SCRIPT void SendAddedForceAndPlayBlock(int index, Vector3 force, int mode, int playerIndex);

    // --- What others told, in the numbers of the messages
    SCRIPT void SyncClientState(float py, float pz, float rx, float ry, int yval, int movementType, int fightState,
                                int weaponType);
    SCRIPT void SyncProjectilePackage(float px, float py, float vx, float vy, int weapontype);
    SCRIPT void SyncAddedForce(int index, float forcey, float forcez, int tmode);
    SCRIPT void SyncAddedLavaForce(int index, float forcey, float forcez, int t_mode);
    SCRIPT void SyncAddedForceAndPlayBlock(int index, float forcex, float forcey, float forcez, int t_mode,
                                           int playerIndex);
    SCRIPT void SyncClientFallOut(int global_id, float rotx, float roty, float rotz, float rotw, float ptx, float pty,
                                  float ptz);
    SCRIPT void SyncClienthealth(int from_gid, int to_gid, float damage, int bplayerpaticles, float dy, float dz,
                                 int tdmgtype);
    SCRIPT void DoDie();
    SCRIPT void SyncClientWonWithRicochet(int atk_gid);
    /// A line that its player said, as UTF-8.
    SCRIPT void SyncClientChat(const std::vector<uint8_t>& data);
    SCRIPT void SyncClientWeaponThrow(int justDrop, int weaponIndex, float posx, float posy, float rotx, float roty,
                                      float amix, float amiy, int weaponSpawnIndex, int syncIndex);

private:
    /// Told beside its movement, in the same byte.
    enum Told { kGrips = 32, kThrows = 64, kLies = 128 };
    static constexpr int kNone = -1;

    void SendState();
    Vector3 get_meanPosition();
    Vector3 get_meanVelocity();
    void SetKinematic(bool to);
    void ShowAttack();
    void FollowByScript();
    void Follow();

    int mNetworkSpawnID = MAX_NETWORK_SPAWNID;
    bool mHasLocalControl = false, mIsActive = false;
    float mSendRate = 0.02f, mCurrentSendTickCount = 0;
    std::vector<ProjectilePackageStruct> mShots;

    float mTimeStartedLerping = 0, mTimeTakenDuringLerp = 0.02f;
    Vector3 mStartPos, mEndPos, lastPackagePosition;
    int mDontSyncForFrames = 0;
    float sincePull = 0;        // of the hands that hold it here
    int mThrownWeapon = kNone;  // its own device lets go of it a moment later, and says "in hand" until then
    bool isLerpUseLuaMethod = false, mHasRecievedFirstPackage = false;
    float ForceSetPosDistance = 2;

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
