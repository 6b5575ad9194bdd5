/*
 * Photographs a temporary copy of an object, far from the arena, and turns the picture into a
 * sprite. Take measures the copy, fits a camera to it and calls RenderWithAlpha, which derives
 * transparency from two renderings. The copy and the camera are destroyed before Take returns.
 */
#include "game/match/menus/Thumbnail.h"

#include <algorithm>

#include "engine/render/Camera.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/render/Texture.h"

namespace brawl {

// Renders the object in front of a black and a white background. The difference between the two pictures shows how
// transparent each pixel is.
static engine::Picture RenderWithAlpha(Camera& camera, int width, int height) {
    camera.backgroundColor = Color(0, 0, 0);
    engine::Picture onBlack = camera.Render(width, height);
    camera.backgroundColor = Color(1, 1, 1);
    engine::Picture onWhite = camera.Render(width, height);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            Color dark = onBlack.GetPixel(x, y), bright = onWhite.GetPixel(x, y);
            // A half transparent red pixel has green 0 on black and 0.5 on white, so alpha is 1 -
            // 0.5 = 0.5. Its red of 0.5 on black, divided by alpha, gives the full 1 again. The
            // lower limit of the divisor prevents a division by zero where only background is
            // visible.
            float alpha = Clamp01(1 - (bright.g - dark.g));
            float divisor = std::max(alpha, 0.001f);
            onBlack.SetPixel(x, y,
                             {Clamp01(dark.r / divisor), Clamp01(dark.g / divisor), Clamp01(dark.b / divisor), alpha});
        }
    return onBlack;
}

Ref<engine::Sprite> Thumbnail::Take(Ref<SceneObject> original, int width, int height) {
    constexpr Vector3 kStudioPosition(0, -1000, 0);  // far away from the arena
    Ref<SceneObject> model = Scene::CopyAt(original, kStudioPosition);
    model->SetActive(true);
    engine::Bounds bounds{kStudioPosition, {}};
    auto includeParts = [&](const auto& parts) {
        for (const auto& part : parts) {
            engine::Bounds partBounds = part->get_bounds();
            // The outline extends the part on both sides, hence twice its width.
            partBounds.size += Vector3::one * (2 * part->outline);
            bounds = bounds.Union(partBounds);
        }
    };
    includeParts(model->GetComponentsInChildren<engine::MeshRenderer>());
    includeParts(model->GetComponentsInChildren<engine::SpriteRenderer>());

    Ref<SceneObject> cameraObject = Scene::New("Studio camera");
    cameraObject->set_position({-5, bounds.center.y, bounds.center.z});
    cameraObject->set_eulerAngles({0, 90, 0});
    Ref<Camera> camera = cameraObject->AddComponent<Camera>();
    camera->set_enabled(false);
    camera->shadowStrength = 0;
    float aspect = static_cast<float>(width) / static_cast<float>(height);
    // The picture shows z horizontally and y vertically. At 200 x 100 pixels, an object 4 wide and
    // 1 high needs a height of max(1, 4 / 2) = 2, which gives a size of 1.1.
    camera->orthographicSize = std::max(bounds.size.y, bounds.size.z / aspect) * 0.55f;
    engine::Picture picture = RenderWithAlpha(*camera, width, height);
    // Destroyed at once, so that the next copy at this position doesn't appear together with this
    // one.
    Scene::DestroyNow(model);
    Scene::DestroyNow(cameraObject);
    return engine::Sprite::FromPicture(picture.EncodePng());
}

}  // namespace brawl
