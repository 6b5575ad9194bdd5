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

struct Place {
    Vector2 middle, reach;  // pixels; the latter from the middle to the edges
};

Place PlaceOf(const Component& element) {
    Ref<Rectangle> rectangle = element.GetComponent<Rectangle>();
    if (!rectangle) return {};
    auto corners = rectangle->get_worldCorners();
    Vector3 across = corners[2] - corners[0], middle = corners[0] + across * 0.5f;
    return {{middle.x, middle.y}, {std::abs(across.x) / 2, std::abs(across.y) / 2}};
}

Vector2 MiddleOf(const Component& element) { return PlaceOf(element).middle; }

// How near a control lies on that side; 0 when it doesn't. What stands straight ahead comes before what lies aslant.
float Nearness(const Place& from, const Place& to, Vector2 direction) {
    Vector2 way = to.middle - from.middle, reach = from.reach + to.reach;
    float ahead = Dot(way, direction), beside = std::abs(direction.x != 0 ? way.y : way.x);
    float gap = std::max(0.f, beside - (direction.x != 0 ? reach.y : reach.x));
    if (ahead <= 1) return 0;
    return (gap == 0 ? 1 : 0) + ahead / (ahead * ahead + gap * gap + beside * beside * 0.01f);
}

// Hidden elements may still be active: faded out, cut off by a mask, or moved out of the picture.
bool IsInSight(const Component& element) {
    Vector2 middle = MiddleOf(element);
    if (!Rect(0, 0, Window::get_width(), Window::get_height()).Contains(middle)) return false;
    for (Ref<SceneObject> object = element.get_object(); object; object = object->get_parent()) {
        Ref<CanvasGroup> group = object->GetComponent<CanvasGroup>();
        if (group && group->alpha <= 0) return false;
        if (object->GetComponent<Mask>() && !object->GetComponent<Rectangle>()->Contains(middle)) return false;
    }
    return true;
}

bool CanBeReached(const Selectable& control, const Menu& menu, const ScrollArea* list) {
    if (control.pointersOnly || !control.get_isInteractable() || !menu.Holds(*control.get_object())) return false;
    bool scrollsThere = list && control.GetComponentInParent<ScrollArea>() == list;
    return IsInSight(scrollsThere ? static_cast<const Component&>(*list) : control);
}

// A control at rest looks only now and then whether it has been switched off: there may be thousands in a list.
constexpr int kTurns = 8;

}  // namespace

void Selectable::Enabled() {
    controls.push_back(this);
    restingFor = static_cast<int>(controls.size() % kTurns);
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
    ScrollArea::Reveal(*get_object());
    if (Ref<EventSystem> events = EventSystem::get_current()) events->set_selected(get_object());
}

void Selectable::LateUpdate() {
    constexpr int kFading = 60;
    bool isLit = isHovered || isSelected;
    if (!isLit && !isPressed && ++restingFor > kFading && restingFor % kTurns != 0) return;
    bool isOn = get_isInteractable();
    if (isLit || isPressed || isOn != wasOn) restingFor %= kTurns;
    wasOn = isOn;
    Color tint = !isOn ? disabledTint : isPressed ? pressedTint : isLit ? highlightedTint : normalTint;
    float scale = !isOn ? 1 : isPressed ? pressedScale : isLit ? highlightedScale : 1;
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

Ref<Selectable> Selectable::FindNext(Vector2 direction, const Menu& menu) const {
    const Ref<Selectable>& given = direction.x > 0 ? right : direction.x < 0 ? left : direction.y > 0 ? up : down;
    if (given) return given;
    Place from = PlaceOf(*this);
    Ref<ScrollArea> list = GetComponentInParent<ScrollArea>();
    Selectable* best = nullptr;
    float bestScore = 0;
    for (Selectable* other : controls) {
        float score = Nearness(from, PlaceOf(*other), direction);
        if (score <= 0) continue;
        // A list goes on to its end before what lies beyond it.
        if (list && other->GetComponentInParent<ScrollArea>() == list) score += 2;
        if (score > bestScore && CanBeReached(*other, menu, list.get())) {
            best = other;
            bestScore = score;
        }
    }
    return best;
}

Ref<SceneObject> Selectable::FindStart(const Menu& menu) {
    Selectable* best = nullptr;
    for (Selectable* control : controls) {
        if (!CanBeReached(*control, menu, nullptr)) continue;
        Vector2 place = MiddleOf(*control), other = best ? MiddleOf(*best) : Vector2();
        if (!best || place.y > other.y + 1 || (place.y > other.y - 1 && place.x < other.x)) best = control;
    }
    return best ? best->get_object() : nullptr;
}

}  // namespace brawl::engine
