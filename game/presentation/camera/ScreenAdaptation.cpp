/*
 * Fits panels, backgrounds and cameras to the shape of the screen. BangScreenAdapter insets its
 * panel whenever it is enabled; its Start then searches the panel for backgrounds and hands their
 * sizing to AspectFullScreen, which recomputes the size in every Update. AspectFix leaves the
 * camera to a script function.
 */
#include "game/presentation/camera/ScreenAdaptation.h"

#include <cmath>

#include "engine/canvas/Canvas.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Layout.h"
#include "engine/render/Camera.h"
#include "engine/render/Window.h"
#include "game/framework/lua/CSCallback.h"
#include "game/framework/util/ObjectExtensions.h"

namespace brawl {

using engine::Rectangle;

// --- BangScreenAdapter

bool BangScreenAdapter::IsBangScreen() { return true; }

// The offsets are measured from the anchors, so the right and top margins must be negative to
// point inwards. With the default margins, the left edge moves by 44 and the right edge by -44.
void BangScreenAdapter::Set(Ref<Rectangle> panelRoot, const SideSize& size) {
    panelRoot->set_offsetMin({size.left, size.bottom});
    panelRoot->set_offsetMax({-size.right, -size.top});
}

void BangScreenAdapter::Created() { panelRoot = GetComponent<Rectangle>(); }

void BangScreenAdapter::Enabled() { Set(panelRoot, size); }

void BangScreenAdapter::Start() { CheckFullScreenBg(panelRoot); }

// Compares with the parent, not with the screen, so the margins of the panel itself don't matter.
// A child that is inset by even one unit on one side doesn't count.
bool BangScreenAdapter::isFullScreen(Ref<Rectangle> child) {
    Vector2 low = child->get_offsetMin(), high = child->get_offsetMax();
    return child->anchorMin == Vector2(0, 0) && child->anchorMax == Vector2(1, 1) && low.x <= 0 && low.y <= 0 &&
           high.x >= 0 && high.y >= 0;
}

void BangScreenAdapter::CheckFullScreenBg(Ref<Rectangle> root) {
    for (const Ref<SceneObject>& child : root->get_object()->get_children()) {
        Ref<Rectangle> rectangle = child->GetComponent<Rectangle>();
        if (!rectangle || !isFullScreen(rectangle)) continue;
        // A full-screen child without a picture is only a container, so the search continues
        // inside it. The children of a background aren't searched.
        if (!child->GetComponent<engine::Graphic>() && !child->GetComponent<XBG>()) {
            CheckFullScreenBg(rectangle);
        } else if (auto fitter = child->GetComponent<engine::AspectFitter>()) {
            // Two components that both set the size would compete, so the old one has to go.
            Scene::Destroy(fitter);
            ObjectExtensions::FetchComponent<AspectFullScreen>(child);
        }
    }
}

// With the default margins and offsets of 0, offsetMin becomes (-49, -5) and offsetMax (49, 5).
void BangScreenAdapter::SetFullScreen(Ref<Rectangle> rectTransform, Vector2 offsetMin, Vector2 offsetMax) {
    rectTransform->set_offsetMin(offsetMin - Vector2(size.left + 5, size.bottom + 5));
    rectTransform->set_offsetMax(offsetMax + Vector2(size.right + 5, size.top + 5));
}

// --- AspectFullScreen

void AspectFullScreen::Start() {
    if (!graphic) graphic = GetComponent<engine::Graphic>();
}

void AspectFullScreen::Update() {
    if (!graphic) return set_enabled(false);
    Ref<engine::Texture> texture = graphic->get_mainTexture();
    // The texture may be set later, so this tries again in the next frame instead of disabling the
    // component.
    if (!texture) return;
    Vector2 pictureSize(texture->get_width(), texture->get_height());
    // A sprite can be a part of a larger texture, so its own size determines the aspect ratio.
    if (auto* image = engine::As<engine::Image>(graphic.get()); image && image->sprite) {
        const engine::Rect& part = image->sprite->get_part();
        pictureSize = {std::trunc(part.width), std::trunc(part.height)};
    }
    Ref<engine::Canvas> canvas = get_object()->GetComponentInParent<engine::Canvas>();
    float scaleFactor = canvas ? canvas->get_scaleFactor() : 1;
    // Converts pixels to canvas units: 1920 pixels with a scale factor of 1.5 are 1280 units.
    Vector2 screenSize(std::trunc(engine::Window::get_width() / scaleFactor),
                       std::trunc(engine::Window::get_height() / scaleFactor));
    float aspectRatio = pictureSize.x / pictureSize.y;

    Vector2 size = screenSize;  // if the aspect ratio is almost the same, stretch the picture slightly
    if (std::abs(screenSize.x / screenSize.y - aspectRatio) > 0.01f) {
        // Fits the height first, and the width only if that leaves gaps at the sides. On a screen
        // of 1280 x 720, a square picture would be 720 wide, so it becomes 1280 x 1280; a 2:1
        // picture becomes 1440 x 720.
        size = {std::trunc(aspectRatio * screenSize.y), screenSize.y};
        if (size.x < screenSize.x) size = {screenSize.x, std::trunc(screenSize.x / aspectRatio)};
    }
    Ref<Rectangle> rectangle = GetComponent<Rectangle>();
    // With both anchors at one point, sizeDelta is the size itself, and the central pivot cuts off
    // equal parts on opposite sides.
    rectangle->anchorMin = rectangle->anchorMax = rectangle->pivot = {0.5f, 0.5f};
    rectangle->anchoredPosition = {};
    rectangle->sizeDelta = size;
}

// --- AspectFix

void AspectFix::Start() {
    if (!camera) camera = GetComponent<Camera>();
    if (camera) CSCallback::CallIfDefined("FixScreenCamera", camera);
}

}  // namespace brawl
