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
    Thrown  ///< caused by a thrown object, or by being thrown; the victim falls down
};

/// Stores the health of a fighter. All damage that this device detects goes through TakeDamage, which also decides
/// whether the fighter dies. NetworkPlayer applies the damage that other devices send.
class SCRIPT HealthHandler : public Component {
public:
    SCRIPT float health = 100;
    SCRIPT float maxHealth = 100;
    SCRIPT float sinceDamage = 1;
    SCRIPT bool hasWeakness = true;                ///< true: punches throw the fighter further if it has little health
    SCRIPT std::vector<Ref<AudioClip>> hurtClips;  ///< one of these sounds is played after some hits
    SCRIPT std::vector<Ref<AudioClip>> deathClips;
    SCRIPT std::vector<Ref<AudioClip>> fallOutClips;
    SCRIPT float sinceSpawn = 0;
    SCRIPT float bossHealthZ = 100;  ///< toughness in percent: at 200, the fighter takes half the damage

    void Created() override;
    void Start() override;
    void Update() override;

    /// Sets the health to its value at the start of a round. The scripts determine this value.
    SCRIPT void RestoreHealth();
    /// Returns whether this device applies the damage of a hit. In an online match, every device detects the hit, but
    /// only one may apply the damage: the attacker's device or, without an attacker, the victim's device.
    bool ShouldApplyDamageLocally(const Ref<Controller>& damager, DamageType dmgType = DamageType::Other);

    /// Damages the fighter. Returns false if the damage was ignored, for example because the round is over. The
    /// particles of the hit start at "position" and fly in "direction".
    SCRIPT bool TakeDamage(float damage, Ref<Controller> damager, DamageType dmgType, bool playParticles,
                           Vector3 position = {}, Vector3 direction = {});
    /// Applies the side effects of damage: the fighter may cry out, its grip gets weaker, and an AI has to wait before
    /// it can block or use its weapon again. This is called on all devices of an online match.
    void ApplyDamageSideEffects(float damage);
    SCRIPT void DealLavaDamage(Vector3 dir);
    SCRIPT void FallOut();
    SCRIPT void Die(int killer_gid);

    // --- Only for external scripts and patches
    /// Applies damage from a network message. "from_gid" and "to_gid" are the global ids of attacker and victim. The
    /// game uses NetworkPlayer::SyncClienthealth instead.
    SCRIPT void TakeDamage(float damage, int from_gid, int to_gid, bool hasControl);
    /// Kills the fighter immediately, but doesn't notify GameManager on this device, so that nobody gets a kill for it
    /// here.
    SCRIPT void ForcedDie();
    /// Returns whether ForcedDie was called less than "time" seconds ago. Other deaths don't count.
    SCRIPT bool DiedWithinSeconds(float time);
    /// Waits for "t" seconds of game time, then calls "a".
    Routine WaitThen(float t, Callback<> a);

private:
    bool ShouldIgnoreDamage(const Ref<Controller>& damager, DamageType dmgType);
    float ScaleByToughness(float damage);
    void SendUnsentDamage();
    void DropWeaponAndStopActions(bool dropOnAllDevices);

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
    UnsentDamage unsentDamage;     // damage that hasn't been sent to the other devices yet
    double mLastSend = 0;          // time at which damage was last sent
    double DeathFlagTime = -1000;  // real time of the last call of ForcedDie
};

}  // namespace brawl
