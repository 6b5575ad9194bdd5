#pragma once
#include "game/Engine.h"

namespace brawl {

class BlockHandler;
class CharacterInformation;
class Controller;
class Fighting;
class PlayParticles;
class PunchBullet;
class PunchFistEffect;
class Standing;

/// Enables a limb to punch. This component creates the hitbox when a strike begins, and applies the effects of a hit:
/// damage, knockback, blocking and parrying.
class SCRIPT PunchForce : public Component {
public:
    // The next two factors are only used if "useBullet" is false. Otherwise, the scripts determine them for each punch.
    SCRIPT float damageMultiplier = 1;  ///< factor for the damage; 1 = 15 health
    /// Factor for the knockback. With a value of 1, a hit pushes the torso with an impulse of 2000.
    SCRIPT float forceMultiplier = 1;
    SCRIPT std::vector<Ref<AudioClip>> clips;
    SCRIPT std::vector<Ref<AudioClip>> clipsBlock;
    /// Height above the fist at which the hitbox starts, in screen pixels.
    SCRIPT float punch_bullet_fire_delta_y = 0;
    SCRIPT std::vector<Ref<PunchForce>> connectedPuncers;
    SCRIPT bool unblockable = false;
    SCRIPT Ref<Controller> controller;
    SCRIPT bool onlyMe = false;  ///< true: hits only during a punch of this limb
    SCRIPT engine::EventList groundCollisionEvent;
    SCRIPT bool stopHitOnGroundCollision = false;
    SCRIPT Ref<PlayParticles> GroundCollisionParticles;
    /// Seconds for which the hitbox moves away from the body. After that, it stays at the same distance.
    SCRIPT float flySeconds = 5;
    SCRIPT float flySpeed = 2;        ///< speed of the hitbox in units/s, relative to the body
    SCRIPT float bulletAliveSec = 5;  ///< seconds until the hitbox disappears
    SCRIPT bool useBullet = true;     ///< false: the limb itself hits what it touches, without a hitbox
    // Each punch sets the next two factors to 1. For charged punches, the scripts return higher values of the factors
    // above instead.
    SCRIPT float chargeDamangeMultiplier = 1;
    SCRIPT float chargeImpaceMultiplier = 1;

    void Start() override;
    void Update() override;
    void ContactBegin(const Contact& contact) override;
    void ContactStay(const Contact& contact) override;

    /// Starts to strike with this limb, and creates the hitbox.
    SCRIPT void SetPunch(bool using_weapon);
    SCRIPT void DoCollisionEnter(const Contact& collision);
    /// Called when the hitbox touches something. Applies the hit with the given factors for knockback and damage.
    SCRIPT void DoBulletCollisionEnter(const Contact& collision, float impactForceScale, float damageScale);
    SCRIPT void PlayPunchSound();
    /// Freezes the game for the given number of real seconds.
    SCRIPT Routine HitStop(float stop);

private:
    /// Describes a hit while its effects are calculated.
    struct Hit {
        const engine::Contact& contact;
        Ref<SceneObject> root;  ///< the root object of what was hit
        Ref<Controller> fighter;
        Ref<BlockHandler> block;
        Vector3 direction;
        float strength = 10;
        bool blocked = false;
    };

    Vector3 get_direction();
    void LaunchHitbox(Vector3 direction);
    bool IsStrikeOver();
    void OnLimbHitGround(const Contact& contact);
    bool IsBehindWall(const Contact& contact);
    bool TryMarkTargetAsHit(const Hit& hit);
    void KnockTargetBack(const Hit& hit);
    void ThrowAttackerBack(const Hit& hit);
    bool IsParried(const Hit& hit);
    void Parry(const Hit& hit);
    void ApplyDamageAndKnockback(const Hit& hit);

    float meCounter = 0;  // seconds since the last call of SetPunch
    bool hasHitGroundYet = false;
    bool usingWeapon = false;
    Ref<SceneObject> aimDir;
    Ref<Fighting> fighting;
    Ref<ParticleSystem> punchParticle;
    Ref<PunchBullet> punch_bullet_prefab;
    Ref<PunchFistEffect> punch_fist_effect;
    Ref<CharacterInformation> info;
    Ref<Standing> stand;
    Ref<Rigidbody> torso;
};

}  // namespace brawl
