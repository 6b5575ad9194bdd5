#include "engine/scene/Application.h"

#include <SDL.h>
#include <fmt/format.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <csignal>
#include <filesystem>
#include <fstream>
#include <future>
#include <thread>

#include "engine/assets/Assets.h"
#include "engine/assets/BundleStorage.h"
#include "engine/assets/ContentFolder.h"
#include "engine/assets/ContentTrial.h"
#include "engine/audio/Audio.h"
#include "engine/console/Log.h"
#include "engine/input/Input.h"
#include "engine/render/Gui.h"
#include "engine/render/Renderer.h"
#include "engine/render/Window.h"
#include "engine/scene/Loop.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Time.h"
#include "engine/scene/Watchdog.h"
#include "engine/store/SafePath.h"
#include "engine/store/Settings.h"
#include "engine/types/Random.h"

namespace brawl::engine {
namespace {

Options options;
bool quitting = false, wantsRestart = false;
int exitCode = 0;
bool scriptEnded = false;
int frameRate = 0;
// The developer's content folders, which are watched after a failed start.
std::vector<std::unique_ptr<ContentFolder>> watchedFolders;
bool inBackground = true;

using Clock = std::chrono::steady_clock;
constexpr std::chrono::duration<double> kFrame{Time::kFrame};

/// Set by the first Ctrl+C or termination signal, which ends the game after the current frame. A second signal ends the
/// program immediately, in case the frame never ends.
volatile std::sig_atomic_t interrupted = 0;

void HandleSignal(int signal) {
    if (interrupted) {
        std::signal(signal, SIG_DFL);
        std::raise(signal);
    }
    interrupted = 1;
}

void InstallSignalHandlers() {
    for (int signal : {SIGINT, SIGTERM})
        if (std::signal(signal, HandleSignal) == SIG_IGN) std::signal(signal, SIG_IGN);
}

/// Ends the program when the time from `--seconds` has passed. Pauses count too, because a script may forget to end
/// one.
void CheckTimeLimit() {
    static double played = 0;
    played += Time::get_timeScale() == 0 ? Time::kFrame : Time::get_deltaTime();
    if (options.seconds <= 0 || played + Time::kRounding < options.seconds) return;
    if (!options.run.empty() && !scriptEnded)
        Log::Error("The time from --seconds has passed, but {} hasn't finished", options.run);
    quitting = true;
}

void RunFrame() {
    Loop::RunFrame();
    if (Input::get_quitRequested() || interrupted) Application::Quit();
    Audio::Update();
    Gui::Begin();
    Loop::Gui();
    Gui::End();
    // In slow motion, the renderer interpolates between two fixed steps over several frames
    if (Time::get_frameHasFixedStep() || Time::get_timeScale() == 0) Renderer::Capture();
    Assets::Refresh();
    if (std::ranges::any_of(watchedFolders, [](auto& folder) { return !folder->TakeChanges().empty(); }))
        Application::Restart();
    Log::Deliver();
    if (!quitting) CheckTimeLimit();
}

/// The frame rate limit is only used on battery power, to save energy.
bool IsOnBattery() { return SDL_GetPowerInfo(nullptr, nullptr) == SDL_POWERSTATE_ON_BATTERY; }

void SaveScreenshots() {
    for (size_t i = 0; i < options.shots.size();) {
        if (options.shots[i].at > Time::get_time()) {
            ++i;
            continue;
        }
        std::string png = Renderer::TakePicture().EncodePng();
        std::ofstream file(options.shots[i].file, std::ios::binary);
        if (!file.write(png.data(), static_cast<std::streamsize>(png.size())).flush())
            throw std::runtime_error("can't write the screenshot " + options.shots[i].file);
        options.shots.erase(options.shots.begin() + static_cast<long>(i));
    }
}

/// Returns the interpolation factor between the last two captured frames for a picture that is drawn `frames` game
/// frames after the last one.
float GetInterpolation(float frames) {
    float scale = Time::get_timeScale();
    return scale == 0 ? 1 : std::min(Time::get_sinceFixedStep() / Time::kFrame + frames * scale, 1.0f);
}

/// Notifies the game when its window gets or loses the focus. If the game doesn't run in the background, waits until
/// the window has the focus again.
void UpdateFocus(Watchdog& watchdog) {
    static bool focused = true;
    if (options.headless) return;
    if (Window::get_focused() != focused) Loop::NotifyFocused(focused = !focused);
    if (focused || inBackground) return;
    Loop::NotifyPaused(true);
    while (!Window::get_focused() && !SDL_HasEvent(SDL_QUIT) && !interrupted) {
        watchdog.ReportFrame();
        std::this_thread::sleep_for(kFrame);
        SDL_PumpEvents();
    }
    Loop::NotifyPaused(false);
}

/// Runs 50 game frames per second. Draws pictures in between, as often as the display and the limits allow.
void RunInRealTime() {
    constexpr int kMaxDelay = 5;  // if the game is further behind, it becomes slower instead of skipping ahead
    // Run the first frames without delay, as if they were late, because they only load the game
    Clock::time_point nextDrawing = Clock::now();
    Clock::time_point nextFrame = nextDrawing - std::chrono::duration_cast<Clock::duration>((kMaxDelay - 1) * kFrame);
    Watchdog watchdog(options.content);
    while (!quitting) {
        watchdog.ReportFrame();
        UpdateFocus(watchdog);
        Clock::time_point now = Clock::now();
        if (now - nextFrame > kMaxDelay * kFrame) nextFrame = now;
        while (nextFrame <= now && !quitting) {
            RunFrame();
            SaveScreenshots();
            nextFrame += std::chrono::duration_cast<Clock::duration>(kFrame);
        }
        float limit = options.fps;
        if (frameRate > 0 && (limit == 0 || limit > static_cast<float>(frameRate)) && IsOnBattery())
            limit = static_cast<float>(frameRate);
        if (now >= nextDrawing) {
            Renderer::Draw(GetInterpolation(1 - static_cast<float>((nextFrame - Clock::now()) / kFrame)));
            if (limit > 0)
                nextDrawing = std::max(now, nextDrawing + std::chrono::duration_cast<Clock::duration>(
                                                              std::chrono::duration<double>(1 / limit)));
        }
        Clock::time_point until = limit > 0 ? std::min(nextFrame, nextDrawing) : nextFrame;
        bool displayPaces = limit == 0 && Window::get_verticalSync();
        if (!displayPaces) std::this_thread::sleep_until(until);
    }
}

void RunFast() {
    while (!quitting) {
        RunFrame();
        SaveScreenshots();
    }
}

}  // namespace

/// Opens the signed content bundles, which come with the program or are newer ones in the player's folder, and the
/// developer's content folders, whose files have priority.
static void OpenContent() {
    std::filesystem::path shipped = Application::get_dataPath(), own = Application::get_persistentPath();
    Assets::Open({own / "content", shipped / "content"}, options.content);
}

/// Shows the exception that is currently being handled in a message box, because players don't read the log.
static void ShowErrorMessage() {
    if (options.headless || quitting) return;
    try {
        throw;
    } catch (const std::exception& error) {
        std::string text = error.what();  // the following lines contain the call stack
        text.resize(std::min(text.find('\n'), text.size()));
        // Begin a new line after each colon. Otherwise the cause at the end could be outside of the screen
        for (size_t at = 0; (at = text.find(": ", at)) != std::string::npos;) text[++at] = '\n';
        SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, "The game can't go on", text.c_str(), Window::get_handle());
    }
}

