#pragma once
#include "engine/scene/Original.h"
#include "game/arena/shots/DamageSource.h"

namespace brawl {

namespace engine {
struct Hit;
}

class BodyPart;
class Gravity;
class ProjectileBounce;
class RayCastForward;
class SpawnStickyObject;
class StickyObject;

/// Determines what happens when a projectile hits something: damage, knockback, effects, and the end of its flight.
class ProjectileCollision : public DamageSource {
public:
    float damage = 0;      ///< 18 for a pistol, 75 for a sniper rifle; a fighter has 100 health
    float force = 0;       ///< impulse on the body that was hit; 100 accelerates a body part to 1 unit/s
    float torsoForce = 0;  ///< impulse on the fighter's torso, for a visible knockback
    /// Seconds of flight after which the projectile causes its full damage. Before that, the damage is lower.
    float secondsToReachFullDamage = 0;
    bool hardDamageScale = false;        ///< true: a tenth of the damage until that time, instead of gradual growth
    bool m_GiveLocalDamageOnly = false;  ///< true: in online matches, the victim's device applies the damage

    std::vector<Ref<AudioClip>> clips, clips2;  ///< a random sound of each list is played when the projectile hits
    /// Name of a method that is called with the body part that was hit, for example "IceSpecial". It isn't called if
    /// the projectile hits something else.
    std::string SpecialEffect;
    engine::Original spawnObject;               ///< copied to the point where the flight ends, for example an explosion
    bool useNormalRotationForSpawning = false;  ///< true: this copy points away from the surface
    bool spawnNoRotation = false;
    engine::EventList hitEvent;

    float secondsToDestroyAfterCollision = 0;
    bool neverStop = false;                   ///< true: the projectile flies on after a hit
    bool stopMovingWhenHitSomething = false;  ///< true: a hit only stops the projectile, without any damage

    void Start() override;
    void Update() override;

    /// Called by RayCastForward when the projectile hits something. Returns true if a fighter has blocked the
    /// projectile and sent it back.
    bool HitObject(const engine::Hit& hit);
    void PlayParticles(Vector3 direction);

private:
    void BounceOffArmor(const engine::Hit& hit);
    void NotifyHitObject(const Rigidbody& body, const engine::Hit& hit);
    bool ReflectIfBlocked(const BodyPart& bodyPart, const engine::Hit& hit);
    float DamageAndGetKnockbackFactor(const Ref<BodyPart>& bodyPart, const engine::Hit& hit, float damageFactor);
    void NotifyScriptsOfRicochetWin();
    void DestroyOtherProjectile(const engine::Hit& hit);
    void AddForce(const Ref<Rigidbody>& rig, float factor);
    void EndFlight(const engine::Hit& hit, const Ref<Rigidbody>& hitBody);
    void CreateObjectAtImpact(Quaternion rotation);
    Vector3 GetFlightDirection();
    Routine DestroyAfterDelay(float seconds);

    bool done = false;
    float damageScale = 1;           // current factor for the damage, see "secondsToReachFullDamage"
    float lifeCounter = 0;           // seconds since the shot
    Ref<Controller> ricochetCauser;  // the fighter who blocked the projectile and sent it back
    Ref<SpawnStickyObject> spawnStickyObject;
    Ref<StickyObject> stickyObject;
    Ref<ProjectileBounce> bounce;
    Ref<RayCastForward> forward;
    Ref<Gravity> gravity;
};

}  // namespace brawl
