#include "engine/canvas/EventSystem.h"

#include <algorithm>
#include <cmath>

#include "engine/canvas/Canvas.h"
#include "engine/canvas/Selectable.h"
#include "engine/input/Input.h"
#include "engine/render/Gui.h"
#include "engine/scene/Loop.h"
#include "engine/scene/Time.h"

namespace brawl::engine {

namespace {

std::vector<EventSystem*> systems;

template <class T>
bool Cares(const SceneObject& object) {
    for (const Component* component : object.get_components())
        if (component->get_isActiveAndEnabled() && dynamic_cast<const T*>(component)) return true;
    return false;
}

template <class T>
Ref<SceneObject> FindUpwards(Ref<SceneObject> from) {
    for (; from; from = from->get_parent())
        if (Cares<T>(*from)) return from;
    return nullptr;
}

// Tells every component of the object that cares. They may destroy each other meanwhile.
template <class T, class Call>
void Tell(Ref<SceneObject> object, const char* what, const Call& call) {
    if (!object) return;
    std::vector<Ref<Component>> told;
    for (Component* component : object->get_components())
        if (component->get_isActiveAndEnabled() && dynamic_cast<T*>(component)) told.push_back(component);
    for (const Ref<Component>& component : told)
        if (component) Loop::Guard(*component, what, [&] { call(dynamic_cast<T&>(*component)); });
}

}  // namespace

Ref<EventSystem> EventSystem::get_current() { return systems.empty() ? nullptr : systems.back(); }

void EventSystem::Enabled() {
    pointer = std::make_shared<PointerEvent>();
    systems.push_back(this);
}

void EventSystem::Disabled() {
    systems.erase(std::remove(systems.begin(), systems.end(), this), systems.end());
    for (const Ref<SceneObject>& object : hovered)
        Tell<PointerHover>(object, "pointer exit", [&](PointerHover& it) { it.OnPointerExit(pointer); });
    hovered.clear();
}

void EventSystem::set_selected(Ref<SceneObject> to) {
    if (selected == to) return;
    Ref<SceneObject> before = selected;
    selected = to;
    Tell<Selection>(before, "deselect", [](Selection& it) { it.OnDeselect(); });
    Tell<Selection>(to, "select", [](Selection& it) { it.OnSelect(); });
}

bool EventSystem::IsHovered(Ref<SceneObject> object) const {
    return std::find(hovered.begin(), hovered.end(), object) != hovered.end();
}

void EventSystem::Update() {
    Vector2 position = Input::get_mousePosition();
    pointer->delta = position - pointer->position;
    pointer->position = position;
    pointer->scroll = Input::get_wheel();
    UpdateHover();
    for (int button = 0; button < 3; ++button) UpdatePress(button);
    UpdateDrag();
    if (pointer->scroll != Vector2())
        Tell<PointerScroll>(FindUpwards<PointerScroll>(pointer->hovered), "scroll",
                            [&](PointerScroll& it) { it.OnScroll(pointer); });
    if (selected && !selected->get_activeInHierarchy()) set_selected(nullptr);
    Tell<Selection>(selected, "update selected", [](Selection& it) { it.OnUpdateSelected(); });
    if (sendsNavigation) UpdateNavigation();
}

void EventSystem::UpdateHover() {
    Ref<SceneObject> over = Gui::get_wantsMouse() ? nullptr : Canvas::FindFirst(pointer->position);
    if (over == pointer->hovered && (over || hovered.empty())) return;
    pointer->hovered = over;
    std::vector<Ref<SceneObject>> now, before = hovered;
    for (Ref<SceneObject> object = over; object; object = object->get_parent()) now.push_back(object);
    hovered = now;
    auto among = [](const std::vector<Ref<SceneObject>>& list, const Ref<SceneObject>& object) {
        return std::find(list.begin(), list.end(), object) != list.end();
    };
    for (const Ref<SceneObject>& object : before)
        if (!among(now, object))
            Tell<PointerHover>(object, "pointer exit", [&](PointerHover& it) { it.OnPointerExit(pointer); });
    for (const Ref<SceneObject>& object : now)
        if (!among(before, object))
            Tell<PointerHover>(object, "pointer enter", [&](PointerHover& it) { it.OnPointerEnter(pointer); });
}

void EventSystem::UpdatePress(int button) {
    if (Input::WasMousePressed(button) && !pointer->pressed) {
        pointer->button = button;
        pointer->pressPosition = pointer->position;
        pointer->isDragging = false;
        pointer->pressed = FindUpwards<PointerPress>(pointer->hovered);
        if (!pointer->pressed) pointer->pressed = FindUpwards<PointerClick>(pointer->hovered);
        pointer->dragged = FindUpwards<PointerDrag>(pointer->hovered);
        Tell<PointerDrag>(pointer->dragged, "potential drag", [&](PointerDrag& it) { it.OnPotentialDrag(pointer); });
        // A press beside everything that can be selected takes the selection away.
        Ref<SceneObject> selects = FindUpwards<Selection>(pointer->hovered);
        if (selects != selected) set_selected(selects);
        Tell<PointerPress>(pointer->pressed, "pointer down", [&](PointerPress& it) { it.OnPointerDown(pointer); });
    }
    if (!Input::WasMouseReleased(button) || pointer->button != button) return;
    Ref<SceneObject> pressed = pointer->pressed, dragged = pointer->dragged;
    Tell<PointerPress>(pressed, "pointer up", [&](PointerPress& it) { it.OnPointerUp(pointer); });
    if (!pointer->isDragging) {
        Ref<SceneObject> clicked = FindUpwards<PointerClick>(pointer->hovered);
        if (clicked && (clicked == pressed || (pressed && clicked == FindUpwards<PointerClick>(pressed))))
            Tell<PointerClick>(clicked, "pointer click", [&](PointerClick& it) { it.OnPointerClick(pointer); });
    } else {
        Tell<PointerDrag>(dragged, "end drag", [&](PointerDrag& it) { it.OnEndDrag(pointer); });
    }
    pointer->pressed = pointer->dragged = nullptr;
    pointer->isDragging = false;
}

void EventSystem::UpdateDrag() {
    if (!pointer->dragged || !Input::IsMouseHeld(pointer->button)) return;
    if (!pointer->isDragging) {
        if ((pointer->position - pointer->pressPosition).get_magnitude() < dragThreshold) return;
        pointer->isDragging = true;
        Tell<PointerDrag>(pointer->dragged, "begin drag", [&](PointerDrag& it) { it.OnBeginDrag(pointer); });
    }
    if (pointer->delta != Vector2())
        Tell<PointerDrag>(pointer->dragged, "drag", [&](PointerDrag& it) { it.OnDrag(pointer); });
}

void EventSystem::UpdateNavigation() {
    if (Gui::get_wantsKeyboard()) return;
    auto amount = [](Key key, GamepadControl pad, GamepadControl stick) {
        return std::max({Input::Get(key).get_value(), Input::Read(Binding(pad)).get_value(),
                         Input::Read(Binding(stick)).get_value()});
    };
    Ref<Selectable> control = selected ? selected->GetComponent<Selectable>() : nullptr;
    Vector2 move(amount(Key::RightArrow, GamepadControl::PadRight, GamepadControl::LeftStickRight) -
                     amount(Key::LeftArrow, GamepadControl::PadLeft, GamepadControl::LeftStickLeft),
                 amount(Key::UpArrow, GamepadControl::PadUp, GamepadControl::LeftStickUp) -
                     amount(Key::DownArrow, GamepadControl::PadDown, GamepadControl::LeftStickDown));
    move = std::abs(move.x) > std::abs(move.y) ? Vector2(move.x, 0) : Vector2(0, move.y);
    if (move.get_magnitude() < 0.5f) {
        repeatIn = 0;
        lastMove = {};
    } else {
        Vector2 direction = move.get_normalized();
        repeatIn -= Time::get_unscaledDeltaTime();
        bool isNew = Dot(direction, lastMove) < 0.5f;
        if (isNew || repeatIn <= 0) {
            repeatIn = isNew ? 0.4f : 0.12f;
            lastMove = direction;
            if (!control)
                set_selected(Selectable::FindStart());
            else if (!control->OnMove(direction))
                if (Ref<Selectable> next = control->FindNext(direction)) set_selected(next->get_object());
        }
    }
    if (!control) return;
    if (Input::WasPressed(Key::Return) || Input::WasPressed(Key::KeypadEnter) ||
        (Input::WasPressed(Key::Space) && !control->get_takesText()) ||
        Input::Read(Binding(GamepadControl::BottomFace)).get_wasPressed())
        Loop::Guard(*control, "submit", [&] { control->OnSubmit(); });
}

}  // namespace brawl::engine
