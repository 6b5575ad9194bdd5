/*
 * Attaches a virtual joystick to SDL and writes to its axes and buttons, so that simulated input
 * arrives through SDL like that of a real gamepad. The constructor opens the device, the setters
 * convert values to SDL's ranges, and the destructor detaches it.
 */
#include "engine/input/VirtualGamepad.h"

#include <SDL2/SDL.h>

#include <stdexcept>
#include <string>

namespace brawl::engine {

// Device indices shift when other gamepads come or go, but the instance id stays, so the index is
// looked up just before it is needed.
static int FindDeviceIndex(SDL_JoystickID id) {
    for (int i = 0; i < SDL_NumJoysticks(); ++i)
        if (SDL_JoystickGetDeviceInstanceID(i) == id) return i;
    return -1;
}

VirtualGamepad::VirtualGamepad() {
    SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1");  // during a test, the window has no focus
    SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER);
    int index = SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_GAMECONTROLLER, SDL_CONTROLLER_AXIS_MAX,
                                          SDL_CONTROLLER_BUTTON_MAX, 0);
    device = index < 0 ? nullptr : SDL_JoystickOpen(index);
    if (!device) throw std::runtime_error(std::string("can't create a virtual gamepad: ") + SDL_GetError());
    // An axis value of 0 would be a half-pulled trigger, so both are set to the lowest value.
    Push(GamepadControl::LeftTrigger, 0);
    Push(GamepadControl::RightTrigger, 0);
}

VirtualGamepad::~VirtualGamepad() {
    // Once the subsystem has ended, SDL has already closed the device. Otherwise the id must be
    // read before the handle is closed.
    if (SDL_WasInit(SDL_INIT_GAMECONTROLLER)) {
        SDL_JoystickID id = SDL_JoystickInstanceID(device);
        SDL_JoystickClose(device);
        SDL_JoystickDetachVirtual(FindDeviceIndex(id));
    }
    SDL_QuitSubSystem(SDL_INIT_GAMECONTROLLER);
}

void VirtualGamepad::Push(GamepadControl control, float value) {
    if (control == GamepadControl::LeftTrigger || control == GamepadControl::RightTrigger) {
        int axis =
            control == GamepadControl::LeftTrigger ? SDL_CONTROLLER_AXIS_TRIGGERLEFT : SDL_CONTROLLER_AXIS_TRIGGERRIGHT;
        // The lowest value of the axis means that the trigger is released.
        SDL_JoystickSetVirtualAxis(device, axis, static_cast<Sint16>(Clamp01(value) * 65535 - 32768));
    } else if (control <= GamepadControl::PadRight) {
        // The number of the control is used directly as SDL's button number, so the order of
        // `GamepadControl` up to `PadRight` must match SDL's. Later controls, apart from the
        // triggers, are ignored.
        SDL_JoystickSetVirtualButton(device, static_cast<int>(control), value >= 0.5f ? SDL_PRESSED : SDL_RELEASED);
    }
}

// The y axis must directly follow the x axis in SDL's numbering. SDL's y points down, so the
// position (0, 1) is written as 0 and -32767.
static void SetStick(SDL_Joystick* device, int axis, Vector2 position) {
    SDL_JoystickSetVirtualAxis(device, axis, static_cast<Sint16>(Clamp(position.x, -1, 1) * 32767));
    SDL_JoystickSetVirtualAxis(device, axis + 1, static_cast<Sint16>(Clamp(-position.y, -1, 1) * 32767));
}

void VirtualGamepad::SetLeftStick(Vector2 position) { SetStick(device, SDL_CONTROLLER_AXIS_LEFTX, position); }

void VirtualGamepad::SetRightStick(Vector2 position) { SetStick(device, SDL_CONTROLLER_AXIS_RIGHTX, position); }

}  // namespace brawl::engine
