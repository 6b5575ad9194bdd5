#include "engine/physics/Joint.h"

#include <box2d/b2_body.h>
#include <box2d/b2_distance_joint.h>
#include <box2d/b2_fixture.h>
#include <box2d/b2_revolute_joint.h>
#include <box2d/b2_weld_joint.h>

#include <algorithm>
#include <numbers>
#include <stdexcept>
#include <utility>

#include "engine/physics/Rigidbody.h"
#include "engine/physics/Solver.h"
#include "engine/scene/Scene.h"

namespace brawl::engine {
namespace {

constexpr float kPi = std::numbers::pi_v<float>;
// Maximum distance between two bodies that a weld joint connects, as a multiple of their radii of gyration. If they are
// further apart, a hinge that can't turn connects them instead.
constexpr float kMaxWeldDistance = 10;

template <class Definition, class Ends>
Definition CreateDefinition(const Ends& ends) {
    Definition definition;
    definition.bodyA = ends.other;
    definition.bodyB = ends.own;
    definition.localAnchorA = ends.otherAnchor;
    definition.localAnchorB = ends.ownAnchor;
    return definition;
}

/// Returns the radius of gyration: a ring with this radius and the body's mass would have the same moment of inertia.
float GetRadiusOfGyration(const b2Body& body) {
    if (body.GetType() != b2_dynamicBody) return 1e6f;  // forces can't rotate static and kinematic bodies
    return std::sqrt(body.GetInertia() / body.GetMass() - body.GetLocalCenter().LengthSquared());
}

/// Sets the speed of a motor without waking the bodies. `b2RevoluteJoint::SetMotorSpeed` wakes them. Because the speed
/// is set ten times in each fixed step, the bodies would never fall asleep.
struct HingeWithoutWaking : b2RevoluteJoint {
    static void SetSpeed(b2RevoluteJoint& hinge, float speed) { hinge.*& HingeWithoutWaking::m_motorSpeed = speed; }
};

}  // namespace

float Joint::get_anchorDistance() const { return joint ? (joint->GetAnchorA() - joint->GetAnchorB()).Length() : 0; }

float Joint::get_angle() const {
    return joint ? (connection.own->GetAngle() - connection.other->GetAngle() - connection.restAngle) * kDegrees : 0;
}

void Joint::Enabled() { Solver::Get().joints.Add(*this); }

void Joint::Disabled() {
    Disconnect();
    Solver::Get().joints.Remove(*this);
}

void Joint::CreateOrUpdateSolverJoint() {
    force = torque = 0;
    RejectInvalidFields();
    const Rigidbody* otherBody = connectedBody.get();
    if (joint && otherBody != lastOtherBody) Disconnect();
    if (joint && connection.HasCenterOfMassMoved()) Disconnect();
    if (joint) {
        // If code has moved a body, its angle can be wrong by a full turn. Connect the bodies again to correct this.
        b2Vec2 range = get_angleLimits();
        float angle = get_angle() / kDegrees;
        if (angle < range.x - kPi || angle > range.y + kPi) Disconnect();
    }
    if (!joint) {
        Ref<Rigidbody> ownBody = GetComponent<Rigidbody>();
        if (!ownBody || !ownBody->body || ownBody == otherBody || (otherBody && !otherBody->body)) return;
        Connect(otherBody, *ownBody);
    }
    ApplySettings();
}

void Joint::RejectInvalidFields() {
    constexpr float kMaxNumber = 1e9f;
    Fields fields = get_fields();
    auto isValid = [](const float* field) { return !field || std::abs(*field) <= kMaxNumber; };
    if (!std::ranges::all_of(fields, isValid)) {
        for (size_t i = 0; i < fields.size(); ++i)
            if (fields[i]) *fields[i] = lastValidFields[i];
        throw std::invalid_argument("ignored an invalid setting; the joint keeps its last valid settings");
    }
    for (size_t i = 0; i < fields.size(); ++i)
        if (fields[i]) lastValidFields[i] = *fields[i];
}

void Joint::Connect(const Rigidbody* otherBody, const Rigidbody& own) {
    bool wasConnectedBefore = wasConnected && lastOtherBody == otherBody;
    wasConnected = true;
    lastOtherBody = otherBody;
    connection.own = own.body;
    connection.other = otherBody ? otherBody->body : Solver::Get().staticAnchor;
    if (!wasConnectedBefore) {
        connection.ownAnchor = own.body->GetLocalPoint(ToValidPosition(get_object()->TransformPoint(anchor)));
        connection.restAngle = connection.own->GetAngle() - connection.other->GetAngle();
    }
    // If the body is connected to the world, its current position becomes the fixed point, even after a reconnection.
    if (!wasConnectedBefore || !otherBody)
        connection.otherAnchor = connection.other->GetLocalPoint(connection.own->GetWorldPoint(connection.ownAnchor));

    b2Vec2 range = get_angleLimits();
    // The bodies may have made full turns since the first connection. Add these turns to the rest angle, so that the
    // current angle is as close as possible to the allowed range.
    if (std::isfinite(range.x)) {
        float angleError =
            connection.own->GetAngle() - connection.other->GetAngle() - connection.restAngle - (range.x + range.y) / 2;
        connection.restAngle += std::round(angleError / (2 * kPi)) * 2 * kPi;
    }
    connection.ownCenter = connection.own->GetLocalCenter();
    connection.otherCenter = connection.other->GetLocalCenter();
    joint = CreateSolverJoint(connection);
    joint->GetUserData().pointer = reinterpret_cast<uintptr_t>(this);
}

bool Joint::Connection::HasCenterOfMassMoved() const {
    constexpr float kMaxSquaredDistance = 0.01f * 0.01f;
    return b2DistanceSquared(ownCenter, own->GetLocalCenter()) > kMaxSquaredDistance ||
           b2DistanceSquared(otherCenter, other->GetLocalCenter()) > kMaxSquaredDistance;
}

void Joint::Disconnect() {
    if (!joint) return;
    Solver::Get().world.DestroyJoint(joint);
    joint = nullptr;
    // The two bodies can collide again now. Tell the solver to check this, because it otherwise checks only moving
    // bodies.
    for (b2Fixture* fixture = connection.own->GetFixtureList(); fixture; fixture = fixture->GetNext())
        fixture->Refilter();
}

void Joint::RecordPeakLoad() {
    if (!joint) return;
    force = std::max(force, joint->GetReactionForce(1 / Solver::kStep).Length());
    torque = std::max(torque, std::abs(joint->GetReactionTorque(1 / Solver::kStep)));
}

// --- HingeJoint

b2Joint* HingeJoint::CreateSolverJoint(const Connection& ends) {
    auto hinge = CreateDefinition<b2RevoluteJointDef>(ends);
    hinge.referenceAngle = ends.restAngle;
    return Solver::Get().world.CreateJoint(&hinge);
}

Joint::Fields HingeJoint::get_fields() {
    return {&lowerLimit, &upperLimit, &restAngle, &speedPerRadian, &maxTorque, &facing};
}

b2Vec2 HingeJoint::get_angleLimits() const {
    if (!useLimits) return Joint::get_angleLimits();
    float mirrored = (1 - facing) / 2;
    return 1 / kDegrees * b2Vec2(Lerp(lowerLimit, -upperLimit, mirrored), Lerp(upperLimit, -lowerLimit, mirrored));
}

void HingeJoint::ApplySettings() {
    auto& hinge = static_cast<b2RevoluteJoint&>(*joint);
    hinge.EnableLimit(useLimits);
    if (useLimits) {
        b2Vec2 range = get_angleLimits();
        hinge.SetLimits(std::min(range.x, range.y), std::max(range.x, range.y));
    }
    hinge.EnableMotor(maxTorque > 0);
    hinge.SetMaxMotorTorque(maxTorque);
    if (std::exchange(target, restAngle * facing) != restAngle * facing) hinge.GetBodyB()->SetAwake(true);
}

void HingeJoint::AdjustToBodyPositions() {
    auto& hinge = static_cast<b2RevoluteJoint&>(*joint);
    if (!hinge.IsMotorEnabled()) return;
    float speed = speedPerRadian * (target / kDegrees - hinge.GetJointAngle());
    HingeWithoutWaking::SetSpeed(hinge, speed);
}

// --- FixedJoint

b2Joint* FixedJoint::CreateSolverJoint(const Connection& ends) {
    // Place the joint between the two centers of mass, closer to the body that is easier to rotate. The position of a
    // rigid joint doesn't change its behavior, but the solver gets unstable if it is far away from a small body.
    b2Rot restRotation(ends.restAngle);
    b2Vec2 ownCenter = ends.own->GetLocalCenter();
    b2Vec2 otherCenter = ends.ownAnchor + b2MulT(restRotation, ends.other->GetLocalCenter() - ends.otherAnchor);
    float ownRadius = GetRadiusOfGyration(*ends.own), otherRadius = GetRadiusOfGyration(*ends.other);
    if (angleRange > 0 || b2Distance(ownCenter, otherCenter) > kMaxWeldDistance * (ownRadius + otherRadius)) {
        auto hinge = CreateDefinition<b2RevoluteJointDef>(ends);
        hinge.referenceAngle = ends.restAngle;
        hinge.enableLimit = true;
        hinge.lowerAngle = get_angleLimits().x;
        hinge.upperAngle = get_angleLimits().y;
        return Solver::Get().world.CreateJoint(&hinge);
    }
    b2Vec2 position = ownCenter + ownRadius / (ownRadius + otherRadius) * (otherCenter - ownCenter);
    auto weld = CreateDefinition<b2WeldJointDef>(ends);
    weld.localAnchorA += b2Mul(restRotation, position - ends.ownAnchor);
    weld.localAnchorB = position;
    weld.referenceAngle = ends.restAngle;
    return Solver::Get().world.CreateJoint(&weld);
}

Joint::Fields FixedJoint::get_fields() { return {&angleRange}; }

b2Vec2 FixedJoint::get_angleLimits() const { return 1 / kDegrees * b2Vec2(-angleRange, angleRange); }

// --- RopeJoint

b2Joint* RopeJoint::CreateSolverJoint(const Connection& ends) {
    auto rope = CreateDefinition<b2DistanceJointDef>(ends);
    if (connectedBody) rope.localAnchorA = {0, 0};
    return Solver::Get().world.CreateJoint(&rope);
}

Joint::Fields RopeJoint::get_fields() { return {&length, &spring, &damper}; }

void RopeJoint::ApplySettings() {
    auto& rope = static_cast<b2DistanceJoint&>(*joint);
    rope.SetLength(length);
    rope.SetMaxLength(spring > 0 ? b2_maxFloat : length);
    rope.SetDamping(damper);
}

void RopeJoint::AdjustToBodyPositions() {
    auto& rope = static_cast<b2DistanceJoint&>(*joint);
    rope.SetStiffness(rope.GetCurrentLength() > length ? spring : 0);
}

}  // namespace brawl::engine
