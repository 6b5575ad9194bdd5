#pragma once
#include <array>
#include <string>

#include "engine/input/ControlState.h"
#include "engine/input/Controls.h"
#include "engine/types/Vector.h"

struct _SDL_GameController;
union SDL_Event;

namespace brawl::engine {

/// The manufacturer whose names are printed on the buttons of a gamepad. `Microsoft` also stands for unknown gamepads.
enum class SCRIPT GamepadStyle { Microsoft, Sony, Nintendo };

/// A game controller. If it is disconnected, all its buttons count as released. If it or another gamepad of the same
/// model is connected later, the same object represents this gamepad, so that the player can continue.
class SCRIPT Gamepad {
public:
    static constexpr float kDeadZone = 0.2f;  ///< a stick counts as centered up to this distance from its center
    /// A stick counts as fully pushed from this distance on, because worn sticks don't reach 1.
    static constexpr float kFullyPushedFrom = 0.95f;

    explicit Gamepad(int deviceIndex);
    ~Gamepad();
    Gamepad(const Gamepad&) = delete;
    Gamepad& operator=(const Gamepad&) = delete;

    SCRIPT std::string get_name() const { return name; }
    SCRIPT GamepadStyle get_style() const;
    SCRIPT bool get_isAttached() const { return device; }

    SCRIPT const ControlState& Get(GamepadControl control) const { return controls[static_cast<int>(control)]; }
    /// Returns the position of the left stick. Up and right are positive, and the length is at most 1.
    SCRIPT Vector2 get_leftStick() const;
    SCRIPT Vector2 get_rightStick() const;
    /// Returns whether any button or trigger is held. The sticks don't count.
    SCRIPT bool get_anyButton() const;
    /// Returns whether the player uses any button, trigger or stick. Worn sticks don't return to their center exactly,
    /// so small pushes don't count.
    bool get_isUsed() const;

    /// Makes the gamepad vibrate. `heavyMotor` is the strength of the slow, heavy motor, and `lightMotor` that of the
    /// fast, light motor, both from 0 to 1. Does nothing if the gamepad has no motors.
    SCRIPT void Rumble(float heavyMotor, float lightMotor, float seconds);

private:
    friend class Input;

    /// Returns whether the SDL device with this index can be used as a gamepad.
    static bool IsGamepad(int deviceIndex);
    /// Opens the SDL device with this index if this object is disconnected and belongs to the same model of gamepad.
    /// Otherwise returns false. With `acceptsOtherConnection`, also accepts a gamepad that may have changed from
    /// Bluetooth to a cable, or back.
    bool TryConnect(int deviceIndex, bool acceptsOtherConnection = false);
    void Disconnect();
    void UpdateFromEvent(const SDL_Event& event);
    /// Moves a stick. `leftDirection` selects it: `LeftStickLeft` or `RightStickLeft`.
    void SetStick(GamepadControl leftDirection, float x, float y);
    void UpdateFrameValues();

    _SDL_GameController* device = nullptr;
    int id = -1;                  // SDL's id of the current connection; -1: disconnected
    std::string name, identity;   // `identity` is SDL's GUID, which is the same for all gamepads of a model
    int type;                     // SDL's type, which doesn't depend on the connection, but covers several models
    std::array<float, 6> axes{};  // last positions that SDL reported, from -1 to 1
    std::array<Control, kGamepadControls> controls;
};

}  // namespace brawl::engine
