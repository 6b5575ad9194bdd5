/*
 * Gives a pick-up the look of its weapon, or of the whole template if "hold/look" is missing, and
 * turns objects whose parent is upside down.
 */
#include "game/arena/weapons/WeaponAppearance.h"

namespace brawl {

void LooksLike::Created() {
    if (!original) return;
    Ref<SceneObject> root = original.get_root(), visibleParts = root->Find("hold/look");
    Scene::Copy(visibleParts ? visibleParts : root, get_object())->SetActive(true);
}

void KeepsUpright::LateUpdate() {
    bool isParentUpsideDown = get_object()->get_parent()->get_up().y < 0;
    get_object()->set_localRotation(Quaternion::AngleAxis(isParentUpsideDown ? 180 : 0, Vector3::forward));
}

}  // namespace brawl
