#pragma once
#include "engine/input/Controls.h"
#include "engine/types/Vector.h"

struct _SDL_Joystick;

namespace brawl::engine {

/// A gamepad that code plays on, for scripts and tests. The game sees it like any other, and sees it pulled out when
/// this object goes.
class SCRIPT VirtualGamepad {
public:
    SCRIPT VirtualGamepad();
    ~VirtualGamepad();
    VirtualGamepad(const VirtualGamepad&) = delete;
    VirtualGamepad& operator=(const VirtualGamepad&) = delete;

    /// Buttons and triggers, 0 to 1.
    SCRIPT void Push(GamepadControl control, float to = 1);
    SCRIPT void SetLeftStick(Vector2 to);
    SCRIPT void SetRightStick(Vector2 to);

private:
    _SDL_Joystick* device = nullptr;
};

}  // namespace brawl::engine
