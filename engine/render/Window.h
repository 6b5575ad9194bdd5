#pragma once
#include <string>
#include <vector>

#include "engine/types/Script.h"

struct SDL_Window;

namespace brawl::engine {

/// The game's one window with its OpenGL context. Headless, it is a picture in memory that behaves the same.
class SCRIPT Window {
public:
    struct Size {
        int width = 1280, height = 720;
    };

    /// Throws with the system's reason when there is no display or no OpenGL 3.3.
    static void Open(Size size, bool headless);
    static void Close();
    static bool get_open();
    /// Shows what was drawn; waits for the display when vertical sync is on.
    static void Show();

    SCRIPT static void set_title(const std::string& to);
    /// In pixels, the unit of all screen positions. They count from the lower left corner.
    SCRIPT static int get_width();
    SCRIPT static int get_height();
    SCRIPT static void SetResolution(int width, int height, bool fullscreen);
    /// Those that the display knows, each once, the narrowest first.
    static std::vector<Size> get_resolutions();
    SCRIPT static bool get_fullscreen();
    /// As large as the display is. Off again, the window is as before.
    SCRIPT static void set_fullscreen(bool to);
    /// Whether the player's keys go to the game.
    SCRIPT static bool get_focused();
    SCRIPT static bool get_verticalSync();
    SCRIPT static void set_verticalSync(bool to);

    static SDL_Window* get_handle();
};

}  // namespace brawl::engine
