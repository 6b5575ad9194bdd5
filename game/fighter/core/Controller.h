#pragma once
#include <limits>

#include "game/Engine.h"
#include "game/framework/util/MemoryBucket.h"

namespace brawl::engine {
class Gamepad;
}

namespace brawl {

class Animations;
class BlockHandler;
class CharacterActions;
class CharacterInformation;
class Fighting;
class GrabHandler;
class HealthHandler;
class Movement;
class NetworkPlayer;
class Rotation;

/// Movement commands as other devices hear of them; single bits.
enum class MovementStateEnum : uint8_t { None = 0, Left = 1, Right = 2, WallJump = 4, GroundJump = 8 };

enum class SCRIPT EMemoryBucketType { Transient, Persistent };

/// One fighter: who it is, and everything it can be told to do. Commands come from scripts, from a computer opponent
/// and from other devices. Fighters move in the plane x = 0 and look right along -z.
class SCRIPT Controller : public Component {
public:
    SCRIPT static Ref<Controller> instance;  ///< the fighter made last
    SCRIPT static bool allowMouse;

    SCRIPT Ref<CharacterInformation> info;
    SCRIPT bool isAI = false;
    SCRIPT Ref<Fighting> fighting;
    SCRIPT float twoPhaseJumpSpanSec = 0.4f;
    SCRIPT bool forbitMultiPhaseJump = false;
    SCRIPT Callback<bool> pickUpWeaponCB;  ///< told whether it is a boss ability
    int deltaBound = 12;                   ///< touch displacement of a fully pushed stick
    SCRIPT int playerID = 1;               ///< the player's slot; -1 in the horde
    SCRIPT int global_id = 0;
    SCRIPT int color_index = 5;
    SCRIPT std::string player_name;
    SCRIPT std::string player_title;
    SCRIPT std::string nation;
    SCRIPT Ref<Controller> damager;  ///< who hurt this fighter last
    SCRIPT Ref<GrabHandler> grabHandler;
    SCRIPT bool inactive = false;  ///< takes no part in play
    SCRIPT bool canFly = false;
    SCRIPT bool canPickUp = true;
    SCRIPT float flySpeed = 1;

    void Created() override;
    void LateUpdate() override;

    // --- Who and what
    SCRIPT std::shared_ptr<CharacterActions> get_PlayerActions();
    SCRIPT Ref<SceneObject> get_Aimer();
    SCRIPT Ref<SceneObject> GetAimer();
    SCRIPT Ref<SceneObject> get_Torso();
    SCRIPT Ref<SceneObject> get_Hip();
    SCRIPT bool get_HasControl();
    SCRIPT void set_HasControl(bool to);
    /// For who belongs to nobody: bosses and the horde. In an online match the host's computer does it.
    SCRIPT void DriveByComputer();
    /// Whether this device decides what happens to the fighter: always, except for others' fighters in an online match.
    bool ActsHere();
    /// The last movement command; reading it forgets it.
    SCRIPT uint8_t get_MovementState();
    SCRIPT Vector2 get_LookRotation();
    SCRIPT std::vector<Ref<Rigidbody>> get_Rigidbodies();
    SCRIPT Ref<HealthHandler> get_HeaderHandler();
    SCRIPT Ref<brawl::NetworkPlayer> get_NetworkPlayer();  ///< its half in online matches
    /// True when it looks right.
    SCRIPT bool GetLookDirection();
    SCRIPT float GetPlayerActionsMovementX();
    SCRIPT float GetPlayerActionsMovementY();

    // --- Who drives it
    SCRIPT void TakeLocalControl(std::shared_ptr<CharacterActions> actions);
    SCRIPT void AssignNewDevice(std::shared_ptr<engine::Gamepad> inputDevice, bool keyBoard);
    /// On its own layer, or on the one that touches nothing.
    SCRIPT void SetCollision(bool enabled);

