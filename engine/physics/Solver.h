#pragma once
#include <box2d/b2_world.h>
#include <box2d/b2_world_callbacks.h>

#include <vector>

#include "engine/physics/ContactDispatcher.h"

namespace brawl::engine {

class Joint;
class Rigidbody;

/// A list of active components. Each component stores its index in the list, so that removing it needs no search.
template <class T>
class ComponentList : public std::vector<T*> {
public:
    void Add(T& member) {
        member.index = this->size();
        this->push_back(&member);
    }
    void Remove(T& member) {
        this->back()->index = member.index;
        (*this)[member.index] = this->back();
        this->pop_back();
    }
};

/// Runs the two-dimensional physics simulation, and synchronizes it with the components of the scene.
class Solver : b2ContactFilter, b2ContactListener, b2DestructionListener {
public:
    static constexpr float kFixedStep = 0.02f;
    /// The number of solver steps in each fixed step. With fewer steps, joints would come apart under load.
    static constexpr int kSteps = 10;
    static constexpr float kStep = kFixedStep / kSteps;

    static Solver& Get();

    /// Applies all changes of the scene to the simulation: new, moved, scaled and changed objects.
    void UpdateSimulationFromScene();
    /// Applies changes of the scene to the simulation, but only if an object has moved, appeared or disappeared since
    /// the last call. Queries call this function very often.
    void UpdateSimulationIfSceneChanged();
    void Step();
    /// Wakes all bodies that are near the shapes of this body.
    void WakeBodiesNear(const b2Body& body);

    b2World world{{0, -9.81f}};
    b2Body* staticAnchor;  ///< the static body for joints to a fixed point of the world
    ComponentList<Rigidbody> bodies;
    ComponentList<Collider> colliders;
    ComponentList<Joint> joints;

private:
    Solver();
    bool ShouldCollide(b2Fixture* a, b2Fixture* b) override;
    void BeginContact(b2Contact* contact) override;
    void EndContact(b2Contact* contact) override;
    void PreSolve(b2Contact* contact, const b2Manifold*) override;
    void SayGoodbye(b2Joint* joint) override;
    void SayGoodbye(b2Fixture*) override {}

    /// Also switches continuous collision detection on for fast bodies, and off for slow ones.
    void LimitAngularVelocities();
    void BreakOverloadedJoints();

    struct DynamicBody {
        b2Body* body;
        float maxAngularVelocity;
        float angularVelocityGain;  ///< angular velocity that the forces add in one solver step
    };
    std::vector<DynamicBody> dynamicBodies;
    uint32_t lastMovementCount = 0;  // the number of movements in the scene at the last update
    ContactDispatcher contactDispatcher;
};

}  // namespace brawl::engine
