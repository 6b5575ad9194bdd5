/*
 * Creates a second Box2D world with the same content as the one in Solver and simulates it without
 * the engine around it. Construction goes from bodies and shapes over positions and velocities to
 * joints, which look up their two bodies among the finished copies. Afterwards
 * CopyPositionsAndVelocities can set the copy to the current state of the original, and Step moves
 * it on with motor speeds calculated from the engine's hinges. The pairs point to bodies that
 * Solver owns, so HasSameObjectsAsOriginal must be true before the other methods are used.
 */
#include "tests/bench/Box2DWorldCopy.h"

#include <box2d/b2_fixture.h>
#include <box2d/b2_revolute_joint.h>
#include <box2d/b2_weld_joint.h>

#include <algorithm>
#include <ranges>
#include <stdexcept>

#include "engine/physics/Joint.h"
#include "engine/physics/Solver.h"
#include "engine/scene/SceneObject.h"

namespace brawl::bench {

using namespace engine;

Box2DWorldCopy::Box2DWorldCopy() : world(Solver::Get().world.GetGravity()) {
    b2World& originalWorld = Solver::Get().world;
    // The copies are still null here, because the list runs from the newest body to the oldest and
    // they must be created the other way round.
    for (b2Body* body = originalWorld.GetBodyList(); body; body = body->GetNext()) bodies.push_back({body, nullptr});
    // Create the bodies in the same order as in the original world, beginning with the oldest. Another order would
    // change the result of the simulation.
    for (BodyPair& body : bodies | std::views::reverse) {
        b2BodyDef definition;
        definition.type = body.original->GetType();
        definition.linearDamping = body.original->GetLinearDamping();
        definition.angularDamping = body.original->GetAngularDamping();
        definition.gravityScale = body.original->GetGravityScale();
        body.copy = world.CreateBody(&definition);
        CopyShapes(*body.original, *body.copy);
    }
    // Moves the copies from the origin, where they were created, to the places of the originals.
    CopyPositionsAndVelocities();
    for (b2Joint* joint = originalWorld.GetJointList(); joint; joint = joint->GetNext()) CopyJoint(*joint);
}

/// Copies the shapes of a body, and sets which shapes can collide. The limbs of one figure never collide with each
/// other. Limbs of different figures only collide if both limbs are solid.
void Box2DWorldCopy::CopyShapes(b2Body& original, b2Body& copy) {
    // Each limb category lists in its mask what it collides with. A solid and a passable limb pass
    // through each other, because the mask of the solid one lacks kPassableLimb; Box2D requires
    // that both sides agree.
    constexpr uint16_t kNoLimb = 1, kPassableLimb = 2, kSolidLimb = 4;
    for (b2Fixture* fixture = original.GetFixtureList(); fixture; fixture = fixture->GetNext()) {
        // Every shape in the solver's world must have a Collider as its user data, since neither
        // its type nor null is checked.
        const auto& collider = *reinterpret_cast<Collider*>(fixture->GetUserData().pointer);
        b2FixtureDef shape;
        // Box2D clones the shape in CreateFixture, so the copy doesn't depend on the original's
        // shape afterwards.
        shape.shape = fixture->GetShape();
        shape.friction = fixture->GetFriction();
        // A sensor notices overlaps but stops nothing, which is how colliders that aren't solid
        // behave in the copy.
        shape.isSensor = fixture->IsSensor() || !collider.solid;
        shape.filter.categoryBits = kNoLimb;
        if (collider.group) {
            // All limbs below one root get the same negative index, which rules out collisions
            // between them before the masks are considered. For IDs from 0 up, the result lies
            // between -1 and -30000 and fits into int16_t: 30012 gives -13.
            shape.filter.groupIndex =
                static_cast<int16_t>(-1 - collider.get_object()->get_root()->get_instanceId() % 30000);
            shape.filter.categoryBits = collider.solidInGroup ? kSolidLimb : kPassableLimb;
            shape.filter.maskBits = collider.solidInGroup ? kNoLimb | kSolidLimb : kNoLimb;
        }
        copy.CreateFixture(&shape);
    }
    // Must be copied explicitly: the new shapes have Box2D's default density of 0, from which no
    // mass can be calculated.
    b2MassData mass;
    original.GetMassData(&mass);
    copy.SetMassData(&mass);
}

void Box2DWorldCopy::CopyJoint(b2Joint& original) {
    // The anchors and the reference angle are relative to the bodies, so they can be taken over
    // unchanged, wherever the bodies are at the moment.
    auto copyDefinition = [&](auto definition, const auto& joint) {
        definition.bodyA = FindCopy(original.GetBodyA());
        definition.bodyB = FindCopy(original.GetBodyB());
        definition.localAnchorA = joint.GetLocalAnchorA();
        definition.localAnchorB = joint.GetLocalAnchorB();
        definition.referenceAngle = joint.GetReferenceAngle();
        return definition;
    };
    if (original.GetType() == e_weldJoint) {
        auto definition = copyDefinition(b2WeldJointDef(), static_cast<b2WeldJoint&>(original));
        world.CreateJoint(&definition);
        return;
    }
    if (original.GetType() != e_revoluteJoint) throw std::logic_error("Box2DWorldCopy can't copy this type of joint");
    auto& originalHinge = static_cast<b2RevoluteJoint&>(original);
    auto definition = copyDefinition(b2RevoluteJointDef(), originalHinge);
    definition.enableLimit = originalHinge.IsLimitEnabled();
    definition.lowerAngle = originalHinge.GetLowerLimit();
    definition.upperAngle = originalHinge.GetUpperLimit();
    // The motor speed isn't copied, because Step sets it. A hinge with a motor but without a
    // HingeJoint component keeps the default speed 0 and only brakes.
    definition.enableMotor = originalHinge.IsMotorEnabled();
    definition.maxMotorTorque = originalHinge.GetMaxMotorTorque();
    auto* copy = static_cast<b2RevoluteJoint*>(world.CreateJoint(&definition));
    auto* component = dynamic_cast<HingeJoint*>(reinterpret_cast<Joint*>(original.GetUserData().pointer));
    if (component && definition.enableMotor) motors.push_back({component, copy});
}

// Searches all pairs, which is acceptable because it only happens while joints are copied. The
// original must be among them, as there is no result for an unknown body.
b2Body* Box2DWorldCopy::FindCopy(const b2Body* original) const {
    return std::ranges::find(bodies, original, &BodyPair::original)->copy;
}

bool Box2DWorldCopy::HasSameObjectsAsOriginal() const {
    b2World& originalWorld = Solver::Get().world;
    // This check must come first: with equal counts, next can't become null before the last pair
    // has been compared.
    if (originalWorld.GetBodyCount() != world.GetBodyCount() || originalWorld.GetJointCount() != world.GetJointCount())
        return false;
    const b2Body* next = originalWorld.GetBodyList();
    // Moves through the original list in step with the pairs. A body that was replaced or whose
    // place in the list changed ends the comparison, even if the number of bodies is the same.
    return std::ranges::all_of(
        bodies, [&](const BodyPair& body) { return body.original == std::exchange(next, next->GetNext()); });
}

void Box2DWorldCopy::CopyPositionsAndVelocities() {
    for (const auto& [original, copy] : bodies) {
        // Moving a body makes Box2D update its shapes in the collision tree, which is unnecessary
        // work if nothing has changed.
        if (original->GetTransform().p != copy->GetTransform().p || original->GetAngle() != copy->GetAngle())
            copy->SetTransform(original->GetPosition(), original->GetAngle());
        copy->SetAwake(original->IsAwake());
        // SetAwake(false) has already set the velocities of a sleeping copy to 0. Setting them
        // again could wake it up.
        if (!original->IsAwake()) continue;
        copy->SetLinearVelocity(original->GetLinearVelocity());
        copy->SetAngularVelocity(original->GetAngularVelocity());
    }
}

void Box2DWorldCopy::Step() {
    // Continuous collision detection costs time and changes results, so both worlds must use the
    // same setting.
    world.SetContinuousPhysics(Solver::Get().world.GetContinuousPhysics());
    for (int i = 0; i < Solver::kSteps; ++i) {
        // The angles change in every partial step, so the speeds are calculated again before each
        // one.
        for (const Motor& motor : motors) {
            float targetAngle = motor.original->restAngle * motor.original->facing / kDegrees;
            // The motor slows down as the hinge approaches its target: at 5 per radian, 0.4 rad
            // away gives 2 rad/s and 0.1 rad away gives 0.5 rad/s. Beyond the target the sign
            // changes and the hinge turns back.
            float speed = motor.original->speedPerRadian * (targetAngle - motor.copy->GetJointAngle());
            // Box2D wakes the connected bodies when the motor speed changes. Without the
            // threshold, small fluctuations would keep a resting figure awake forever.
            if (std::abs(speed - motor.copy->GetMotorSpeed()) > 0.01f) motor.copy->SetMotorSpeed(speed);
        }
        world.Step(Solver::kStep, 6, 2);
    }
}

}  // namespace brawl::bench
