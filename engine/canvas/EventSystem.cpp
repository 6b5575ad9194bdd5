/*
 * Turns mouse, touch, keyboard and gamepad input into calls on the interface elements that
 * implement the matching interfaces. In each frame, the most recently enabled system updates what
 * the pointer hovers, sends presses, releases and drags, does the same for further fingers, and at
 * last passes keys to the open menu or a selected text field. A pointer event keeps its targets
 * from press to release, which is how clicks and drags are told apart. `usesPointer` is shared by
 * the systems and tells whether the pointer or the selection leads.
 */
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

// The last one is current. When it is disabled, the one enabled before it takes over again.
std::vector<EventSystem*> systems;
// Larger mouse movements and a held left button set this; arrow keys, Tab and gamepads clear it.
// The keys are read later in the frame, so they win if both are used at once.
bool usesPointer = true;

// While the player holds a direction, the selection moves again after `kFirstRepeat` seconds, and then every
// `kNextRepeat` seconds.
constexpr float kFirstRepeat = 0.4f, kNextRepeat = 0.12f;

template <class T>
bool HasComponent(const SceneObject& object) {
    for (Component* component : object.get_components())
        if (component->get_isActiveAndEnabled() && As<T>(component)) return true;
    return false;
}

// Begins with `from` itself. An element whose matching component is disabled is skipped, so the
// event goes to the next parent that can take it.
template <class T>
Ref<SceneObject> FindInParents(Ref<SceneObject> from) {
    for (; from; from = from->get_parent())
        if (HasComponent<T>(*from)) return from;
    return nullptr;
}

// Calls `call` for each component of the object that implements the interface `T`. Each call may destroy the object or
// its components.
template <class T, class Call>
void Notify(Ref<SceneObject> object, const char* callbackName, const Call& call) {
    if (!object) return;
    // Collects first and calls later, because a call may change the object's component list. The
    // reference to a destroyed component becomes null and is skipped below.
    std::vector<Ref<Component>> receivers;
    for (Component* component : object->get_components())
        if (component->get_isActiveAndEnabled() && As<T>(component)) receivers.push_back(component);
    for (const Ref<Component>& component : receivers)
        if (component) Loop::CallAndLogErrors(*component, callbackName, [&] { call(dynamic_cast<T&>(*component)); });
}

// Returns whether mouse and fingers can use the open menu. If it belongs to a player with a gamepad, another player may
// be using them to fight.
bool CanPointerUseMenu() {
    Ref<Menu> menu = Menu::get_current();
    return !menu || menu->get_usesKeyboard();
}

// Returns the element at a position of the screen. Ignores menus that mouse and fingers can't use.
Ref<SceneObject> FindElementForPointer(Vector2 position) {
    Ref<SceneObject> element = Canvas::FindElementAt(position);
    Ref<Menu> menu = element ? element->GetComponentInParent<Menu>() : nullptr;
    // Only the topmost element is tested, so such a menu still covers what is behind it.
    return menu && !menu->get_usesKeyboard() ? nullptr : element;
}

bool IsUsingArrowKeysOrGamepad() {
    Ref<Menu> menu = Menu::get_current();
    std::shared_ptr<Gamepad> pad = Input::get_activeGamepad();
    bool usesGamepad = pad && (pad->get_anyButton() || pad->get_leftStick() != Vector2());
    if (usesGamepad && (!menu || menu->UsesGamepad(pad))) return true;
    return std::ranges::any_of(std::array{Key::LeftArrow, Key::RightArrow, Key::UpArrow, Key::DownArrow, Key::Tab},
                               Input::IsHeld);
}

}  // namespace

Ref<EventSystem> EventSystem::get_current() { return systems.empty() ? nullptr : systems.back(); }

bool EventSystem::get_isDebuggerOpen() { return systems.empty(); }

void EventSystem::Enabled() {
    pointer = std::make_shared<PointerEvent>();
    systems.push_back(this);
}

