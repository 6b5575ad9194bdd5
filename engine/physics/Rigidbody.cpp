/*
 * Connects a scene object with a body in the Box2D world, which exists from `Enabled` to
 * `Disabled`. Changes of the object's pose go to the body in `MoveBodyToSceneObject`, and
 * simulated movements return in `MoveSceneObjectToBody`. `version`, `lastPosition` and `lastAngle`
 * hold the last state that both sides agreed on and show which side has changed. Forces and
 * requested movements are collected until `ApplyForcesAndMovements` hands them to the solver
 * before a step. `FinishRequestedMovements` must follow the step and precede the copy back to the
 * scene.
 */
#include "engine/physics/Rigidbody.h"

#include <box2d/b2_body.h>
#include <box2d/b2_fixture.h>

#include <stdexcept>

#include "engine/physics/Collider.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Solver.h"
#include "engine/scene/Scene.h"

namespace brawl::engine {
namespace {

/// Converts `drag` to the damping value of the solver. The solver divides the velocity by `1 + step * damping`, but
/// `drag` must multiply it by `1 - step * drag`.
float ConvertDragToDamping(float drag) {
    // Solving `1 / (1 + step * damping) = 1 - step * drag` gives `damping = drag / (1 - step *
    // drag)`. With a step of 0.01 and a drag of 10, the factor is 0.9 and the damping 11.1.
    float velocityFactor = 1 - drag * Solver::kStep;
    // A drag this strong stops the body within one step, which the huge damping value imitates
    // without a division by 0 or a negative result.
    return velocityFactor > 0 ? drag / velocityFactor : 1e30f;
}

}  // namespace

// --- Velocity

Vector3 Rigidbody::get_velocity() const { return body ? FromPlane(body->GetLinearVelocity()) : Vector3(); }

void Rigidbody::set_velocity(Vector3 newVelocity) {
    // The vector is checked first, so an invalid one throws an exception even if the body is
    // kinematic or doesn't exist.
    b2Vec2 velocity = ToValidVector(newVelocity);
    if (AcceptsForces()) body->SetLinearVelocity(velocity);
}

Vector3 Rigidbody::get_angularVelocity() const { return {body ? body->GetAngularVelocity() : 0, 0, 0}; }

void Rigidbody::set_angularVelocity(Vector3 newVelocity) {
    ToValidVector(newVelocity);  // throws an exception if the vector is invalid
    if (AcceptsForces()) body->SetAngularVelocity(newVelocity.x);
}

Vector3 Rigidbody::GetPointVelocity(Vector3 worldPoint) const {
    return body ? FromPlane(body->GetLinearVelocityFromWorldPoint(ToPlane(worldPoint))) : Vector3();
}

bool Rigidbody::get_sleeping() const { return !body || !body->IsAwake(); }

void Rigidbody::WakeUp() {
    if (body) body->SetAwake(true);
}

// --- Forces

bool Rigidbody::AcceptsForces() {
    // This is more than a query: it also gives the body the type that `isKinematic` currently asks
    // for. Old velocities are cleared on a change, so that the body doesn't continue a movement of
    // its former type.
    if (!body) return false;
    b2BodyType type = isKinematic ? b2_kinematicBody : b2_dynamicBody;
    if (body->GetType() != type) {
        body->SetLinearVelocity({0, 0});
        body->SetAngularVelocity(0);
        body->SetType(type);
        appliedMass.reset();  // changing the type resets the mass in the solver
    }
    return !isKinematic;
}

void Rigidbody::AddForce(Vector3 newForce, ForceMode mode) {
    b2Vec2 planeForce = ToValidVector(newForce);
    if (!AcceptsForces()) return;
    // Forces and accelerations add up until the next `ApplyForcesAndMovements`. The other two
    // modes change the velocity at once: an impulse of 10 on a mass of 2 adds 5.
    switch (mode) {
        case ForceMode::Force: force += planeForce; break;
        case ForceMode::Acceleration: acceleration += planeForce; break;
        case ForceMode::Impulse:
            body->SetLinearVelocity(body->GetLinearVelocity() + 1 / get_validMass() * planeForce);
            break;
        case ForceMode::VelocityChange: body->SetLinearVelocity(body->GetLinearVelocity() + planeForce); break;
    }
}

void Rigidbody::AddTorque(Vector3 newTorque, ForceMode mode) {
    ToValidVector(newTorque);  // throws an exception if the vector is invalid
    if (!AcceptsForces()) return;
    switch (mode) {
        case ForceMode::Force: torque += newTorque.x; break;
        case ForceMode::Acceleration: angularAcceleration += newTorque.x; break;
        case ForceMode::Impulse:
            // `inertia` may be outdated until this call. It is stored for a mass of 1, hence the
            // multiplication by the mass.
            UpdateMassData();
            body->SetAngularVelocity(body->GetAngularVelocity() + newTorque.x / (get_validMass() * inertia));
            break;
        case ForceMode::VelocityChange: body->SetAngularVelocity(body->GetAngularVelocity() + newTorque.x); break;
    }
}

void Rigidbody::AddForceAtPosition(Vector3 newForce, Vector3 position, ForceMode mode) {
    AddForce(newForce, mode);
    // `AddForce` returns silently if there is no body, and the code below needs one.
    if (!AcceptsForces()) return;
    // The lever arm starts at the center of mass, which must be current.
    UpdateMassData();
    // Use the same mode for the torque. For the modes that don't depend on the mass, `AddTorque` expects an angular
    // acceleration or velocity instead.
    float newTorque = b2Cross(ToValidVector(position) - body->GetWorldCenter(), ToPlane(newForce));
    bool perMass = mode == ForceMode::Acceleration || mode == ForceMode::VelocityChange;
    // A force of 3 at a right angle to a lever of 2 gives a torque of 6. With an inertia of 0.5,
    // the modes without mass pass on 12.
    AddTorque({perMass ? newTorque / inertia : newTorque, 0, 0}, mode);
}

void Rigidbody::AddExplosionForce(float explosionForce, Vector3 explosionCenter, float radius, float upwards,
                                  ForceMode mode) {
    Vector3 away = get_worldCenterOfMass() - explosionCenter;
    away.x = 0;
    // The strength falls linearly from 1 at the center to 0 at the radius: at distance 1 of 4 it
    // is 0.75. Without a positive radius, the distance doesn't matter.
    float strength = radius > 0 ? 1 - away.get_magnitude() / radius : 1;
    if (strength <= 0) return;
    // Added after the strength is calculated, so it tilts the direction without weakening the
    // explosion.
    away.y += upwards;
    Vector3 direction = away.get_normalized();
    AddForce((direction == Vector3() ? Vector3::up : direction) * (explosionForce * strength), mode);
}

void Rigidbody::MoveTo(Vector3 newPosition) {
    // This only stores the request. The body moves in `ApplyForcesAndMovements`, and the depth
    // reaches the object when its pose is next written.
    target = ToValidPosition(newPosition);
    depth = newPosition.x;
    moving = body != nullptr;
}

void Rigidbody::RotateTo(Quaternion newRotation) {
    if (!std::isfinite(newRotation.x + newRotation.y + newRotation.z + newRotation.w))
        throw std::invalid_argument("the rotation must contain finite numbers");
    if (!body) return;
    targetAngle = GetAngleNearLastAngle(newRotation);
    // `upright` is what remains of the rotation without the turn around the x axis. The solver
    // can't represent it, so it is kept here and multiplied back whenever the object's pose is
    // written.
    upright = CreateRotationAboutX(-targetAngle) * newRotation;
    turning = true;
}

// --- Center of mass

Vector3 Rigidbody::get_worldCenterOfMass() const {
    if (!body) return get_object()->get_position();
    // The body and its mass are brought up to date only when needed, even in this const method.
    // The pose comes first.
    auto& self = const_cast<Rigidbody&>(*this);
    self.MoveBodyToSceneObject();
    self.UpdateMassData();
    return FromPlane(body->GetWorldCenter(), sceneObject->get_position().x);
}

Vector3 Rigidbody::get_centerOfMass() const { return get_object()->InverseTransformPoint(get_worldCenterOfMass()); }

void Rigidbody::set_centerOfMass(Vector3 newCenter) {
    if (!body) return;
    MoveBodyToSceneObject();
    // The center is stored in the coordinates of the body, so the body must already be where the
    // object is.
    center = body->GetLocalPoint(ToValidPosition(sceneObject->TransformPoint(newCenter)));
    hasOwnCenterOfMass = true;
    hasShapeChanged = true;  // the moment of inertia depends on the center of mass
}

// --- Synchronization with the scene

void Rigidbody::Enabled() {
    sceneObject = get_object().get();
    sceneObject->IncludeInMovementCount();
    Pose pose = sceneObject->get_pose();
    b2BodyDef definition;
    definition.type = isKinematic ? b2_kinematicBody : b2_dynamicBody;
    // This line and the next throw an exception for an invalid pose before a body is created.
    definition.position = lastPosition = ToValidPosition(pose.position);
    definition.angle = lastAngle = GetValidAngle(pose.rotation);
    upright = CreateRotationAboutX(-lastAngle) * pose.rotation;
    depth = pose.position.x;
    version = sceneObject->get_version();
    body = Solver::Get().world.CreateBody(&definition);
    force = acceleration = {0, 0};
    torque = angularAcceleration = 0;
    moving = turning = false;
    hasShapeChanged = true;
    Solver::Get().bodies.Add(*this);
    for (const Ref<Collider>& collider : sceneObject->GetComponentsInChildren<Collider>(true)) collider->version = 0;
}

void Rigidbody::Disabled() {
    if (!body) return;
    sceneObject->IncludeInMovementCount();  // tells queries that its colliders have changed to static ground
    // `DestroyBody` also destroys the fixtures, so the colliders must let go of them first.
    for (Collider* collider : Solver::Get().colliders)
        if (collider->owner == this) collider->RemoveFromSimulation();
    Solver::Get().bodies.Remove(*this);
    Solver::Get().world.DestroyBody(body);  // also destroys its joints, see `Solver::SayGoodbye`
    body = nullptr;
}

void Rigidbody::Destroyed() {
    // The joints are collected first, so that the loop over the solver's list has ended before one
    // of them is destroyed.
    std::vector<Ref<Joint>> connectedJoints;
    for (Joint* joint : Solver::Get().joints)
        if (joint->connectedBody == this || joint->get_object() == get_object()) connectedJoints.push_back(joint);
    for (const Ref<Joint>& joint : connectedJoints) Scene::DestroyNow(joint);
}

// Measures only the turn since `lastAngle` and adds it, so the angle doesn't jump at half a turn
// and can grow beyond a full one. If the last angle was 3.1 and the rotation is now at -3.1, the
// result is about 3.18. Otherwise a small turn would look like almost a full turn backwards.
float Rigidbody::GetAngleNearLastAngle(Quaternion rotation) const {
    return lastAngle + GetAngleAboutX(rotation * (CreateRotationAboutX(lastAngle) * upright).get_inverse());
}

void Rigidbody::MoveBodyToSceneObject() {
    if (version == sceneObject->get_version()) return;
    version = sceneObject->get_version();
    Pose pose = sceneObject->get_pose();
    b2Vec2 position = ToPlane(pose.position);
    if (!IsValidPosition(position) || !std::isfinite(pose.rotation.w + pose.rotation.x)) {
        // The object returns to its last valid pose before the exception, so that the invalid
        // values don't stay in the scene.
        sceneObject->set_pose({FromPlane(lastPosition, depth), CreateRotationAboutX(lastAngle) * upright});
        throw std::invalid_argument("ignored an invalid position or rotation; the body keeps its last valid ones");
    }
    depth = pose.position.x;
    float angle = GetAngleNearLastAngle(pose.rotation);
    upright = CreateRotationAboutX(-angle) * pose.rotation;
    // Rounding errors must not wake a resting body. `lastPosition` isn't updated here, so slow
    // movements add up until they pass the limit of 1e-5. Depth and `upright` are stored before
    // this line because they can change without a movement in the plane.
    if (b2DistanceSquared(position, lastPosition) < 1e-10f && std::abs(angle - lastAngle) < 1e-5f) return;
    lastPosition = position;
    lastAngle = angle;
    // Must come before the move, while the body is still next to those that may rest on it.
    if (isKinematic) Solver::Get().WakeBodiesNear(*body);
    body->SetTransform(position, angle);
    body->SetAwake(true);
}

float Rigidbody::get_validMass() const { return std::min(1e9f, std::max(1e-3f, mass)); }  // NaN becomes the minimum

// Works in two stages: the center and the inertia for a mass of 1 depend on the shapes, and only
// then does the mass come in. A change of `mass` alone therefore skips the loop over the fixtures.
void Rigidbody::UpdateMassData() {
    if (hasShapeChanged) {
        Solver::Get().UpdateSimulationFromScene();
        hasShapeChanged = false;
        appliedMass.reset();
        float area = 0, moment = 0;
        b2Vec2 middle(0, 0);
        for (b2Fixture* fixture = body->GetFixtureList(); fixture; fixture = fixture->GetNext()) {
            const Collider& collider = GetColliderOf(fixture);
            if (collider.isTrigger) continue;
            Outline::MassData part = collider.outline.CalculateMassData();
            if (part.area < 1e-9f) continue;  // a shape that is almost a line may have an invalid center
            area += part.area;
            middle += part.area * part.center;
            // Area serves as mass here. The squared distance moves each part's inertia to the
            // origin of the body, and the subtraction below moves the sum to the common center.
            // Two squares of size 1 centered at x = -1 and x = 1 give 2 * (1/6 + 1) / 2, about
            // 1.17.
            moment += part.area * (part.inertia + part.center.LengthSquared());
        }
        if (area > 0) middle *= 1 / area;
        // A body without colliders has the moment of inertia of a box with a size of 1 by 1.
        inertia = area > 0 ? moment / area - middle.LengthSquared() : 1 / 6.0f;
        // A center of mass that is 2 away from the natural one adds 4 to the inertia.
        if (hasOwnCenterOfMass)
            inertia += b2DistanceSquared(center, middle);
        else
            center = middle;
    }
    // After a reset, `appliedMass` is empty and differs from any mass, so new shapes or a new body
    // type always get past this line.
    if (appliedMass == mass) return;
    appliedMass = mass;
    // The moment of inertia is at least that of a ball with a radius of 0.05. Otherwise joints that are far away from
    // the center of tiny objects would make the solver unstable.
    inertia = std::max(1e-3f + 1e-5f * center.LengthSquared(), inertia);
    // Box2D expects the moment of inertia around the origin of the body, not around the center of
    // mass, and subtracts the difference itself.
    b2MassData data{get_validMass(), center, get_validMass() * (inertia + center.LengthSquared())};
    body->SetMassData(&data);
}

void Rigidbody::ApplyForcesAndMovements() {
    // Must come before `UpdateMassData`, because a change of type discards the mass.
    bool acceptsForces = AcceptsForces();
    UpdateMassData();
    body->SetLinearDamping(ConvertDragToDamping(drag));
    body->SetAngularDamping(ConvertDragToDamping(angularDrag));
    if (float gravity = useGravity ? 1 : 0; gravity != body->GetGravityScale()) {
        body->SetGravityScale(gravity);
        body->SetAwake(true);
    }
    if (moving || turning) {
        // If only one of the two was requested, the other keeps its current value.
        if (!moving) target = body->GetPosition();
        if (!turning) targetAngle = body->GetAngle();
        // A kinematic body gets the velocity that takes it to the target within one fixed step, so
        // it can push others on its way. With a step of 0.02, a target 0.1 away needs a velocity
        // of 5. Dynamic bodies jump to the target at once.
        if (isKinematic) {
            body->SetLinearVelocity(1 / Solver::kFixedStep * (target - body->GetPosition()));
            body->SetAngularVelocity(1 / Solver::kFixedStep * (targetAngle - body->GetAngle()));
        } else {
            body->SetTransform(target, targetAngle);
            body->SetAwake(true);
        }
    }
    float validMass = get_validMass();
    b2Vec2 totalForce = force + validMass * acceleration;
    float totalTorque = torque + validMass * inertia * angularAcceleration;
    // Applying a force wakes the body, so a total of zero is skipped to let it sleep.
    if (acceptsForces && (totalForce.x != 0 || totalForce.y != 0 || totalTorque != 0)) {
        body->ApplyForceToCenter(totalForce, true);
        body->ApplyTorque(totalTorque, true);
    }
    angularVelocityGain = totalTorque / (validMass * inertia) * Solver::kStep;
    force = acceleration = {0, 0};
    torque = angularAcceleration = 0;
}

void Rigidbody::FinishRequestedMovements() {
    if (!moving && !turning) return;
    moving = turning = false;
    // Update the object even if its position and rotation in the simulated plane are still the same: its depth (x) may
    // have changed, or its rotation around another axis than x.
    version = 0;
    if (!isKinematic) return;
    // The velocity served only to reach the target and would otherwise carry the body further.
    // Setting the exact target then removes rounding errors.
    body->SetLinearVelocity({0, 0});
    body->SetAngularVelocity(0);
    body->SetTransform(target, targetAngle);
}

bool Rigidbody::MoveSceneObjectToBody() {
    b2Vec2 position = body->GetPosition();
    float angle = body->GetAngle();
    // The exact comparison skips bodies that didn't move. A version of 0 from
    // `FinishRequestedMovements` forces the update.
    if (position == lastPosition && angle == lastAngle && version == sceneObject->get_version()) return false;
    lastPosition = position;
    lastAngle = angle;
    sceneObject->set_pose({FromPlane(position, depth), CreateRotationAboutX(angle) * upright});
    // Remembers the version after this class's own change, so that `MoveBodyToSceneObject` doesn't
    // mistake it for a movement from outside.
    version = sceneObject->get_version();
    return true;
}

}  // namespace brawl::engine
