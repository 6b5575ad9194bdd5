#include "engine/render/Window.h"

#include <SDL2/SDL.h>
#include <fmt/format.h>

#include <algorithm>
#include <cctype>
#include <cstdlib>
#include <filesystem>
#include <stdexcept>
#include <string>

namespace brawl::engine {

namespace {

SDL_Window* window;
SDL_GLContext context;
bool verticalSync = true;

[[noreturn]] void Fail(const std::string& what) { throw std::runtime_error(what + ": " + SDL_GetError()); }

// Until the game says otherwise: the program's own name.
std::string ProgramName() {
    std::error_code ignored;
    std::string name = std::filesystem::read_symlink("/proc/self/exe", ignored).stem();
    if (!name.empty()) name[0] = static_cast<char>(std::toupper(static_cast<unsigned char>(name[0])));
    return name;
}

/// Small laptops and projectors have less room than the window and its frame take.
bool HasRoomFor(Window::Size size) {
    constexpr int kFrame = 40;
    SDL_Rect room;
    return SDL_GetDisplayUsableBounds(0, &room) != 0 || (room.w >= size.width && room.h >= size.height + kFrame);
}

/// Enlarges the window on large displays, up to four fifths of their width and height. Changes in steps of one half.
Window::Size FitToDisplay(Window::Size size) {
    SDL_Rect room;
    if (SDL_GetDisplayUsableBounds(0, &room) != 0) return size;
    const float largest = std::min(static_cast<float>(room.w) / size.width, static_cast<float>(room.h) / size.height);
    const int halves = std::max(static_cast<int>(largest * 0.8f * 2), 2);
    return {size.width * halves / 2, size.height * halves / 2};
}

}  // namespace

void Window::Open(Size size, bool headless) {
    if (window) return;
    if (headless) SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) Fail("No display");
    // Without a desktop the library would choose this one, and the game would run where nobody sees it.
    if (!headless && !std::getenv("SDL_VIDEODRIVER") && SDL_GetCurrentVideoDriver() == std::string("offscreen"))
        throw std::runtime_error("No display to open a window on; --headless does without");
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_CORE);
    SDL_GL_SetAttribute(SDL_GL_DOUBLEBUFFER, 1);
    Uint32 flags = SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI;
    if (!headless) size = FitToDisplay(size);
    if (!headless && !HasRoomFor(size)) flags |= SDL_WINDOW_MAXIMIZED;
    window = SDL_CreateWindow(ProgramName().c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, size.width,
                              size.height, flags);
    if (!window) Fail("No window");
    context = SDL_GL_CreateContext(window);
    if (!context) Fail("No OpenGL 3.3");
    set_verticalSync(verticalSync && !headless);
}

void Window::Close() {
    if (!window) return;
    SDL_GL_DeleteContext(context);
    SDL_DestroyWindow(window);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
    window = nullptr;
}

bool Window::get_open() { return window; }

void Window::Show() { SDL_GL_SwapWindow(window); }

void Window::set_title(const std::string& to) {
    if (window) SDL_SetWindowTitle(window, to.c_str());
}

int Window::get_width() {
    int width = 1280;
    if (window) SDL_GL_GetDrawableSize(window, &width, nullptr);
    return width;
}

int Window::get_height() {
    int height = 720;
    if (window) SDL_GL_GetDrawableSize(window, nullptr, &height);
    return height;
}

void Window::SetResolution(int width, int height, bool fullscreen) {
    constexpr int kLargest = 16384;
    if (std::min(width, height) < 1 || std::max(width, height) > kLargest)
        throw std::invalid_argument(fmt::format("no window has {} by {} pixels", width, height));
    if (!window) return;
    SDL_DisplayMode desktop;
    bool isDesktop = SDL_GetDesktopDisplayMode(SDL_GetWindowDisplayIndex(window), &desktop) == 0 &&
                     desktop.w == width && desktop.h == height;
    if (!fullscreen) {
        SDL_SetWindowFullscreen(window, 0);
        SDL_SetWindowSize(window, width, height);
        SDL_SetWindowPosition(window, SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED);
    } else if (isDesktop) {
        SDL_SetWindowFullscreen(window, SDL_WINDOW_FULLSCREEN_DESKTOP);
    } else {
        SDL_DisplayMode wanted{SDL_PIXELFORMAT_UNKNOWN, width, height, 0, nullptr}, closest;
        if (SDL_GetClosestDisplayMode(SDL_GetWindowDisplayIndex(window), &wanted, &closest))
            SDL_SetWindowDisplayMode(window, &closest);
        SDL_SetWindowFullscreen(window, SDL_WINDOW_FULLSCREEN);
    }
}

std::vector<Window::Size> Window::get_resolutions() {
    std::vector<Size> sizes;
    int display = window ? SDL_GetWindowDisplayIndex(window) : 0;
    for (int i = 0; i < SDL_GetNumDisplayModes(display); ++i) {
        SDL_DisplayMode mode;
        if (SDL_GetDisplayMode(display, i, &mode) != 0 || mode.w <= 0) continue;
        auto isSame = [&](const Size& size) { return size.width == mode.w && size.height == mode.h; };
        if (std::none_of(sizes.begin(), sizes.end(), isSame)) sizes.push_back({mode.w, mode.h});
    }
    if (sizes.empty()) sizes.push_back({get_width(), get_height()});
    std::stable_sort(sizes.begin(), sizes.end(), [](const Size& a, const Size& b) { return a.width < b.width; });
    return sizes;
}

bool Window::get_fullscreen() { return window && SDL_GetWindowFlags(window) & SDL_WINDOW_FULLSCREEN_DESKTOP; }

void Window::set_fullscreen(bool to) {
    if (!window || to == get_fullscreen()) return;
    static Size before;
    if (to) SDL_GetWindowSize(window, &before.width, &before.height);
    SDL_SetWindowFullscreen(window, to ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
    // Not every desktop brings the old size back by itself.
    if (!to) SDL_SetWindowSize(window, before.width, before.height);
}

bool Window::get_focused() { return window && SDL_GetWindowFlags(window) & SDL_WINDOW_INPUT_FOCUS; }

bool Window::get_verticalSync() { return verticalSync; }

void Window::set_verticalSync(bool to) {
    verticalSync = to;
    if (window) SDL_GL_SetSwapInterval(to ? 1 : 0);
}

SDL_Window* Window::get_handle() { return window; }

}  // namespace brawl::engine
