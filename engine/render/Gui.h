#pragma once

union SDL_Event;

namespace brawl::engine {

class Painter;

/// The immediate interface of the debugging tools. Components write it in their `Gui()` callback with the functions of
/// `imgui.h`; the loop calls `Begin` before those callbacks and `End` after them, once per game frame.
class Gui {
public:
    static void Open();
    static void Close();
    static void HandleEvent(const SDL_Event& event);

    static void Begin();
    static void End();
    /// What the last frame wrote.
    static void Paint(Painter& painter, int height);

    /// The pointer or the keyboard belongs to a tool; the game should not react.
    static bool get_wantsMouse();
    static bool get_wantsKeyboard();
};

}  // namespace brawl::engine
