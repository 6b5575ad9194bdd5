#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/input/Controls.h"
#include "engine/input/Gamepad.h"
#include "engine/input/Push.h"
#include "engine/types/Vector.h"

struct SDL_Window;
union SDL_Event;

namespace brawl::engine {

enum class SCRIPT TouchPhase { Began, Moved, Stationary, Ended, Cancelled };

/// A finger on the screen. It stays in the list for the frame in which it was lifted.
struct SCRIPT Touch {
    SCRIPT int64_t id = 0;
    SCRIPT TouchPhase phase = TouchPhase::Began;
    SCRIPT Vector2 position;
    SCRIPT bool movesMouse = false;  ///< and holds its left button: the first finger does
};

/// What the players do: keyboard, mouse, touches and gamepads, as they stand in the current game frame. Asked twice in
/// a frame it gives the same answer. Positions are the window's pixels, counted from its lower left corner.
class SCRIPT Input {
public:
    /// Takes what happened since the last game frame.
    static void BeginFrame();

    /// Hears every event of the window system as it is taken; returns a number for `StopListening`.
    static int OnEvent(std::function<void(const SDL_Event&)> listener);
    static void StopListening(int listener);
    /// The window whose pixels are counted, and in which the pointer can be confined.
    static void SetWindow(SDL_Window* window);

    // --- Keyboard
    SCRIPT static const Push& Get(Key key);
    SCRIPT static bool IsHeld(Key key) { return Get(key).get_isHeld(); }
    SCRIPT static bool WasPressed(Key key) { return Get(key).get_wasPressed(); }
    SCRIPT static bool WasReleased(Key key) { return Get(key).get_wasReleased(); }
    /// What is printed on it: a key is a place, where other countries' keyboards have other letters.
    SCRIPT static std::string LabelOf(Key key);
    /// On which this letter is printed; the place that it has in America, if none of them shows it.
    SCRIPT static Key FindKey(const std::string& letter);
    /// Some key went down in this frame.
    SCRIPT static bool get_anyKeyPressed();
    /// What was typed in this frame.
    SCRIPT static const std::string& get_text();
    /// What an input method is putting together of the typed keys, before it counts as typed.
    SCRIPT static const std::string& get_composition();
    /// Where one types, so that the input method's window finds its place.
    static void SetTextPlace(Rect pixels);

    // --- Mouse. The first touch moves it and holds its left button, too.
    static const Push& Get(MouseControl control);
    SCRIPT static bool IsMouseHeld(int button) { return Get(static_cast<MouseControl>(button)).get_isHeld(); }
    SCRIPT static bool WasMousePressed(int button) { return Get(static_cast<MouseControl>(button)).get_wasPressed(); }
    SCRIPT static bool WasMouseReleased(int button) { return Get(static_cast<MouseControl>(button)).get_wasReleased(); }
    SCRIPT static Vector2 get_mousePosition();
    /// Notches turned in this frame; y is positive away from the player.
    SCRIPT static Vector2 get_wheel();
    /// Keeps the pointer inside the window.
    SCRIPT static void set_pointerConfined(bool to);
    SCRIPT static bool get_pointerConfined();

    // --- Touches, the first finger first
    SCRIPT static const std::vector<Touch>& get_touches();
    /// They were used last, and no button or key since.
    SCRIPT static bool get_usesFingers();

    // --- Gamepads
    /// Those that are plugged in, in the order in which they came.
    SCRIPT static std::vector<std::shared_ptr<Gamepad>> get_gamepads();
    /// The one used last; empty when none is plugged in.
    SCRIPT static std::shared_ptr<Gamepad> get_activeGamepad();

    // --- All of them
    /// Any key, button or touch is held.
    SCRIPT static bool get_anyHeld();
    /// The player closed the window.
    static bool get_quitRequested();
    /// What a binding reads now; all gamepads count as one.
    static Push Read(const Binding& binding);

    // --- Playing the player, for scripts and tests: seen from the next game frame on
    SCRIPT static void SendKey(Key key, bool down);
    SCRIPT static void SendText(const std::string& text);
    SCRIPT static void SendComposition(const std::string& text);
    SCRIPT static void SendMouseButton(int button, bool down);
    SCRIPT static void SendMousePosition(Vector2 position);
    SCRIPT static void SendWheel(Vector2 notches);
    SCRIPT static void SendTouch(int finger, TouchPhase phase, Vector2 position);

private:
    friend class ActionSet;
    /// Also those that were pulled out: what was held on them still has to be let go.
    static const std::vector<std::shared_ptr<Gamepad>>& KnownGamepads();
    static void Handle(const SDL_Event& event);
    static void AttachNew();
    static void Attach(int deviceIndex);
    static std::shared_ptr<Gamepad> FindGamepad(int id);
};

}  // namespace brawl::engine
