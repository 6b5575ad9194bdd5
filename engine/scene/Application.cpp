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
bool isScriptFinished = false;
int maxBatteryFrameRate = 0;
// If the game can't start, it watches these content folders, and starts again when a file changes.
std::vector<std::unique_ptr<ContentFolder>> watchedFolders;
bool runsInBackground = true;

using Clock = std::chrono::steady_clock;
constexpr std::chrono::duration<double> kFrame{Time::kFrame};

/// Set when the user presses Ctrl+C or the system asks the program to end. The game then ends after the current frame.
/// A second signal ends the program immediately, in case the frame never ends.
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

/// Ends the program when the time limit from `--seconds` is reached. Pauses also count, because a script may forget to
/// end a pause.
void CheckTimeLimit() {
    static double played = 0;
    played += Time::get_timeScale() == 0 ? Time::kFrame : Time::get_deltaTime();
    if (options.seconds <= 0 || played + Time::kRounding < options.seconds) return;
    if (!options.run.empty() && !isScriptFinished)
        Log::Error("The script {} didn't finish within the time limit from --seconds", options.run);
    for (const auto& shot : options.shots)
        if (shot.at > Time::get_time())  // otherwise, the picture is saved after this frame
            Log::Warning("No screenshot {}: the time limit was reached first. Pauses count only for --seconds",
                         shot.file);
    quitting = true;
}

void RunFrame() {
    Loop::RunFrame();
    if (Input::get_quitRequested() || interrupted) Application::Quit();
    Audio::Update();
    Gui::BeginFrame();
    Loop::RunGuiCallbacks();
    Gui::EndFrame();
    // Capture the scene only after a fixed step, or during a pause. In slow motion, the renderer interpolates between
    // two fixed steps over several frames.
    if (Time::get_frameHasFixedStep() || Time::get_timeScale() == 0) Renderer::StoreStateForInterpolation();
    Assets::ReloadChangedFiles();
    if (std::ranges::any_of(watchedFolders, [](auto& folder) { return !folder->TakeChangedFiles().empty(); }))
        Application::Restart();
    Log::SendQueuedMessagesToListeners();
    if (!quitting) CheckTimeLimit();
}

/// Returns whether the device runs on battery. The frame rate is then limited to save energy.
bool IsOnBattery() { return SDL_GetPowerInfo(nullptr, nullptr) == SDL_POWERSTATE_ON_BATTERY; }

void SaveScreenshots() {
    for (size_t i = 0; i < options.shots.size();) {
        if (options.shots[i].at > Time::get_time()) {
            ++i;
            continue;
        }
        std::string png = Renderer::TakeScreenshot().EncodePng();
        std::ofstream file(options.shots[i].file, std::ios::binary);
        if (!file.write(png.data(), static_cast<std::streamsize>(png.size())).flush())
            throw std::runtime_error("can't write the screenshot " + options.shots[i].file);
        options.shots.erase(options.shots.begin() + static_cast<long>(i));
    }
}

/// Returns how to interpolate between the last two captured frames: 0 is the earlier frame, and 1 is the later one.
/// `frames` is the time since the last game frame, measured in frames.
float GetInterpolation(float frames) {
    float scale = Time::get_timeScale();
    return scale == 0 ? 1 : std::min(Time::get_sinceFixedStep() / Time::kFrame + frames * scale, 1.0f);
}

/// Notifies the game when its window gets or loses the focus. If the game shouldn't run in the background, waits until
/// the window has the focus again.
void UpdateFocus(Watchdog& watchdog) {
    static bool focused = true;
    if (options.headless) return;
    if (Window::get_focused() != focused) Loop::RunFocusCallbacks(focused = !focused);
    if (focused || runsInBackground) return;
    Loop::RunPauseCallbacks(true);
    while (!Window::get_focused() && !SDL_HasEvent(SDL_QUIT) && !interrupted) {
        watchdog.SendHeartbeat();
        std::this_thread::sleep_for(kFrame);
        SDL_PumpEvents();
    }
    Loop::RunPauseCallbacks(false);
}