int Application::Run(const Options& given, const std::function<void()>& start) {
    options = given;
    InstallSignalHandlers();
    Random::Seed(options.seed ? options.seed : static_cast<int>(Clock::now().time_since_epoch().count()));
    try {
        Settings::Open(get_persistentPath());
        OpenContent();
        // Read the content while the window opens, because most of it is needed for the first picture
        auto bundleLoading = std::async(std::launch::async, [bundles = Assets::get_bundles()] { bundles->OpenAll(); });
        Renderer::Open(options);
        if (!options.headless) Audio::Open();
        start();
        if (options.fast)
            RunFast();
        else
            RunInRealTime();
    } catch (...) {
        Loop::LogException(nullptr, "starting");
        ShowErrorMessage();
        exitCode = 1;
    }
    // If the player closes the window right after the start, this doesn't mean that updated content is broken
    if (!wantsRestart && Time::get_realtimeSinceStartup() < 3) ContentTrial::Pause();
    Loop::NotifyQuitting();
    Settings::Save();
    Scene::Clear();
    Audio::Close();
    Renderer::Close();
    const bool isTrial = options.seconds > 0 || !options.run.empty();
    return isTrial && Log::get_errorCount() ? 1 : exitCode;
}

std::string Application::get_dataPath() { return std::filesystem::read_symlink("/proc/self/exe").parent_path(); }

