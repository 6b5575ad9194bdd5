#pragma once
#include "engine/scene/Object.h"
#include "engine/types/Vector.h"

namespace brawl::engine {

class Collider;
class Rigidbody;

/// A contact between two colliders, as seen by the component that receives it in a contact callback. The callbacks run
/// after the fixed step.
struct SCRIPT Contact {
    Ref<Collider> collider;    ///< the collider of the other object
    Ref<Rigidbody> rigidbody;  ///< the body of the other object; empty for static ground
    Ref<Collider> ownCollider;
    bool hasPoint = false;
    Vector3 point;             ///< the first point of contact, in world space
    Vector3 normal;            ///< points from the other collider to the own one
    Vector3 relativeVelocity;  ///< velocity of the other body minus that of the own body, before the collision
};

}  // namespace brawl::engine