/// Returns how many pictures per second the game may draw.
float GetFrameRateLimit() {
    // Vertical sync normally sets the pace. This slightly higher limit is for drivers that don't wait for the display,
    // for example in virtual machines. Without it, the game would keep all processors busy there.
    constexpr float kVerticalSyncMargin = 1.25f;
    float limit = options.fps;
    if (limit == 0 && options.headless) limit = 1 / Time::kFrame;
    if (limit == 0)
        limit =
            static_cast<float>(Window::get_refreshRate()) * (Window::get_waitsForDisplay() ? kVerticalSyncMargin : 1);
    if (maxBatteryFrameRate > 0 && IsOnBattery()) limit = std::min(limit, static_cast<float>(maxBatteryFrameRate));
    return limit;
}

Clock::duration ToClockDuration(std::chrono::duration<double> seconds) {
    return std::chrono::duration_cast<Clock::duration>(seconds);
}

/// Runs 50 game frames per second. Independently of this, draws as often as the frame rate limit and the display allow.
void RunInRealTime() {
    const Clock::duration maxDelay = ToClockDuration(5 * kFrame);  // if the delay is longer, the game slows down
    // Run the first frames without delay, because they only load the game.
    Clock::time_point nextDrawing = Clock::now(), nextFrame = nextDrawing - maxDelay;
    Watchdog watchdog(options.content);
    while (!quitting) {
        watchdog.SendHeartbeat();
        UpdateFocus(watchdog);
        const Clock::time_point now = Clock::now();
        nextFrame = std::max(nextFrame, now - maxDelay);
        while (nextFrame <= now && !quitting) {
            RunFrame();
            SaveScreenshots();
            nextFrame += ToClockDuration(kFrame);
        }
        if (now >= nextDrawing) {
            // Don't read the clock again here. Game frames take a varying time, so movements would be uneven.
            Renderer::DrawFrame(GetInterpolation(1 - static_cast<float>((nextFrame - now) / kFrame)));
            const std::chrono::duration<double> interval(1 / GetFrameRateLimit());
            nextDrawing = std::max(now, nextDrawing + ToClockDuration(interval));
        }
        std::this_thread::sleep_until(std::min(nextFrame, nextDrawing));
    }
}

void RunFast() {
    while (!quitting) {
        RunFrame();
        SaveScreenshots();
    }
}

}  // namespace

/// Opens the signed content bundles and the developer's content folders. The bundles come with the program, but the
/// player's folder may contain newer ones. Files in content folders replace those in bundles.
static void OpenContent() {
    std::filesystem::path shipped = Application::get_dataPath(), own = Application::get_persistentPath();
    Assets::AddBundlesAndFolders({own / "content", shipped / "content"}, options.content);
}

/// Shows the current exception in a message box, because players don't read the log.
static void ShowErrorMessage() {
    if (options.headless || quitting) return;
    try {
        throw;
    } catch (const std::exception& error) {
        std::string text = error.what();  // only the first line; the others are the call stack
        text.resize(std::min(text.find('\n'), text.size()));
        // Start a new line after each colon, because a long line wouldn't fit on the screen.
        for (size_t at = 0; (at = text.find(": ", at)) != std::string::npos;) text[++at] = '\n';
        SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, "Brawlweave has stopped because of an error", text.c_str(),
                                 Window::get_handle());
    }
}

