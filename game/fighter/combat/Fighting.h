#pragma once
#include <unordered_map>

#include "game/Engine.h"
#include "game/netplay/wire/Protocol.h"

namespace brawl {

class BlockHandler;
class CharacterInformation;
class CharacterStats;
class Controller;
class GrabHandler;
class SetMovementAbility;
class Weapon;

/// A body part that moves with every punch, and the strength of its movement.
struct MoveTheseAsWell {
    Ref<Rigidbody> rig;
    float multiplier = 0;
};

/// A shot. Both vectors contain the y and z coordinates. `GetProjectilePackages` returns them in ten-thousandths, in
/// which they are sent to other devices. `FirePackages` expects units.
struct SCRIPT ProjectilePackageStruct {
    SCRIPT Vector2 shootPosition;
    SCRIPT Vector2 shootVector;
};

/// Makes a fighter punch and use weapons.
///
/// For a punch, this class chooses a target and a limb, and pushes the limb towards the target. PunchForce applies the
/// hits. If the fighter holds a weapon, an attack shoots or swings the weapon instead.
///
/// The weapon is a separate physical body. Forces move it to where the fighter aims, and a joint connects it to the
/// right hand.
class SCRIPT Fighting : public Component {
public:
    /// The state that is sent to other devices in an online match.
    enum class FightingState : uint8_t { Idle, Attacking, Blocking };

    SCRIPT Ref<Weapon> weapon;         ///< the weapon in hand, or empty
    SCRIPT Ref<Weapon> setThisWeapon;  ///< the weapon that the fighter starts with
    SCRIPT Ref<Rigidbody> UseThisRig;  ///< if set, all punches use this body part
    SCRIPT std::vector<MoveTheseAsWell> moveTheseAsWell;
    /// Strength of a punch. Where punchCurve is 1, a value of 100000 accelerates a fist by 3000 units/s², and a kicking
    /// leg by 6000 units/s².
    SCRIPT float punchForce = 100000;
    SCRIPT float upForceWhenWinding = 0;  ///< the higher this value, the more a limb is lifted before it strikes
    /// Force on the limb over the course of a punch. While the curve is below 0, the limb is pulled back. While it is
    /// above 0, the limb strikes.
    SCRIPT Curve punchCurve;
    SCRIPT float punchTime = 0;  ///< duration of a punch in seconds
    /// Number of seconds for which a strike can hit. Only used if PunchForce::useBullet is false.
    SCRIPT float punchfistCanHitTime = 0.5f;
    /// Seconds since the last attack. A weapon can attack again when this exceeds its cooldown "cd". While the value is
    /// below 0, the fighter can neither use a weapon nor block.
    SCRIPT float counter = 0;
    SCRIPT float punchCD = 0;  ///< counts up in seconds; the fighter can punch when this is above 0
    SCRIPT float sincePunch = 0;
    /// Minimum number of seconds between two punches. Values below 0.3 count as 0.3.
    SCRIPT float extraHitCD = 0;
    SCRIPT Vector3 punchDir;                         ///< direction of the last punch; zero = where the fighter aims
    SCRIPT float lockPunchDist = 30;                 ///< punches turn towards the nearest fighter within this distance
    SCRIPT float lockPunchAngle = 120;               ///< punches turn by at most this angle, in degrees
    SCRIPT float movementMultiplier = 1;             ///< factor for the running speed; depends on the weapon
    SCRIPT bool fullAuto = false;                    ///< true if the weapon keeps attacking while the button is held
    SCRIPT int bulletsLeft = 0;                      ///< remaining uses of the weapon, including the throw at the end
    SCRIPT float throwWeaponSpeedMultiplier = 0.5f;  ///< speed of throws in online matches; 0.5 means 50 units/s
    SCRIPT std::vector<Ref<AudioClip>> swings;
    SCRIPT std::vector<Ref<AudioClip>> throws;
    SCRIPT std::vector<Ref<Controller>> attackedTargets;  ///< fighters that the current punch has already hit
    SCRIPT std::vector<Ref<Rigidbody>> attackedNonTargetRigs;
    SCRIPT bool stopHit = false;          ///< true: the current punch ends in the next fixed step
    SCRIPT bool isSwinging = false;       ///< true while a limb strikes, but not while it is pulled back
    SCRIPT Callback<int> pickUpWeaponCB;  ///< called with the weapon's number
    /// Called with true if the weapon was used up, and with false if it was thrown. Throws in online matches don't call
    /// this function.
    SCRIPT Callback<bool> dropWeaponCB;

    void Start() override;
    void Update() override;
    void FixedStep() override;

    SCRIPT void Attack(bool fromNet);
    SCRIPT void NetAttack();
    /// Cancels all attacks in progress. Otherwise, a kick from one round could hit a fighter in the next round.
    void CancelAttacks();
    /// Returns the current FightingState. An attack is returned only once, so that it isn't sent twice.
    SCRIPT uint8_t get_FightState();
    SCRIPT void SetFightState(uint8_t b);

