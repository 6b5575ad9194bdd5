/*
 * Go plays the animation once, and Fall hands the rock over to physics with its colliders off, so
 * that nothing stops it on the way down.
 */
#include "game/arena/hazards/FallingRock.h"

#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "game/presentation/motion/CodeAnimation.h"

namespace brawl {

void FallingRock::Start() {
    animation = GetComponent<CodeAnimation>();
    rig = GetComponent<Rigidbody>();
}

void FallingRock::Go() {
    if (done) return;
    done = true;
    animation->Play();
}

void FallingRock::Fall() {
    using engine::ForceMode;
    for (const Ref<Collider>& collider : GetComponentsInChildren<Collider>()) collider->set_enabled(false);
    rig->isKinematic = false;
    rig->AddTorque(Vector3::right * static_cast<float>(Random::RangeInt(-2, 2)), ForceMode::VelocityChange);
    // VelocityChange ignores mass: the rock first hops up at 2 to 3 units/s.
    rig->AddForce(Vector3::up * Random::Range(2, 3), ForceMode::VelocityChange);
}

}  // namespace brawl
