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

/// The last movement of a fighter, as bit flags. In an online match, these flags are sent to the other devices.
enum class MovementStateEnum : uint8_t { None = 0, Left = 1, Right = 2, WallJump = 4, GroundJump = 8 };

enum class SCRIPT EMemoryBucketType { Transient, Persistent };

/// Represents a fighter, and offers most commands to control it. Scripts call them for players, and AI calls them for
/// computer-controlled fighters. NetworkPlayer calls them for remote fighters, which are controlled by another device
/// in an online match.
///
/// Fighters move in the plane x = 0. The y axis points up, and right is -z.
class SCRIPT Controller : public Component {
public:
    SCRIPT static Ref<Controller> instance;  ///< the fighter that was created last
    SCRIPT static bool allowMouse;

    SCRIPT Ref<CharacterInformation> info;
    SCRIPT bool isAI = false;
    SCRIPT Ref<Fighting> fighting;
    SCRIPT float twoPhaseJumpSpanSec = 0.4f;   ///< minimum number of seconds between a jump and the next one in the air
    SCRIPT bool forbitMultiPhaseJump = false;  ///< true: the fighter can't jump again in the air
    /// Called with true when the fighter gets a movement ability, and with false when it loses the ability or changes
    /// its weapon.
    SCRIPT Callback<bool> pickUpWeaponCB;
    int deltaBound = 12;       ///< displacement at which a touch stick counts as fully pushed
    SCRIPT int playerID = 1;   ///< the player's slot, from 0 to 3; -1 for fighters without a player, such as bosses
    SCRIPT int global_id = 0;  ///< identifies the fighter in scripts and network messages
    SCRIPT int color_index = 5;
    SCRIPT std::string player_name;
    SCRIPT std::string player_title;
    SCRIPT std::string nation;
    SCRIPT Ref<Controller> damager;  ///< the fighter that hurt this one last; it gets the kill
    SCRIPT Ref<GrabHandler> grabHandler;
    SCRIPT bool inactive = false;  ///< true for snakes, which SnakeAI controls
    SCRIPT bool canFly = false;
    SCRIPT bool canPickUp = true;
    SCRIPT float flySpeed = 1;

    void Created() override;
    void LateUpdate() override;

    // --- Identity and parts
    SCRIPT std::shared_ptr<CharacterActions> get_PlayerActions();
    SCRIPT Ref<SceneObject> get_Aimer();
    SCRIPT Ref<SceneObject> GetAimer();
    SCRIPT Ref<SceneObject> get_Torso();
    SCRIPT Ref<SceneObject> get_Hip();
    SCRIPT bool get_HasControl();
    SCRIPT void set_HasControl(bool to);
    /// Lets the AI component control this fighter. In an online match, the AI runs only on the host. All other devices
    /// treat the fighter as a remote one.
    SCRIPT void HandOverToAI();
    /// Returns whether this device controls the fighter. This is false only for remote fighters in an online match.
    bool IsLocalFighter();
    /// Returns the last movement command and resets it, so that each command is sent only once.
    SCRIPT uint8_t get_MovementState();
    SCRIPT Vector2 get_LookRotation();
    SCRIPT std::vector<Ref<Rigidbody>> get_Rigidbodies();
    SCRIPT Ref<HealthHandler> get_HeaderHandler();
    SCRIPT Ref<brawl::NetworkPlayer> get_NetworkPlayer();  ///< synchronizes the fighter in online matches
    /// Returns true if the fighter looks to the right.
    SCRIPT bool GetLookDirection();
    SCRIPT float GetPlayerActionsMovementX();
    SCRIPT float GetPlayerActionsMovementY();

    // --- Control by a player or by the AI
    SCRIPT void TakeLocalControl(std::shared_ptr<CharacterActions> actions);
    /// Enables or disables the collisions of the fighter and its weapon by changing their physics layers. Objects that
    /// are attached to the fighter keep their layer.
    SCRIPT void SetCollision(bool enabled);

