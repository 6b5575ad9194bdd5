#include "engine/canvas/Selectable.h"

#include <algorithm>

#include "engine/canvas/Canvas.h"
#include "engine/canvas/EventSystem.h"
#include "engine/canvas/Menu.h"
#include "engine/canvas/ScrollView.h"
#include "engine/render/Window.h"
#include "engine/scene/Time.h"

namespace brawl::engine {

namespace {

std::vector<Selectable*> controls;

struct ScreenBox {
    Vector2 center, extent;  // in pixels; `extent` is half the width and height
};

ScreenBox GetScreenBox(const Component& element) {
    Ref<Rectangle> rectangle = element.GetComponent<Rectangle>();
    if (!rectangle) return {};
    auto corners = rectangle->get_worldCorners();
    Vector3 across = corners[2] - corners[0], center = corners[0] + across * 0.5f;
    return {{center.x, center.y}, {std::abs(across.x) / 2, std::abs(across.y) / 2}};
}

Vector2 GetCenter(const Component& element) { return GetScreenBox(element).center; }

// Returns a score for the next control in a direction. Controls straight ahead get a higher score than controls to the
// side. Controls that aren't in this direction get 0.
float RateControlInDirection(const ScreenBox& from, const ScreenBox& to, Vector2 direction) {
    Vector2 offset = to.center - from.center, extent = from.extent + to.extent;
    float ahead = Dot(offset, direction), beside = std::abs(direction.x != 0 ? offset.y : offset.x);
    float gap = std::max(0.f, beside - (direction.x != 0 ? extent.y : extent.x));
    if (ahead <= 1) return 0;
    return (gap == 0 ? 1 : 0) + ahead / (ahead * ahead + gap * gap + beside * beside * 0.01f);
}

// Returns whether the player can see the element. Even an active element may be faded out, hidden by a mask, or outside
// of the screen.
bool IsVisible(const Component& element) {
    Vector2 center = GetCenter(element);
    if (!Rect(0, 0, Window::get_width(), Window::get_height()).Contains(center)) return false;
    for (Ref<SceneObject> object = element.get_object(); object; object = object->get_parent()) {
        Ref<CanvasGroup> group = object->GetComponent<CanvasGroup>();
        if (group && group->alpha <= 0) return false;
        if (object->GetComponent<Mask>() && !object->GetComponent<Rectangle>()->Contains(center)) return false;
    }
    return true;
}

bool CanBeReached(const Selectable& control, const Menu& menu, const ScrollArea* list) {
    if (control.pointersOnly || !control.get_isInteractable() || !menu.Contains(*control.get_object())) return false;
    bool isInList = list && control.GetComponentInParent<ScrollArea>() == list;
    return IsVisible(isInList ? static_cast<const Component&>(*list) : control);
}

// Controls that the player doesn't use are updated only every few frames, because a list may have thousands of
// controls.
constexpr int kCheckInterval = 8;

}  // namespace

void Selectable::Enabled() {
    controls.push_back(this);
    idleFrames = static_cast<int>(controls.size() % kCheckInterval);
}

void Selectable::Disabled() {
    std::erase(controls, this);
    isHovered = isPressed = isSelected = false;
    drawnScale = 1;
}

bool Selectable::get_isInteractable() const {
    if (!interactable || !get_isActiveAndEnabled()) return false;
    for (Ref<SceneObject> object = get_object(); object; object = object->get_parent())
        if (Ref<CanvasGroup> group = object->GetComponent<CanvasGroup>())
            if (!group->interactable) return false;
    return true;
}

void Selectable::Select() {
    ScrollArea::ScrollIntoView(*get_object());
    if (Ref<EventSystem> events = EventSystem::get_current()) events->set_selected(get_object());
}

void Selectable::LateUpdate() {
    constexpr int kFadeFrames = 60;  // changes of color and size are complete after this number of frames
    bool isHighlighted = isHovered || isSelected;
    if (!isHighlighted && !isPressed && ++idleFrames > kFadeFrames && idleFrames % kCheckInterval != 0) return;
    bool isInteractable = get_isInteractable();
    // Restart the count. The remainder stays the same, so that the controls are still checked in different frames.
    if (isHighlighted || isPressed || isInteractable != wasInteractable) idleFrames %= kCheckInterval;
    wasInteractable = isInteractable;
    Color tint = !isInteractable ? disabledTint
                 : isPressed     ? pressedTint
                 : isHighlighted ? highlightedTint
                                 : normalTint;
    float scale = !isInteractable ? 1 : isPressed ? pressedScale : isHighlighted ? highlightedScale : 1;
    float step = fadeTime > 0 ? Time::get_unscaledDeltaTime() / fadeTime : 1;
    drawnScale = Lerp(drawnScale, scale, step);
    if (!target) target = GetComponent<Graphic>();
    if (target) target->tint = Lerp(target->tint, tint, step);
    if (marker) marker->set_enabled(isSelected && !EventSystem::get_usesPointer());
}

void Selectable::OnPointerEnter(PointerEventRef) { isHovered = true; }
void Selectable::OnPointerExit(PointerEventRef) { isHovered = false; }
void Selectable::OnPointerDown(PointerEventRef event) { isPressed = event->button == 0; }
void Selectable::OnPointerUp(PointerEventRef) { isPressed = false; }
void Selectable::OnSelect() { isSelected = true; }
void Selectable::OnDeselect() { isSelected = false; }

Ref<Selectable> Selectable::FindNextControl(Vector2 direction, const Menu& menu) const {
    const Ref<Selectable>& chosenNext = direction.x > 0 ? right : direction.x < 0 ? left : direction.y > 0 ? up : down;
    if (chosenNext) return chosenNext;
    ScreenBox from = GetScreenBox(*this);
    Ref<ScrollArea> list = GetComponentInParent<ScrollArea>();
    Selectable* best = nullptr;
    float bestScore = 0;
    for (Selectable* other : controls) {
        float score = RateControlInDirection(from, GetScreenBox(*other), direction);
        if (score <= 0) continue;
        // Prefer controls in the same list, so that the selection leaves the list only at its end.
        if (list && other->GetComponentInParent<ScrollArea>() == list) score += 2;
        if (score > bestScore && CanBeReached(*other, menu, list.get())) {
            best = other;
            bestScore = score;
        }
    }
    return best;
}

Ref<SceneObject> Selectable::FindControlNearestToTop(const Menu& menu) {
    Selectable* best = nullptr;
    for (Selectable* control : controls) {
        if (!CanBeReached(*control, menu, nullptr)) continue;
        Vector2 center = GetCenter(*control), bestCenter = best ? GetCenter(*best) : Vector2();
        if (!best || center.y > bestCenter.y + 1 || (center.y > bestCenter.y - 1 && center.x < bestCenter.x))
            best = control;
    }
    return best ? best->get_object() : nullptr;
}

}  // namespace brawl::engine
