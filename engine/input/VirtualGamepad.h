#pragma once
#include "engine/input/Controls.h"
#include "engine/types/Vector.h"

struct _SDL_Joystick;

namespace brawl::engine {

/// A simulated gamepad for scripts and tests. The game treats it like any other gamepad. It is disconnected when this
/// object is destroyed.
class SCRIPT VirtualGamepad {
public:
    SCRIPT VirtualGamepad();
    ~VirtualGamepad();
    VirtualGamepad(const VirtualGamepad&) = delete;
    VirtualGamepad& operator=(const VirtualGamepad&) = delete;

    /// Pushes a button or trigger. `value` runs from 0 (released) to 1 (fully pushed).
    SCRIPT void Push(GamepadControl control, float value = 1);
    SCRIPT void SetLeftStick(Vector2 position);
    SCRIPT void SetRightStick(Vector2 position);

private:
    _SDL_Joystick* device = nullptr;
};

}  // namespace brawl::engine
