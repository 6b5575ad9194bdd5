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

void BangScreenAdapter::Set(Ref<Rectangle> panelRoot, const SideSize& size) {
    panelRoot->set_offsetMin({size.left, size.bottom});
    panelRoot->set_offsetMax({-size.right, -size.top});
}

void BangScreenAdapter::Created() { panelRoot = GetComponent<Rectangle>(); }

void BangScreenAdapter::Enabled() { Set(panelRoot, size); }

void BangScreenAdapter::Start() { CheckFullScreenBg(panelRoot); }

bool BangScreenAdapter::isFullScreen(Ref<Rectangle> child) {
    Vector2 low = child->get_offsetMin(), high = child->get_offsetMax();
    return child->anchorMin == Vector2(0, 0) && child->anchorMax == Vector2(1, 1) && low.x <= 0 && low.y <= 0 &&
           high.x >= 0 && high.y >= 0;
}

void BangScreenAdapter::CheckFullScreenBg(Ref<Rectangle> root) {
    for (const Ref<SceneObject>& child : root->get_object()->get_children()) {
        Ref<Rectangle> place = child->GetComponent<Rectangle>();
        if (!place || !isFullScreen(place)) continue;
        if (!child->GetComponent<engine::Graphic>() && !child->GetComponent<XBG>()) {
            CheckFullScreenBg(place);
        } else if (auto fitter = child->GetComponent<engine::AspectFitter>()) {
            Scene::Destroy(fitter);
            ObjectExtensions::FetchComponent<AspectFullScreen>(child);
        }
    }
}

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
    if (!texture) return;
    Vector2 picture(texture->get_width(), texture->get_height());
    if (auto* image = engine::As<engine::Image>(graphic.get()); image && image->sprite) {
        const engine::Rect& part = image->sprite->get_part();
        picture = {std::trunc(part.width), std::trunc(part.height)};
    }
    Ref<engine::Canvas> canvas = get_object()->GetComponentInParent<engine::Canvas>();
    float unit = canvas ? canvas->get_scaleFactor() : 1;
    Vector2 screen(std::trunc(engine::Window::get_width() / unit), std::trunc(engine::Window::get_height() / unit));
    float shape = picture.x / picture.y;

    Vector2 size = screen;  // if the aspect ratio is almost the same, stretch the picture slightly
    if (std::abs(screen.x / screen.y - shape) > 0.01f) {
        size = {std::trunc(shape * screen.y), screen.y};
        if (size.x < screen.x) size = {screen.x, std::trunc(screen.x / shape)};
    }
    Ref<Rectangle> place = GetComponent<Rectangle>();
    place->anchorMin = place->anchorMax = place->pivot = {0.5f, 0.5f};
    place->anchoredPosition = {};
    place->sizeDelta = size;
}

// --- AspectFix

void AspectFix::Start() {
    if (!camera) camera = GetComponent<Camera>();
    if (camera) CSCallback::CallIfThere("FixScreenCamera", camera);
}

}  // namespace brawl
