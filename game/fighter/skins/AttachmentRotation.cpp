/*
 * Poses an object each frame from two body positions: Update computes the direction between them,
 * and the virtual methods let subclasses choose the rotation or the position separately.
 */
#include "game/fighter/skins/AttachmentRotation.h"

#include "engine/canvas/Animator.h"

namespace brawl {

void AttachmentRotation::Update() {
    // The object keeps its pose while either position is unset, because the methods called below
    // read them without a check.
    if (!from || !to) return;
    Vector3 direction = (to->get_position() - from->get_position()).get_normalized();
    get_object()->set_pose({GetAttachmentPosition(), GetRotationFor(direction)});
}

Quaternion AttachmentRotation::GetRotationFor(Vector3 direction) {
    return Quaternion::FromToRotation(Vector3::right, direction);
}

Vector3 AttachmentRotation::GetAttachmentPosition() { return to->get_position(); }

Quaternion HandRotation::GetRotationFor(Vector3 direction) { return Quaternion::LookRotation(direction); }

Vector3 ClothRotation::GetAttachmentPosition() { return (from->get_position() + to->get_position()) * 0.5f; }

void PlayAnimOnStart::Start() { anim->Play(""); }

}  // namespace brawl
