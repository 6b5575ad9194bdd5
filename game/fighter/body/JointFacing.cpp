#include "game/fighter/body/JointFacing.h"

#include "engine/physics/Joint.h"
#include "game/fighter/body/Rotation.h"

namespace brawl {

void JointFacing::Start() { rotation = GetComponent<Rotation>(); }

void JointFacing::FixedStep() {
    float target = rotation->lookingRight ? 1 : -1;
    if (facing == target) return;
    facing = engine::MoveTowards(facing, target, 2 * Time::get_fixedDeltaTime() / turnTime);
    for (const Ref<HingeJoint>& joint : joints)
        if (joint) joint->facing = facing;
}

}  // namespace brawl