void EventSystem::Disabled() {
    std::erase(systems, this);
    // The mouse pointer goes through the same release as the fingers. `std::exchange` empties the
    // member before the first call, so listeners find no fingers left.
    fingers.push_back(pointer);
    // Release all buttons and fingers. Nothing is clicked, because `hovered` is null.
    for (const PointerEventRef& event : std::exchange(fingers, {})) {
        event->hovered = nullptr;
        Release(event);
    }
    for (const Ref<SceneObject>& object : hovered)
        Notify<PointerHover>(object, "OnPointerExit", [&](PointerHover& it) { it.OnPointerExit(pointer); });
    hovered.clear();
}

void EventSystem::set_selected(Ref<SceneObject> to) {
    if (selected == to) return;
    // Only scrolls when keys or a gamepad lead, so that a list doesn't move under the pointer when
    // a control is clicked.
    if (to && !get_usesPointer()) ScrollArea::ScrollIntoView(*to);
    Ref<SceneObject> before = selected;
    // Is changed before both events, so that listeners already see the new selection.
    selected = to;
    Notify<Selection>(before, "OnDeselect", [](Selection& it) { it.OnDeselect(); });
    Notify<Selection>(to, "OnSelect", [](Selection& it) { it.OnSelect(); });
}

PointerEventRef EventSystem::GetPointerState(int pointerId) const {
    if (pointerId == pointer->pointerId) return pointer;
    for (const PointerEventRef& finger : fingers)
        if (finger->pointerId == pointerId) return finger;
    return std::make_shared<PointerEvent>();
}

// Also true for the parents of the element under the pointer, because `hovered` holds the whole
// chain up to the root.
bool EventSystem::IsHovered(Ref<SceneObject> object) const {
    return std::find(hovered.begin(), hovered.end(), object) != hovered.end();
}

void EventSystem::Update() {
    if (systems.back() != this) return;
    Vector2 position = Input::get_mousePosition();
    pointer->delta = position - pointer->position;
    pointer->position = position;
    pointer->scroll = Input::get_wheel();
    // Ignore small mouse movements, for example when the player bumps into the table.
    if (pointer->delta.get_magnitude() > 4 || Input::IsMouseHeld(0)) usesPointer = true;
    UpdateHoveredElements();
    for (int button = 0; button < 3; ++button) {
        // While an element is pressed, a second button is ignored, and so is its release: after
        // left down and right down, `button` is still 0.
        if (Input::WasMousePressed(button) && !pointer->pressed) Press(pointer, button);
        if (Input::WasMouseReleased(button) && pointer->button == button) Release(pointer);
    }
    if (Input::IsMouseHeld(pointer->button)) Drag(pointer);
    SendFingerEventsToInterface();
    if (pointer->scroll != Vector2())
        Notify<PointerScroll>(FindInParents<PointerScroll>(pointer->hovered), "OnScroll",
                              [&](PointerScroll& it) { it.OnScroll(pointer); });
    if (selected && !selected->get_activeInHierarchy()) set_selected(nullptr);
    Notify<Selection>(selected, "OnUpdateSelected", [](Selection& it) { it.OnUpdateSelected(); });
    if (sendsNavigation) SendKeysAndButtonsToInterface();
}

void EventSystem::UpdateHoveredElements() {
    Ref<SceneObject> over = Gui::get_wantsMouse() ? nullptr : FindElementForPointer(pointer->position);
    // If the hovered element was destroyed, `pointer->hovered` is null, but its parents are still in `hovered`.
    if (over == pointer->hovered && (over || hovered.empty())) return;
    pointer->hovered = over;
    // Events go only to the difference between the old and new parent chains. If the pointer moves
    // from one label to another in the same row, the labels get exit and enter, but the row gets
    // neither.
    std::vector<Ref<SceneObject>> now, before = hovered;
    for (Ref<SceneObject> object = over; object; object = object->get_parent()) now.push_back(object);
    // Set before the events, so `IsHovered` already gives the new answer in listeners.
    hovered = now;
    auto isIn = [](const std::vector<Ref<SceneObject>>& list, const Ref<SceneObject>& object) {
        return std::find(list.begin(), list.end(), object) != list.end();
    };
    for (const Ref<SceneObject>& object : before)
        if (!isIn(now, object))
            Notify<PointerHover>(object, "OnPointerExit", [&](PointerHover& it) { it.OnPointerExit(pointer); });
    for (const Ref<SceneObject>& object : now)
        if (!isIn(before, object))
            Notify<PointerHover>(object, "OnPointerEnter", [&](PointerHover& it) { it.OnPointerEnter(pointer); });
}

