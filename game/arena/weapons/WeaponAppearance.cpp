#include "game/arena/weapons/WeaponAppearance.h"

namespace brawl {

void LooksLike::Created() {
    if (!original) return;
    Ref<SceneObject> look = original.get_root(), inHand = look->Find("hold/look");
    Scene::Copy(inHand ? inHand : look, get_object())->SetActive(true);
}

void KeepsUpright::LateUpdate() {
    bool hangs = get_object()->get_parent()->get_up().y < 0;
    get_object()->set_localRotation(Quaternion::AngleAxis(hangs ? 180 : 0, Vector3::forward));
}

}  // namespace brawl
