/*
 * Passes the outline settings to the camera on the same object, whose renderer draws the outline.
 * Update copies color and width each frame, so changes by scripts take effect immediately.
 */
#include "game/presentation/effects/DrawObjectOutline.h"

#include "engine/render/Camera.h"
#include "game/framework/util/Layer.h"

namespace brawl {

Ref<Camera> PostEffectsBase::get_MainCamera() {
    if (!mainCamera) mainCamera = GetComponent<Camera>();
    return mainCamera;
}

bool PostEffectsBase::ShaderIsSupported() { return true; }
bool PostEffectsBase::CheckSupport() { return true; }

static constexpr int kMask = GetLayerMask({Layer::dontShowInEditor});

void DrawObjectOutline::Enabled() { get_MainCamera()->highlightMask |= kMask; }

void DrawObjectOutline::Update() {
    get_MainCamera()->highlightColor = outlineColor;
    get_MainCamera()->highlightWidth = static_cast<float>(outlineWidth);
}

void DrawObjectOutline::Disabled() {
    // The camera may already be destroyed here. Other layers in the mask stay highlighted.
    if (get_MainCamera()) get_MainCamera()->highlightMask &= ~kMask;
}

}  // namespace brawl