/// Sends press and drag events for all fingers except the first one, which moves the mouse pointer. These fingers cause
/// no hover events.
void EventSystem::SendFingerEventsToInterface() {
    for (const Touch& touch : Input::get_touches()) {
        if (touch.movesMouse) continue;
        int id = static_cast<int>(touch.id);
        auto knownFinger = std::find_if(fingers.begin(), fingers.end(),
                                        [&](const PointerEventRef& finger) { return finger->pointerId == id; });
        bool isNew = knownFinger == fingers.end();
        // A copy of the shared pointer, because listeners may empty `fingers`, for example by
        // disabling this system.
        PointerEventRef finger = isNew ? fingers.emplace_back(std::make_shared<PointerEvent>()) : *knownFinger;
        finger->pointerId = id;
        finger->delta = isNew ? Vector2() : touch.position - finger->position;
        finger->position = touch.position;
        finger->hovered = FindElementForPointer(touch.position);
        if (isNew) Press(finger, 0);
        Drag(finger);
        if (touch.phase < TouchPhase::Ended) continue;
        Release(finger);
        std::erase(fingers, finger);
    }
}

void EventSystem::Press(const PointerEventRef& event, int button) {
    if (Menu::IsIgnoring(nullptr)) return;
    constexpr double kDoubleClickSeconds = 0.4;
    Ref<SceneObject> pressed = FindInParents<PointerPress>(event->hovered);
    // A release needs a pressed element to recognize a click, so one that only takes clicks is
    // stored too.
    if (!pressed) pressed = FindInParents<PointerClick>(event->hovered);
    // The second click of a double-click must not press a control that has just appeared, for example because the first
    // one has opened a menu.
    bool isSecondClick =
        Time::get_unscaledTime() - event->lastClickTime < kDoubleClickSeconds && IsBelowDragThreshold(*event);
    // `pressPosition` still belongs to the previous press here, so the check above compares the
    // places of both clicks. That is why it is only overwritten below.
    if (isSecondClick && pressed != event->lastClicked) return;

    event->button = button;
    event->pressPosition = event->position;
    event->isDragging = false;
    event->pressed = pressed;
    event->dragged = FindInParents<PointerDrag>(event->hovered);
    Notify<PointerDrag>(event->dragged, "OnPressBeforeDrag", [&](PointerDrag& it) { it.OnPressBeforeDrag(event); });
    // If the player presses an area without controls, nothing is selected any more.
    if (CanPointerUseMenu()) set_selected(FindInParents<Selection>(event->hovered));
    Notify<PointerPress>(event->pressed, "OnPointerDown", [&](PointerPress& it) { it.OnPointerDown(event); });
}

bool EventSystem::IsBelowDragThreshold(const PointerEvent& event) const {
    const std::vector<Touch>& touches = Input::get_touches();
    // The id -1 belongs to the mouse pointer, which counts as a finger while a touch moves it.
    bool isFinger = event.pointerId != -1 || std::ranges::any_of(touches, &Touch::movesMouse);
    // The thresholds apply to a shorter window side of 720 pixels. In a window of 2560 x 1440 the
    // factor is 2, so a threshold of 10 allows 20 pixels.
    float pixelScale = static_cast<float>(std::min(Window::get_width(), Window::get_height())) / 720;
    return (event.position - event.pressPosition).get_magnitude() <
           (isFinger ? fingerThreshold : dragThreshold) * pixelScale;
}

