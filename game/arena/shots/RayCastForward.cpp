/*
 * Moves a projectile by one step, and then searches the distance it has just covered for something
 * to hit. The hit goes to ProjectileCollision, which may move or turn the projectile or switch
 * this component off, so the start of the next search is read again afterwards. Without a
 * ProjectileCollision, hits have no effect.
 */
#include "game/arena/shots/RayCastForward.h"

#include "engine/physics/Physics.h"
#include "game/arena/shots/Flight.h"
#include "game/arena/shots/ProjectileCollision.h"
#include "game/arena/shots/ShotDirection.h"
#include "game/fighter/core/CharacterInformation.h"
#include "game/fighter/core/Controller.h"

namespace brawl {

using engine::Hit;

void RayCastForward::Start() {
    SceneObject& self = *get_object();
    Vector3 position = self.get_position();
    self.set_position({0, position.y, position.z});
    if (!ignoreRotation) {
        auto getRandomAngle = [&] { return Random::Range(-spread, spread); };
        // All three angles vary, and the next line then removes the part that would leave the
        // plane.
        self.set_eulerAngles(self.get_eulerAngles() + Vector3(getRandomAngle(), getRandomAngle(), getRandomAngle()));
        RotateInPlane(self, self.get_forward());
    }
    projectileCollision = GetComponent<ProjectileCollision>();
    lastPosition = self.get_position();
}

void RayCastForward::FixedStep() {
    constexpr float kStepSeconds = 0.0166f;  // all speeds of projectiles are based on this duration of a step
    SceneObject& self = *get_object();
    if (!ignoreRotation) RotateInPlane(self, self.get_forward());
    self.set_position(self.get_position() + self.get_forward() * (speed * kStepSeconds));
    SlowDownByFriction();

    Vector3 oldPosition = std::exchange(lastPosition, self.get_position());
    Hit hit;
    if (!FindHit(oldPosition, lastPosition - oldPosition, hit) || !projectileCollision) return;
    bool wasBlocked = projectileCollision->HitObject(hit);
    lastPosition = self.get_position();  // a hit may have moved the projectile
    // A force of 0 lets a blocked projectile fly straight back, and makes its flight direction
    // equal to its forward axis.
    if (Ref<Gravity> gravity = GetComponent<Gravity>()) {
        if (wasBlocked)
            gravity->force = 0;
        else
            gravity->set_enabled(false);
    }
}

void RayCastForward::SlowDownByFriction() {
    // At speed 150 with friction 1, a step costs 1.5 with "hardFriction", and 22.5 without it. The
    // limit of 0 below keeps strong friction from reversing the flight.
    speed -= hardFriction ? friction * speed * 0.01f : friction * speed * speed * 0.001f;
    speed = std::max(speed, 0.0f);
}

/// Finds the next object along the path. If a thin ray finds nothing, a thick ray is used, so that near misses also
/// count as hits.
bool RayCastForward::FindHit(Vector3 start, Vector3 path, Hit& hit) {
    constexpr float kThickness = 0.3f;
    float length = path.get_magnitude();
    if (length == 0) return false;
    auto isFighter = [&] { return bool(hit.collider->get_object()->get_root()->GetComponent<CharacterInformation>()); };
    bool found = engine::Physics::Raycast(start, path, hit, length, mask);
    // If the thin ray finds a fighter who is to be ignored, the thick one gets a chance to find
    // something else.
    if (!found || (ignorePlayers && isFighter()))
        found = engine::Physics::CircleCast(start, kThickness, path, hit, length, mask);
    return found && !(ignorePlayers && isFighter()) && !FliesThrough(hit);
}

bool RayCastForward::FliesThrough(const Hit& hit) {
    if (!onlyBosses) return false;
    Ref<Controller> fighter = hit.collider->get_object()->get_root()->GetComponent<Controller>();
    // Objects without a Controller, such as walls, still stop the projectile.
    return fighter && !fighter->canFly;
}

}  // namespace brawl