static std::string GetUserPath(const char* variable, const char* defaultFolder) {
    const char* given = std::getenv(variable);
    const char* home = std::getenv("HOME");
    std::filesystem::path base =
        given && *given ? std::filesystem::path(given) : std::filesystem::path(home ? home : "/tmp") / defaultFolder;
    return base / "brawlweave";
}

std::string Application::get_persistentPath() { return GetUserPath("XDG_DATA_HOME", ".local/share"); }
std::string Application::get_cachePath() { return GetUserPath("XDG_CACHE_HOME", ".cache"); }

std::filesystem::path Application::GetWritablePath(const std::string& name) {
    for (const std::string& folder : {get_persistentPath(), get_cachePath()})
        if (auto file = ResolveBelow(folder, name)) return *file;
    throw std::runtime_error("\"" + name + "\" is outside of the folders that the game may write to");
}

const Options& Application::get_options() { return options; }

void Application::Quit(int code) {
    quitting = true;
    exitCode = code;
}

void Application::NotifyScriptFinished() { scriptEnded = true; }

void Application::Restart() {
    wantsRestart = true;
    Quit(1);
}

void Application::HandleStartFailure() {
    if (!options.scene.empty()) return;
    if (ContentTrial::Fail()) {
        Log::Warning("The game failed to start with updated content, and starts again");
        Restart();
    } else if (!options.run.empty()) {
        Quit(1);  // the script will never run
    } else if (options.content.empty()) {
        ShowErrorMessage();
        Quit(1);
    } else if (watchedFolders.empty()) {
        for (const auto& folder : options.content) watchedFolders.push_back(std::make_unique<ContentFolder>(folder));
        Log::Warning("The game starts again as soon as you save a corrected file");
    }
}

bool Application::get_wantsRestart() { return wantsRestart && !interrupted; }

void Application::RestartProcess() {
    std::ifstream file("/proc/self/cmdline", std::ios::binary);
    std::string line{std::istreambuf_iterator(file), {}};
    std::vector<char*> arguments;
    for (size_t at = 0; at < line.size(); at = line.find('\0', at) + 1) arguments.push_back(&line[at]);
    arguments.push_back(nullptr);
    // Libraries may have open sockets, which the new process must not inherit.
    close_range(STDERR_FILENO + 1, ~0U, CLOSE_RANGE_CLOEXEC);
    execv("/proc/self/exe", arguments.data());
}

bool Application::get_waitsForFix() { return !watchedFolders.empty(); }

void Application::set_targetFrameRate(int to) { frameRate = to; }
int Application::get_targetFrameRate() { return frameRate; }
void Application::set_runInBackground(bool to) { inBackground = to; }
bool Application::get_runInBackground() { return inBackground; }

void Application::set_neverSleep(bool to) {
    if (to)
        SDL_DisableScreenSaver();
    else
        SDL_EnableScreenSaver();
}

}  // namespace brawl::engine
