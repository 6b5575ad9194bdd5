#pragma once
#include <SDL2/SDL_scancode.h>

#include <variant>

#include "engine/types/Script.h"

namespace brawl::engine {

/// The keys, named after their positions on an American keyboard. W, A, S and D are therefore next to each other on
/// every keyboard.
enum class SCRIPT Key {
    None = SDL_SCANCODE_UNKNOWN,
    // clang-format off
    A = SDL_SCANCODE_A, B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z,
    Digit1 = SDL_SCANCODE_1, Digit2, Digit3, Digit4, Digit5, Digit6, Digit7, Digit8, Digit9, Digit0,
    F1 = SDL_SCANCODE_F1, F2, F3, F4, F5, F6, F7, F8, F9, F10, F11, F12,
    // clang-format on
    Return = SDL_SCANCODE_RETURN,
    Escape = SDL_SCANCODE_ESCAPE,
    Backspace = SDL_SCANCODE_BACKSPACE,
    Tab = SDL_SCANCODE_TAB,
    Space = SDL_SCANCODE_SPACE,
    Minus = SDL_SCANCODE_MINUS,
    Equals = SDL_SCANCODE_EQUALS,
    BackQuote = SDL_SCANCODE_GRAVE,
    Insert = SDL_SCANCODE_INSERT,
    Delete = SDL_SCANCODE_DELETE,
    Home = SDL_SCANCODE_HOME,
    End = SDL_SCANCODE_END,
    PageUp = SDL_SCANCODE_PAGEUP,
    PageDown = SDL_SCANCODE_PAGEDOWN,
    LeftArrow = SDL_SCANCODE_LEFT,
    RightArrow = SDL_SCANCODE_RIGHT,
    UpArrow = SDL_SCANCODE_UP,
    DownArrow = SDL_SCANCODE_DOWN,
    KeypadEnter = SDL_SCANCODE_KP_ENTER,
    LeftControl = SDL_SCANCODE_LCTRL,
    LeftShift = SDL_SCANCODE_LSHIFT,
    LeftAlt = SDL_SCANCODE_LALT,
    RightControl = SDL_SCANCODE_RCTRL,
    RightShift = SDL_SCANCODE_RSHIFT,
    RightAlt = SDL_SCANCODE_RALT,
};

enum class SCRIPT MouseControl { Left, Right, Middle, Back, Forward, MoveLeft, MoveRight, MoveUp, MoveDown };

/// The buttons and stick directions of a gamepad, named after their positions, because manufacturers use different
/// names. For example, the bottom face button is called A, B or cross.
enum class SCRIPT GamepadControl {
    BottomFace,
    RightFace,
    LeftFace,
    TopFace,
    View,
    Home,
    Menu,
    LeftStickButton,
    RightStickButton,
    LeftBumper,
    RightBumper,
    PadUp,
    PadDown,
    PadLeft,
    PadRight,
    LeftTrigger,
    RightTrigger,
    LeftStickLeft,
    LeftStickRight,
    LeftStickUp,
    LeftStickDown,
    RightStickLeft,
    RightStickRight,
    RightStickUp,
    RightStickDown,
};
constexpr int kGamepadControls = static_cast<int>(GamepadControl::RightStickDown) + 1;

/// A key, mouse control or gamepad control to which an action can be bound.
using Binding = std::variant<Key, MouseControl, GamepadControl>;

enum class SCRIPT InputKind { None, Keyboard, Mouse, Gamepad };

}  // namespace brawl::engine
