#include "game/arena/shots/Flight.h"

#include "engine/physics/Physics.h"
#include "game/arena/shots/ProjectileCollision.h"
#include "game/arena/shots/RayCastForward.h"
#include "game/arena/shots/ShotDirection.h"
#include "game/framework/util/Layer.h"

namespace brawl {

void ProjectileBounce::Start() {
    rayCaster = GetComponent<RayCastForward>();
    collision = GetComponent<ProjectileCollision>();
}

void ProjectileBounce::Bounce(const engine::Hit& hit) {
    constexpr float kWallDistance = 0.02f;  // distance from the wall, so that the next ray doesn't start inside it
    bounceEvent.Invoke();
    --bounces;
    RotateInPlane(*get_object(), Reflect(get_object()->get_forward(), hit.normal));
    get_object()->set_position(hit.point + hit.normal * kWallDistance);
    if (loseTeamOnBounce && rayCaster) rayCaster->mask = AllLayersExcept({Layer::HeldWeapons});
    if (collision) collision->PlayParticles(hit.normal);
    if (bounces < 0) Scene::Destroy(this);
}

void Gravity::Update() {
    float dt = Time::get_deltaTime();
    force += dt * amount;
    get_object()->set_position(get_object()->get_position() + Vector3::down * (force * dt));
}

void LookAtVelocity::Start() { rig = GetComponent<Rigidbody>(); }

void LookAtVelocity::Update() {
    if (!rig) return;
    Vector3 forward = get_object()->get_forward(), velocity = rig->get_velocity();
    float strength = Angle(forward, velocity) * velocity.get_magnitude() * Time::get_deltaTime() * 0.1f;
    rig->AddTorque(Cross(forward, velocity).get_normalized() * strength, engine::ForceMode::Acceleration);
}

void RayCast::LateUpdate() {
    constexpr float kMaxDistance = 200, kDistanceWithoutHit = 50;
    engine::Hit hit;
    hitSomething =
        engine::Physics::Raycast(get_object()->get_position(), get_object()->get_forward(), hit, kMaxDistance, mask);
    distanceToHit = hitSomething ? hit.distance : kDistanceWithoutHit;
}

}  // namespace brawl
