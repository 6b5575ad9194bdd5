/*
 * These components work independently on the object that carries them. Bounce runs when it is
 * called with a hit, and redirects the projectile by changing its rotation, position and ray mask.
 * The others run in every frame: they move the object down, turn its body toward its velocity, or
 * measure the free distance ahead and leave the result in public fields.
 */
#include "game/arena/shots/Flight.h"

#include <algorithm>

#include "engine/physics/Physics.h"
#include "game/arena/shots/ProjectileCollision.h"
#include "game/arena/shots/RayCastForward.h"
#include "game/arena/shots/ShotDirection.h"
#include "game/fighter/core/Controller.h"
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
    // The component removes itself after the bounce that makes the counter negative. With bounces
    // = 5, the sixth bounce is still carried out completely and is the last.
    if (bounces < 0) Scene::Destroy(this);
}

void Gravity::Update() {
    float dt = Time::get_deltaTime();
    // The speed is increased before the move. With amount = 10 and a frame of 0.1 s, the speed
    // becomes 1 and the object moves down by 0.1 in the first frame.
    force += dt * amount;
    get_object()->set_position(get_object()->get_position() + Vector3::down * (force * dt));
}

void LookAtVelocity::Start() { rig = GetComponent<Rigidbody>(); }

void LookAtVelocity::Update() {
    if (!rig) return;
    Vector3 forward = get_object()->get_forward(), velocity = rig->get_velocity();
    // The torque grows with both the angle and the speed, so a slow object hardly turns, and one
    // that already points along its path gets no torque.
    float strength = Angle(forward, velocity) * velocity.get_magnitude() * Time::get_deltaTime() * 0.1f;
    rig->AddTorque(Cross(forward, velocity).get_normalized() * strength, engine::ForceMode::Acceleration);
}

void RayCast::LateUpdate() {
    constexpr float kMaxDistance = 200, kDistanceWithoutHit = 50;
    // The muzzle of a held weapon may be inside an opponent or behind a thin wall, so start further back.
    constexpr float kBarrelLength = 0.5f, kMinDistance = 0.01f;
    const SceneObject &self = *get_object(), &root = *self.get_root();
    bool isHeld = bool(root.GetComponent<Controller>());
    float offset = isHeld ? kBarrelLength : 0;
    int layers = isHeld ? mask & GetHittableLayers(root) : mask;
    Vector3 forward = self.get_forward();
    engine::Hit hit;
    hitSomething = engine::Physics::Raycast(self.get_position() - forward * offset, forward, hit, kMaxDistance, layers);
    // The offset is subtracted again, so that the distance counts from the real position. For a
    // held weapon, a ray length of 3 gives 2.5. A hit at 0.3, behind the muzzle, would give -0.2
    // and is raised to 0.01.
    distanceToHit = hitSomething ? std::max(hit.distance - offset, kMinDistance) : kDistanceWithoutHit;
}

}  // namespace brawl
