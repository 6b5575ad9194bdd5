#pragma once
#include <array>
#include <string>

#include "engine/input/Controls.h"
#include "engine/input/Push.h"
#include "engine/types/Vector.h"

struct _SDL_GameController;
union SDL_Event;

namespace brawl::engine {

/// A game controller. When it is pulled out everything on it is let go; plugged in again it is the same object, so
/// that its player goes on playing.
class SCRIPT Gamepad {
public:
    static constexpr float kDeadZone = 0.2f;  ///< of a stick's way, in every direction
    static constexpr float kFullAt = 0.95f;   ///< worn sticks don't reach their end

    explicit Gamepad(int deviceIndex);
    ~Gamepad();
    Gamepad(const Gamepad&) = delete;
    Gamepad& operator=(const Gamepad&) = delete;

    SCRIPT std::string get_name() const { return name; }
    SCRIPT bool get_isAttached() const { return device; }

    SCRIPT const Push& Get(GamepadControl control) const { return controls[static_cast<int>(control)]; }
    /// Up and right are positive; no longer than 1.
    SCRIPT Vector2 get_leftStick() const;
    SCRIPT Vector2 get_rightStick() const;
    /// Any button or trigger; the sticks don't count.
    SCRIPT bool get_anyButton() const;

    /// The slow, heavy motor and the fast, light one, each 0 to 1. Does nothing on a device without motors.
    SCRIPT void Rumble(float heavy, float light, float seconds);

private:
    friend class Input;

    /// Takes over the device at that index if it is the one this object stood for.
    bool Attach(int deviceIndex);
    void Detach();
    void Handle(const SDL_Event& event);
    void SetStick(GamepadControl left, float x, float y);
    void NextFrame();

    _SDL_GameController* device = nullptr;
    int id = -1;  // SDL's number of this connection
    std::string name, identity;
    std::array<float, 6> axes{};  // as reported, -1 to 1
    std::array<Control, kGamepadControls> controls;
};

}  // namespace brawl::engine
