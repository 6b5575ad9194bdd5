#pragma once
#include <box2d/b2_fixture.h>

#include <cstdint>
#include <memory_resource>
#include <unordered_map>

#include "engine/physics/Collider.h"
#include "engine/types/Type.h"

class b2Contact;

namespace brawl::engine {

/// Returns the collider that a shape of the simulation belongs to.
inline Collider& ColliderOf(b2Fixture* fixture) { return *reinterpret_cast<Collider*>(fixture->GetUserData().pointer); }

/// Collects contacts during a fixed step, and then calls the contact callbacks of the components. The solver reports
/// the same contact many times in a fixed step, but components receive only one callback for each pair of colliders.
/// The callbacks run after the step, so that they can create and destroy any object.
class Touches {
public:
    void Begin(b2Contact& contact);
    void End(b2Contact& contact);
    /// Stores the contact points and velocities of existing contacts. Must be called before the solver changes the
    /// velocities.
    void Sample(b2Contact* contacts);
    void Deliver();

private:
    struct Touch {
        Ref<Collider> a, b;
        bool isTrigger = false;
        int contacts = 0;   ///< number of current contacts between the shapes of both colliders
        bool seen = false;  ///< the colliders touch in this fixed step, and the fields below are set
        bool told = false;  ///< the callbacks for the beginning of the contact have run
        bool hasPoint = false;
        Vector3 point, normal, velocity;  ///< `normal` points from a to b; `velocity` is that of b minus that of a

        void Note(b2Contact& contact);
    };
    Touch& At(b2Contact& contact);
    static Rigidbody* BodyOf(const Collider& collider);
    static void Tell(const Touch& touch, ComponentCallback solid, ComponentCallback trigger);

    std::pmr::unsynchronized_pool_resource memory;
    std::pmr::unordered_map<uint64_t, Touch> touches{&memory};
};

}  // namespace brawl::engine
