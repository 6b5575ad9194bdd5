#include "engine/canvas/Menu.h"

#include <algorithm>
#include <cmath>

#include "engine/canvas/EventSystem.h"
#include "engine/input/Input.h"
#include "engine/scene/Time.h"
#include "engine/store/Settings.h"

namespace brawl::engine {

namespace {

std::vector<Menu*> openMenus;
std::weak_ptr<ActionSet> reservedFor;  // the only player who can use menus until `reservedUntil`
double reservedUntil = 0;              // unscaled time

/// Returns whether this player uses the gamepad, or keyboard and mouse if `pad` is empty. An empty `player` stands for
/// all players.
bool UsesDevice(const std::shared_ptr<ActionSet>& player, const std::shared_ptr<Gamepad>& pad) {
    return !player || (pad ? player->UsesGamepad(pad) : !player->get_device());
}

/// Returns the unscaled time until which menus ignore this gamepad, or the other devices if `pad` is empty.
double GetIgnoredUntil(const std::shared_ptr<Gamepad>& pad) {
    return UsesDevice(reservedFor.lock(), pad) ? 0 : reservedUntil;
}

}  // namespace

Ref<Menu> Menu::get_current() { return openMenus.empty() ? nullptr : openMenus.back(); }

/// Opens the menu. If a text field outside of the menu is selected, deselects it, because the menu needs the keyboard.
void Menu::Enabled() {
    openMenus.push_back(this);
    lastSelected = nullptr;
    openedAt = Time::get_unscaledTime();
    Ref<EventSystem> events = EventSystem::get_current();
    Ref<Selectable> field = events && get_usesKeyboard() ? events->get_selectedTextField() : nullptr;
    if (field && !Contains(*field->get_object())) events->set_selected(nullptr);
}

/// Closes the menu. Deselects its controls, because a text field would otherwise still receive all keys. Saves the
/// settings, so that the player's changes aren't lost if the game crashes later.
void Menu::Disabled() {
    std::erase(openMenus, this);
    Ref<EventSystem> events = EventSystem::get_current();
    if (Ref<SceneObject> selected = events ? events->get_selected() : nullptr; selected && Contains(*selected))
        events->set_selected(nullptr);
    Settings::Save();
}

bool Menu::get_usesKeyboard() const { return UsesDevice(owner, nullptr); }

bool Menu::UsesGamepad(const std::shared_ptr<Gamepad>& pad) const { return UsesDevice(owner, pad); }

void Menu::ReserveFor(const std::shared_ptr<ActionSet>& player) {
    reservedFor = player;
    reservedUntil = Time::get_unscaledTime() + 1;
}

bool Menu::IsIgnoring(const std::shared_ptr<Gamepad>& pad) {
    return get_current() && Time::get_unscaledTime() <= GetIgnoredUntil(pad);
}

/// Ignores held buttons because a player who runs to the wardrobe would otherwise change the clothes.
ControlState Menu::ReadInput(const Binding& binding) const {
    auto* control = std::get_if<GamepadControl>(&binding);
    auto isIgnored = [this](const ControlState& state, const std::shared_ptr<Gamepad>& pad) {
        return !UsesDevice(owner, pad) || state.get_pressedAt() <= std::max(openedAt, GetIgnoredUntil(pad));
    };
    if (!control) {
        ControlState key = Input::GetBindingState(binding);
        return isIgnored(key, nullptr) ? ControlState() : key;
    }
    float now = 0, before = 0;
    for (const std::shared_ptr<Gamepad>& pad : Input::get_gamepads()) {
        const ControlState& button = pad->Get(*control);
        if (isIgnored(button, pad)) continue;
        now = std::max(now, button.get_value());
        before = std::max(before, button.get_before());
    }
    return {now, before};
}

Vector2 Menu::ReadDirection() const {
    auto amount = [this](Key key, GamepadControl pad, GamepadControl stick) {
        return std::max({ReadInput(key).get_value(), ReadInput(pad).get_value(), ReadInput(stick).get_value()});
    };
    float x = amount(Key::RightArrow, GamepadControl::PadRight, GamepadControl::LeftStickRight) -
              amount(Key::LeftArrow, GamepadControl::PadLeft, GamepadControl::LeftStickLeft);
    float y = amount(Key::UpArrow, GamepadControl::PadUp, GamepadControl::LeftStickUp) -
              amount(Key::DownArrow, GamepadControl::PadDown, GamepadControl::LeftStickDown);
    // Tab moves to the next field, and Shift+Tab to the previous one.
    bool isBack = Input::IsHeld(Key::LeftShift) || Input::IsHeld(Key::RightShift);
    y += ReadInput(Key::Tab).get_value() * (isBack ? 1.f : -1.f);
    if (std::max(std::abs(x), std::abs(y)) < 0.5f) return {};
    return std::abs(x) > std::abs(y) ? Vector2(std::copysign(1.f, x), 0) : Vector2(0, std::copysign(1.f, y));
}

bool Menu::Contains(const SceneObject& control) const {
    Ref<SceneObject> own = get_object();
    for (const SceneObject* object = &control; object; object = object->get_parent().get())
        if (object == own.get()) return true;
    return false;
}

Ref<SceneObject> Menu::FindInitialSelection() const {
    const auto canSelect = [](const Ref<SceneObject>& object) {
        Ref<Selectable> control = object ? object->GetComponent<Selectable>() : nullptr;
        return control && control->get_isInteractable() && !control->pointersOnly;
    };
    // If the control that was selected last has disappeared, select the list row that contains it.
    for (Ref<SceneObject> object = lastSelected; object && object != get_object(); object = object->get_parent())
        if (canSelect(object)) return object;
    if (first && canSelect(first->get_object())) return first->get_object();
    return Selectable::FindControlNearestToTop(*this);
}

}  // namespace brawl::engine
