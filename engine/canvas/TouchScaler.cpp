#include "engine/canvas/TouchScaler.h"

#include <algorithm>
#include <cmath>

#include "engine/canvas/Canvas.h"
#include "engine/canvas/Rectangle.h"
#include "engine/canvas/ScrollView.h"
#include "engine/input/Input.h"
#include "engine/scene/Scene.h"

namespace brawl::engine {

namespace {

constexpr float kMaxScale = 1.8f;  // enlarges a button to 9 mm on a phone; more would be too large on a tablet
constexpr float kMargin = 12;
// The minimum height of a panel with a list. At this height, the list shows two and a half rows of pictures.
constexpr float kMinListHeight = 465;

// True if panels are enlarged. All panels use the same value. Otherwise an enlarged panel would be visible behind a
// smaller one that should cover it.
bool isForTouch = false;

}  // namespace

void TouchScaler::Created() {
    panel = GetComponent<Rectangle>();
    templatePosition = panel->anchoredPosition;
    templateSizeDelta = panel->sizeDelta;
}

void TouchScaler::Start() { hasList = bool(GetComponentInChildren<ScrollArea>(true)); }

/// Chooses the size for fingers or for a mouse. This happens only when a panel is opened, so that its size doesn't
/// change when another player presses a button.
void TouchScaler::Enabled() { isForTouch = Input::get_usesFingers(); }

void TouchScaler::Update() {
    if (!isForTouch) {
        if (get_object()->get_localScale().y == 1) return;
        get_object()->set_localScale({1, 1, 1});
        panel->anchoredPosition = templatePosition;
        panel->sizeDelta = templateSizeDelta;
        return;
    }
    Ref<Canvas> canvas = GetComponentInParent<Canvas>();
    Vector2 space = canvas->GetComponent<Rectangle>()->get_size() - Vector2(2 * kMargin, 2 * kMargin);
    space.y -= 2 * std::abs(templatePosition.y);
    Vector2 size = panel->get_size() - panel->sizeDelta + templateSizeDelta;
    float height = hasList ? kMinListHeight : size.y;
    float scale = std::clamp(std::min(space.x * maxWidthShare / size.x, space.y / height), 1.0f, kMaxScale);
    get_object()->set_localScale({scale, scale, 1});
    panel->sizeDelta.y = templateSizeDelta.y + (hasList ? space.y / scale - size.y : 0);

    // Move panels away from the edge of the screen, so that they stay completely visible.
    float panelCenter = canvas->get_object()->InverseTransformPoint(get_object()->get_position()).x;
    float offsetFromCenter = panelCenter - (panel->anchoredPosition.x - templatePosition.x);
    float overlap = std::max(std::abs(offsetFromCenter) + (scale * size.x - space.x) / 2, 0.0f);
    panel->anchoredPosition.x = templatePosition.x - std::copysign(overlap, offsetFromCenter);
}

}  // namespace brawl::engine
