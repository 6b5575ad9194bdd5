#include "engine/canvas/EventSystem.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

#include "engine/canvas/Canvas.h"
#include "engine/canvas/Menu.h"
#include "engine/canvas/ScrollView.h"
#include "engine/input/Input.h"
#include "engine/render/Gui.h"
#include "engine/render/Window.h"
#include "engine/scene/Loop.h"
#include "engine/scene/Time.h"

namespace brawl::engine {

namespace {

std::vector<EventSystem*> systems;
bool usesPointer = true;

constexpr float kFirstRepeat = 0.4f, kNextRepeat = 0.12f;  // seconds, while a direction is held

// Straight along one axis and 1 long, or nothing.
Vector2 ReadPush(const Menu& menu) {
    auto amount = [&](Key key, GamepadControl pad, GamepadControl stick) {
        return std::max({menu.Read(key).get_value(), menu.Read(pad).get_value(), menu.Read(stick).get_value()});
    };
    float x = amount(Key::RightArrow, GamepadControl::PadRight, GamepadControl::LeftStickRight) -
              amount(Key::LeftArrow, GamepadControl::PadLeft, GamepadControl::LeftStickLeft);
    float y = amount(Key::UpArrow, GamepadControl::PadUp, GamepadControl::LeftStickUp) -
              amount(Key::DownArrow, GamepadControl::PadDown, GamepadControl::LeftStickDown);
    // As in any form: the tabulator leads to the next field, and with Shift to the one before.
    bool isBack = Input::IsHeld(Key::LeftShift) || Input::IsHeld(Key::RightShift);
    y += menu.Read(Key::Tab).get_value() * (isBack ? 1.f : -1.f);
    if (std::max(std::abs(x), std::abs(y)) < 0.5f) return {};
    return std::abs(x) > std::abs(y) ? Vector2(std::copysign(1.f, x), 0) : Vector2(0, std::copysign(1.f, y));
}

template <class T>
bool Cares(const SceneObject& object) {
    for (Component* component : object.get_components())
        if (component->get_isActiveAndEnabled() && As<T>(component)) return true;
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
        if (component->get_isActiveAndEnabled() && As<T>(component)) told.push_back(component);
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
    std::erase(systems, this);
    fingers.push_back(pointer);
    for (const PointerEventRef& event : std::exchange(fingers, {})) {  // lets go of everything, and clicks nothing
        event->hovered = nullptr;
        Release(event);
    }
    for (const Ref<SceneObject>& object : hovered)
        Tell<PointerHover>(object, "pointer exit", [&](PointerHover& it) { it.OnPointerExit(pointer); });
    hovered.clear();
}

void EventSystem::set_selected(Ref<SceneObject> to) {
    if (selected == to) return;
    if (to && !usesPointer) ScrollArea::Reveal(*to);
    Ref<SceneObject> before = selected;
    selected = to;
    Tell<Selection>(before, "deselect", [](Selection& it) { it.OnDeselect(); });
    Tell<Selection>(to, "select", [](Selection& it) { it.OnSelect(); });
}

PointerEventRef EventSystem::FindPointer(int pointerId) const {
    if (pointerId == pointer->pointerId) return pointer;
    for (const PointerEventRef& finger : fingers)
        if (finger->pointerId == pointerId) return finger;
    return std::make_shared<PointerEvent>();
}

bool EventSystem::IsHovered(Ref<SceneObject> object) const {
    return std::find(hovered.begin(), hovered.end(), object) != hovered.end();
}

void EventSystem::Update() {
    if (systems.back() != this) return;
    Vector2 position = Input::get_mousePosition();
    pointer->delta = position - pointer->position;
    pointer->position = position;
    pointer->scroll = Input::get_wheel();
    // A mouse that somebody knocked against doesn't count.
    if (pointer->delta.get_magnitude() > 4 || Input::IsMouseHeld(0)) usesPointer = true;
    UpdateHover();
    for (int button = 0; button < 3; ++button) {
        if (Input::WasMousePressed(button) && !pointer->pressed) Press(pointer, button);
        if (Input::WasMouseReleased(button) && pointer->button == button) Release(pointer);
    }
    if (Input::IsMouseHeld(pointer->button)) Drag(pointer);
    UpdateFingers();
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

/// They press and drag like the first one, but leave no trace of hovering.
void EventSystem::UpdateFingers() {
    for (const Touch& touch : Input::get_touches()) {
        if (touch.movesMouse) continue;
        int id = static_cast<int>(touch.id);
        auto known = std::find_if(fingers.begin(), fingers.end(),
                                  [&](const PointerEventRef& finger) { return finger->pointerId == id; });
        bool isNew = known == fingers.end();
        PointerEventRef finger = isNew ? fingers.emplace_back(std::make_shared<PointerEvent>()) : *known;
        finger->pointerId = id;
        finger->delta = isNew ? Vector2() : touch.position - finger->position;
        finger->position = touch.position;
        finger->hovered = Canvas::FindFirst(touch.position);
        if (isNew) Press(finger, 0);
        Drag(finger);
        if (touch.phase < TouchPhase::Ended) continue;
        Release(finger);
        std::erase(fingers, finger);
    }
}

void EventSystem::Press(const PointerEventRef& event, int button) {
    event->button = button;
    event->pressPosition = event->position;
    event->isDragging = false;
    event->pressed = FindUpwards<PointerPress>(event->hovered);
    if (!event->pressed) event->pressed = FindUpwards<PointerClick>(event->hovered);
    event->dragged = FindUpwards<PointerDrag>(event->hovered);
    Tell<PointerDrag>(event->dragged, "potential drag", [&](PointerDrag& it) { it.OnPotentialDrag(event); });
    // A press beside everything that can be selected takes the selection away.
    Ref<SceneObject> selects = FindUpwards<Selection>(event->hovered);
    if (selects != selected) set_selected(selects);
    Tell<PointerPress>(event->pressed, "pointer down", [&](PointerPress& it) { it.OnPointerDown(event); });
}

bool EventSystem::IsStillClick(const PointerEvent& event) const {
    const std::vector<Touch>& touches = Input::get_touches();
    bool isFinger = event.pointerId != -1 || std::ranges::any_of(touches, &Touch::movesMouse);
    float size = static_cast<float>(std::min(Window::get_width(), Window::get_height())) / 720;
    return (event.position - event.pressPosition).get_magnitude() < (isFinger ? fingerThreshold : dragThreshold) * size;
}

void EventSystem::Drag(const PointerEventRef& event) {
    if (!event->dragged) return;
    if (!event->isDragging) {
        if (IsStillClick(*event)) return;
        event->isDragging = true;
        Tell<PointerDrag>(event->dragged, "begin drag", [&](PointerDrag& it) { it.OnBeginDrag(event); });
    }
    if (event->delta != Vector2())
        Tell<PointerDrag>(event->dragged, "drag", [&](PointerDrag& it) { it.OnDrag(event); });
}

void EventSystem::Release(const PointerEventRef& event) {
    Ref<SceneObject> pressed = event->pressed, dragged = event->dragged;
    Tell<PointerPress>(pressed, "pointer up", [&](PointerPress& it) { it.OnPointerUp(event); });
    if (!event->isDragging) {
        Ref<SceneObject> clicked = FindUpwards<PointerClick>(event->hovered);
        if (clicked && (clicked == pressed || (pressed && clicked == FindUpwards<PointerClick>(pressed)))) {
            if (Ref<Selectable> control = clicked->GetComponent<Selectable>(); control && control->get_isInteractable())
                onPress.Invoke();
            Tell<PointerClick>(clicked, "pointer click", [&](PointerClick& it) { it.OnPointerClick(event); });
        }
    } else {
        Tell<PointerDrag>(dragged, "end drag", [&](PointerDrag& it) { it.OnEndDrag(event); });
    }
    event->pressed = event->dragged = nullptr;
    event->isDragging = false;
}

// --- Keyboard and gamepads

bool EventSystem::get_usesPointer() { return usesPointer; }

bool EventSystem::get_takesKeys() {
    Ref<EventSystem> events = get_current();
    if (!events) return false;
    Ref<Menu> menu = Menu::get_current();
    return (menu && menu->get_hearsKeys()) || events->get_typesInto();
}

bool EventSystem::Takes(const std::shared_ptr<Gamepad>& pad) {
    Ref<Menu> menu = get_current() ? Menu::get_current() : nullptr;
    return menu && menu->Hears(pad);
}

bool EventSystem::Takes(MouseControl control) {
    static std::array<bool, 5> taken;
    if (control > MouseControl::Forward) return false;  // it only moves
    bool& isTaken = taken[static_cast<size_t>(control)];
    if (Input::Get(control).get_wasPressed()) isTaken = get_current() && Canvas::FindFirst(Input::get_mousePosition());
    return isTaken;
}

Ref<Selectable> EventSystem::get_typesInto() const {
    Ref<Selectable> control = selected ? selected->GetComponent<Selectable>() : nullptr;
    return control && control->get_takesText() ? control : nullptr;
}

void EventSystem::UpdateNavigation() {
    hasGoneBack = false;
    if (Gui::get_wantsKeyboard()) return;
    if (Ref<Menu> menu = Menu::get_current())
        Navigate(*menu);
    else if (Ref<Selectable> field = get_typesInto()) {  // a chat beside the fight, in which gamepads go on playing
        if (Input::WasPressed(Key::Return) || Input::WasPressed(Key::KeypadEnter))
            Loop::Guard(*field, "submit", [&] { field->OnSubmit(); });
        hasGoneBack = Input::WasPressed(Key::Escape);
        if (hasGoneBack) set_selected(nullptr);
    }
}

/// Not all that is to be read can be selected: the right stick moves the list around the selection, or the menu's
/// first.
void EventSystem::ScrollByStick(const Menu& menu) {
    constexpr float kNotches = 15;  // of the wheel, in a second
    float push =
        menu.Read(GamepadControl::RightStickUp).get_value() - menu.Read(GamepadControl::RightStickDown).get_value();
    if (std::abs(push) < 0.2f) return;
    Ref<ScrollArea> list = selected && menu.Holds(*selected) ? selected->GetComponentInParent<ScrollArea>() : nullptr;
    if (!list) list = menu.get_object()->GetComponentInChildren<ScrollArea>();
    if (!list) return;
    auto event = std::make_shared<PointerEvent>();
    event->scroll.y = push * kNotches * Time::get_unscaledDeltaTime();
    Tell<PointerScroll>(list->get_object(), "scroll", [&](PointerScroll& it) { it.OnScroll(event); });
}

void EventSystem::Navigate(Menu& menu) {
    auto wasPressed = [&](Key key, GamepadControl button) {
        return menu.Read(key).get_wasPressed() || menu.Read(button).get_wasPressed();
    };
    if (wasPressed(Key::Escape, GamepadControl::RightFace)) {
        onBack.Invoke();
        hasGoneBack = !menu.onBack.get_empty();
        if (hasGoneBack) return menu.onBack.Invoke();
    }

    Vector2 push = ReadPush(menu);
    if (menu.stickScrolls) ScrollByStick(menu);
    std::shared_ptr<Gamepad> pad = Input::get_activeGamepad();
    if (push != Vector2() || (pad && menu.Hears(pad) && pad->get_anyButton())) usesPointer = false;
    bool isInside = selected && menu.Holds(*selected);
    // Whoever clicks into a field beside the menu types there, and confirms there.
    Ref<Selectable> control = isInside ? selected->GetComponent<Selectable>() : get_typesInto();
    if (!control) {
        if (!usesPointer) set_selected(menu.FindStart());
        lastPush = push;
        repeatIn = kFirstRepeat;
        return;
    }
    if (isInside) menu.lastSelected = selected;
    if (push == Vector2()) {
        lastPush = push;
    } else {
        repeatIn -= Time::get_unscaledDeltaTime();
        bool isNew = push != lastPush;
        if (isNew || repeatIn <= 0) {
            repeatIn = isNew ? kFirstRepeat : kNextRepeat;
            lastPush = push;
            if (!control->OnMove(push))
                if (Ref<Selectable> next = control->FindNext(push, menu)) {
                    set_selected(next->get_object());
                    onMove.Invoke();
                }
        }
    }
    if (!control) return;
    if (wasPressed(Key::Return, GamepadControl::BottomFace) || menu.Read(Key::KeypadEnter).get_wasPressed() ||
        (menu.Read(Key::Space).get_wasPressed() && !control->get_takesText())) {
        if (control->get_isInteractable()) onPress.Invoke();
        Loop::Guard(*control, "submit", [&] { control->OnSubmit(); });
    }
}

}  // namespace brawl::engine
