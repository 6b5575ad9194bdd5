#pragma once
#include <box2d/b2_world.h>
#include <box2d/b2_world_callbacks.h>

#include <vector>

#include "engine/physics/Touches.h"

namespace brawl::engine {

class Joint;
class Rigidbody;

/// The active members of one kind. Each knows its index, so that leaving costs nothing.
template <class T>
class Members : public std::vector<T*> {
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

/// The planar world below the components, and what keeps the two in step.
class Solver : b2ContactFilter, b2ContactListener, b2DestructionListener {
public:
    static constexpr float kFixedStep = 0.02f;
    static constexpr int kSteps = 10;  ///< per fixed step: with fewer of them, joints gape under a pull
    static constexpr float kStep = kFixedStep / kSteps;

    static Solver& Get();

    /// Takes over what was moved, made, scaled or changed since the last time.
    void Follow();
    /// The same for questions, which are many: only when something has moved, come or gone.
    void FollowMoves();
    void Step();
    /// Wakes all bodies around the shapes of a body.
    void WakeAround(const b2Body& body);

    b2World world{{0, -9.81f}};
    b2Body* fixedPoint;  ///< where joints to the world hang
    Members<Rigidbody> bodies;
    Members<Collider> colliders;
    Members<Joint> joints;

private:
    Solver();
    bool ShouldCollide(b2Fixture* a, b2Fixture* b) override;
    void BeginContact(b2Contact* contact) override;
    void EndContact(b2Contact* contact) override;
    void PreSolve(b2Contact* contact, const b2Manifold*) override;
    void SayGoodbye(b2Joint* joint) override;
    void SayGoodbye(b2Fixture*) override {}

    void LimitSpeeds();
    void BreakJoints();

    struct Runner {
        b2Body* body;
        float mostSpin;
        float spinGain;  ///< what the pushes add in one solver step
    };
    std::vector<Runner> runners;
    uint32_t followed = 0;  // of the watched moves
    Touches touches;
};

}  // namespace brawl::engine
