#pragma once
#include <box2d/b2_fixture.h>

#include <cstdint>
#include <memory_resource>
#include <unordered_map>

#include "engine/physics/Collider.h"
#include "engine/types/Type.h"

class b2Contact;

namespace brawl::engine {

/// The one that a shape of the solver belongs to.
inline Collider& ColliderOf(b2Fixture* fixture) { return *reinterpret_cast<Collider*>(fixture->GetUserData().pointer); }

/// Who touches whom. The solver reports pairs of its shapes, many times in one fixed step; components hear once of each
/// pair of colliders, after the step, when they are free to make and destroy anything.
class Touches {
public:
    void Begin(b2Contact& contact);
    void End(b2Contact& contact);
    /// Notes point and velocities of the lasting contacts while the solver has not changed them yet.
    void Sample(b2Contact* contacts);
    void Deliver();

private:
    struct Touch {
        Ref<Collider> a, b;
        bool isTrigger = false;
        int contacts = 0;   ///< between their shapes, now
        bool seen = false;  ///< in this fixed step
        bool told = false;  ///< that it began
        bool hasPoint = false;
        Vector3 point, normal, velocity;  ///< the normal points to b, the velocity is b's minus a's

        void Note(b2Contact& contact);
    };
    Touch& At(b2Contact& contact);
    static Rigidbody* BodyOf(const Collider& collider);
    static void Tell(const Touch& touch, ComponentCallback solid, ComponentCallback trigger);

    std::pmr::unsynchronized_pool_resource memory;
    std::pmr::unordered_map<uint64_t, Touch> touches{&memory};
};

}  // namespace brawl::engine
