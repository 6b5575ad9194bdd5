/*
 * Adds both forces and the torque anew in each fixed step, with relativeForce rotated into world
 * space first.
 */
#include "engine/physics/ConstantForce.h"

#include "engine/physics/Rigidbody.h"

namespace brawl::engine {

void ConstantForce::FixedStep() {
    Ref<Rigidbody> body = GetComponent<Rigidbody>();
    if (!body) return;
    body->AddForce(force + get_object()->TransformDirection(relativeForce));
    body->AddTorque(torque);
}

}  // namespace brawl::engine
