#pragma once
#include "game/Engine.h"

namespace brawl {

class CharacterInformation;
class Controller;
class Fighting;
class Movement;

/// A computer opponent: chooses a target, walks up to it and attacks, by the same commands as a player.
class SCRIPT AI : public Component {
public:
    SCRIPT Ref<Rigidbody> target;
    Ref<SceneObject> behaviourTarget;  ///< walk there and don't attack
    float reactionTime = 0.4f;         ///< seconds that somebody is within reach before it strikes
    float reactionHitReset = -0.5f;    ///< what a hit does to the attack timer
    SCRIPT float range = 1;            ///< reach of its fists
    SCRIPT bool canAttack = true;
    SCRIPT bool canJump = true;
    float heightRange = std::numeric_limits<float>::infinity();
    SCRIPT float preferredRange = 0;      ///< walk when further away
    float jumpOffset = 1;                 ///< it jumps after somebody who is so much higher
    SCRIPT float targetingSmoothing = 0;  ///< how slowly its aim follows; 0 = at once
    float velocitySmoothnes = 2;          ///< how slowly it turns round; 0 = at once
    SCRIPT bool goForGuns = true;
    bool attacking = false;
    bool dontAimWhenAttacking = false;
    SCRIPT float startAttackDelay = 0;  ///< seconds before it strikes at all

    SCRIPT Callback<> m_OutOfRangeCallBack;
    SCRIPT Callback<> m_InRangeCallBack;
    SCRIPT std::function<bool(Vector3, Vector3)> rangeHandler;  ///< true = out of range
    SCRIPT Callback<> onUpdate;                                 ///< instead of everything below
    SCRIPT Callback<> onDie;

    void Start() override;
    void Enabled() override;
    void Update() override;
    void Disabled() override;

    void SetStats();
    bool IsOutOfRange(Vector3 target);
    void MoveToTarget(Vector3 target);
    void Die();

private:
    void ChooseTarget();
    Ref<Rigidbody> FindWeapon();
    void LoseHope();
    void Engage(Vector3 walkTarget);
    void Walk(Vector3 from, Vector3 to);
    void Aim(Vector3 walkTarget);
    void TryAttack(Vector3 walkTarget);

    float strength = 1;  // of its legs, beside a person's
    float reactionCounter = 0;
    float counter = 0;  // how long it has been after this target
    float velocity = 0;
    float waiting = 0;  // for the weapon that it wants; below 0 it wants none
    Ref<CharacterInformation> targetInformation, info;
    Ref<Controller> controller;
    Ref<SceneObject> head, aimer, torso;
    Ref<Movement> movement;
    Ref<Fighting> fighting;
};

/// Clears a dead opponent away.
class RemoveAI : public Component {
public:
    void Start() override;

private:
    Routine Remove();
};

/// A limb that reaches for the target, drags it along and hurts it.
class ReachForPlayer : public Component {
public:
    float force = 0;
    float selfForce = 0;
    float damage = 0;
    float range = 0;

    void Start() override;
    void FixedStep() override;

private:
    void Bite();

    Ref<Rigidbody> rig;
    Ref<AI> ai;
    Ref<CharacterInformation> info;
    float dmgCounter = 0;
};

/// Shows an object while the opponent attacks.
class EnableIfAttacking : public Component {
public:
    Ref<SceneObject> obj;
    void Start() override;
    void Update() override;

private:
    Ref<AI> ai;
};

/// Below the screen nothing touches it.
class IgnorePlayerWhenOffScreen : public Component {
public:
    void Start() override;
    void Update() override;

private:
    int layer = 0;
};

}  // namespace brawl
