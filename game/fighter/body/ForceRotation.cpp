/*
 * Turns an object with a damped velocity instead of aiming it directly. Each fixed step adds the
 * target's height in the object's own space to rotationVelocity, applies friction and rotates.
 * Disable stops only the acceleration, so the object swings on until friction slows it down.
 */
#include "game/fighter/body/ForceRotation.h"

#include "engine/physics/Rigidbody.h"
#include "game/fighter/opponents/AI.h"

namespace brawl {

void ForceRotation::Start() { ai = GetComponentInParent<AI>(); }
void ForceRotation::Enable() { turns = true; }
void ForceRotation::Disable() { turns = false; }

void ForceRotation::FixedStep() {
    if (aiTarget && ai && ai->target) target = ai->target->get_object();
    if (!target) return;
    relativePosition = get_object()->InverseTransformPoint(target->get_position());
    if (turns) rotationVelocity += Clamp(relativePosition.y, -cap, cap);
    // With the default values, the velocity can't build up beyond 9.5, because (9.5 + 0.5) * 0.95
    // = 9.5.
    rotationVelocity *= friction;
    Quaternion turn = Quaternion::AngleAxis(rotationVelocity * turnSpeed, Vector3::right);
    get_object()->set_rotation(turn * get_object()->get_rotation());
}

}  // namespace brawl
