#include "engine/physics/Solver.h"

#include <box2d/b2_contact.h>
#include <box2d/b2_fixture.h>
#include <box2d/b2_joint.h>

#include "engine/physics/Joint.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/Loop.h"
#include "engine/scene/Scene.h"

namespace brawl::engine {
namespace {

/// Enough with ten solver steps: with 4 and 2 a standing fighter begins to drift.
constexpr int kVelocityIterations = 6;
constexpr int kPositionIterations = 2;

/// Loose things this fast could jump over others in one solver step. Static ground stops them anyway.
constexpr float kFast = 50;

/// Slower things sink into static ground by less than a limb's half in one solver step, and are pushed out again: the
/// solver need not work out when they met.
constexpr float kQuick = 25;

/// Each meeting that is worked out looks at all contacts. Fights have 150 of them; beyond this, on a map full of
/// things, that would cost more than a frame has, and what is too quick sinks in a little.
constexpr int kMostContacts = 500;

struct Waker : b2QueryCallback {
    bool ReportFixture(b2Fixture* fixture) override {
        fixture->GetBody()->SetAwake(true);
        return true;
    }
};

}  // namespace

Solver::Solver() {
    world.SetContactFilter(this);
    world.SetContactListener(this);
    world.SetDestructionListener(this);
    world.SetAutoClearForces(false);  // pushes last through all solver steps
    b2BodyDef definition;
    fixedPoint = world.CreateBody(&definition);
}

Solver& Solver::Get() {
    static auto& solver = *new Solver;  // never destroyed: components may leave it while the program ends
    return solver;
}

void Solver::Follow() {
    for (Rigidbody* body : bodies) Loop::CallAndLogErrors(*body, "following its object", [&] { body->Follow(); });
    for (Collider* collider : colliders)
        Loop::CallAndLogErrors(*collider, "taking its shape", [&] { collider->Follow(); });
}

void Solver::FollowMoves() {
    if (followed == SceneObject::get_countedMovements()) return;
    Follow();
    followed = SceneObject::get_countedMovements();
}

void Solver::Step() {
    Follow();
    runners.clear();
    for (Rigidbody* body : bodies) {
        body->BeginStep();
        if (!body->isKinematic) runners.push_back({body->body, body->maxAngularVelocity, body->spinGain});
    }
    for (Joint* joint : joints) Loop::CallAndLogErrors(*joint, "joining its bodies", [&] { joint->Follow(); });
    for (Collider* collider : colliders) collider->FindListeners();
    touches.Sample(world.GetContactList());

    for (int i = 0; i < kSteps && !bodies.empty(); ++i) {
        for (Joint* joint : joints)
            if (joint->joint) joint->BeginSolverStep();
        LimitSpeeds();
        world.Step(kStep, kVelocityIterations, kPositionIterations);
        for (Joint* joint : joints) joint->Measure();
    }
    for (Runner& runner : runners) runner.spinGain = 0;
    LimitSpeeds();
    world.ClearForces();

    for (Rigidbody* body : bodies) body->EndStep();
    // A body below another one is moved along with it, and has to be put back
    constexpr int deepest = 20;
    bool moved = true;
    for (int depth = 0; moved && depth < deepest; ++depth) {
        moved = false;
        for (Rigidbody* body : bodies) moved |= body->WritePose();
    }
    for (Collider* collider : colliders)
        if (collider->owner) collider->version = collider->scene->get_version();
    followed = SceneObject::get_countedMovements();  // what moved now was moved from here
    BreakJoints();
    touches.Deliver();
}

void Solver::LimitSpeeds() {
    bool someQuick = false;
    for (const Runner& runner : runners) {
        float spin = runner.body->GetAngularVelocity(), after = spin + runner.spinGain;
        if (std::abs(after) > runner.mostSpin)
            runner.body->SetAngularVelocity(std::copysign(runner.mostSpin, after) - runner.spinGain);
        float speed = runner.body->GetLinearVelocity().Length();
        someQuick |= speed > kQuick && runner.body->GetContactList();  // what falls into the abyss meets nothing
        bool fast = speed > kFast;
        if (fast != runner.body->IsBullet()) runner.body->SetBullet(fast && !runner.body->GetJointList());
    }
    world.SetContinuousPhysics(someQuick && world.GetContactCount() < kMostContacts);
}

void Solver::BreakJoints() {
    std::vector<Ref<Joint>> broken;
    for (Joint* joint : joints)
        if (joint->get_broken()) broken.push_back(joint);
    for (const Ref<Joint>& joint : broken) Scene::DestroyNow(joint);
}

void Solver::WakeAround(const b2Body& body) {
    Waker waker;
    for (const b2Fixture* fixture = body.GetFixtureList(); fixture; fixture = fixture->GetNext())
        world.QueryAABB(&waker, fixture->GetAABB(0));
}

bool Solver::ShouldCollide(b2Fixture* a, b2Fixture* b) {
    return Collider::Meet(ColliderOf(a), ColliderOf(b)) != Meeting::Ignore;
}

void Solver::BeginContact(b2Contact* contact) {
    const Collider &a = ColliderOf(contact->GetFixtureA()), &b = ColliderOf(contact->GetFixtureB());
    if (a.group != 0 && a.group == b.group) contact->SetFriction(0);
    touches.Begin(*contact);
}

void Solver::EndContact(b2Contact* contact) { touches.End(*contact); }

void Solver::PreSolve(b2Contact* contact, const b2Manifold*) {
    if (Collider::Meet(ColliderOf(contact->GetFixtureA()), ColliderOf(contact->GetFixtureB())) != Meeting::Solid)
        contact->SetEnabled(false);
}

void Solver::SayGoodbye(b2Joint* joint) { reinterpret_cast<Joint*>(joint->GetUserData().pointer)->joint = nullptr; }

}  // namespace brawl::engine
