#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/input/ControlState.h"
#include "engine/input/Controls.h"
#include "engine/input/Gamepad.h"
#include "engine/types/Vector.h"

struct SDL_Window;
union SDL_Event;

namespace brawl::engine {

enum class SCRIPT TouchPhase { Began, Moved, Stationary, Ended, Cancelled };

/// A finger on the touchscreen. When the finger is lifted, the touch stays in the list for one more frame.
struct SCRIPT Touch {
    SCRIPT int64_t id = 0;
    SCRIPT TouchPhase phase = TouchPhase::Began;
    SCRIPT Vector2 position;
    SCRIPT bool movesMouse = false;  ///< the first finger also controls the mouse pointer and the left mouse button
};

/// The state of the keyboard, mouse, touchscreen and gamepads. It changes only once in each game frame: after the fixed
/// steps, and before the `Update` callbacks. Positions are in pixels from the lower left corner of the window.
class SCRIPT Input {
public:
    /// Reads all input since the last game frame. Must be called in each game frame, before the `Update` callbacks.
    static void ReadEvents();

    /// Adds a function that is called for each event of SDL. Returns a number with which the function can be removed
    /// again.
    static int AddEventListener(std::function<void(const SDL_Event&)> listener);
    static void RemoveEventListener(int listenerId);
    /// Sets the window to which positions refer, and in which the mouse pointer can be confined.
    static void SetWindow(SDL_Window* window);

    // --- Keyboard
    SCRIPT static const ControlState& Get(Key key);
    SCRIPT static bool IsHeld(Key key) { return Get(key).get_isHeld(); }
    SCRIPT static bool WasPressed(Key key) { return Get(key).get_wasPressed(); }
    SCRIPT static bool WasReleased(Key key) { return Get(key).get_wasReleased(); }
    /// Returns the label of a key on the player's keyboard. `Key` only describes its position, and the letter at this
    /// position depends on the keyboard layout.
    SCRIPT static std::string GetKeyLabel(Key key);
    /// Returns the key with this letter on the player's keyboard. If no key has this letter, returns the key that has
    /// it on an American keyboard.
    SCRIPT static Key FindKeyByLabel(const std::string& label);
    /// Returns whether any key was pressed in this frame.
    SCRIPT static bool get_anyKeyPressed();
    /// Returns the text that was typed in this frame.
    SCRIPT static const std::string& get_text();
    /// Removes the text of all keys that are held now from `get_text`, until they are pressed again. Without this, a
    /// key for running would write into an input field that is selected while the player still holds it.
    static void IgnoreTextOfHeldKeys();
    /// Returns the unfinished text of an input method, for example for Chinese. Once it is finished, `get_text` returns
    /// it.
    SCRIPT static const std::string& get_composition();
    /// Clears the unfinished text. Call this function after the text was inserted, or if it isn't needed any more. Some
    /// input methods send it again later, perhaps only when another input field is selected. `get_text` then ignores
    /// it.
    static void ClearComposition();
    /// Sets the position of the text cursor, so that an input method can show its window beside it.
    static void PlaceInputMethodWindow(Rect cursorArea);

    // --- Mouse. The first finger on the touchscreen also controls the mouse pointer and the left button.
    static const ControlState& Get(MouseControl control);
    SCRIPT static bool IsMouseHeld(int button) { return Get(static_cast<MouseControl>(button)).get_isHeld(); }
    SCRIPT static bool WasMousePressed(int button) { return Get(static_cast<MouseControl>(button)).get_wasPressed(); }
    SCRIPT static bool WasMouseReleased(int button) { return Get(static_cast<MouseControl>(button)).get_wasReleased(); }
    SCRIPT static Vector2 get_mousePosition();
    /// Returns by how many notches the wheel was turned in this frame. y is positive if it was turned away from the
    /// player.
    SCRIPT static Vector2 get_wheel();
    /// If true, the mouse pointer can't leave the window.
    SCRIPT static void set_pointerConfined(bool isConfined);
    SCRIPT static bool get_pointerConfined();

    // --- Touchscreen
    /// Returns all touches. The finger that touched the screen first comes first.
    SCRIPT static const std::vector<Touch>& get_touches();
    /// Returns whether the player last used the touchscreen, and not the mouse, a key or a button.
    SCRIPT static bool get_usesFingers();

    // --- Gamepads
    /// Returns the connected gamepads, in the order in which they were first connected.
    SCRIPT static std::vector<std::shared_ptr<Gamepad>> get_gamepads();
    /// Returns the gamepad that was used last. The result is empty if no gamepad is connected.
    SCRIPT static std::shared_ptr<Gamepad> get_activeGamepad();

    // --- All devices
    /// Returns whether any key, button or touch is held.
    SCRIPT static bool get_anyHeld();
    /// Returns whether the player has tried to close the window since the last game frame.
    static bool get_quitRequested();
    /// Returns the state of a key or of another control. For a gamepad control, all gamepads are combined.
    static ControlState GetBindingState(const Binding& binding);

    // --- Simulated input for scripts and tests. It takes effect in the next game frame.
    SCRIPT static void SendKey(Key key, bool isDown);
    SCRIPT static void SendText(const std::string& text);
    SCRIPT static void SendUnfinishedText(const std::string& text);
    SCRIPT static void SendMouseButton(int button, bool isDown);
    SCRIPT static void SendMousePosition(Vector2 position);
    SCRIPT static void SendWheel(Vector2 notches);
    SCRIPT static void SendTouch(int fingerId, TouchPhase phase, Vector2 position);

private:
    friend class ActionSet;
    /// Returns all gamepads, even if they are disconnected. Buttons that were held on a disconnected gamepad must still
    /// be reported as released.
    static const std::vector<std::shared_ptr<Gamepad>>& GetAllGamepads();
    static void UpdateFromEvent(const SDL_Event& event);
    static void ConnectNewGamepads();
    static void ConnectGamepad(int deviceIndex);
    static std::shared_ptr<Gamepad> FindGamepad(int connectionId);
};

}  // namespace brawl::engine
