/*
 * Picks the object to copy, where `file` takes precedence over `part`, and switches on each copy
 * that CopyAt makes.
 */
#include "engine/scene/Original.h"

#include "engine/scene/Scene.h"
#include "engine/scene/Template.h"

namespace brawl::engine {

Ref<SceneObject> Original::get_root() const { return file ? file->get_root() : part; }

Ref<SceneObject> Original::CopyAt(Vector3 position, Quaternion rotation) const {
    Ref<SceneObject> copy = Scene::CopyAt(get_root(), position, rotation);
    copy->SetActive(true);
    return copy;
}

}  // namespace brawl::engine
