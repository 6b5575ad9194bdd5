/*
 * Makes one-time changes at the start: limits how fast a body can spin, or releases child objects
 * from their container.
 */
#include "game/arena/props/SceneSetup.h"

#include "engine/physics/Rigidbody.h"

namespace brawl {

void SetRigidbodySettings::Start() {
    if (Ref<Rigidbody> rig = GetComponent<Rigidbody>()) rig->maxAngularVelocity = maxAngular;
}

void SetChildrenFree::Start() {
    if (!get_object()->get_parent() || allowForParent) SetFree();
}

void SetChildrenFree::SetFree() {
    // Counts down, because each detached child shortens the list and shifts the indices after it.
    // The children must be detached before their parent is destroyed.
    for (int i = get_object()->get_childCount() - 1; i >= 0; --i) get_object()->GetChild(i)->set_parent(nullptr);
    Scene::Destroy(get_object());
}

}  // namespace brawl
