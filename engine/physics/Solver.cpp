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

/// The numbers of iterations in each solver step. With 4 and 2 iterations, a standing fighter begins to drift.
constexpr int kVelocityIterations = 6;
constexpr int kPositionIterations = 2;

/// Above this speed, a body could pass through another moving body within one solver step. The solver treats such a
/// fast body as a bullet, which means that it checks the whole path for collisions with moving bodies. Bodies with
/// joints are never treated as bullets, because the solver ignores joints during this check.
constexpr float kBulletSpeed = 50;

/// Continuous collision detection prevents fast bodies from passing through other bodies. If no body is faster than
/// this, it is turned off. Slower bodies sink into static ground by less than half the width of a limb in one solver
/// step, and are pushed out again.
constexpr float kContinuousDetectionSpeed = 25;

/// Continuous collision detection is also turned off if there are more contacts than this. It would take longer than a
/// frame, because it checks all contacts for each collision. Fast bodies then sink into the ground a little. A normal
/// fight has 150 contacts.
constexpr int kMaxContactsForContinuousDetection = 500;

struct BodyWaker : b2QueryCallback {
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
    world.SetAutoClearForces(false);  // forces act during all solver steps of a fixed step
    b2BodyDef definition;
    staticAnchor = world.CreateBody(&definition);
}

Solver& Solver::Get() {
    static auto& solver = *new Solver;  // never destroyed, because components remove themselves until the program ends
    return solver;
}

void Solver::UpdateSimulationFromScene() {
    for (Rigidbody* body : bodies)
        Loop::CallAndLogErrors(*body, "the physics step", [&] { body->MoveBodyToSceneObject(); });
    for (Collider* collider : colliders)
        Loop::CallAndLogErrors(*collider, "the physics step", [&] { collider->ApplyChangesToSimulation(); });
}

void Solver::UpdateSimulationIfSceneChanged() {
    if (lastMovementCount == SceneObject::get_countedMovements()) return;
    UpdateSimulationFromScene();
    lastMovementCount = SceneObject::get_countedMovements();
}

void Solver::Step() {
    UpdateSimulationFromScene();
    dynamicBodies.clear();
    for (Rigidbody* body : bodies) {
        body->ApplyForcesAndMovements();
        if (!body->isKinematic)
            dynamicBodies.push_back({body->body, body->maxAngularVelocity, body->angularVelocityGain});
    }
    for (Joint* joint : joints)
        Loop::CallAndLogErrors(*joint, "the physics step", [&] { joint->CreateOrUpdateSolverJoint(); });
    for (Collider* collider : colliders) collider->StoreCallbackMask();
    contactDispatcher.StoreExistingContacts(world.GetContactList());

    for (int i = 0; i < kSteps && !bodies.empty(); ++i) {
        for (Joint* joint : joints)
            if (joint->joint) joint->AdjustToBodyPositions();
        LimitAngularVelocities();
        world.Step(kStep, kVelocityIterations, kPositionIterations);
        for (Joint* joint : joints) joint->RecordPeakLoad();
    }
    for (DynamicBody& dynamicBody : dynamicBodies) dynamicBody.angularVelocityGain = 0;
    LimitAngularVelocities();
    world.ClearForces();

    for (Rigidbody* body : bodies) body->FinishRequestedMovements();
    // If the object of a body has a parent with its own body, moving the parent also moves the child. Repeat this until
    // all objects are at the positions of their bodies.
    constexpr int kMaxDepth = 20;
    bool hasMoved = true;
    for (int depth = 0; hasMoved && depth < kMaxDepth; ++depth) {
        hasMoved = false;
        for (Rigidbody* body : bodies) hasMoved |= body->MoveSceneObjectToBody();
    }
    for (Collider* collider : colliders)
        if (collider->owner) collider->version = collider->sceneObject->get_version();
    lastMovementCount = SceneObject::get_countedMovements();  // the simulation itself has caused these movements
    BreakOverloadedJoints();
    contactDispatcher.CallContactCallbacks();
}

void Solver::LimitAngularVelocities() {
    bool needsContinuousDetection = false;
    for (const DynamicBody& dynamicBody : dynamicBodies) {
        float angularVelocity = dynamicBody.body->GetAngularVelocity(),
              nextAngularVelocity = angularVelocity + dynamicBody.angularVelocityGain;
        if (std::abs(nextAngularVelocity) > dynamicBody.maxAngularVelocity)
            dynamicBody.body->SetAngularVelocity(std::copysign(dynamicBody.maxAngularVelocity, nextAngularVelocity) -
                                                 dynamicBody.angularVelocityGain);
        float speed = dynamicBody.body->GetLinearVelocity().Length();
        // Ignore the speed of bodies without contacts, for example of those that fall into the abyss.
        needsContinuousDetection |= speed > kContinuousDetectionSpeed && dynamicBody.body->GetContactList();
        bool isFast = speed > kBulletSpeed;
        if (isFast != dynamicBody.body->IsBullet())
            dynamicBody.body->SetBullet(isFast && !dynamicBody.body->GetJointList());
    }
    world.SetContinuousPhysics(needsContinuousDetection &&
                               world.GetContactCount() < kMaxContactsForContinuousDetection);
}

void Solver::BreakOverloadedJoints() {
    std::vector<Ref<Joint>> broken;
    for (Joint* joint : joints)
        if (joint->get_isOverloaded()) broken.push_back(joint);
    for (const Ref<Joint>& joint : broken) Scene::DestroyNow(joint);
}

void Solver::WakeBodiesNear(const b2Body& body) {
    BodyWaker bodyWaker;
    for (const b2Fixture* fixture = body.GetFixtureList(); fixture; fixture = fixture->GetNext())
        world.QueryAABB(&bodyWaker, fixture->GetAABB(0));
}

bool Solver::ShouldCollide(b2Fixture* a, b2Fixture* b) {
    return Collider::GetInteraction(GetColliderOf(a), GetColliderOf(b)) != ColliderInteraction::Ignore;
}

void Solver::BeginContact(b2Contact* contact) {
    const Collider &a = GetColliderOf(contact->GetFixtureA()), &b = GetColliderOf(contact->GetFixtureB());
    if (a.group != 0 && a.group == b.group) contact->SetFriction(0);
    contactDispatcher.OnContactBegin(*contact);
}

void Solver::EndContact(b2Contact* contact) { contactDispatcher.OnContactEnd(*contact); }

void Solver::PreSolve(b2Contact* contact, const b2Manifold*) {
    if (Collider::GetInteraction(GetColliderOf(contact->GetFixtureA()), GetColliderOf(contact->GetFixtureB())) !=
        ColliderInteraction::Collide)
        contact->SetEnabled(false);
}

void Solver::SayGoodbye(b2Joint* joint) { reinterpret_cast<Joint*>(joint->GetUserData().pointer)->joint = nullptr; }

}  // namespace brawl::engine
