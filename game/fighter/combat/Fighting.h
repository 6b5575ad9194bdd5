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

/// A body part that is pushed along with every punch.
struct MoveTheseAsWell {
    Ref<Rigidbody> rig;
    float multiplier = 0;
};

/// A shot as other devices hear of it: where it began and where it went, height first, times 10000.
struct SCRIPT ProjectilePackageStruct {
    SCRIPT Vector2 shootPosition;
    SCRIPT Vector2 shootVector;
};

/// Turns an attack into a punch: picks whom it is for and which limb strikes, and pushes that limb along a curve. What
/// the limb hits is PunchForce's business. With a weapon in hand the attack is the weapon's.
///
/// A weapon isn't fixed to the hand: forces hold it where the fighter aims, and the right hand is tied to it.
class SCRIPT Fighting : public Component {
public:
    /// What other devices hear of the fight.
    enum class FightingState : uint8_t { Idle, Attacking, Blocking };

    SCRIPT Ref<Weapon> weapon;         ///< in hand
    SCRIPT Ref<Weapon> setThisWeapon;  ///< in hand from the start
    SCRIPT Ref<Rigidbody> UseThisRig;  ///< strikes every punch, if set
    SCRIPT std::vector<MoveTheseAsWell> moveTheseAsWell;
    SCRIPT float punchForce = 100000;         ///< times the curve: a limb is sped up by 2000 units/s²
    SCRIPT float upForceWhenWinding = 0;      ///< tilts the wind-up downwards
    SCRIPT Curve punchCurve;                  ///< below 0 the limb winds up, above 0 it strikes
    SCRIPT float punchTime = 0;               ///< seconds
    SCRIPT float punchfistCanHitTime = 0.5f;  ///< seconds in which the limb itself hits, where it does
    SCRIPT float counter = 0;                 ///< since the last attack; below 0 no block is possible
    SCRIPT float punchCD = 0;                 ///< a punch needs it above 0
    SCRIPT float sincePunch = 0;
    SCRIPT float extraHitCD = 0;                     ///< seconds from one punch to the next, 0.3 at least
    SCRIPT Vector3 punchDir;                         ///< of the last punch; zero = along the aim
    SCRIPT float lockPunchDist = 30;                 ///< how far away somebody may be whom punches turn to
    SCRIPT float lockPunchAngle = 120;               ///< to either side of the aim
    SCRIPT float movementMultiplier = 1;             ///< of the weapon in hand
    SCRIPT bool fullAuto = false;                    ///< its attack goes on while the button is held
    SCRIPT int bulletsLeft = 0;                      ///< shots or swings
    SCRIPT float throwWeaponSpeedMultiplier = 0.5f;  ///< of throws that another device tells of
    SCRIPT std::vector<Ref<AudioClip>> swings;
    SCRIPT std::vector<Ref<AudioClip>> throws;
    SCRIPT std::vector<Ref<Controller>> attackedTargets;  ///< by the current punch
    SCRIPT std::vector<Ref<Rigidbody>> attackedNonTargetRigs;
    SCRIPT bool stopHit = false;
    SCRIPT bool isSwinging = false;  ///< a punch has reached its strike
    SCRIPT Callback<int> pickUpWeaponCB;
    SCRIPT Callback<bool> dropWeaponCB;  ///< true: it was used up

    void Start() override;
    void Update() override;
    void FixedStep() override;

    SCRIPT void Attack(bool fromNet);
    SCRIPT void NetAttack();
    /// Cancels all attacks in progress. Otherwise a kick from the last round could still hit a fighter in the next one.
    void StopPunches();
    /// Reading it forgets that there was an attack.
    SCRIPT uint8_t get_FightState();
    SCRIPT void SetFightState(uint8_t b);

