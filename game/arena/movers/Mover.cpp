/*
 * Collects the movements that other components request, and applies them as one step of a
 * kinematic body in FixedStep. That method then moves the kinematic child bodies, clears the
 * request and passes the platform's velocity on to the riders. Contacts add riders or renew them,
 * and riders without new contact are dropped after a few steps.
 */
#include "game/arena/movers/Mover.h"

#include "engine/physics/Rigidbody.h"
#include "game/fighter/core/Controller.h"

namespace brawl {

using engine::ForceMode;

constexpr int kStepsWithoutTouch = 6;
constexpr float kMaxStep = 1;  // a larger step moves the object without carrying others along

Ref<Mover> Mover::GetOrAdd(Ref<SceneObject> object) {
    Ref<Mover> mover = object->GetComponent<Mover>();
    return mover ? mover : object->AddComponent<Mover>();
}

void Mover::Created() {
    body = GetComponent<Rigidbody>();
    if (!body) body = get_object()->AddComponent<Rigidbody>();
    body->isKinematic = true;
}

Vector3 Mover::get_position() const { return get_object()->get_position() + nextOffset; }
Quaternion Mover::get_rotation() const { return get_object()->get_rotation() * nextTurn; }

// The pending movement is included in get_position, so calls between two fixed steps add up: two
// moves by 0.1 give 0.2. MoveTo replaces the pending position, but keeps a pending turn.
void Mover::Move(Vector3 offset) { SetTargetPose(get_position() + offset, get_rotation()); }
void Mover::MoveTo(Vector3 newPosition) { SetTargetPose(newPosition, get_rotation()); }
void Mover::Turn(Vector3 degrees) { SetTargetPose(get_position(), get_rotation() * Quaternion::Euler(degrees)); }
void Mover::TurnTo(Quaternion newRotation) { SetTargetPose(get_position(), newRotation); }

void Mover::SetTargetPose(Vector3 newPosition, Quaternion newRotation) {
    hasTarget = true;
    nextOffset = newPosition - get_object()->get_position();
    // This is the turn in local space, so that get_rotation, which multiplies it from the right,
    // returns exactly the requested rotation.
    nextTurn = get_object()->get_rotation().get_inverse() * newRotation;
}

void Mover::FixedStep() {
    Vector3 oldPosition = get_object()->get_position(), newPosition = get_position();
    // Unlike "nextTurn", this is the turn in world space, which can be applied to contact points
    // and child bodies.
    Quaternion rotationChange = get_rotation() * get_object()->get_rotation().get_inverse();
    if (Distance(oldPosition, newPosition) > kMaxStep) {
        get_object()->set_pose({newPosition, get_rotation()});
        // Riders would otherwise get a huge velocity: 2 units in a step of 0.02 seconds are 100
        // units/s.
        riders.clear();
    } else if (hasTarget) {
        body->MoveTo(newPosition);
        body->RotateTo(get_rotation());
        MoveChildBodies(oldPosition, newPosition, rotationChange);
    }
    hasTarget = false;
    nextOffset = {};
    nextTurn = {};

    // This also runs without a target. The velocity is then 0, and CarryRider takes back the speed
    // that the platform gave before.
    for (Rider& rider : riders) {
        Vector3 nextPoint = newPosition + rotationChange * (rider.contactPoint - oldPosition);
        CarryRider(rider, (nextPoint - rider.contactPoint) / Time::get_fixedDeltaTime());
    }
    // The count starts at 6 after a contact and is lowered once per step. It reaches 0 in the
    // sixth step without contact, and the seventh removes the rider.
    std::erase_if(riders, [](Rider& rider) { return --rider.stepsLeft < 0 || !rider.object; });
}

/// Moves the kinematic bodies of child objects, for example of a glass case on a platform. Otherwise, the physics
/// simulation would keep them in their place. Child objects with a Mover of their own move independently, together with
/// their children.
void Mover::MoveChildBodies(Vector3 oldPosition, Vector3 newPosition, Quaternion rotationChange) {
    for (const Ref<Rigidbody>& child : GetComponentsInChildren<Rigidbody>()) {
        // The nearest Mover above a body is responsible for it. Bodies that aren't kinematic are
        // left to the physics simulation.
        if (!child->isKinematic || child->GetComponentInParent<Mover>() != this) continue;
        const SceneObject& object = *child->get_object();
        child->MoveTo(newPosition + rotationChange * (object.get_position() - oldPosition));
        child->RotateTo(rotationChange * object.get_rotation());
    }
}

/// Gives an object on top the same change of velocity as the platform. An additional push cancels the drag, which would
/// slow the object down.
void Mover::CarryRider(Rider& rider, Vector3 velocity) {
    if (!rider.object) return;
    // Only the difference is added, so a constant speed isn't added again in each step. If the
    // platform goes from 2 to 3 units/s, the rider gets 1.
    Vector3 velocityChange = velocity - rider.velocity;
    rider.velocity = velocity;
    auto pushBody = [&](const Ref<Rigidbody>& body) {
        if (!body) return;
        body->AddForce(velocityChange, ForceMode::VelocityChange);
        body->AddForce(velocity * body->drag, ForceMode::Acceleration);
    };
    // A fighter consists of several bodies. All of them get the same push, so that the platform
    // doesn't pull them apart.
    if (Ref<Controller> fighter = rider.object->GetComponent<Controller>())
        for (const Ref<Rigidbody>& body : fighter->get_Rigidbodies()) pushBody(body);
    else
        pushBody(rider.object->GetComponent<Rigidbody>());
}

void Mover::ContactBegin(const Contact& contact) { ContactStay(contact); }

void Mover::ContactStay(const Contact& contact) {
    // The normal points down into the platform if the other body is above. The limit -0.5 allows
    // surfaces that are tilted by up to 60 degrees.
    bool isOnTop = contact.hasPoint && contact.normal.y < -0.5f;
    if (isOnTop) AddRider(contact.rigidbody, contact.point);
}

void Mover::AddRider(const Ref<Rigidbody>& body, Vector3 contactPoint) {
    if (!body || body->isKinematic) return;
    // All body parts of a fighter share one entry. With an entry for each foot, the fighter would
    // get the velocity twice.
    Ref<Controller> fighter = body->GetComponentInParent<Controller>();
    Ref<SceneObject> object = fighter ? fighter->get_object() : body->get_object();
    auto rider = std::ranges::find(riders, object, &Rider::object);
    // A new rider starts with velocity 0 and therefore gets the platform's full velocity in the
    // next step. A known rider keeps its value.
    if (rider == riders.end()) rider = riders.insert(riders.end(), {object, {}, {}, 0});
    rider->contactPoint = contactPoint;
    rider->stepsLeft = kStepsWithoutTouch;
}

}  // namespace brawl
