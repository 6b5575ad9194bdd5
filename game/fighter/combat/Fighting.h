#pragma once
#include <unordered_map>

#include "game/Engine.h"

namespace brawl {

class BlockHandler;
class CharacterInformation;
class CharacterStats;
class Controller;
class GrabHandler;
class SetMovementAbility;
class Weapon;

/// A body part that moves with every punch, and how strongly.
struct MoveTheseAsWell {
    Ref<Rigidbody> rig;
    float multiplier = 0;
};

/// A shot, as it is sent to other devices. Both vectors contain the y and z coordinates, multiplied by 10000.
struct SCRIPT ProjectilePackageStruct {
    SCRIPT Vector2 shootPosition;
    SCRIPT Vector2 shootVector;
};

/// Makes a fighter punch and use weapons.
///
/// A punch chooses a target and a limb, and pushes the limb along a curve. PunchForce handles what the limb hits. If
/// the fighter has a weapon, an attack shoots or swings it instead.
///
/// A weapon is a body of its own: forces move it to where the fighter aims, and a joint makes the right hand follow it.
class SCRIPT Fighting : public Component {
public:
    /// The state that is sent to other devices.
    enum class FightingState : uint8_t { Idle, Attacking, Blocking };

    SCRIPT Ref<Weapon> weapon;         ///< the weapon in hand, or empty
    SCRIPT Ref<Weapon> setThisWeapon;  ///< the weapon that the fighter starts with
    SCRIPT Ref<Rigidbody> UseThisRig;  ///< if set, this body part does all punches
    SCRIPT std::vector<MoveTheseAsWell> moveTheseAsWell;
    /// Strength of a punch: 100000 accelerates a fist by 3000 units/s² and a kicking leg by 6000, where the curve is 1.
    SCRIPT float punchForce = 100000;
    SCRIPT float upForceWhenWinding = 0;  ///< the higher, the more a limb is lifted while it winds up
    /// The push during a punch. The limb winds up while the curve is below 0, and strikes while it is above 0.
    SCRIPT Curve punchCurve;
    SCRIPT float punchTime = 0;  ///< duration of a punch in seconds
    /// Seconds after the start of a strike in which the limb can hit. Only used if PunchForce::useBullet is false.
    SCRIPT float punchfistCanHitTime = 0.5f;
    /// Seconds since the last attack. A weapon can attack again when this exceeds its "cd". Below 0, blocking is
    /// impossible, too.
    SCRIPT float counter = 0;
    SCRIPT float punchCD = 0;  ///< seconds since the next punch became possible; below 0, the fighter has to wait
    SCRIPT float sincePunch = 0;
    /// Seconds between two punches. Values below 0.3 count as 0.3.
    SCRIPT float extraHitCD = 0;
    SCRIPT Vector3 punchDir;              ///< direction of the last punch; zero if it went where the fighter aimed
    SCRIPT float lockPunchDist = 30;      ///< punches turn towards fighters up to this distance …
    SCRIPT float lockPunchAngle = 120;    ///< … and up to this many degrees beside the aim
    SCRIPT float movementMultiplier = 1;  ///< factor for the running speed, depends on the weapon
    SCRIPT bool fullAuto = false;         ///< true if the weapon keeps attacking while the button is held
    SCRIPT int bulletsLeft = 0;           ///< remaining shots or swings of the weapon
    SCRIPT float throwWeaponSpeedMultiplier = 0.5f;  ///< factor for the speed of weapons thrown by remote fighters
    SCRIPT std::vector<Ref<AudioClip>> swings;
    SCRIPT std::vector<Ref<AudioClip>> throws;
    SCRIPT std::vector<Ref<Controller>> attackedTargets;  ///< already hit by the current punch
    SCRIPT std::vector<Ref<Rigidbody>> attackedNonTargetRigs;
    SCRIPT bool stopHit = false;
    SCRIPT bool isSwinging = false;  ///< true during a strike, but not while winding up
    SCRIPT Callback<int> pickUpWeaponCB;
    SCRIPT Callback<bool> dropWeaponCB;  ///< called with true if the weapon was used up, false if it was thrown

    void Start() override;
    void Update() override;
    void FixedStep() override;

    SCRIPT void Attack(bool fromNet);
    SCRIPT void NetAttack();
    /// Cancels all attacks in progress. Otherwise a kick from the last round could still hit a fighter in the next one.
    void StopPunches();
    /// Returns the current FightingState. An attack is returned only once, so that it isn't sent twice.
    SCRIPT uint8_t get_FightState();
    SCRIPT void SetFightState(uint8_t b);

