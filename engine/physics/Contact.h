#pragma once
#include "engine/scene/Object.h"
#include "engine/types/Vector.h"

namespace brawl::engine {

class Collider;
class Rigidbody;

/// Two colliders touching, as the one who is told sees it. Delivered after the fixed step.
struct SCRIPT Contact {
    Ref<Collider> collider;    ///< the other one
    Ref<Rigidbody> rigidbody;  ///< its body; empty for the ground
    Ref<Collider> ownCollider;
    bool hasPoint = false;
    Vector3 point;             ///< the first point of the contact
    Vector3 normal;            ///< points towards the one who is told
    Vector3 relativeVelocity;  ///< other minus own, before the solver ran
};

}  // namespace brawl::engine
