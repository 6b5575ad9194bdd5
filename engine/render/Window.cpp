#include "engine/render/Window.h"

#include <SDL2/SDL.h>
#include <X11/Xlib.h>
#include <fmt/format.h>

#include <algorithm>
#include <cctype>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <stdexcept>
#include <string>
#include <utility>

#include "engine/console/Log.h"
#include "engine/render/Picture.h"

namespace brawl::engine {

namespace {

SDL_Window* window;
SDL_GLContext context;
bool isHeadless, isOpening;
bool verticalSync = true;
bool waitsForDisplay;       // the last setting that was sent to SDL
SDL_Rect windowedArea;      // the area of the window on the desktop before it became full screen
bool wasMaximized = false;  // whether the window was maximized before it became full screen

// Called at the end of the program. Explains why it ends while the window opens: if the parts of the graphics driver
// have different versions, the X server rejects a request, and Xlib ends the program instead of returning an error.
void ExplainExitWhileOpening() {
    if (isOpening)
        Log::Error(
            "Can't use OpenGL 3.3, which the game needs. If the graphics driver was updated, restart the computer. "
            "Otherwise, install the driver again");
}

/// Called by Xlib when the X server rejects a request. Without this function, Xlib would end the game. Requests are
/// rejected after a monitor was switched off, for example by closing the lid of a laptop, because SDL still sends
/// requests about this monitor.
int WarnAboutRejectedRequest(Display* display, XErrorEvent* event) {
    static bool isFirst = true;
    if (!std::exchange(isFirst, false)) return 0;
    char reason[256];
    XGetErrorText(display, event->error_code, reason, sizeof reason);
    Log::Warning("The X server has rejected a request, perhaps because a monitor was switched off: {}", reason);
    return 0;
}

[[noreturn]] void Fail(const std::string& failedAction) {
    isOpening = false;
    std::runtime_error error(failedAction + ": " + SDL_GetError());
    Window::Close();
    throw error;
}

// Returns the name of the program's file with a capital letter. The window has this title until the game sets another
// one.
std::string GetProgramName() {
    std::error_code ignored;
    std::string name = std::filesystem::read_symlink("/proc/self/exe", ignored).stem();
    if (!name.empty()) name[0] = static_cast<char>(std::toupper(static_cast<unsigned char>(name[0])));
    return name;
}

/// Returns whether a window of this size fits on the display. On small laptops and projectors, it may not. Without a
/// display, every size fits.
bool FitsOnDisplay(Window::Size size) {
    constexpr int kTitleBarHeight = 40;
    SDL_Rect usableArea;
    return isHeadless || SDL_GetDisplayUsableBounds(window ? SDL_GetWindowDisplayIndex(window) : 0, &usableArea) != 0 ||
           (usableArea.w >= size.width && usableArea.h >= size.height + kTitleBarHeight);
}

/// Enlarges the first window on large displays, but at most to 80 % of the display's width and height.
Window::Size EnlargeForDisplay(Window::Size size) {
    SDL_Rect usableArea;
    if (SDL_GetDisplayUsableBounds(0, &usableArea) != 0) return size;
    const Window::Size step = {size.width / 2, size.height / 2};
    while (size.width + step.width <= usableArea.w * 0.8 && size.height + step.height <= usableArea.h * 0.8)
        size = {size.width + step.width, size.height + step.height};
    return size;
}

void ApplyVerticalSync() {
    waitsForDisplay = Window::get_waitsForDisplay();
    SDL_GL_SetSwapInterval(waitsForDisplay ? 1 : 0);
}

void StoreWindowedArea() {
    if (Window::get_fullscreen()) return;
    SDL_GetWindowSize(window, &windowedArea.w, &windowedArea.h);
    SDL_GetWindowPosition(window, &windowedArea.x, &windowedArea.y);
    wasMaximized = SDL_GetWindowFlags(window) & SDL_WINDOW_MAXIMIZED;
}

/// Returns whether the center of an area is on a display. SDL also lists displays that were switched off, but they have
/// no usable area.
bool IsOnDisplay(const SDL_Rect& area) {
    const SDL_Point center{area.x + area.w / 2, area.y + area.h / 2};
    SDL_Rect usableArea;
    for (int i = 0; i < SDL_GetNumVideoDisplays(); ++i)
        if (SDL_GetDisplayUsableBounds(i, &usableArea) == 0 && SDL_PointInRect(&center, &usableArea)) return true;
    return false;
}

/// Converts a size from pixels to the units in which SDL measures windows. On scaled displays under Wayland, a unit
/// contains several pixels.
Window::Size PixelsToUnits(Window::Size size) {
    int units = 0, pixels = 0;
    SDL_GetWindowSize(window, &units, nullptr);
    SDL_GL_GetDrawableSize(window, &pixels, nullptr);
    return pixels > 0 ? Window::Size{size.width * units / pixels, size.height * units / pixels} : size;
}

}  // namespace

void Window::Open(Size size, bool headless) {
    if (window) return;
    isHeadless = headless;
    if (headless) SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) Fail("can't use the display");
    // Without a desktop, SDL chooses the offscreen driver, and the game would run invisibly.
    if (!headless && !std::getenv("SDL_VIDEODRIVER") && SDL_GetCurrentVideoDriver() == std::string("offscreen"))
        throw std::runtime_error(
            "can't open a window, because no display was found. To run the game without a window, add --headless");
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_CORE);
    SDL_GL_SetAttribute(SDL_GL_DOUBLEBUFFER, 1);
    Uint32 flags = SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI;
    if (!headless) size = EnlargeForDisplay(size);
    if (!FitsOnDisplay(size)) flags |= SDL_WINDOW_MAXIMIZED;
    std::atexit(ExplainExitWhileOpening);
    isOpening = true;
    window = SDL_CreateWindow(GetProgramName().c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, size.width,
                              size.height, flags);
    if (!window) Fail("can't open a window with OpenGL 3.3, which the game needs; update the graphics driver");
    context = SDL_GL_CreateContext(window);
    if (!context) Fail("can't use OpenGL 3.3, which the game needs; update the graphics driver");
    isOpening = false;
    XSetErrorHandler(WarnAboutRejectedRequest);
    ApplyVerticalSync();
}

