/*
 * Places the object at its target in LateUpdate, and shifts it by -0.3 in x unless the looking
 * direction matches its side.
 */
#include "game/fighter/body/KneeFollowTransform.h"

#include "game/fighter/body/Rotation.h"

namespace brawl {

void KneeFollowTransform::Start() { rotation = get_object()->get_root()->GetComponent<Rotation>(); }

void KneeFollowTransform::LateUpdate() {
    bool staysAtTarget = rotation->lookingRight == is_right_knee_;
    get_object()->set_position(target->get_position() + Vector3(staysAtTarget ? 0 : -0.3f, 0, 0));
}

}  // namespace brawl
