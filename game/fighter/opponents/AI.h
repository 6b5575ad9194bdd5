#pragma once
#include "game/Engine.h"

namespace brawl {

class CharacterInformation;
class Controller;
class Fighting;
class Movement;

/// Controls a fighter that no person plays: chooses a target, walks to it and attacks it. The AI calls functions of
/// Controller, as the scripts do for people.
class SCRIPT AI : public Component {
public:
    SCRIPT Ref<Rigidbody> target;
    Ref<SceneObject> behaviourTarget;  ///< if set, the fighter goes there and doesn't attack
    /// The fighter attacks when its target has been within reach for this number of seconds. The AI itself sets this to
    /// 0.25 with a weapon, and to 0.4 without.
    float reactionTime = 0.4f;
    /// When the fighter is hit, Fighting::counter is set to this value. A negative value delays the next block and the
    /// next use of a weapon, but not punches. 0 has no effect.
    float reactionHitReset = -0.5f;
    SCRIPT float range = 1;  ///< distance at which an unarmed fighter attacks
    SCRIPT bool canAttack = true;
    SCRIPT bool canJump = true;
    /// The fighter doesn't attack targets that are higher above its head than this.
    float heightRange = std::numeric_limits<float>::infinity();
    SCRIPT float preferredRange = 0;      ///< the fighter approaches its target until it is this close
    float jumpOffset = 1;                 ///< jumps if the target is more than this above the fighter's head
    SCRIPT float targetingSmoothing = 0;  ///< the higher, the slower the aim follows the target; 0 = immediately
    float velocitySmoothnes = 2;  ///< the higher, the slower the fighter changes its running direction; 0 = immediately
    SCRIPT bool goForGuns = true;
    bool attacking = false;
    bool dontAimWhenAttacking = false;
    SCRIPT float startAttackDelay = 0;  ///< seconds until the fighter may attack
    SCRIPT bool get_mayAttack() const;  ///< false during "startAttackDelay", and if "canAttack" is false

    SCRIPT Callback<> m_OutOfRangeCallBack;
    SCRIPT Callback<> m_InRangeCallBack;
    /// If set, this function is called instead of IsOutOfRange. Its arguments are the positions of the fighter's head
    /// and of the target.
    SCRIPT std::function<bool(Vector3, Vector3)> rangeHandler;
    SCRIPT Callback<> onUpdate;  ///< replaces the AI's whole behavior
    SCRIPT Callback<> onDie;

    void Start() override;
    void Enabled() override;
    void Update() override;
    void Disabled() override;

    void SetStats();
    bool IsOutOfRange(Vector3 targetPosition);
    void MoveToTarget(Vector3 targetPosition);
    void Die();

private:
    void ChooseTarget();
    Ref<Rigidbody> FindNearestWeapon();
    void GiveUpUnreachableWeapon();
    void ApproachAndAttack(Vector3 targetPosition);
    void Walk(Vector3 from, Vector3 to);
    void Aim(Vector3 targetPosition);
    void TryAttack(Vector3 targetPosition);

    float strength = 1;          // running strength compared with a player's fighter
    float reactionCounter = 0;   // seconds for which the target has been within reach
    float counter = 0;           // seconds since the AI chose its target
    float velocity = 0;          // running direction and speed, from -1 (right) to 1 (left)
    bool scriptAttacks = false;  // true: the scripts decide when the fighter uses its weapon
    float weaponSearchTime = 0;  // seconds spent on reaching a weapon; below 0, the fighter ignores weapons
    Ref<CharacterInformation> targetInformation, info;
    Ref<Controller> controller;
    Ref<SceneObject> head, aimer, torso;
    Ref<Movement> movement;
    Ref<Fighting> fighting;
};

/// Removes a dead fighter from the arena after four seconds.
class RemoveAI : public Component {
public:
    void Start() override;

private:
    Routine Remove();
};

/// Makes a body part reach for the AI's target, pull the target closer, and damage it.
class ReachForPlayer : public Component {
public:
    float force = 0;      ///< strength with which the target is pulled closer
    float selfForce = 0;  ///< strength with which the body part moves towards the target
    float damage = 0;     ///< applied every 0.3 seconds while the target is within "range"
    float range = 0;      ///< distance at which the target is pulled and damaged

    void Start() override;
    void FixedStep() override;

private:
    void DamageTarget();

    Ref<Rigidbody> rig;
    Ref<AI> ai;
    Ref<CharacterInformation> info;
    float dmgCounter = 0;
};

/// Activates an object while the AI is allowed to attack, and deactivates it otherwise.
class EnableIfAttacking : public Component {
public:
    Ref<SceneObject> obj;
    void Start() override;
    void Update() override;

private:
    Ref<AI> ai;
};

/// Lets fighters pass through this object while it is below the visible part of the arena.
class IgnorePlayerWhenOffScreen : public Component {
public:
    void Start() override;
    void Update() override;

private:
    int layer = 0;
};

}  // namespace brawl
