#pragma once
#include "engine/scene/Original.h"
#include "game/arena/shots/Owner.h"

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

/// What a projectile does to whatever it meets.
class ProjectileCollision : public Owned {
public:
    float damage = 0;      ///< a fighter has 100; a pistol takes 18, a sniper's rifle 75
    float force = 0;       ///< impulse on the body that was hit; 100 of it move a limb at 1 unit/s
    float torsoForce = 0;  ///< impulse on the fighter's torso: knock-back that one sees
    float secondsToReachFullDamage = 0;
    bool hardDamageScale = false;        ///< a tenth until then, instead of ever more
    bool m_GiveLocalDamageOnly = false;  ///< the device of whoever is hit decides

    std::vector<Ref<AudioClip>> clips, clips2;  ///< one of each at a hit
    std::string SpecialEffect;                  ///< called by name, with the body that was hit: "IceSpecial"
    engine::Original spawnObject;               ///< left where the flight ends
    bool useNormalRotationForSpawning = false;  ///< that one looks away from the surface
    bool spawnNoRotation = false;
    engine::EventList hitEvent;

    float secondsToDestroyAfterCollision = 0;
    bool neverStop = false;
    bool stopMovingWhenHitSomething = false;  ///< and do nothing else

    void Start() override;
    void Update() override;

    /// True when a block sent it back.
    bool HitObject(const engine::Hit& hit);
    void PlayParticles(Vector3 direction);

private:
    void Deflect(const engine::Hit& hit);
    void PassOn(const Rigidbody& body, const engine::Hit& hit);
    bool IsBlocked(const BodyPart& limb, const engine::Hit& hit);
    float HitLimb(const Ref<BodyPart>& limb, const engine::Hit& hit, float health);
    void TellOfRicochet();
    void BreakOther(const engine::Hit& hit);
    void AddForce(const Ref<Rigidbody>& rig, float factor);
    void End(const engine::Hit& hit, const Ref<Rigidbody>& rig);
    void LeaveBehind(Quaternion rotation);
    Vector3 get_flight();
    Routine DestroyAfterDelay(float seconds);

    bool done = false;
    float damageScale = 1;
    float lifeCounter = 0;
    Ref<Controller> ricochetCauser;  // whose block sent it back
    Ref<SpawnStickyObject> spawnStickyObject;
    Ref<StickyObject> stickyObject;
    Ref<ProjectileBounce> bounce;
    Ref<RayCastForward> forward;
    Ref<Gravity> gravity;
};

}  // namespace brawl
