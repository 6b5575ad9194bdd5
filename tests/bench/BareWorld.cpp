/*
 * Rebuilds the solver's bodies, shapes and joints in a separate b2World, so that the same scene
 * can be simulated by Box2D alone. The constructor creates the bodies, gives them the state of the
 * originals and then connects them with joints, which need both bodies to exist. Later, Match
 * repeats the transfer of positions and velocities, and Step advances the copy while it drives the
 * hinge motors from the engine's joints. Since only pointers to the originals are kept, call Fits
 * before Match or Step if the solver's world may have changed.
 */
#include "tests/bench/BareWorld.h"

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

BareWorld::BareWorld() : world(Solver::Get().world.GetGravity()) {
    b2World& layer = Solver::Get().world;
    for (b2Body* body = layer.GetBodyList(); body; body = body->GetNext()) twins.push_back({body, nullptr});
    // Box2D puts new bodies at the front of its list. If A, B and C were created in this order,
    // the list is C, B, A; going backwards creates A first and gives the copy the same list.
    for (Twin& twin : twins | std::views::reverse) {  // the solver's result depends on the order
        b2BodyDef definition;
        definition.type = twin.original->GetType();
        definition.linearDamping = twin.original->GetLinearDamping();
        definition.angularDamping = twin.original->GetAngularDamping();
        definition.gravityScale = twin.original->GetGravityScale();
        twin.body = world.CreateBody(&definition);
        CopyShapes(*twin.original, *twin.body);
    }
    // The definitions contain no position, so until here all twins are at the origin.
    Match();
    for (b2Joint* joint = layer.GetJointList(); joint; joint = joint->GetNext()) CopyJoint(*joint);
}

/// Who meets whom, said by bits: own limbs ignore each other, and those of others let them through unless both are
/// solid.
void BareWorld::CopyShapes(b2Body& original, b2Body& to) {
    // Two shapes touch only if each one's mask contains the other's category. A passing limb
    // accepts only usual shapes, and a solid one also other solid limbs. Shapes without a group
    // keep Box2D's default mask, which accepts everything.
    constexpr uint16_t usual = 1, passing = 2, solid = 4;
    for (b2Fixture* fixture = original.GetFixtureList(); fixture; fixture = fixture->GetNext()) {
        const auto& collider = *reinterpret_cast<Collider*>(fixture->GetUserData().pointer);
        b2FixtureDef shape;
        shape.shape = fixture->GetShape();
        shape.friction = fixture->GetFriction();
        shape.isSensor = fixture->IsSensor() || !collider.solid;
        shape.filter.categoryBits = usual;
        if (collider.group) {
            // Box2D never lets shapes with the same negative index collide. The root's ID is the
            // same for all limbs of a figure: 7 gives -8. The remainder keeps the index within 16
            // bits, so IDs that are 30000 apart share one.
            shape.filter.groupIndex =
                static_cast<int16_t>(-1 - collider.get_object()->get_root()->get_instanceId() % 30000);
            shape.filter.categoryBits = collider.solidInGroup ? solid : passing;
            shape.filter.maskBits = collider.solidInGroup ? usual | solid : usual;
        }
        to.CreateFixture(&shape);
    }
    // The shapes are created with density 0 and contribute no mass, so mass, center and inertia
    // come from the original body.
    b2MassData mass;
    original.GetMassData(&mass);
    to.SetMassData(&mass);
}

