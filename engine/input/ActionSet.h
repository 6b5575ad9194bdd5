#pragma once
#include <initializer_list>
#include <memory>
#include <string>
#include <vector>

#include "engine/input/Controls.h"
#include "engine/input/Gamepad.h"
#include "engine/input/Push.h"
#include "engine/types/Vector.h"

namespace brawl::engine {

/// Something a player can do, whatever it is bound to: as far pushed as the control that is pushed most.
class SCRIPT Action : public Push {
public:
    explicit Action(std::string name) : name(std::move(name)) {}

    SCRIPT const std::string& get_name() const { return name; }
    /// Holds until the next game frame, which reads the devices again.
    SCRIPT void set_value(float to) { value = to; }

private:
    friend class ActionSet;

    std::string name;
    std::vector<Binding> bindings;
};

/// Four actions as a stick: right and up are positive, and a diagonal is no longer than a straight push.
class SCRIPT TwoAxisAction {
public:
    TwoAxisAction(std::shared_ptr<Action> left, std::shared_ptr<Action> right, std::shared_ptr<Action> down,
                  std::shared_ptr<Action> up);

    SCRIPT Vector2 get_Value() const { return value; }
    /// What code writes holds until the next game frame, which reads the devices again.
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

/// The actions of one player. Sets for two players differ in their bindings (one listens to the keyboard) or in their
/// device (each has a gamepad of its own). Derive from it and create the actions in the constructor.
class SCRIPT ActionSet {
public:
    ActionSet();
    virtual ~ActionSet();
    ActionSet(const ActionSet&) = delete;
    ActionSet& operator=(const ActionSet&) = delete;

    /// A control that is already held counts as pressed only when it is pushed again.
    void Bind(Action& action, std::initializer_list<Binding> bindings);
    SCRIPT std::shared_ptr<Action> Find(const std::string& name) const;

    /// The one gamepad that this set listens to; empty = all but the ignored ones.
    SCRIPT std::shared_ptr<Gamepad> get_device() const { return device; }
    SCRIPT void set_device(std::shared_ptr<Gamepad> to);
    SCRIPT std::vector<std::shared_ptr<Gamepad>> ignored;  ///< those of other players
    bool Hears(const std::shared_ptr<Gamepad>& pad) const;
    /// Whether the player does anything in this frame.
    SCRIPT bool get_isUsed() const;
    /// What the player of this set used last.
    SCRIPT InputKind get_lastInput() const { return lastInput; }
    /// The gamepad among those that it listens to which was used last; empty before.
    SCRIPT std::shared_ptr<Gamepad> get_lastGamepad() const { return lastGamepad; }

protected:
    std::shared_ptr<Action> CreateAction(std::string name);
    std::shared_ptr<TwoAxisAction> CreateTwoAxisAction(std::shared_ptr<Action> left, std::shared_ptr<Action> right,
                                                       std::shared_ptr<Action> down, std::shared_ptr<Action> up);

private:
    friend class Input;
    static void UpdateAll();
    void Update();
    Push Read(const Action& action);

    std::vector<std::shared_ptr<Action>> actions;
    std::vector<std::shared_ptr<TwoAxisAction>> axes;
    std::shared_ptr<Gamepad> device, lastGamepad;
    InputKind lastInput = InputKind::None;
};

}  // namespace brawl::engine
