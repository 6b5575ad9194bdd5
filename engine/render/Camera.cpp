/*
 * Registers cameras with the renderer, and turns the placement of their objects into views that
 * map between world units and pixels. `MakeView` is the core: the conversions between world,
 * screen and viewport positions build a new view with it on each call. It can also blend from an
 * earlier state, which `StoreStateForInterpolation` has to record first.
 */
#include "engine/render/Camera.h"

#include "engine/render/Renderer.h"
#include "engine/render/Window.h"

namespace brawl::engine {

void Camera::Enabled() {
    // Makes the next stored state count as a jump, so that the camera doesn't glide from where it
    // was before it was disabled.
    captured = false;
    Renderer::Add(this);
}

void Camera::Disabled() { Renderer::Remove(this); }

Ref<Camera> Camera::get_main() { return Renderer::FindMainCamera(); }

void Camera::StoreStateForInterpolation() {
    Placement now = Placement::FromObject(*get_object());
    // After a jump, both stored states are the same, so there is nothing to blend. Only the
    // distance counts, so a turn on the spot is still interpolated.
    bool jumped = !captured || Distance(last.position, now.position) > Visual::kMaxInterpolatedDistance;
    before = jumped ? now : last;
    sizeBefore = jumped ? orthographicSize : lastSize;
    last = now;
    lastSize = orthographicSize;
    captured = true;
}

View Camera::MakeView(int width, int height, float interpolation) const {
    Placement now = Placement::FromObject(*get_object());
    float size = orthographicSize;
    if (interpolation < 1 && captured) {
        // Blends towards the current state of the object, not towards `last`. With sizes 5 and
        // then 6, an interpolation of 0.5 gives 5.5.
        now = Lerp(before, now, interpolation);
        size = Lerp(sizeBefore, size, interpolation);
    }
    View view;
    view.position = now.position;
    view.right = now.rotation * Vector3(1, 0, 0);
    view.up = now.rotation * Vector3(0, 1, 0);
    view.forward = now.rotation * Vector3(0, 0, 1);
    view.pixels = {rect.x * width, rect.y * height, rect.width * width, rect.height * height};
    view.center = {view.pixels.x + view.pixels.width / 2, view.pixels.y + view.pixels.height / 2};
    float visibleHeight = view.pixels.height;
    // In a narrow picture, this zooms out until the minimum width fits. With 1920 x 1080 pixels,
    // size 5 and a ratio of 2, the height is limited to 960, so the scale is 96 pixels per unit
    // instead of 108, and 20 units fit side by side.
    if (minAspectRatio > 0) visibleHeight = std::min(visibleHeight, view.pixels.width / minAspectRatio);
    view.scale = visibleHeight / (2 * std::max(size, 0.001f));
    view.interpolation = interpolation;
    return view;
}

// An interpolation of 1 skips the blending, so the conversions below use the current placement of
// the object.
View Camera::MakeView() const { return MakeView(Window::get_width(), Window::get_height(), 1); }

int Camera::get_pixelWidth() const { return static_cast<int>(MakeView().pixels.width); }

int Camera::get_pixelHeight() const { return static_cast<int>(MakeView().pixels.height); }

Vector3 Camera::WorldToScreenPoint(Vector3 worldPosition) const {
    View view = MakeView();
    Vector2 pixel = view.WorldToPixel(worldPosition);
    return {pixel.x, pixel.y, view.GetDepth(worldPosition)};
}

// Pixels are measured from the center of the picture: at a scale of 108, a point 54 pixels to the
// right of it is half a unit to the right. The z value is a distance along the view direction in
// units, and doesn't change the other two directions.
Vector3 Camera::ScreenToWorldPoint(Vector3 screenPosition) const {
    View view = MakeView();
    return view.position + view.right * ((screenPosition.x - view.center.x) / view.scale) +
           view.up * ((screenPosition.y - view.center.y) / view.scale) + view.forward * screenPosition.z;
}

Vector3 Camera::ScreenToViewportPoint(Vector3 screenPosition) const {
    Rect pixels = MakeView().pixels;
    return {(screenPosition.x - pixels.x) / pixels.width, (screenPosition.y - pixels.y) / pixels.height,
            screenPosition.z};
}

Vector3 Camera::WorldToViewportPoint(Vector3 worldPosition) const {
    return ScreenToViewportPoint(WorldToScreenPoint(worldPosition));
}

Vector3 Camera::ViewportToWorldPoint(Vector3 viewportPosition) const {
    Rect pixels = MakeView().pixels;
    return ScreenToWorldPoint({pixels.x + viewportPosition.x * pixels.width,
                               pixels.y + viewportPosition.y * pixels.height, viewportPosition.z});
}

// The projection is parallel, so all rays have the same direction, and only their origin depends
// on the pixel.
Ray Camera::ScreenPointToRay(Vector3 screenPosition) const {
    return {ScreenToWorldPoint({screenPosition.x, screenPosition.y, 0}), MakeView().forward};
}

// The stored interpolation states aren't copied.
void Camera::CopySettingsFrom(Ref<Camera> other) {
    orthographicSize = other->orthographicSize;
    backgroundColor = other->backgroundColor;
    backgroundLowColor = other->backgroundLowColor;
    clearsBackground = other->clearsBackground;
    depth = other->depth;
    minAspectRatio = other->minAspectRatio;
    cullingMask = other->cullingMask;
    rect = other->rect;
    shadowOffset = other->shadowOffset;
    shadowStrength = other->shadowStrength;
    vignette = other->vignette;
    showsLines = other->showsLines;
    highlightMask = other->highlightMask;
    highlightColor = other->highlightColor;
    highlightWidth = other->highlightWidth;
    get_object()->set_pose(other->get_object()->get_pose());
}

Picture Camera::Render(int width, int height) {
    Ref<Camera> self = this;
    return Renderer::TakeScreenshot({&self, 1}, width, height);
}

}  // namespace brawl::engine
