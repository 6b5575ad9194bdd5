#pragma once

union SDL_Event;

namespace brawl::engine {

class Painter;

/// The user interface of the debugging tools. Components describe it in their `DrawGui` callback with the functions of
/// imgui.h. The game loop begins a frame before these callbacks, and ends it after them.
class Gui {
public:
    static void Open();
    static void Close();
    static void HandleEvent(const SDL_Event& event);

    static void BeginFrame();
    static void EndFrame();
    /// Draws the interface that was described in the last game frame. `screenHeight` is the height of the screen in
    /// pixels.
    static void Paint(Painter& painter, int screenHeight);

    /// Returns whether a debugging tool uses the mouse. The game must then ignore the mouse.
    static bool get_wantsMouse();
    /// Returns whether a debugging tool uses the keyboard. The game must then ignore the keyboard.
    static bool get_wantsKeyboard();
};

}  // namespace brawl::engine
