#include "engine/render/Parallax.h"

#include "engine/render/Camera.h"

namespace brawl::engine {

void Parallax::Start() { place = get_object()->get_localPosition(); }

void Parallax::LateUpdate() {
    Ref<Camera> camera = Camera::get_main();
    if (!camera) return;
    Vector3 from = camera->get_object()->get_position();
    Ref<SceneObject> parent = get_object()->get_parent();
    Vector3 home = parent ? parent->TransformPoint(place) : place;
    get_object()->set_position(home + Vector3(0, from.y, from.z) * distance);
}

}  // namespace brawl::engine
