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
inline Collider& GetColliderOf(b2Fixture* fixture) {
    return *reinterpret_cast<Collider*>(fixture->GetUserData().pointer);
}

/// Collects contacts during a fixed step, and then calls the contact callbacks of the components. The solver reports
/// the same contact many times in a fixed step, but components receive only one callback for each pair of colliders.
/// The callbacks run after the step, so that they can create and destroy any object.
class ContactDispatcher {
public:
    void OnContactBegin(b2Contact& contact);
    void OnContactEnd(b2Contact& contact);
    /// Stores the contact points and velocities of existing contacts. Must be called before the solver changes the
    /// velocities.
    void StoreExistingContacts(b2Contact* contacts);
    void CallContactCallbacks();

private:
    struct ColliderPair {
        Ref<Collider> a, b;
        bool isTrigger = false;
        int contacts = 0;               ///< number of current solver contacts between both colliders
        bool hasStoredContact = false;  ///< `StoreContact` has stored a contact in this fixed step
        bool hasReportedBegin = false;  ///< the callbacks for the beginning of the contact have run
        bool hasPoint = false;
        Vector3 point, normal, velocity;  ///< `normal` points from a to b; `velocity` is that of b minus that of a

        void StoreContact(b2Contact& contact);
    };
    ColliderPair& FindOrAddPair(b2Contact& contact);
    static Rigidbody* GetRigidbodyOf(const Collider& collider);
    static void ReportContactToComponents(const ColliderPair& pair, ComponentCallback contactCallback,
                                          ComponentCallback triggerCallback);

    std::pmr::unsynchronized_pool_resource memory;
    std::pmr::unordered_map<uint64_t, ColliderPair> colliderPairs{&memory};
};

}  // namespace brawl::engine