void BareWorld::CopyJoint(b2Joint& original) {
    // Works for welds and hinges alike, since the definitions and joints of both types use the
    // same names for these values.
    auto define = [&](auto definition, const auto& from) {
        definition.bodyA = TwinOf(original.GetBodyA());
        definition.bodyB = TwinOf(original.GetBodyB());
        definition.localAnchorA = from.GetLocalAnchorA();
        definition.localAnchorB = from.GetLocalAnchorB();
        definition.referenceAngle = from.GetReferenceAngle();
        return definition;
    };
    if (original.GetType() == e_weldJoint) {
        auto weld = define(b2WeldJointDef(), static_cast<b2WeldJoint&>(original));
        world.CreateJoint(&weld);
        return;
    }
    // A joint that was silently left out would make the two simulations differ, so an unknown type
    // is an error.
    if (original.GetType() != e_revoluteJoint) throw std::logic_error("a kind of joint that is not copied");
    auto& from = static_cast<b2RevoluteJoint&>(original);
    auto hinge = define(b2RevoluteJointDef(), from);
    hinge.enableLimit = from.IsLimitEnabled();
    hinge.lowerAngle = from.GetLowerLimit();
    hinge.upperAngle = from.GetUpperLimit();
    hinge.enableMotor = from.IsMotorEnabled();
    hinge.maxMotorTorque = from.GetMaxMotorTorque();
    auto* made = static_cast<b2RevoluteJoint*>(world.CreateJoint(&hinge));
    // The user data holds a Joint pointer, so it must be cast to Joint first; only then can
    // dynamic_cast find out whether it is a hinge. The result is null if there is no component.
    auto* joint = dynamic_cast<HingeJoint*>(reinterpret_cast<Joint*>(original.GetUserData().pointer));
    if (joint && hinge.enableMotor) drives.push_back({joint, made});
}

// The body must be one that the constructor has copied, because the result of the search is not
// checked.
b2Body* BareWorld::TwinOf(const b2Body* original) const {
    return std::ranges::find(twins, original, &Twin::original)->body;
}

bool BareWorld::Fits() const {
    b2World& layer = Solver::Get().world;
    // Equal counts also guarantee that the list below doesn't end before the twins do. Joints are
    // compared by number only.
    if (layer.GetBodyCount() != world.GetBodyCount() || layer.GetJointCount() != world.GetJointCount()) return false;
    const b2Body* body = layer.GetBodyList();
    // Compares addresses without reading the originals, so it also works if some of them have been
    // destroyed.
    return std::ranges::all_of(twins,
                               [&](const Twin& twin) { return twin.original == std::exchange(body, body->GetNext()); });
}

void BareWorld::Match() {
    for (const Twin& twin : twins) {
        // SetTransform also updates the collision tree, so bodies that haven't moved are left out.
        if (twin.original->GetTransform().p != twin.body->GetTransform().p ||
            twin.original->GetAngle() != twin.body->GetAngle())
            twin.body->SetTransform(twin.original->GetPosition(), twin.original->GetAngle());
        // Putting a body to sleep sets its velocities to 0, and setting a velocity other than 0
        // wakes it. So this comes first, and sleeping bodies skip the rest.
        twin.body->SetAwake(twin.original->IsAwake());
        if (!twin.original->IsAwake()) continue;
        twin.body->SetLinearVelocity(twin.original->GetLinearVelocity());
        twin.body->SetAngularVelocity(twin.original->GetAngularVelocity());
    }
}

void BareWorld::Step() {
    world.SetContinuousPhysics(Solver::Get().world.GetContinuousPhysics());  // the same work for both
    for (int i = 0; i < Solver::kSteps; ++i) {
        for (const Drive& drive : drives) {
            // Division by kDegrees converts the angle to radians, the unit of GetJointAngle. The
            // speed is proportional to the remaining angle: 0.2 rad at 10 per radian gives 2
            // rad/s.
            float target = drive.joint->restAngle * drive.joint->facing / kDegrees;
            float speed = drive.joint->speedPerRadian * (target - drive.hinge->GetJointAngle());
            // A new motor speed wakes both bodies, so tiny differences are ignored to let resting
            // bodies sleep.
            if (std::abs(speed - drive.hinge->GetMotorSpeed()) > 0.01f) drive.hinge->SetMotorSpeed(speed);
        }
        world.Step(Solver::kStep, 6, 2);
    }
}

}  // namespace brawl::bench
