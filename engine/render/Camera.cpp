#include "engine/render/Camera.h"

#include "engine/render/Renderer.h"
#include "engine/render/Window.h"

namespace brawl::engine {

void Camera::Enabled() {
    captured = false;
    Renderer::Add(this);
}

void Camera::Disabled() { Renderer::Remove(this); }

Ref<Camera> Camera::get_main() { return Renderer::FindMainCamera(); }

void Camera::Capture() {
    Placement now = Placement::Of(*get_object());
    bool jumped = !captured || Distance(last.position, now.position) > Visual::kLongestWay;
    before = jumped ? now : last;
    sizeBefore = jumped ? orthographicSize : lastSize;
    last = now;
    lastSize = orthographicSize;
    captured = true;
}

View Camera::MakeView(int width, int height, float alpha) const {
    Placement now = Placement::Of(*get_object());
    float size = orthographicSize;
    if (alpha < 1 && captured) {
        now = Lerp(before, now, alpha);
        size = Lerp(sizeBefore, size, alpha);
    }
    View view;
    view.position = now.position;
    view.right = now.rotation * Vector3(1, 0, 0);
    view.up = now.rotation * Vector3(0, 1, 0);
    view.forward = now.rotation * Vector3(0, 0, 1);
    view.pixels = {rect.x * width, rect.y * height, rect.width * width, rect.height * height};
    view.centre = {view.pixels.x + view.pixels.width / 2, view.pixels.y + view.pixels.height / 2};
    float high = view.pixels.height;
    if (leastAspect > 0) high = std::min(high, view.pixels.width / leastAspect);
    view.scale = high / (2 * std::max(size, 0.001f));
    view.alpha = alpha;
    return view;
}

View Camera::MakeView() const { return MakeView(Window::get_width(), Window::get_height(), 1); }

int Camera::get_pixelWidth() const { return static_cast<int>(MakeView().pixels.width); }

int Camera::get_pixelHeight() const { return static_cast<int>(MakeView().pixels.height); }

Vector3 Camera::WorldToScreenPoint(Vector3 world) const {
    View view = MakeView();
    Vector2 pixel = view.ToPixel(world);
    return {pixel.x, pixel.y, view.Depth(world)};
}

Vector3 Camera::ScreenToWorldPoint(Vector3 screen) const {
    View view = MakeView();
    return view.position + view.right * ((screen.x - view.centre.x) / view.scale) +
           view.up * ((screen.y - view.centre.y) / view.scale) + view.forward * screen.z;
}

Vector3 Camera::ScreenToViewportPoint(Vector3 screen) const {
    Rect pixels = MakeView().pixels;
    return {(screen.x - pixels.x) / pixels.width, (screen.y - pixels.y) / pixels.height, screen.z};
}

Vector3 Camera::WorldToViewportPoint(Vector3 world) const { return ScreenToViewportPoint(WorldToScreenPoint(world)); }

Vector3 Camera::ViewportToWorldPoint(Vector3 viewport) const {
    Rect pixels = MakeView().pixels;
    return ScreenToWorldPoint(
        {pixels.x + viewport.x * pixels.width, pixels.y + viewport.y * pixels.height, viewport.z});
}

Ray Camera::ScreenPointToRay(Vector3 screen) const {
    return {ScreenToWorldPoint({screen.x, screen.y, 0}), MakeView().forward};
}

void Camera::CopyFrom(Ref<Camera> other) {
    orthographicSize = other->orthographicSize;
    backgroundColor = other->backgroundColor;
    backgroundLowColor = other->backgroundLowColor;
    clearsBackground = other->clearsBackground;
    depth = other->depth;
    leastAspect = other->leastAspect;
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
    return Renderer::TakePicture({&self, 1}, width, height);
}

}  // namespace brawl::engine
