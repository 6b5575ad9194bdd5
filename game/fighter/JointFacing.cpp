/*
 * Turns a fighter's joints gradually to the side it looks to, and takes the torque from its hinges
 * while it is dead.
 */
#include "game/fighter/JointFacing.h"

#include "engine/physics/Joint.h"
#include "game/fighter/CharacterInformation.h"
#include "game/fighter/Rotation.h"

namespace brawl {

void JointFacing::Start() {
    rotation = GetComponent<Rotation>();
    info = GetComponent<CharacterInformation>();
    // Remembers each torque, because death sets it to 0 and a revival restores it.
    for (const Ref<HingeJoint>& joint : GetComponentsInChildren<HingeJoint>()) drives.push_back({joint, joint->maxTorque});
}

void JointFacing::FixedStep() {
    if (info->isDead != loose) {
        loose = info->isDead;
        for (const auto& [joint, strength] : drives)
            if (joint) joint->maxTorque = loose ? 0 : strength;
    }
    float target = rotation->lookingRight ? 1 : -1;
    if (facing == target) return;
    // A full turn covers 2, from -1 to 1. With a `turnTime` of 0.2 and steps of 0.02, each step
    // moves 0.2, so it takes ten steps.
    facing = engine::MoveTowards(facing, target, 2 * Time::get_fixedDeltaTime() / turnTime);
    for (const Ref<HingeJoint>& joint : joints)
        if (joint) joint->facing = facing;
}

}  // namespace brawl