void Window::Close() {
    if (!window) return;
    SDL_GL_DeleteContext(context);
    SDL_DestroyWindow(window);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
    window = nullptr;
}

bool Window::get_isOpen() { return window; }

void Window::ShowDrawnFrame() {
    if (get_waitsForDisplay() != waitsForDisplay) ApplyVerticalSync();
    SDL_GL_SwapWindow(window);
}

void Window::set_title(const std::string& title) {
    if (window) SDL_SetWindowTitle(window, title.c_str());
}

void Window::set_icon(const Picture& picture) {
    if (!window) return;
    int width = picture.get_width(), height = picture.get_height();
    SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormat(0, width, height, 32, SDL_PIXELFORMAT_RGBA32);
    if (!surface) return;
    for (int y = 0; y < height; ++y)  // SDL begins with the highest row
        std::memcpy(static_cast<uint8_t*>(surface->pixels) + ptrdiff_t(y) * surface->pitch,
                    picture.get_data() + size_t(height - 1 - y) * width * 4, size_t(width) * 4);
    SDL_SetWindowIcon(window, surface);
    SDL_FreeSurface(surface);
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
    constexpr int kMaxPixels = 16384;
    if (std::min(width, height) < 1 || std::max(width, height) > kMaxPixels)
        throw std::invalid_argument(
            fmt::format("a window can't have {} x {} pixels; each side can have 1 to {}", width, height, kMaxPixels));
    if (!window) return;
    StoreWindowedArea();
    const int display = SDL_GetWindowDisplayIndex(window);
    SDL_DisplayMode desktop;
    bool isDesktop = SDL_GetDesktopDisplayMode(display, &desktop) == 0 && desktop.w == width && desktop.h == height;
    if (!fullscreen) {
        SDL_SetWindowFullscreen(window, 0);
        const Size size = PixelsToUnits({width, height});
        if (!FitsOnDisplay(size)) return SDL_MaximizeWindow(window);
        // Desktops don't resize a maximized window, but SDL would report the new size.
        if (SDL_GetWindowFlags(window) & SDL_WINDOW_MAXIMIZED) SDL_RestoreWindow(window);
        SDL_SetWindowSize(window, size.width, size.height);
        SDL_SetWindowPosition(window, SDL_WINDOWPOS_CENTERED_DISPLAY(display), SDL_WINDOWPOS_CENTERED_DISPLAY(display));
    } else if (isDesktop) {
        SDL_SetWindowFullscreen(window, SDL_WINDOW_FULLSCREEN_DESKTOP);
    } else {
        // Under Wayland, SDL can't replace a resolution directly: the picture would stay, and clicks miss the buttons.
        if (get_fullscreen() && SDL_GetCurrentVideoDriver() == std::string("wayland"))
            SDL_SetWindowFullscreen(window, SDL_WINDOW_FULLSCREEN_DESKTOP);
        SDL_DisplayMode wanted{SDL_PIXELFORMAT_UNKNOWN, width, height, 0, nullptr}, closest;
        if (SDL_GetClosestDisplayMode(display, &wanted, &closest)) SDL_SetWindowDisplayMode(window, &closest);
        SDL_SetWindowFullscreen(window, SDL_WINDOW_FULLSCREEN);
    }
}

