#pragma once
#include <string>
#include <vector>

#include "engine/types/Script.h"

struct SDL_Window;

namespace brawl::engine {

class Picture;

/// The game's only window, with its OpenGL context. In headless mode, it exists only in memory, but behaves in the same
/// way.
class SCRIPT Window {
public:
    struct Size {
        int width = 1280, height = 720;
        bool operator==(const Size&) const = default;
    };

    /// Opens the window. Throws an exception with the reason if there is no display or no OpenGL 3.3.
    static void Open(Size size, bool headless);
    static void Close();
    static bool get_isOpen();
    /// Shows the drawn frame on the screen. Waits for the display if vertical sync is on.
    static void ShowDrawnFrame();

    SCRIPT static void set_title(const std::string& title);
    /// Sets the icon that the desktop shows for the window, for example in the task bar.
    static void set_icon(const Picture& picture);
    /// Returns the width in pixels. All screen positions are in pixels from the lower left corner.
    SCRIPT static int get_width();
    SCRIPT static int get_height();
    SCRIPT static void SetResolution(int width, int height, bool fullscreen);
    /// Returns the resolutions that the display supports, without duplicates. The narrowest comes first.
    static std::vector<Size> get_resolutions();
    SCRIPT static bool get_fullscreen();
    /// Covers the whole display, or returns to a window with its previous size.
    SCRIPT static void set_fullscreen(bool isFullscreen);
    /// Returns whether the window receives keyboard input.
    SCRIPT static bool get_focused();
    static bool get_minimized();
    /// Returns how many pictures the display shows per second.
    static int get_refreshRate();
    SCRIPT static bool get_verticalSync();
    SCRIPT static void set_verticalSync(bool isEnabled);
    /// Returns whether `ShowDrawnFrame` waits for the display. It doesn't while the window is in the background, even
    /// if vertical sync is on. Under Wayland, each frame of a hidden window would take a second. The game would almost
    /// stop, which the other players of an online match would notice.
    static bool get_waitsForDisplay();

    static SDL_Window* get_handle();
};

}  // namespace brawl::engine
