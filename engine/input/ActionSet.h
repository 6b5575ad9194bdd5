#pragma once
#include <initializer_list>
#include <memory>
#include <string>
#include <vector>

#include "engine/input/ControlState.h"
#include "engine/input/Controls.h"
#include "engine/input/Gamepad.h"
#include "engine/types/Vector.h"

namespace brawl::engine {

/// Something that a player can do, such as jumping. An action can be bound to several keys, buttons and sticks, and
/// takes the value of the one that is pushed the most.
class SCRIPT Action : public ControlState {
public:
    explicit Action(std::string name) : name(std::move(name)) {}

    SCRIPT const std::string& get_name() const { return name; }
    /// Sets the value until the next game frame reads the devices, which happens after its fixed steps.
    SCRIPT void set_value(float to) { value = to; }

private:
    friend class ActionSet;

    std::string name;
    std::vector<Binding> bindings;
};

/// Combines four actions into a stick. Right and up are positive. The length is at most 1, even for diagonal
/// directions.
class SCRIPT TwoAxisAction {
public:
    TwoAxisAction(std::shared_ptr<Action> left, std::shared_ptr<Action> right, std::shared_ptr<Action> down,
                  std::shared_ptr<Action> up);

    SCRIPT Vector2 get_Value() const { return value; }
    /// Sets the position until the next game frame reads the devices, which happens after its fixed steps.
    SCRIPT void set_Value(Vector2 to) { value = to; }
    SCRIPT float get_X() const { return value.x; }
    SCRIPT void set_X(float to) { value.x = to; }
    SCRIPT float get_Y() const { return value.y; }
    SCRIPT void set_Y(float to) { value.y = to; }

private:
    friend class ActionSet;
    void Update();

    std::shared_ptr<Action> left, right, down, up;
    Vector2 value;
};

/// All actions of one player. Subclasses create the actions in their constructor. If two people play on the same
/// computer, their sets have different bindings (one for the keyboard) or different gamepads.
class SCRIPT ActionSet {
public:
    ActionSet();
    virtual ~ActionSet();
    ActionSet(const ActionSet&) = delete;
    ActionSet& operator=(const ActionSet&) = delete;

    /// Binds an action to keys, buttons or stick directions. If one of them is already held, it only counts as pressed
    /// after it was released.
    void Bind(Action& action, std::initializer_list<Binding> bindings);
    SCRIPT std::shared_ptr<Action> Find(const std::string& actionName) const;

    /// Returns the only gamepad that this set uses. If it is empty, the set uses all gamepads that aren't in `ignored`.
    SCRIPT std::shared_ptr<Gamepad> get_device() const { return device; }
    SCRIPT void set_device(std::shared_ptr<Gamepad> gamepad);
    SCRIPT std::vector<std::shared_ptr<Gamepad>> ignored;  ///< gamepads of other players
    bool UsesGamepad(const std::shared_ptr<Gamepad>& gamepad) const;
    /// Returns whether the player performs any action in this frame.
    SCRIPT bool get_isUsed() const;
    /// Returns the kind of device that this player used last.
    SCRIPT InputKind get_lastInput() const { return lastInput; }
    /// Returns the gamepad that this player used last, or an empty pointer if the player hasn't used one yet.
    SCRIPT std::shared_ptr<Gamepad> get_lastGamepad() const { return lastGamepad; }

protected:
    std::shared_ptr<Action> CreateAction(std::string actionName);
    std::shared_ptr<TwoAxisAction> CreateTwoAxisAction(std::shared_ptr<Action> left, std::shared_ptr<Action> right,
                                                       std::shared_ptr<Action> down, std::shared_ptr<Action> up);

private:
    friend class Input;
    static void UpdateAllSets();
    void Update();
    ControlState ReadActionState(const Action& action);

    std::vector<std::shared_ptr<Action>> actions;
    std::vector<std::shared_ptr<TwoAxisAction>> axes;
    std::shared_ptr<Gamepad> device, lastGamepad;
    InputKind lastInput = InputKind::None;
};

}  // namespace brawl::engine