    // --- Weapons, by their numbers. See FightingWeapons.cpp.
    SCRIPT bool get_HasWeapon();
    SCRIPT bool IsUseWeapon();
    SCRIPT int get_WeaponId();                ///< -1: none
    SCRIPT uint8_t get_CurrentWeaponIndex();  ///< 255: none
    /// `go` is the thing that was touched, if any.
    SCRIPT void PickUpWeapon(int id, Ref<SceneObject> go = nullptr);
    SCRIPT void Dissarm();
    /// Lets it fall in front of the fighter; somebody else may take it.
    SCRIPT void DropWeapon(bool networkSpawn);
    /// Where the fighter aims, or, with `justDrop`, away as it is used up.
    SCRIPT void ThrowWeapon(bool justDrop);
    SCRIPT void ActivateWeapon(bool active);
    SCRIPT void SetMovementAbility(int ability);
    /// Of a blade, which isn't yet an attack.
    void Swing();
    void SetWeapon(Ref<Weapon> setWeapon);
    void LoadWeaponCallBack(Ref<SceneObject> obj, bool isBossWeapon);

    // --- What other devices tell, and hear
    SCRIPT void NetworkPickUpWeapon(uint8_t weapon_id);
    SCRIPT void NetworkThrowWeapon(bool justDrop, uint8_t weaponIndex, Vector3 position, Vector3 rotation,
                                   Vector3 aimVector, uint16_t spawnIndex, uint16_t syncIndex);
    SCRIPT void AddNewProjectilePackage(Vector3 position, Vector3 rotation);
    /// The shots since the last time.
    SCRIPT std::vector<ProjectilePackageStruct> GetProjectilePackages();
    SCRIPT void FirePackages(const std::vector<ProjectilePackageStruct>& packages, uint8_t weaponType);

private:
    void Punch(bool fromNet);
    Vector3 ChooseDirection();
    void StartPunch(Ref<Rigidbody> rig, float multiplier, float time, const Curve& curve, bool using_weapon);
    Routine DoPunch(Ref<Rigidbody> rig, float multiplier, float timeToPunch, Curve curve, bool using_weapon);
    float ReadCharge();
    void BeginStrike(const Rigidbody& rig, bool using_weapon);
    void PushAlong(Rigidbody& rig, Vector3 push, float charge);
    void PullHands(Vector3 to);
    Vector3 FindLoad(Vector3 aim);

    void Hold();
    void HoldWeaponPosition(Rigidbody& rig, Vector3 position, float force);
    void HoldWeaponRotation(Rigidbody& rig, Vector3 direction, float force);
    void SlipOffLedge();
    Routine GrabWeapon();
    Ref<HingeJoint> AttachHand(Ref<Rigidbody> startRig, Ref<Rigidbody> endRig);
    void UseWeapon(bool fromNet);
    Routine LetGoAfterSwing(Ref<Weapon> used);
    void PutAway(Weapon& held);
    void DropDebris(const Ref<Weapon>& used, Vector3 position, Vector3 angles);
    Ref<SceneObject> Hurl(const Ref<Weapon>& thrown, Vector3 position, Vector3 direction, Vector3 velocity, float spin);
    void SwingThrowingArm();
    bool TellsOthers();
    Routine Fire(std::vector<ProjectilePackageStruct> packages, uint8_t weaponToSwitchToAfter);

    bool hitLeft = false;
    bool mJustAttacked = false;
    bool windingUp = false, isSwingingAtAll = false;
    std::vector<Routine> punches;  // attacks in progress, including those with weapons
    Ref<Rigidbody> leftHand, rightHand, leftKnee, hip, torso;
    Ref<SceneObject> aimPosition;      // looks where the fighter aims
    Ref<SceneObject> aimPositionHelp;  // the same at once, however slowly a weapon turns
    Vector3 aimingVector;
    Ref<CharacterInformation> info;
    Ref<CharacterStats> stats;
    Ref<BlockHandler> blockHandler;
    Ref<GrabHandler> grabHandler;
    Ref<Controller> controller;
    Ref<brawl::SetMovementAbility> m_MovementAbility;

    Ref<SceneObject> weapons;  // holds all that this fighter ever had in hand
    struct Kept {
        Ref<SceneObject> weapon;
        Ref<SceneObject> original;  ///< gone when its file was saved since
    };
    std::unordered_map<int, Kept> loadedWeaponDic;
    Ref<Rigidbody> weaponBody;
    Ref<HingeJoint> joint1;  // right hand and weapon
    Routine grabbing;
    float hanging = 0;  // for how long, by the weapon
    Ref<SceneObject> lastPickedUpWeapon;
    uint8_t m_WeaponIndex = 255;
    bool mRequestedThrow = false;
    std::vector<ProjectilePackageStruct> mProjectilePackages;
};

}  // namespace brawl