    // --- Weapons, which are identified by numbers (see FightingWeapons.cpp)
    SCRIPT bool get_HasWeapon();
    SCRIPT bool IsUseWeapon();
    SCRIPT int get_WeaponId();                ///< -1 without a weapon
    SCRIPT uint8_t get_CurrentWeaponIndex();  ///< Protocol::kNoWeapon without a weapon
    /// Gives the fighter the weapon with this number. "go" is the object that the fighter has picked up, if any.
    SCRIPT void PickUpWeapon(int id, Ref<SceneObject> go = nullptr);
    SCRIPT void Dissarm();
    /// Drops the weapon, so that any fighter can pick it up. In an online match, "networkSpawn" makes the dropped
    /// weapon appear on all devices.
    SCRIPT void DropWeapon(bool networkSpawn);
    /// Throws the weapon in the direction in which the fighter aims. If "justDrop" is true, the weapon is used up: it
    /// falls out of the arena, and nobody can pick it up.
    SCRIPT void ThrowWeapon(bool justDrop);
    SCRIPT void ActivateWeapon(bool active);
    SCRIPT void SetMovementAbility(int ability);
    /// Swings a melee weapon. This doesn't reduce the number of remaining swings.
    void SwingWeapon();
    void SetWeapon(Ref<Weapon> setWeapon);
    void LoadWeaponCallBack(Ref<SceneObject> obj, bool isBossWeapon);

    // --- Synchronization of weapons with other devices
    SCRIPT void NetworkPickUpWeapon(uint8_t weapon_id);
    /// Throws a weapon after the host has confirmed the throw. "aimVector" is in hundredths, as it was received. All
    /// other vectors are in units.
    SCRIPT void NetworkThrowWeapon(bool justDrop, uint8_t weaponIndex, Vector3 position, Vector3 rotation,
                                   Vector3 aimVector, uint16_t spawnIndex, uint16_t syncIndex);
    SCRIPT void AddNewProjectilePackage(Vector3 position, Vector3 rotation);
    /// Returns all shots since the last call.
    SCRIPT std::vector<ProjectilePackageStruct> GetProjectilePackages();
    SCRIPT void FirePackages(const std::vector<ProjectilePackageStruct>& packages, uint8_t weaponType);

    // --- Only for external scripts and patches
    void DoFirstThings();  ///< does nothing

private:
    void Punch(bool fromNet);
    Vector3 FindPunchDirection();
    void StartPunch(Ref<Rigidbody> limb, float forceMultiplier, float seconds, const Curve& forceCurve,
                    bool using_weapon);
    Routine DoPunch(Ref<Rigidbody> rig, float multiplier, float timeToPunch, Curve curve, bool using_weapon);
    float GetPunchChargeFactor();
    void BeginStrike(const Rigidbody& limb, bool using_weapon);
    void PushLimb(Rigidbody& limb, Vector3 force, float chargeFactor);
    void PullHandsTo(Vector3 position);
    Vector3 FindGrabPosition(Vector3 defaultPosition);

    void AimWeaponOrHands();
    void HoldWeaponPosition(Rigidbody& rig, Vector3 position, float force);
    void HoldWeaponRotation(Rigidbody& rig, Vector3 direction, float force);
    void FreeStuckWeapon();
    Routine ConnectHandToWeapon();
    Ref<HingeJoint> AttachHand(Ref<Rigidbody> startRig, Ref<Rigidbody> endRig);
    void UseWeapon(bool isRemoteAttack);
    Routine DiscardWeaponAfterSwing(Ref<Weapon> usedUpWeapon);
    void HideOrDestroyWeapon(Weapon& heldWeapon);
    void DropUsedUpWeapon(const Ref<Weapon>& usedUpWeapon, Vector3 position, Vector3 eulerAngles);
    Ref<SceneObject> LaunchWeaponPickUp(const Ref<Weapon>& thrownWeapon, Vector3 position, Vector3 direction,
                                        Vector3 velocity, float angularVelocity);
    void SwingThrowingArm();
    bool MustSendThrowToHost();
    Routine Fire(std::vector<ProjectilePackageStruct> packages, uint8_t weaponToSwitchToAfter);

    bool hitLeft = false;  // true: the next punch uses the left hand
    bool mJustAttacked = false;
    // "isSwingingAtAll" is true during the whole attack. "windingUp" becomes true when the limb or weapon is pulled
    // back, and stays true until the end of the attack.
    bool windingUp = false, isSwingingAtAll = false;
    std::vector<Routine> punches;  // attacks in progress, including those with weapons
    Ref<Rigidbody> leftHand, rightHand, leftKnee, hip, torso;
    Ref<SceneObject> aimPosition;  // points in the direction in which the fighter aims
    // When a player aims a heavy weapon with a gamepad, this object points in the direction of the stick. The weapon
    // turns slowly in this direction.
    Ref<SceneObject> aimPositionHelp;
    Vector3 aimingVector;
    Ref<CharacterInformation> info;
    Ref<CharacterStats> stats;
    Ref<BlockHandler> blockHandler;
    Ref<GrabHandler> grabHandler;
    Ref<Controller> controller;
    Ref<brawl::SetMovementAbility> m_MovementAbility;

    Ref<SceneObject> weapons;  // parent of all weapons that this fighter has used
    struct StoredWeapon {
        Ref<SceneObject> weapon;
        Ref<SceneObject> original;  ///< the weapon's template; empty if its file has been changed since then
    };
    std::unordered_map<int, StoredWeapon> loadedWeaponDic;
    Ref<Rigidbody> weaponBody;
    Ref<HingeJoint> joint1;  // between the right hand and the weapon
    Routine grabbing;
    float hangingTime = 0;  // seconds since the fighter began to hang by its weapon
    Ref<SceneObject> lastPickedUpWeapon;
    uint8_t m_WeaponIndex = Network::Protocol::kNoWeapon;
    bool mRequestedThrow = false;  // true: the throw has been sent to the host, which hasn't answered yet
    std::vector<ProjectilePackageStruct> mProjectilePackages;
};

}  // namespace brawl