void EventSystem::Drag(const PointerEventRef& event) {
    if (!event->dragged) return;
    // Once begun, a drag stays one even if the pointer returns to its start, so it can't end as a
    // click.
    if (!event->isDragging) {
        if (IsBelowDragThreshold(*event)) return;
        event->isDragging = true;
        Notify<PointerDrag>(event->dragged, "OnBeginDrag", [&](PointerDrag& it) { it.OnBeginDrag(event); });
    }
    // A resting pointer sends nothing. `delta` holds only this frame's movement, also in the frame
    // in which the drag begins.
    if (event->delta != Vector2())
        Notify<PointerDrag>(event->dragged, "OnDrag", [&](PointerDrag& it) { it.OnDrag(event); });
}

// Ends a press with a click or the end of a drag. If nothing is pressed or dragged it sends
// nothing, so it may be called for idle pointers.
void EventSystem::Release(const PointerEventRef& event) {
    Ref<SceneObject> pressed = event->pressed, dragged = event->dragged;
    Notify<PointerPress>(pressed, "OnPointerUp", [&](PointerPress& it) { it.OnPointerUp(event); });
    if (!event->isDragging) {
        Ref<SceneObject> clicked = FindInParents<PointerClick>(event->hovered);
        // The release must be over the pressed element or share its nearest clickable parent. So
        // it is still a click if the finger slips from one part of a button to another.
        if (clicked && (clicked == pressed || (pressed && clicked == FindInParents<PointerClick>(pressed)))) {
            Ref<Selectable> control = clicked->GetComponent<Selectable>();
            if (control && control->get_isInteractable()) onPress.Invoke();
            event->lastClicked = pressed;
            // With -1 the next press is far outside the double-click time, for example 10 - (-1) =
            // 11 seconds, so quick repeated clicks on such a control count separately.
            event->lastClickTime = control && !control->startsDoubleClick ? -1 : Time::get_unscaledTime();
            Notify<PointerClick>(clicked, "OnPointerClick", [&](PointerClick& it) { it.OnPointerClick(event); });
        }
    } else {
        Notify<PointerDrag>(dragged, "OnEndDrag", [&](PointerDrag& it) { it.OnEndDrag(event); });
    }
    event->pressed = event->dragged = nullptr;
    event->isDragging = false;
}

// --- Keyboard and gamepads

bool EventSystem::get_usesPointer() { return usesPointer && CanPointerUseMenu(); }

bool EventSystem::get_usesKeyboard() {
    Ref<EventSystem> events = get_current();
    if (!events) return false;
    Ref<Menu> menu = Menu::get_current();
    return (menu && menu->get_usesKeyboard()) || events->get_selectedTextField();
}

bool EventSystem::IsUsing(const std::shared_ptr<Gamepad>& pad) {
    Ref<Menu> menu = get_current() ? Menu::get_current() : nullptr;
    return menu && menu->UsesGamepad(pad);
}

bool EventSystem::IsUsing(MouseControl control) {
    static std::array<bool, 5> used;
    // The controls after `Forward` are mouse movements, not buttons.
    if (control > MouseControl::Forward) return false;
    bool& isUsed = used[static_cast<size_t>(control)];
    // Is decided at the press and kept until the next one, so a press that began on the interface
    // belongs to it even after the pointer has left. Needs a call in the frame of the press.
    if (Input::Get(control).get_wasPressed())
        isUsed = get_current() && FindElementForPointer(Input::get_mousePosition());
    return isUsed;
}

Ref<Selectable> EventSystem::get_selectedTextField() const {
    Ref<Selectable> control = selected ? selected->GetComponent<Selectable>() : nullptr;
    return control && control->get_takesText() ? control : nullptr;
}

void EventSystem::SendKeysAndButtonsToInterface() {
    hasHandledBack = false;
    if (Gui::get_wantsKeyboard()) return;
    if (IsUsingArrowKeysOrGamepad()) usesPointer = false;
    if (Ref<Menu> menu = Menu::get_current()) ApplyInputToMenu(*menu);
    // Without a menu, the keyboard can still control a text field, such as the chat during a match.
    else if (Ref<Selectable> field = get_selectedTextField()) {
        if (Input::WasPressed(Key::Return) || Input::WasPressed(Key::KeypadEnter))
            Loop::CallAndLogErrors(*field, "OnSubmit", [&] { field->OnSubmit(); });
        hasHandledBack = Input::WasPressed(Key::Escape);
        if (hasHandledBack) set_selected(nullptr);
    }
}