std::vector<Window::Size> Window::get_resolutions() {
    std::vector<Size> sizes;
    int display = window ? SDL_GetWindowDisplayIndex(window) : 0;
    // With several monitors, leave out resolutions that are larger than the monitor's normal one. Under X11, SDL can't
    // set them, and would leave the monitor switched off.
    SDL_DisplayMode desktop;
    const bool isLimited = SDL_GetNumVideoDisplays() > 1 && SDL_GetDesktopDisplayMode(display, &desktop) == 0;
    for (int i = 0; i < SDL_GetNumDisplayModes(display); ++i) {
        SDL_DisplayMode mode;
        if (SDL_GetDisplayMode(display, i, &mode) != 0 || mode.w <= 0) continue;
        if (isLimited && (mode.w > desktop.w || mode.h > desktop.h)) continue;
        const Size size{mode.w, mode.h};
        if (std::ranges::find(sizes, size) == sizes.end()) sizes.push_back(size);
    }
    if (sizes.empty()) sizes.push_back({get_width(), get_height()});
    std::stable_sort(sizes.begin(), sizes.end(), [](const Size& a, const Size& b) { return a.width < b.width; });
    return sizes;
}

bool Window::get_fullscreen() { return window && SDL_GetWindowFlags(window) & SDL_WINDOW_FULLSCREEN_DESKTOP; }

void Window::set_fullscreen(bool isFullscreen) {
    if (!window || isFullscreen == get_fullscreen()) return;
    StoreWindowedArea();
    SDL_SetWindowFullscreen(window, isFullscreen ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
    if (isFullscreen) return;
    // Some desktops restore the old position even if the monitor was unplugged, so that the window would be invisible.
    if (!IsOnDisplay(windowedArea)) {
        SDL_RestoreWindow(window);  // a maximized window can't be moved
        SDL_SetWindowPosition(window, SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED);
    }
    // Some desktops don't restore the old state automatically. Maximize the window first, because otherwise the desktop
    // would remember the maximized size as the normal one.
    if (wasMaximized) SDL_MaximizeWindow(window);
    SDL_SetWindowSize(window, windowedArea.w, windowedArea.h);
}

bool Window::get_focused() { return window && SDL_GetWindowFlags(window) & SDL_WINDOW_INPUT_FOCUS; }

bool Window::get_minimized() { return window && SDL_GetWindowFlags(window) & SDL_WINDOW_MINIMIZED; }

int Window::get_refreshRate() {
    SDL_DisplayMode mode;
    bool isKnown = SDL_GetCurrentDisplayMode(SDL_GetWindowDisplayIndex(window), &mode) == 0 && mode.refresh_rate > 0;
    return isKnown ? mode.refresh_rate : 60;
}

bool Window::get_verticalSync() { return verticalSync; }

void Window::set_verticalSync(bool isEnabled) { verticalSync = isEnabled; }

bool Window::get_waitsForDisplay() { return verticalSync && get_focused(); }

SDL_Window* Window::get_handle() { return window; }

}  // namespace brawl::engine
