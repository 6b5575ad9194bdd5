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
    LocalDamage,  ///< applied by the victim's device, even if there is an attacker
    Other,
    Thrown  ///< by a thrown thing, or by being thrown; the victim falls down
};

/// Stores the health of a fighter. All damage passes through TakeDamage, which also decides whether the fighter dies.
class SCRIPT HealthHandler : public Component {
public:
    /// Network messages use this amount of damage to say that the fighter has died.
    static constexpr float kKillingBlow = 666.666f;

    SCRIPT float health = 100;
    SCRIPT float maxHealth = 100;
    SCRIPT float sinceDamage = 1;
    SCRIPT bool hasWeakness = true;  ///< true: the less health the fighter has, the further it is thrown by punches
    SCRIPT std::vector<Ref<AudioClip>> hurtClips;  ///< some hits play one of these
    SCRIPT std::vector<Ref<AudioClip>> deathClips;
    SCRIPT std::vector<Ref<AudioClip>> fallOutClips;
    SCRIPT float sinceSpawn = 0;
    SCRIPT float bossHealthZ = 100;  ///< toughness in percent: at 200, the fighter takes half the damage

    void Created() override;
    void Start() override;
    void Update() override;

    /// Sets the health to the value with which this fighter starts a round. The scripts decide on it.
    SCRIPT void RestoreHealth();
    /// Returns whether this device applies the damage of an attack. In an online match, all devices see a hit, but it
    /// may count only once: on the attacker's device or, without an attacker, on the victim's.
    bool AppliesDamageLocally(const Ref<Controller>& damager, DamageType dmgType = DamageType::Other);

    /// Damages the fighter. Returns false if that had no effect, for example because the round is over. The hit's
    /// particles start at "position" and fly in "direction".
    SCRIPT bool TakeDamage(float damage, Ref<Controller> damager, DamageType dmgType, bool playParticles,
                           Vector3 position = {}, Vector3 direction = {});
    /// Applies damage that another device has sent. "from_gid" and "to_gid" are the global ids of attacker and victim.
    SCRIPT void TakeDamage(float damage, int from_gid, int to_gid, bool hasControl);
    /// Applies the side effects of damage: the fighter may cry out, its grip gets weaker, and an AI hesitates to
    /// attack. All devices call this: one when it applies the damage, the others when they receive the message about
    /// it.
    void ReactToDamage(float damage);
    SCRIPT void DealLavaDamage(Vector3 dir);
    SCRIPT void FallOut();
    SCRIPT void Die(int killer_gid);
    /// Kills the fighter immediately, without telling GameManager.
    SCRIPT void ForcedDie();
    SCRIPT bool DiedWithinSeconds(float time);
    /// Calls "a" after "t" seconds of game time.
    Routine WaitThen(float t, Callback<> a);

private:
    bool IgnoresDamage(const Ref<Controller>& damager, DamageType dmgType);
    float ScaleByToughness(float damage);
    void SendDamage();
    void ReleaseEverything(bool networkSpawn);

    Ref<CharacterInformation> info;
    Ref<Controller> controller;
    Ref<Fighting> fighting;
    Ref<GrabHandler> grabbing;
    Ref<AI> ai;
    bool canBeKilledWithoutOwnership = false;  // true for snakes, which no player controls
    float sinceLavaDamage = 1;
    struct UnsentDamage {
        float damage = 0;
        DamageType type = DamageType::Other;
        bool particles = false;
        Vector3 position, direction;
    };
    UnsentDamage unsentDamage;  // damage that the other devices don't know yet
    float mLastSend = 0;        // time of the last message to them
    float DeathFlagTime = -1000;
};

}  // namespace brawl
