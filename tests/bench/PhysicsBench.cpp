// What the physics layer costs beside the bare solver: both step the same bodies, in turns, in one run.
#include <box2d/b2_contact.h>
#include <box2d/b2_fixture.h>
#include <box2d/b2_revolute_joint.h>
#include <fmt/format.h>

#include <chrono>
#include <functional>

#include "engine/physics/Solver.h"
#include "engine/scene/Scene.h"
#include "engine/types/Random.h"
#include "tests/physics/Figure.h"

using namespace brawl::engine;

namespace {

/// The bodies, shapes and hinges of the layer's world once more, in a world without a layer.
struct BareWorld {
    b2World world{Solver::Get().world.GetGravity()};
    std::vector<std::pair<Rigidbody*, b2Body*>> bodies;
    std::vector<std::pair<HingeJoint*, b2RevoluteJoint*>> hinges;

    BareWorld() {
        b2World& original = Solver::Get().world;
        std::map<b2Body*, b2Body*> twins;
        std::map<const SceneObject*, int> owners;
        std::vector<b2Body*> originals;  // in the order in which they were made: the solver's result depends on it
        for (b2Body* body = original.GetBodyList(); body; body = body->GetNext()) originals.push_back(body);
        std::reverse(originals.begin(), originals.end());
        for (b2Body* body : originals) {
            b2BodyDef definition;
            definition.type = body->GetType();
            definition.position = body->GetPosition();
            definition.angle = body->GetAngle();
            definition.linearVelocity = body->GetLinearVelocity();
            definition.angularVelocity = body->GetAngularVelocity();
            definition.linearDamping = body->GetLinearDamping();
            definition.angularDamping = body->GetAngularDamping();
            b2Body* twin = twins[body] = world.CreateBody(&definition);
            for (b2Fixture* fixture = body->GetFixtureList(); fixture; fixture = fixture->GetNext()) {
                auto& collider = *reinterpret_cast<Collider*>(fixture->GetUserData().pointer);
                b2FixtureDef shape;
                shape.shape = fixture->GetShape();
                shape.friction = fixture->GetFriction();
                if (collider.group) {
                    const SceneObject* root = collider.get_object()->get_root().get();
                    shape.filter.groupIndex = -1 - owners.try_emplace(root, owners.size()).first->second;
                    if (!collider.solidInGroup) shape.filter.categoryBits = 2;
                    shape.filter.maskBits = collider.solidInGroup ? ~2 : ~6;
                    if (collider.solidInGroup) shape.filter.categoryBits = 4;
                }
                twin->CreateFixture(&shape);
                if (collider.get_rigidbody()) bodies.push_back({collider.get_rigidbody().get(), twin});
            }
            b2MassData mass;
            body->GetMassData(&mass);
            twin->SetMassData(&mass);
        }
        bodies.erase(std::unique(bodies.begin(), bodies.end()), bodies.end());
        for (b2Joint* joint = original.GetJointList(); joint; joint = joint->GetNext()) {
            auto& hinge = static_cast<b2RevoluteJoint&>(*joint);
            b2RevoluteJointDef definition;
            definition.bodyA = twins[hinge.GetBodyA()];
            definition.bodyB = twins[hinge.GetBodyB()];
            definition.localAnchorA = hinge.GetLocalAnchorA();
            definition.localAnchorB = hinge.GetLocalAnchorB();
            definition.referenceAngle = hinge.GetReferenceAngle();
            definition.enableLimit = hinge.IsLimitEnabled();
            definition.lowerAngle = hinge.GetLowerLimit();
            definition.upperAngle = hinge.GetUpperLimit();
            definition.enableMotor = hinge.IsMotorEnabled();
            definition.maxMotorTorque = hinge.GetMaxMotorTorque();
            auto* twin = static_cast<b2RevoluteJoint*>(world.CreateJoint(&definition));
            hinges.push_back({dynamic_cast<HingeJoint*>(reinterpret_cast<Joint*>(joint->GetUserData().pointer)), twin});
        }
    }

    void Step() {
        for (int i = 0; i < Solver::kSteps; ++i) {
            for (auto& [joint, hinge] : hinges) {
                float speed = joint->speedPerRadian * (joint->restAngle / kDegrees - hinge->GetJointAngle());
                if (std::abs(speed - hinge->GetMotorSpeed()) > 0.01f) hinge->SetMotorSpeed(speed);
            }
            world.Step(Solver::kStep, 10, 3);
        }
    }
};

void Put(Vector3 at, Vector3 size, float mass, std::vector<Ref<SceneObject>>& things) {
    Ref<SceneObject> object = Scene::New("thing");
    object->set_position(at);
    object->AddComponent<BoxCollider>()->size = size;
    if (mass > 0) object->AddComponent<Rigidbody>()->mass = mass;
    things.push_back(object);
}

double Microseconds(const std::function<void()>& work) {
    auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double, std::micro>(std::chrono::steady_clock::now() - start).count();
}

void Measure(const char* name, int figureCount, int crates, int steps, bool kicks) {
    std::vector<Ref<SceneObject>> things;
    Put({0, -0.5f, 0}, {1, 1, 40}, 0, things);
    for (float side : {-1, 1}) Put({0, 5, side * 10}, {1, 12, 1}, 0, things);
    std::vector<Figure> figures;
    for (int i = 0; i < figureCount; ++i) figures.emplace_back(Vector3(0, 0.1f, 2.0f * i - 3));
    for (int i = 0; i < crates; ++i) Put({0, 3 + i / 20 * 0.8f, i % 20 * 0.9f - 8.5f}, {1, 0.6f, 0.6f}, 50, things);
    for (const Figure& figure : figures) things.push_back(figure.root);

    Physics::Step();
    BareWorld bare;
    double layer = 0, solver = 0, slowest = 0;
    Random::Seed(1);
    for (int i = 0; i < steps; ++i) {
        if (kicks)  // the same for both
            for (auto& [body, twin] : bare.bodies) {
                if (Random::Range(0, 1) > 0.02f) continue;
                Vector3 kick(0, Random::Range(0, 8), Random::Range(-8, 8));
                body->AddForce(kick, ForceMode::VelocityChange);
                twin->SetLinearVelocity(twin->GetLinearVelocity() + ToPlane(kick));
            }
        double took = Microseconds([] { Physics::Step(); });
        layer += took;
        slowest = std::max(slowest, took);
        solver += Microseconds([&] { bare.Step(); });
    }
    fmt::print("{:<42} layer {:7.0f} us   bare solver {:7.0f} us   ratio {:.2f}   slowest {:.0f}\n", name,
               layer / steps, solver / steps, layer / solver, slowest);
    for (const auto& thing : things) Scene::DestroyNow(thing);
}

}  // namespace

int main() {
    Measure("200 loose boxes falling into a heap", 0, 200, 400, false);
    Measure("200 loose boxes, kicked about", 0, 200, 400, true);
    Measure("1 figure, kicked about", 1, 0, 400, true);
    Measure("4 figures, kicked about", 4, 0, 400, true);
    Measure("4 figures and 100 boxes, kicked about", 4, 100, 400, true);
}