/// Scrolls a list with the right stick, because lists may contain text that can't be selected. Scrolls the list with
/// the selected control, or otherwise the first list of the menu.
void EventSystem::ScrollMenuListWithStick(const Menu& menu) {
    constexpr float kStepsPerSecond = 15;  // mouse wheel steps at full deflection
    float direction = menu.ReadInput(GamepadControl::RightStickUp).get_value() -
                      menu.ReadInput(GamepadControl::RightStickDown).get_value();
    if (std::abs(direction) < 0.2f) return;
    Ref<ScrollArea> list =
        selected && menu.Contains(*selected) ? selected->GetComponentInParent<ScrollArea>() : nullptr;
    if (!list) list = menu.get_object()->GetComponentInChildren<ScrollArea>();
    if (!list) return;
    auto event = std::make_shared<PointerEvent>();
    // With full deflection at 60 frames per second this is 15 / 60 = 0.25 steps per frame.
    // Unscaled time keeps lists scrolling while the game is paused.
    event->scroll.y = direction * kStepsPerSecond * Time::get_unscaledDeltaTime();
    Notify<PointerScroll>(list->get_object(), "OnScroll", [&](PointerScroll& it) { it.OnScroll(event); });
}

void EventSystem::ApplyInputToMenu(Menu& menu) {
    auto wasPressed = [&](Key key, GamepadControl button) {
        return menu.ReadInput(key).get_wasPressed() || menu.ReadInput(button).get_wasPressed();
    };
    if (wasPressed(Key::Escape, GamepadControl::RightFace)) {
        onBack.Invoke();
        // Read before the call, because a listener may close the menu. The return below keeps this
        // method from using it afterwards. Without listeners, the other input is still handled.
        hasHandledBack = !menu.onBack.get_empty();
        if (hasHandledBack) return menu.onBack.Invoke();
    }

    Vector2 direction = menu.ReadDirection();
    if (menu.stickScrolls) ScrollMenuListWithStick(menu);
    bool isInside = selected && menu.Contains(*selected);
    // If the selected control is outside of the menu, it receives no keys, unless it is a text field.
    Ref<Selectable> control = isInside ? selected->GetComponent<Selectable>() : get_selectedTextField();
    if (!control) {
        if (!get_usesPointer()) set_selected(menu.FindInitialSelection());
        // The direction counts as already used, so a held arrow key first selects the initial
        // control and moves on only after `kFirstRepeat`.
        lastDirection = direction;
        repeatIn = kFirstRepeat;
        return;
    }
    if (isInside) menu.lastSelected = selected;
    if (direction == Vector2()) {
        // Forgets the direction, so that pressing the same one again moves at once instead of
        // waiting.
        lastDirection = direction;
    } else {
        repeatIn -= Time::get_unscaledDeltaTime();
        bool isNew = direction != lastDirection;
        if (isNew || repeatIn <= 0) {
            // A direction held from second 0 moves the selection at about 0, 0.4, 0.52 and 0.64.
            repeatIn = isNew ? kFirstRepeat : kNextRepeat;
            lastDirection = direction;
            // The control comes first: a button with value listeners uses left and right itself,
            // and only unused directions move the selection.
            if (!control->TryUseDirection(direction))
                if (Ref<Selectable> next = control->FindNextControl(direction, menu)) {
                    set_selected(next->get_object());
                    onMove.Invoke();
                }
        }
    }
    if (!control) return;
    if (wasPressed(Key::Return, GamepadControl::BottomFace) || menu.ReadInput(Key::KeypadEnter).get_wasPressed() ||
        (menu.spacePresses && menu.ReadInput(Key::Space).get_wasPressed() && !control->get_takesText())) {
        if (control->get_isInteractable()) onPress.Invoke();
        // Is also called for disabled controls, which must check this themselves, as
        // `Button::Click` does.
        Loop::CallAndLogErrors(*control, "OnSubmit", [&] { control->OnSubmit(); });
    }
}

}  // namespace brawl::engine