    // --- Commands. Those for scripts take a touch stick's displacement.
    SCRIPT void Move(float direction);
    SCRIPT void Left();
    SCRIPT void Right();
    SCRIPT void LeftForLua(float deltaX, float deltaY);
    SCRIPT void RightForLua(float deltaX, float deltaY);
    SCRIPT void DownForLua(float deltaX, float deltaY);
    SCRIPT void Down();
    SCRIPT void Fly(Vector3 flyDirection, float speed);
    /// With its own speed when none is given.
    SCRIPT void FlyForLua(float x, float y, float speed = std::numeric_limits<float>::quiet_NaN());
    SCRIPT void Jump();
    SCRIPT void Attack();
    SCRIPT void StartBlock();
    SCRIPT void EndBlock();
    SCRIPT void Throw();
    SCRIPT void ActivateEnergy(bool active);
    /// Ends all that it does or suffers: blows, block, grip, glue, ice. What it was given stays: weapon and wings.
    SCRIPT void LetGo();
    /// Aims with the player's device.
    SCRIPT void UserAim();
    SCRIPT void UserAimForLua(float deltaX, float deltaY, bool isMoving);
    SCRIPT void SetLookDirection(bool looking_right);
    void RotateTowardsMouse(Ref<SceneObject> trans);
    SCRIPT void ShowHeadArrow(bool b);

    // --- What another device tells of its fighter
    SCRIPT void SetNewMovementType(uint8_t movementType);
    void ApplyMovementState();
    SCRIPT void SetNewLookRotation(Vector2 rot);
    static bool HasFlag(MovementStateEnum a, MovementStateEnum b);
    void OnDisabled();

    // --- Statistics, see ControllerStatistics.cpp
    SCRIPT MemoryBucket& GetMemoryBucket(EMemoryBucketType bucketType);
    /// Stores in one of the fighter's buckets and tells the scripts.
    template <class T>
    void PutMemoryBucketForLua(MemoryBucket& memBucket, const std::string& key, T value);
    template <class T>
    void RemoveMemoryBucketForLua(MemoryBucket& memBucket, const std::string& key);
    SCRIPT void OnKilledEnemy(Ref<Controller> enemyKilled);
    SCRIPT void OnDeath();
    SCRIPT void OnTakeDamage(float damageTaken);
    SCRIPT void OnFallOut();
    SCRIPT void OnUnloadMap();
    SCRIPT void OnRoundKillCounterChanged(const std::string& key, int newValue);
    SCRIPT void OnMultiKill(const std::string& key, int killCount);
    SCRIPT void OnKillingSpreeChanged(const std::string& key, int newValue);

private:
    void Run();
    void StoreStick(float x, float y);
    bool MayJump(bool& inAir);
    bool TurnsGradually();
    void AimAlong(Vector2 stick);
    void AimGradually(Vector2 stick);
    void KeepAimInPlane();
    void BindStatistics();
    void CountUp(MemoryBucket& bucket, const std::string& key);

    Ref<Movement> movement;
    Ref<Rotation> rotation;
    Ref<Animations> animation;
    Ref<BlockHandler> blockHandler;
    Ref<HealthHandler> m_healthHandler;
    Ref<brawl::NetworkPlayer> m_NetworkPlayer;
    std::shared_ptr<CharacterActions> mPlayerActions;
    Ref<SceneObject> aimer, helpAimer;  // the first one looks where the fighter aims
    Ref<SceneObject> torso, hip;
    Ref<ParticleSystem> jumpPart;
    std::vector<Ref<Rigidbody>> m_Rigibodys;
    bool mHasControl = false;
    float m_KickCounter = 0;  // seconds without a key
    MovementStateEnum m_MovementState = MovementStateEnum::None;
    Vector2 mLookRotation;
    MemoryBucket TransientMemory;   // of this map
    MemoryBucket PersistentMemory;  // of the whole battle
};

}  // namespace brawl
