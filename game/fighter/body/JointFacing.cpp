/*
 * Moves a facing value step by step between the two sides, copies it to the joints, and switches
 * the limits of the shoulders found in Start off and on around a turn with a lifted object.
 */
#include "game/fighter/body/JointFacing.h"

#include "engine/physics/Joint.h"
#include "game/fighter/body/BodyMarkers.h"
#include "game/fighter/body/Rotation.h"
#include "game/fighter/combat/GrabHandler.h"

namespace brawl {

void JointFacing::Start() {
    rotation = GetComponent<Rotation>();
    grabbing = GetComponent<GrabHandler>();
    for (const Ref<HingeJoint>& shoulder :
         {FindOn<HingeJoint, LeftArm>(get_object()), FindOn<HingeJoint, RightArm>(get_object())})
        if (shoulder && shoulder->useLimits) shoulders.push_back(shoulder);
}

void JointFacing::FixedStep() {
    // This comes before the early return, so the limits also come back if the object is released
    // after the turn has ended.
    if (!grabbing || !grabbing->heldRig) SetShoulderLimits(true);
    float target = rotation->lookingRight ? 1 : -1;
    if (facing == target) return;
    if (grabbing && grabbing->IsHeldObjectLifted()) SetShoulderLimits(false);
    // The way from -1 to 1 is 2 long, so a full turn takes turnTime: at 0.12 s and steps of 0.02
    // s, facing changes by 1/3 per step.
    facing = engine::MoveTowards(facing, target, 2 * Time::get_fixedDeltaTime() / turnTime);
    for (const Ref<HingeJoint>& joint : joints)
        if (joint) joint->facing = facing;
}

void JointFacing::SetShoulderLimits(bool areUsed) {
    for (const Ref<HingeJoint>& shoulder : shoulders) {
        if (!shoulder || shoulder->useLimits == areUsed) continue;
        shoulder->useLimits = areUsed;
        // Connect the bodies again. Otherwise, an arm that has made a full turn without limits would turn back.
        shoulder->set_enabled(false);
        shoulder->set_enabled(true);
    }
}

}  // namespace brawl
