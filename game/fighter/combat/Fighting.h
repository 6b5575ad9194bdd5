#pragma once
#include "game/Engine.h"

namespace brawl {

class BlockHandler;
class CharacterInformation;
class Controller;
class GrabHandler;
class Weapon;

/// A body part that is pushed along with every punch.
struct MoveTheseAsWell {
    Ref<Rigidbody> rig;
    float multiplier = 0;
};

/// Turns an attack into a punch: picks whom it is for and which limb strikes, and pushes that limb along a curve. What
/// the limb hits is PunchForce's business.
class SCRIPT Fighting : public Component {
public:
    /// What other devices hear of the fight.
    enum class FightingState : uint8_t { Idle, Attacking, Blocking };

    SCRIPT Ref<Weapon> weapon;
    SCRIPT Ref<Rigidbody> UseThisRig;  ///< strikes every punch, if set
    SCRIPT std::vector<MoveTheseAsWell> moveTheseAsWell;
    SCRIPT float punchForce = 100000;
    SCRIPT float upForceWhenWinding = 0;  ///< tilts the wind-up downwards
    SCRIPT Curve punchCurve;              ///< below 0 the limb winds up, above 0 it strikes
    SCRIPT float punchTime = 0;
    SCRIPT float punchfistCanHitTime = 0.5f;
    SCRIPT float counter = 0;  ///< since the last attack; below 0 no block is possible
    SCRIPT float punchCD = 0;  ///< a punch needs it above 0
    SCRIPT float sincePunch = 0;
    SCRIPT float extraHitCD = 0;
    SCRIPT Vector3 punchDir;  ///< of the last punch; zero = along the aim
    SCRIPT float lockPunchDist = 30;
    SCRIPT float lockPunchAngle = 120;  ///< to either side of the aim
    SCRIPT float movementMultiplier = 1;
    SCRIPT std::vector<Ref<AudioClip>> swings;
    SCRIPT std::vector<Ref<Controller>> attackedTargets;  ///< by the current punch
    SCRIPT std::vector<Ref<Rigidbody>> attackedNonTargetRigs;
    SCRIPT bool stopHit = false;
    SCRIPT bool isSwinging = false;  ///< a punch has reached its strike

    void Start() override;
    void Update() override;
    void FixedStep() override;

    SCRIPT void Attack(bool fromNet);
    SCRIPT void NetAttack();
    /// Reading it forgets that there was an attack.
    SCRIPT uint8_t get_FightState();
    SCRIPT void SetFightState(uint8_t b);

    SCRIPT bool get_HasWeapon();
    SCRIPT bool IsUseWeapon();
    SCRIPT int get_WeaponId();
    SCRIPT uint8_t get_CurrentWeaponIndex();
    /// Without a weapon these do nothing.
    SCRIPT void DropWeapon(bool networkSpawn);
    SCRIPT void ThrowWeapon(bool justDrop);
    SCRIPT void ActivateWeapon(bool active);

private:
    void Punch(bool fromNet);
    Vector3 ChooseDirection();
    Routine DoPunch(Ref<Rigidbody> rig, float multiplier, float timeToPunch, Curve curve);
    void BeginStrike(const Rigidbody& rig);
    void HoldHands();

    bool hitLeft = false;
    bool mJustAttacked = false;
    Ref<Rigidbody> leftHand, rightHand, leftKnee, hip, torso;
    Ref<SceneObject> aimPosition;  // looks where the fighter aims
    Ref<CharacterInformation> info;
    Ref<BlockHandler> blockHandler;
    Ref<GrabHandler> grabHandler;
    Ref<Controller> controller;
};

}  // namespace brawl
