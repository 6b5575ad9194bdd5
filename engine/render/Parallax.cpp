#include "engine/render/Parallax.h"

#include "engine/render/Camera.h"

namespace brawl::engine {

void Parallax::Start() { place = get_object()->get_position(); }

void Parallax::LateUpdate() {
    Ref<Camera> camera = Camera::get_main();
    if (!camera) return;
    Vector3 from = camera->get_object()->get_position();
    get_object()->set_position(place + Vector3(0, from.y, from.z) * distance);
}

}  // namespace brawl::engine
