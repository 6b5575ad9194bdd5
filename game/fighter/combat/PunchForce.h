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

/// On a limb that strikes: sends out the hit-box when a punch begins, and decides what its hits do.
class SCRIPT PunchForce : public Component {
public:
    SCRIPT float damageMultiplier = 1;  ///< a plain punch takes 15
    SCRIPT float forceMultiplier = 1;   ///< a plain punch hits the torso with an impulse of 2000
    SCRIPT std::vector<Ref<AudioClip>> clips;
    SCRIPT std::vector<Ref<AudioClip>> clipsBlock;
    SCRIPT float punch_bullet_fire_delta_y = 0;  ///< screen pixels from the fist to where the hit-box starts
    SCRIPT std::vector<Ref<PunchForce>> connectedPuncers;
    SCRIPT bool unblockable = false;
    SCRIPT Ref<Controller> controller;
    SCRIPT bool onlyMe = false;  ///< hits only while its own punch lasts
    SCRIPT engine::EventList groundCollisionEvent;
    SCRIPT bool stopHitOnGroundCollision = false;
    SCRIPT Ref<PlayParticles> GroundCollisionParticles;
    SCRIPT float flySeconds = 5;      ///< of the hit-box, until it stays before the fist
    SCRIPT float flySpeed = 2;        ///< units/s, away from the body
    SCRIPT float bulletAliveSec = 5;  ///< seconds in which it hits
    SCRIPT bool useBullet = true;     ///< otherwise the limb itself hits
    SCRIPT float chargeDamangeMultiplier = 1;
    SCRIPT float chargeImpaceMultiplier = 1;

    void Start() override;
    void Update() override;
    void ContactBegin(const Contact& contact) override;

    SCRIPT void SetPunch(bool using_weapon);
    SCRIPT void DoCollisionEnter(const Contact& collision);
    /// The same with the hit-box's own strength.
    SCRIPT void DoBulletCollisionEnter(const Contact& collision, float impactForceScale, float damageScale);
    SCRIPT void PlayPunchSound();
    /// Freezes the game for so long.
    SCRIPT Routine HitStop(float stop);

private:
    /// What is known while one contact is judged.
    struct Hit {
        const engine::Contact& contact;
        Ref<SceneObject> root;  ///< of what was hit
        Ref<Controller> fighter;
        Ref<BlockHandler> block;
        Vector3 direction;
        float strength = 10;
        bool blocked = false;
    };

    Vector3 get_direction();
    void FireBullet(Vector3 direction);
    bool IsTooLate();
    void HitGround(const Contact& contact);
    bool IsNew(const Hit& hit);
    void KnockBack(const Hit& hit);
    void GetThrownBack(const Hit& hit);
    bool MeetsPunch(const Hit& hit);
    void Parry(const Hit& hit);
    void Land(const Hit& hit);

    float meCounter = 0;  // since the last SetPunch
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
