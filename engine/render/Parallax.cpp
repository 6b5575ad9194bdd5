#include "engine/render/Parallax.h"

#include <algorithm>
#include <cmath>

#include "engine/render/Camera.h"
#include "engine/render/MeshRenderer.h"

namespace brawl::engine {

/// The maximum distance that the camera moves during a fight. If it moves further, it travels to another arena and
/// leaves this background behind.
constexpr float kMaxCameraDistance = 8;

static Vector3 GetParentPosition(const Ref<SceneObject>& parent) {
    return parent ? parent->get_position() : Vector3::zero;
}

void Parallax::Created() { origin = GetParentPosition(get_object()->get_parent()); }

// Not in `Created`, because scripts can move the object after they have added this component.
void Parallax::Start() { localPosition = get_object()->get_localPosition(); }

void Parallax::LateUpdate() {
    Ref<Camera> camera = Camera::get_main();
    if (!camera) return;
    Ref<SceneObject> parent = get_object()->get_parent();
    Vector3 basePosition = parent ? parent->TransformPoint(localPosition) : localPosition;
    Vector3 cameraOffset = camera->get_object()->get_position() - (GetParentPosition(parent) - origin);
    auto limit = [](float cameraDistance) { return Clamp(cameraDistance, -kMaxCameraDistance, kMaxCameraDistance); };
    get_object()->set_position(basePosition + Vector3(0, limit(cameraOffset.y), limit(cameraOffset.z)) * distance);
    if (fillsPicture) EnlargeToFillCameraView(*camera);
}

void Parallax::EnlargeToFillCameraView(const Camera& camera) {
    Ref<MeshRenderer> box = GetComponent<MeshRenderer>();
    if (!box) return;
    constexpr float kMargin = 1.1f;  // extra size, because the camera may zoom out before the next update
    Vector3 visibleSize = (camera.ViewportToWorldPoint({1, 1, 0}) - camera.ViewportToWorldPoint({0, 0, 0})) * kMargin;
    get_object()->set_localScale({1, std::max(1.f, std::abs(visibleSize.y) / box->size.y),
                                  std::max(1.f, std::abs(visibleSize.z) / box->size.z)});
}

}  // namespace brawl::engine