    // --- Weapons, which are identified by numbers. See FightingWeapons.cpp.
    SCRIPT bool get_HasWeapon();
    SCRIPT bool IsUseWeapon();
    SCRIPT int get_WeaponId();                ///< -1 without a weapon
    SCRIPT uint8_t get_CurrentWeaponIndex();  ///< 255 without a weapon
    /// Gives the fighter a weapon. "go" is the pick-up that it touched, if any.
    SCRIPT void PickUpWeapon(int id, Ref<SceneObject> go = nullptr);
    SCRIPT void Dissarm();
    /// Drops the weapon in front of the fighter, where others can pick it up. In an online match, "networkSpawn" makes
    /// it appear on all devices.
    SCRIPT void DropWeapon(bool networkSpawn);
    /// Throws the weapon where the fighter aims. With "justDrop", the weapon is used up: it falls out of the arena, and
    /// nobody can pick it up.
    SCRIPT void ThrowWeapon(bool justDrop);
    SCRIPT void ActivateWeapon(bool active);
    SCRIPT void SetMovementAbility(int ability);
    /// Swings a melee weapon, without counting the swing as an attack.
    void Swing();
    void SetWeapon(Ref<Weapon> setWeapon);
    void LoadWeaponCallBack(Ref<SceneObject> obj, bool isBossWeapon);

    // --- Synchronisation with other devices
    SCRIPT void NetworkPickUpWeapon(uint8_t weapon_id);
    SCRIPT void NetworkThrowWeapon(bool justDrop, uint8_t weaponIndex, Vector3 position, Vector3 rotation,
                                   Vector3 aimVector, uint16_t spawnIndex, uint16_t syncIndex);
    SCRIPT void AddNewProjectilePackage(Vector3 position, Vector3 rotation);
    /// Returns all shots since the last call.
    SCRIPT std::vector<ProjectilePackageStruct> GetProjectilePackages();
    SCRIPT void FirePackages(const std::vector<ProjectilePackageStruct>& packages, uint8_t weaponType);

private:
    void Punch(bool fromNet);
    Vector3 FindPunchDirection();
    void StartPunch(Ref<Rigidbody> rig, float multiplier, float time, const Curve& curve, bool using_weapon);
    Routine DoPunch(Ref<Rigidbody> rig, float multiplier, float timeToPunch, Curve curve, bool using_weapon);
    float GetChargeFactor();
    void BeginStrike(const Rigidbody& rig, bool using_weapon);
    void PushLimb(Rigidbody& rig, Vector3 push, float charge);
    void PullHands(Vector3 to);
    Vector3 FindThingToGrab(Vector3 aim);

    void MoveWeaponOrHands();
    void HoldWeaponPosition(Rigidbody& rig, Vector3 position, float force);
    void HoldWeaponRotation(Rigidbody& rig, Vector3 direction, float force);
    void PreventHangingByWeapon();
    Routine GrabWeapon();
    Ref<HingeJoint> AttachHand(Ref<Rigidbody> startRig, Ref<Rigidbody> endRig);
    void UseWeapon(bool fromNet);
    Routine DiscardAfterSwing(Ref<Weapon> used);
    void StoreWeapon(Weapon& held);
    void DropDebris(const Ref<Weapon>& used, Vector3 position, Vector3 angles);
    Ref<SceneObject> LaunchPickUp(const Ref<Weapon>& thrown, Vector3 position, Vector3 direction, Vector3 velocity,
                                  float spin);
    void SwingThrowingArm();
    bool MustNotifyOthers();
    Routine Fire(std::vector<ProjectilePackageStruct> packages, uint8_t weaponToSwitchToAfter);

    bool hitLeft = false;
    bool mJustAttacked = false;
    bool windingUp = false, isSwingingAtAll = false;
    std::vector<Routine> punches;  // attacks in progress, including those with weapons
    Ref<Rigidbody> leftHand, rightHand, leftKnee, hip, torso;
    Ref<SceneObject> aimPosition;  // points where the fighter aims
    // Points where the player wants to aim. A heavy weapon reaches that direction later.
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
        Ref<SceneObject> original;  ///< its template; empty if the file has been saved since then
    };
    std::unordered_map<int, StoredWeapon> loadedWeaponDic;
    Ref<Rigidbody> weaponBody;
    Ref<HingeJoint> joint1;  // between the right hand and the weapon
    Routine grabbing;
    float hangingTime = 0;  // seconds for which the fighter has been hanging by its weapon
    Ref<SceneObject> lastPickedUpWeapon;
    uint8_t m_WeaponIndex = 255;
    bool mRequestedThrow = false;
    std::vector<ProjectilePackageStruct> mProjectilePackages;
};

}  // namespace brawl