int Application::Run(const Options& launchOptions, const std::function<void()>& start) {
    options = launchOptions;
    InstallSignalHandlers();
    Random::Seed(options.seed ? options.seed : static_cast<int>(Clock::now().time_since_epoch().count()));
    try {
        Settings::Open(get_persistentPath());
        OpenContent();
        // Load the content while the window opens, because the first frame needs most of it.
        auto bundleLoading =
            std::async(std::launch::async, [bundles = Assets::get_bundles()] { bundles->OpenAllBundles(); });
        // Don't count this run as a failed start if the window can't be opened, or if --scene names a wrong scene,
        // because the content isn't the cause.
        ContentTrial::PauseFailureCount();
        Renderer::Open(options);
        if (!options.headless) Audio::Open();
        if (options.scene.empty()) ContentTrial::ResumeFailureCount();
        start();
        if (options.fast)
            RunFast();
        else
            RunInRealTime();
        // Don't count this run as a failed start if the player closes the window immediately. Otherwise the game could
        // reject updated content by mistake.
        if (!wantsRestart && Time::get_realtimeSinceStartup() < 3) ContentTrial::PauseFailureCount();
    } catch (...) {
        Loop::LogExceptionWithPrefix("Brawlweave has stopped");
        ShowErrorMessage();
        exitCode = 1;
    }
    Loop::RunQuitCallbacks();
    Settings::Save();
    Scene::Clear();
    Audio::Close();
    Renderer::Close();
    const bool isTestRun = options.seconds > 0 || !options.run.empty();
    return isTestRun && Log::get_errorCount() ? 1 : exitCode;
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

std::filesystem::path Application::GetWritablePath(const std::string& fileName) {
    for (const std::string& folder : {get_persistentPath(), get_cachePath()})
        if (auto file = ResolvePathBelow(folder, fileName)) return *file;
    throw std::runtime_error("\"" + fileName + "\" is outside of the folders that the game may write to");
}

const Options& Application::get_options() { return options; }

void Application::Quit(int newExitCode) {
    quitting = true;
    exitCode = newExitCode;
}

void Application::OnCommandLineScriptFinished() { isScriptFinished = true; }

void Application::Restart() {
    wantsRestart = true;
    Quit(1);
}

void Application::RecoverFromLoadFailure() {
    if (!options.scene.empty()) return;
    if (ContentTrial::ReportFailedGameStart()) {
        Log::Warning(
            "The game couldn't start with the downloaded update, and tries again. After three failures, it uses the "
            "previous content");
        Restart();
    } else if (!options.run.empty()) {
        Quit(1);  // don't wait for a corrected file, because this may be an automatic test
    } else if (options.content.empty()) {
        ShowErrorMessage();
        Quit(1);
    } else if (watchedFolders.empty()) {
        for (const auto& folder : options.content) watchedFolders.push_back(std::make_unique<ContentFolder>(folder));
        Log::Warning(
            "The game can't start because of the next error. It starts again as soon as you save a corrected file");
    }
}

bool Application::get_wantsRestart() { return wantsRestart && !interrupted; }

void Application::RestartProcess() {
    std::ifstream file("/proc/self/cmdline", std::ios::binary);
    std::string line{std::istreambuf_iterator(file), {}};
    std::vector<char*> arguments;
    for (size_t at = 0; at < line.size(); at = line.find('\0', at) + 1) arguments.push_back(&line[at]);
    arguments.push_back(nullptr);
    // Close all files and sockets of libraries, because the restarted program must not inherit them.
    close_range(STDERR_FILENO + 1, ~0U, CLOSE_RANGE_CLOEXEC);
    execv("/proc/self/exe", arguments.data());
}

bool Application::get_waitsForFix() { return !watchedFolders.empty(); }

void Application::set_maxBatteryFrameRate(int to) { maxBatteryFrameRate = to; }
int Application::get_maxBatteryFrameRate() { return maxBatteryFrameRate; }
void Application::set_runInBackground(bool to) { runsInBackground = to; }
bool Application::get_runInBackground() { return runsInBackground; }

void Application::set_neverSleep(bool to) {
    if (to)
        SDL_DisableScreenSaver();
    else
        SDL_EnableScreenSaver();
}

}  // namespace brawl::engine
