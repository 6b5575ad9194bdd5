#pragma once
#include "game/Engine.h"

namespace brawl {

class AI;
class CharacterInformation;
class Controller;
class Fighting;
class GrabHandler;

enum class SCRIPT DamageType : uint8_t {
    Punch,
    LocalDamage,  ///< counts where the victim is played, whoever did it
    Other,
    Thrown  ///< with something, or somewhere: whoever is hit or thrown loses his feet
};

/// The one door through which damage reaches a fighter, and the end that it can lead to.
class SCRIPT HealthHandler : public Component {
public:
    static constexpr float kKillingBlow = 666.666f;  ///< between devices, this much damage means death

    SCRIPT float health = 100;
    SCRIPT float maxHealth = 100;
    SCRIPT float sinceDamage = 1;
    SCRIPT bool hasWeakness = true;                ///< punches throw a hurt fighter further
    SCRIPT std::vector<Ref<AudioClip>> hurtClips;  ///< heard now and then
    SCRIPT std::vector<Ref<AudioClip>> deathClips;
    SCRIPT std::vector<Ref<AudioClip>> fallOutClips;
    SCRIPT float sinceSpawn = 0;
    SCRIPT float bossHealthZ = 100;  ///< damage is divided by a hundredth of it

    void Created() override;
    void Start() override;
    void Update() override;

    /// The health that the rules give to begin with.
    SCRIPT void Refill();
    /// Every device sees every hit, but only one of them does the harm: that of whoever did it, or else the victim's.
    bool IsDoneHere(const Ref<Controller>& damager, DamageType dmgType = DamageType::Other);

    /// True when it was hurt. Position and direction are where the hit's particles fly.
    SCRIPT bool TakeDamage(float damage, Ref<Controller> damager, DamageType dmgType, bool playParticles,
                           Vector3 position = {}, Vector3 direction = {});
    /// Another device says that its fighter hit this one.
    SCRIPT void TakeDamage(float damage, int from_gid, int to_gid, bool hasControl);
    /// What a hit does besides the harm: it hurts, and loosens the grip. Every device does this for its own fighters.
    void Suffer(float damage);
    SCRIPT void DealLavaDamage(Vector3 dir);
    SCRIPT void FallOut();
    SCRIPT void Die(int killer_gid);
    /// Dead at once, without a word to the match.
    SCRIPT void ForcedDie();
    SCRIPT bool DiedWithinSeconds(float time);
    /// Does something after so many game seconds.
    Routine WaitThen(float t, Callback<> a);

private:
    bool Refuses(const Ref<Controller>& damager, DamageType dmgType);
    float Scaled(float damage);
    void TellOthers();
    void LetGo(bool networkSpawn);

    Ref<CharacterInformation> info;
    Ref<Controller> controller;
    Ref<Fighting> fighting;
    Ref<GrabHandler> grabbing;
    Ref<AI> ai;
    bool canBeKilledWithoutOwnership = false;  // nobody plays a snake
    float sinceLavaDamage = 1;
    struct Harm {
        float damage = 0;
        DamageType type = DamageType::Other;
        bool particles = false;
        Vector3 position, direction;
    };
    Harm untold;          // what other devices don't know yet
    float mLastSend = 0;  // when they last heard of some
    float DeathFlagTime = -1000;
};

}  // namespace brawl