    // --- Commands (functions that end in "ForLua" take the displacement of a touch stick)
    SCRIPT void Move(float direction);
    SCRIPT void Left();
    SCRIPT void Right();
    SCRIPT void LeftForLua(float deltaX, float deltaY);
    SCRIPT void RightForLua(float deltaX, float deltaY);
    SCRIPT void Fly(Vector3 flyDirection, float speed);
    /// Flies in the given direction. If no speed is given, the fighter flies with "flySpeed".
    SCRIPT void FlyForLua(float x, float y, float speed = std::numeric_limits<float>::quiet_NaN());
    SCRIPT void Jump();
    SCRIPT void Attack();
    SCRIPT void StartBlock();
    SCRIPT void EndBlock();
    SCRIPT void Throw();
    SCRIPT void ActivateEnergy(bool active);
    /// Cancels all attacks, blocks and grabs of this fighter. Also frees it from glue, from ice, and from others that
    /// hold it. The fighter keeps its weapon and its wings.
    SCRIPT void CancelActions();
    /// Aims in the direction of the player's mouse or stick.
    SCRIPT void UserAim();
    SCRIPT void UserAimForLua(float deltaX, float deltaY, bool isMoving);
    SCRIPT void SetLookDirection(bool looking_right);

    // --- Movement of a remote fighter, received from the device that controls it
    SCRIPT void SetNewMovementType(uint8_t movementType);
    void ApplyMovementState();
    SCRIPT void SetNewLookRotation(Vector2 rot);
    static bool HasFlag(MovementStateEnum state, MovementStateEnum flag);

    // --- Statistics, see ControllerStatistics.cpp
    SCRIPT MemoryBucket& GetMemoryBucket(EMemoryBucketType bucketType);
    /// Stores a value in one of the fighter's memory buckets, and reports it to the scripts.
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

    // --- Only for external scripts and patches
    SCRIPT void AssignNewDevice(std::shared_ptr<engine::Gamepad> inputDevice, bool keyBoard);
    SCRIPT void DownForLua(float deltaX, float deltaY);
    SCRIPT void Down();  ///< does nothing; fighters duck when the player pushes the stick down, see Standing
    void RotateTowardsMouse(Ref<SceneObject> trans);
    SCRIPT void ShowHeadArrow(bool b);
    void OnDisabled();

private:
    void Run();
    void SetStickPosition(float x, float y);
    bool TryStartJump(bool& isAirJump);
    bool HasSlowlyTurningWeapon();
    void AimImmediately(Vector2 stickPosition);
    void AimGradually(Vector2 stickPosition);
    void RestrictAimTo2D();
    void RegisterKillCounterCallbacks();
    void IncrementCounter(MemoryBucket& bucket, const std::string& key);

    Ref<Movement> movement;
    Ref<Rotation> rotation;
    Ref<Animations> animation;
    Ref<BlockHandler> blockHandler;
    Ref<HealthHandler> m_healthHandler;
    Ref<brawl::NetworkPlayer> m_NetworkPlayer;
    std::shared_ptr<CharacterActions> mPlayerActions;
    // "aimer" points in the direction in which the fighter aims. When a player aims a heavy weapon with a gamepad,
    // "helpAimer" points in the direction of the stick, and "aimer" turns slowly in this direction.
    Ref<SceneObject> aimer, helpAimer;
    Ref<SceneObject> torso, hip;
    Ref<ParticleSystem> jumpPart;
    std::vector<Ref<Rigidbody>> m_Rigibodys;
    bool mHasControl = false;
    float m_KickCounter = 0;  // seconds of fighting since the player's last input, see LateUpdate
    MovementStateEnum m_MovementState = MovementStateEnum::None;
    Vector2 mLookRotation;
    MemoryBucket TransientMemory;   // cleared when the map changes
    MemoryBucket PersistentMemory;  // kept for the whole match
};

}  // namespace brawl
