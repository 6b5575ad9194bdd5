/*
 * Turns keys, mouse controls and gamepads into the values of each player's actions. UpdateAllSets
 * first finds out which devices are free for the game and stores this in `activeDevices`, which
 * all sets share. Then each set reads its actions, and after them its axes, which combine the new
 * values. Sets enter a global list when they are created and leave it when they are destroyed.
 */
#include "engine/input/ActionSet.h"

#include <algorithm>

#include "engine/canvas/EventSystem.h"
#include "engine/canvas/Menu.h"
#include "engine/input/Input.h"
#include "engine/render/Gui.h"

namespace brawl::engine {

/// The devices that currently control the actions. A device doesn't control them while a menu, a text field or a
/// debugging tool uses it.
static struct ActiveDevices {
    bool keys = true, mouse = true;
    bool noMenuOpen = true;
    bool wasReactivated = false;  ///< a device controls the actions again since this frame
} activeDevices;

// A static variable inside a function is created on first use, so even a set that is itself a
// static object can register.
static std::vector<ActionSet*>& GetAllSets() {
    static std::vector<ActionSet*> sets;
    return sets;
}

TwoAxisAction::TwoAxisAction(std::shared_ptr<Action> left, std::shared_ptr<Action> right, std::shared_ptr<Action> down,
                             std::shared_ptr<Action> up)
    : left(std::move(left)), right(std::move(right)), down(std::move(down)), up(std::move(up)) {}

void TwoAxisAction::Update() {
    value = {right->get_value() - left->get_value(), up->get_value() - down->get_value()};
    float length = value.get_magnitude();
    // Right and up at 1 have a length of about 1.41, so both become about 0.71. Shorter values
    // stay as they are, so a stick can still be pushed halfway.
    if (length > 1) value = value / length;
}

ActionSet::ActionSet() { GetAllSets().push_back(this); }

ActionSet::~ActionSet() { std::erase(GetAllSets(), this); }

std::shared_ptr<Action> ActionSet::CreateAction(std::string actionName) {
    return actions.emplace_back(std::make_shared<Action>(std::move(actionName)));
}

std::shared_ptr<TwoAxisAction> ActionSet::CreateTwoAxisAction(std::shared_ptr<Action> left,
                                                              std::shared_ptr<Action> right,
                                                              std::shared_ptr<Action> down,
                                                              std::shared_ptr<Action> up) {
    return axes.emplace_back(
        std::make_shared<TwoAxisAction>(std::move(left), std::move(right), std::move(down), std::move(up)));
}

bool ActionSet::get_isUsed() const {
    return std::any_of(actions.begin(), actions.end(), [](const auto& action) { return action->get_isHeld(); });
}

std::shared_ptr<Action> ActionSet::Find(const std::string& actionName) const {
    for (const auto& action : actions)
        if (action->name == actionName) return action;
    return nullptr;
}

void ActionSet::Bind(Action& action, std::initializer_list<Binding> bindings) {
    action.bindings.insert(action.bindings.end(), bindings);
    // Both values become equal, so a key that is already held shows no change and isn't taken for
    // a press. New bindings are added to the existing ones.
    action.value = action.before = ReadActionState(action).get_value();
}

void ActionSet::set_device(std::shared_ptr<Gamepad> gamepad) {
    device = std::move(gamepad);
    for (auto& action : actions) action->value = action->before = ReadActionState(*action).get_value();
}

bool ActionSet::UsesGamepad(const std::shared_ptr<Gamepad>& gamepad) const {
    // Once `device` is set, `ignored` has no effect.
    return device ? gamepad == device : std::find(ignored.begin(), ignored.end(), gamepad) == ignored.end();
}

// Returns the strongest push of all usable bindings, now and before. The two maxima are
// independent: if a key goes from 1 to 0 while a stick goes from 0.2 to 0.6, the result is 0.6 now
// and 1 before. As a side effect, a new press updates `lastInput` and `lastGamepad`, but holding a
// control doesn't.
ControlState ActionSet::ReadActionState(const Action& action) {
    float maxValue = 0, previousValue = 0;
    auto addControl = [&](const ControlState& push, InputKind kind) {
        maxValue = std::max(maxValue, push.get_value());
        previousValue = std::max(previousValue, push.get_before());
        if (push.get_wasPressed()) lastInput = kind;
        return push.get_wasPressed();
    };
    for (const Binding& binding : action.bindings) {
        if (auto* key = std::get_if<Key>(&binding); key && activeDevices.keys)
            addControl(Input::Get(*key), InputKind::Keyboard);
        if (auto* control = std::get_if<MouseControl>(&binding); control && activeDevices.mouse)
            if (!EventSystem::IsUsing(*control)) addControl(Input::Get(*control), InputKind::Mouse);
        // Gamepads have no flag in `activeDevices`, because the event system is asked about each
        // one. addControl must come last in the condition, since calling it already adds the
        // value.
        if (auto* control = std::get_if<GamepadControl>(&binding); control)
            for (const auto& gamepad : Input::GetAllGamepads())
                if (UsesGamepad(gamepad) && !EventSystem::IsUsing(gamepad) &&
                    addControl(gamepad->Get(*control), InputKind::Gamepad))
                    lastGamepad = gamepad;
    }
    return {maxValue, previousValue};
}

void ActionSet::Update() {
    for (auto& action : actions) {
        // Usually `before` continues from the last value of the action. After a reactivation it
        // comes from the devices: if a key was held while a menu kept the action at 0, the value
        // rises to 1, but `before` is 1 too, so no press is seen.
        ControlState now = ReadActionState(*action);
        // Pressing a button to close a menu must not also trigger an action in the fight.
        action->before = activeDevices.wasReactivated ? now.get_before() : action->value;
        action->value = now.get_value();
    }
    for (auto& axis : axes) axis->Update();
}

void ActionSet::UpdateAllSets() {
    // Typing text or using a menu must not control the player's fighter.
    ActiveDevices now{.keys = !Gui::get_wantsKeyboard() && !EventSystem::get_usesKeyboard(),
                      .mouse = !Gui::get_wantsMouse(),
                      .noMenuOpen = !Menu::get_current()};
    // Must be computed before `activeDevices` is overwritten. It holds for one update, because the
    // next one compares with the state stored here. A mouse that becomes free doesn't count.
    now.wasReactivated = (now.keys && !activeDevices.keys) || (now.noMenuOpen && !activeDevices.noMenuOpen);
    activeDevices = now;
    for (ActionSet* set : GetAllSets()) set->Update();
}

}  // namespace brawl::engine
