/*
 * Connects one gamepad to SDL and turns its events into control values. `IsGamepad` decides
 * whether a device qualifies, and `TryConnect` opens it, also when it comes back after
 * `Disconnect`. Button and axis events arrive in `UpdateFromEvent`, which passes them to the
 * shared `controls`. The getters for sticks and buttons show the new values only after
 * `UpdateFrameValues`, which therefore has to follow the events of a frame.
 */
#include "engine/input/Gamepad.h"

#include <SDL2/SDL.h>

#include <algorithm>

namespace brawl::engine {

// `UpdateFromEvent` uses SDL's button number directly as an index into `controls`, so both orders
// must match.
static_assert(static_cast<int>(GamepadControl::PadRight) == SDL_CONTROLLER_BUTTON_DPAD_RIGHT,
              "buttons are numbered as SDL does");

static std::string GetDeviceGuid(int deviceIndex) {
    // A GUID has 32 hexadecimal digits, followed by the terminating null.
    char guid[33];
    SDL_JoystickGetGUIDString(SDL_JoystickGetDeviceGUID(deviceIndex), guid, sizeof guid);
    return guid;
}

/// Tells SDL the meaning of a gamepad's buttons. SDL doesn't know many cheap gamepads, but most of them have the same
/// order of buttons. Returns false for devices that can't be gamepads, such as steering wheels, and keyboards that
/// pretend to be joysticks.
static bool AssumeUsualButtons(int deviceIndex) {
    if (SDL_JoystickGetDeviceType(deviceIndex) != SDL_JOYSTICK_TYPE_UNKNOWN) return false;
    SDL_Joystick* device = SDL_JoystickOpen(deviceIndex);
    int buttons = SDL_JoystickNumButtons(device), axes = SDL_JoystickNumAxes(device);
    SDL_JoystickClose(device);
    // The mapping below refers to buttons 0 to 9 and axes 0 and 1, so a device needs at least
    // these.
    if (buttons < 10 || buttons > 16 || axes < 2 || axes > 6) return false;
    std::string mapping = GetDeviceGuid(deviceIndex) +
                          ",*,a:b2,b:b1,x:b3,y:b0,leftshoulder:b4,rightshoulder:b5,lefttrigger:b6,righttrigger:b7,"
                          "back:b8,start:b9,dpup:h0.1,dpright:h0.2,dpdown:h0.4,dpleft:h0.8,leftx:a0,lefty:a1,";
    // With two or three axes, the right stick stays without a mapping.
    if (axes >= 4) mapping += axes == 4 ? "rightx:a2,righty:a3," : "rightx:a3,righty:a4,";
    // SDL returns 1 for a new mapping, 0 for an updated one and -1 for an error.
    return SDL_GameControllerAddMapping(mapping.c_str()) >= 0;
}

bool Gamepad::IsGamepad(int deviceIndex) {
    // The second query sees the mapping that `AssumeUsualButtons` has just added.
    return SDL_IsGameController(deviceIndex) || (AssumeUsualButtons(deviceIndex) && SDL_IsGameController(deviceIndex));
}

// `identity` and `type` must be set before `TryConnect`, which compares the device with them. If
// opening fails, the object stays detached.
Gamepad::Gamepad(int deviceIndex)
    : identity(GetDeviceGuid(deviceIndex)), type(SDL_GameControllerTypeForIndex(deviceIndex)) {
    TryConnect(deviceIndex);
}

Gamepad::~Gamepad() { Disconnect(); }

bool Gamepad::TryConnect(int deviceIndex, bool acceptsOtherConnection) {
    const std::string newIdentity = GetDeviceGuid(deviceIndex);
    // Two gamepads of unknown type may have nothing in common, so only their GUIDs can match.
    bool hasSameType = type != SDL_CONTROLLER_TYPE_UNKNOWN && type == SDL_GameControllerTypeForIndex(deviceIndex);
    // The GUID of a gamepad with a cable begins with 03. If both GUIDs do, the connection hasn't changed, so different
    // GUIDs mean different models.
    bool keepsCable = identity.starts_with("03") && newIdentity.starts_with("03");
    bool isSame = identity == newIdentity || (acceptsOtherConnection && hasSameType && !keepsCable);
    if (device || !isSame) return false;
    device = SDL_GameControllerOpen(deviceIndex);
    if (!device) return false;
    // Events carry this id. The device index can change when other devices come or go.
    id = SDL_JoystickInstanceID(SDL_GameControllerGetJoystick(device));
    const char* known = SDL_GameControllerName(device);
    name = known ? known : "Gamepad";
    return true;
}

GamepadStyle Gamepad::get_style() const {
    switch (type) {
        case SDL_CONTROLLER_TYPE_PS3:
        case SDL_CONTROLLER_TYPE_PS4:
        case SDL_CONTROLLER_TYPE_PS5: return GamepadStyle::Sony;
        case SDL_CONTROLLER_TYPE_NINTENDO_SWITCH_PRO:
        case SDL_CONTROLLER_TYPE_NINTENDO_SWITCH_JOYCON_LEFT:
        case SDL_CONTROLLER_TYPE_NINTENDO_SWITCH_JOYCON_RIGHT:
        case SDL_CONTROLLER_TYPE_NINTENDO_SWITCH_JOYCON_PAIR: return GamepadStyle::Nintendo;
    }
    return GamepadStyle::Microsoft;
}

void Gamepad::Disconnect() {
    // When SDL shuts down its controller subsystem, it closes the controllers itself, so the
    // pointer is only dropped then.
    if (device && SDL_WasInit(SDL_INIT_GAMECONTROLLER)) SDL_GameControllerClose(device);
    device = nullptr;
    id = -1;
    axes.fill(0);
    // `Set` leaves the frame values alone, so that the next frame update reports held buttons as
    // released.
    for (Control& control : controls) control.Set(0);
}

void Gamepad::UpdateFromEvent(const SDL_Event& event) {
    if (event.type != SDL_CONTROLLERAXISMOTION) {
        // Higher SDL button numbers would hit the triggers and sticks, which follow the buttons in
        // `controls`.
        if (event.cbutton.button <= SDL_CONTROLLER_BUTTON_DPAD_RIGHT)
            controls[event.cbutton.button].Set(event.cbutton.state == SDL_PRESSED ? 1 : 0);
        return;
    }
    if (event.caxis.axis >= axes.size()) return;
    // SDL's range is -32768 to 32767, so the lowest value would end up slightly below -1.
    axes[event.caxis.axis] = std::max(event.caxis.value / 32767.0f, -1.0f);
    switch (event.caxis.axis) {
        case SDL_CONTROLLER_AXIS_LEFTX:
        // An event brings only one axis, so the other one comes from `axes`. SDL's y axis points
        // down.
        case SDL_CONTROLLER_AXIS_LEFTY: return SetStick(GamepadControl::LeftStickLeft, axes[0], -axes[1]);
        case SDL_CONTROLLER_AXIS_RIGHTX:
        case SDL_CONTROLLER_AXIS_RIGHTY: return SetStick(GamepadControl::RightStickLeft, axes[2], -axes[3]);
        case SDL_CONTROLLER_AXIS_TRIGGERLEFT:
            return controls[static_cast<int>(GamepadControl::LeftTrigger)].Set(std::max(axes[4], 0.0f));
        case SDL_CONTROLLER_AXIS_TRIGGERRIGHT:
            return controls[static_cast<int>(GamepadControl::RightTrigger)].Set(std::max(axes[5], 0.0f));
    }
}

// For example, x = 0.3 and y = 0.4 have length 0.5, which is rescaled to (0.5 - 0.2) / 0.75 = 0.4.
// This sets right to 0.24, up to 0.32 and the other two directions to 0.
void Gamepad::SetStick(GamepadControl leftDirection, float x, float y) {
    Vector2 position(x, y);
    float length = position.get_magnitude();
    // The dead zone is a circle. A separate dead zone for each axis would change the direction of small diagonal
    // pushes.
    position = length > kDeadZone ? position / length * Clamp01((length - kDeadZone) / (kFullyPushedFrom - kDeadZone))
                                  : Vector2();
    // `GamepadControl` lists the directions of each stick in this order: left, right, up, down.
    Control* directions = &controls[static_cast<int>(leftDirection)];
    directions[0].Set(std::max(-position.x, 0.0f));
    directions[1].Set(std::max(position.x, 0.0f));
    directions[2].Set(std::max(position.y, 0.0f));
    directions[3].Set(std::max(-position.y, 0.0f));
}

void Gamepad::UpdateFrameValues() {
    for (Control& control : controls) control.UpdateFrameValue();
}

static Vector2 GetStickPosition(const Control* directions) {
    return {directions[1].get_value() - directions[0].get_value(),
            directions[2].get_value() - directions[3].get_value()};
}

Vector2 Gamepad::get_leftStick() const {
    return GetStickPosition(&controls[static_cast<int>(GamepadControl::LeftStickLeft)]);
}

Vector2 Gamepad::get_rightStick() const {
    return GetStickPosition(&controls[static_cast<int>(GamepadControl::RightStickLeft)]);
}

bool Gamepad::get_anyButton() const {
    // This relies on `GamepadControl` listing all buttons and triggers before the first stick
    // direction.
    return std::any_of(controls.begin(), controls.begin() + static_cast<int>(GamepadControl::LeftStickLeft),
                       [](const Control& control) { return control.get_isHeld(); });
}

bool Gamepad::get_isUsed() const { return std::ranges::any_of(controls, &Control::get_isHeld); }

void Gamepad::Rumble(float heavyMotor, float lightMotor, float seconds) {
    if (!device) return;
    // Without the clamping, strengths outside 0 to 1 wouldn't fit into 16 bits. A strength of 0.5
    // becomes 32767.
    auto toMotorSpeed = [](float strength) { return static_cast<Uint16>(Clamp01(strength) * 0xffff); };
    // SDL expects unsigned milliseconds, so 0.25 seconds become 250, and negative durations count
    // as 0.
    SDL_GameControllerRumble(device, toMotorSpeed(heavyMotor), toMotorSpeed(lightMotor),
                             static_cast<Uint32>(std::max(seconds, 0.0f) * 1000));
}

}  // namespace brawl::engine
