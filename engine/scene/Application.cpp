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
#include "engine/scene/StandstillWatch.h"
#include "engine/scene/Time.h"
#include "engine/store/SafePath.h"
#include "engine/store/Settings.h"
#include "engine/types/Random.h"

namespace brawl::engine {
namespace {

Options options;
bool quitting = false, startsAgain = false;
int exitCode = 0;
bool scriptEnded = false;
int frameRate = 0;
std::vector<std::unique_ptr<ContentFolder>> mendable;  // after a failed start: the developer's files
bool inBackground = true;

using Clock = std::chrono::steady_clock;
constexpr std::chrono::duration<double> kFrame{Time::kFrame};

/// The first wish to end is granted after the frame, as a click on the window's cross is. A second one means that there
/// is no such moment, and ends the program where it stands.
volatile std::sig_atomic_t interrupted = 0;

void Interrupt(int signal) {
    if (interrupted) {
        std::signal(signal, SIG_DFL);
        std::raise(signal);
    }
    interrupted = 1;
}

void ListenForSignals() {
    for (int signal : {SIGINT, SIGTERM})
        if (std::signal(signal, Interrupt) == SIG_IGN) std::signal(signal, SIG_IGN);
}

/// Ends a run whose seconds are over. A pause counts as well, or one that a script leaves open would last for ever.
void LookAtTheClock() {
    static double played = 0;
    played += Time::get_timeScale() == 0 ? Time::kFrame : Time::get_deltaTime();
    if (options.seconds <= 0 || played + Time::kRounding < options.seconds) return;
    if (!options.run.empty() && !scriptEnded) Log::Error("The time is up, and {} hasn't come to its end", options.run);
    quitting = true;
}

void RunFrame() {
    Loop::RunFrame();
    if (Input::get_quitRequested() || interrupted) Application::Quit();
    Audio::Update();
    Gui::Begin();
    Loop::Gui();
    Gui::End();
    // In slow motion the picture glides from one fixed step to the next, over several frames
    if (Time::get_frameHasFixedStep() || Time::get_timeScale() == 0) Renderer::Capture();
    Assets::Refresh();
    if (std::ranges::any_of(mendable, [](auto& folder) { return !folder->TakeChanges().empty(); }))
        Application::StartAgain();
    Log::Deliver();
    if (!quitting) LookAtTheClock();
}

/// The game's wish for fewer pictures counts where they cost something.
bool SavesPower() { return SDL_GetPowerInfo(nullptr, nullptr) == SDL_POWERSTATE_ON_BATTERY; }

void TakeShots() {
    for (size_t i = 0; i < options.shots.size();) {
        if (options.shots[i].at > Time::get_time()) {
            ++i;
            continue;
        }
        std::string png = Renderer::TakePicture().EncodePng();
        std::ofstream file(options.shots[i].file, std::ios::binary);
        if (!file.write(png.data(), static_cast<std::streamsize>(png.size())).flush())
            throw std::runtime_error("can't write the picture " + options.shots[i].file);
        options.shots.erase(options.shots.begin() + static_cast<long>(i));
    }
}

/// How far the picture is from the last captured frame but one to the last, so many game frames after that.
float Progress(float frames) {
    float scale = Time::get_timeScale();
    return scale == 0 ? 1 : std::min(Time::get_sinceFixedStep() / Time::kFrame + frames * scale, 1.0f);
}

/// Tells when the player turns to another window or comes back, and rests meanwhile if the game wants that.
void FollowFocus(StandstillWatch& watch) {
    static bool focused = true;
    if (options.headless) return;
    if (Window::get_focused() != focused) Loop::TellFocused(focused = !focused);
    if (focused || inBackground) return;
    Loop::TellPaused(true);
    while (!Window::get_focused() && !SDL_HasEvent(SDL_QUIT) && !interrupted) {
        watch.Beat();
        std::this_thread::sleep_for(kFrame);
        SDL_PumpEvents();
    }
    Loop::TellPaused(false);
}

/// Fifty game frames per real second; drawing in between, as often as display and limits allow.
void RunInRealTime() {
    constexpr int kMostLate = 5;  // further behind than that, the game runs slower instead of jumping
    // The first frames load the game and show nothing yet: they follow each other at once, as if they were late
    Clock::time_point nextDrawing = Clock::now();
    Clock::time_point nextFrame = nextDrawing - std::chrono::duration_cast<Clock::duration>((kMostLate - 1) * kFrame);
    StandstillWatch watch(options.content);
    while (!quitting) {
        watch.Beat();
        FollowFocus(watch);
        Clock::time_point now = Clock::now();
        if (now - nextFrame > kMostLate * kFrame) nextFrame = now;
        while (nextFrame <= now && !quitting) {
            RunFrame();
            TakeShots();
            nextFrame += std::chrono::duration_cast<Clock::duration>(kFrame);
        }
        float limit = options.fps;
        if (frameRate > 0 && (limit == 0 || limit > static_cast<float>(frameRate)) && SavesPower())
            limit = static_cast<float>(frameRate);
        if (now >= nextDrawing) {
            Renderer::Draw(Progress(1 - static_cast<float>((nextFrame - Clock::now()) / kFrame)));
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
        TakeShots();
    }
}

}  // namespace

/// The signed bundles beside the program or newer ones in the player's folder, and over them the developer's own files.
static void MountContent() {
    std::filesystem::path shipped = Application::get_dataPath(), own = Application::get_persistentPath();
    Assets::Open({own / "content", shipped / "content"}, options.content);
}

/// Tells the player, who reads no log, of the error that is being handled.
static void ShowWhyItEnds() {
    if (options.headless || quitting) return;
    try {
        throw;
    } catch (const std::exception& error) {
        std::string text = error.what();  // the calls that led there may follow below
        text.resize(std::min(text.find('\n'), text.size()));
        // What it comes from stands last, and would be off the screen
        for (size_t at = 0; (at = text.find(": ", at)) != std::string::npos;) text[++at] = '\n';
        SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, "The game can't go on", text.c_str(), Window::get_handle());
    }
}

int Application::Run(const Options& given, const std::function<void()>& start) {
    options = given;
    ListenForSignals();
    Random::Seed(options.seed ? options.seed : static_cast<int>(Clock::now().time_since_epoch().count()));
    try {
        Settings::Open(get_persistentPath());
        MountContent();
        // Most of it is wanted for the first picture, and a window takes its time
        auto reading = std::async(std::launch::async, [bundles = Assets::get_bundles()] { bundles->OpenAll(); });
        Renderer::Open(options);
        if (!options.headless) Audio::Open();
        start();
        if (options.fast)
            RunFast();
        else
            RunInRealTime();
    } catch (...) {
        Loop::Report(nullptr, "starting");
        ShowWhyItEnds();
        exitCode = 1;
    }
    // Whoever closes the window at once says nothing about the content
    if (!startsAgain && Time::get_realtimeSinceStartup() < 3) ContentTrial::Pause();
    Loop::TellQuitting();
    Settings::Save();
    Scene::Clear();
    Audio::Close();
    Renderer::Close();
    const bool isTrial = options.seconds > 0 || !options.run.empty();
    return isTrial && Log::get_errorCount() ? 1 : exitCode;
}

std::string Application::get_dataPath() { return std::filesystem::read_symlink("/proc/self/exe").parent_path(); }

static std::string UserPath(const char* variable, const char* usual) {
    const char* given = std::getenv(variable);
    const char* home = std::getenv("HOME");
    std::filesystem::path base =
        given && *given ? std::filesystem::path(given) : std::filesystem::path(home ? home : "/tmp") / usual;
    return base / "brawlweave";
}

std::string Application::get_persistentPath() { return UserPath("XDG_DATA_HOME", ".local/share"); }
std::string Application::get_cachePath() { return UserPath("XDG_CACHE_HOME", ".cache"); }

std::filesystem::path Application::FindOwnFile(const std::string& name) {
    for (const std::string& folder : {get_persistentPath(), get_cachePath()})
        if (auto file = ResolveBelow(folder, name)) return *file;
    throw std::runtime_error("\"" + name + "\" doesn't lie in the player's own folder");
}

const Options& Application::get_options() { return options; }

void Application::Quit(int code) {
    quitting = true;
    exitCode = code;
}

void Application::EndScript() { scriptEnded = true; }

void Application::StartAgain() {
    startsAgain = true;
    Quit(1);
}

void Application::FailToStart() {
    if (!options.scene.empty()) return;
    if (ContentTrial::Fail()) {
        Log::Warning("The game starts again, as it failed with newer content than its own");
        StartAgain();
    } else if (!options.run.empty()) {
        Quit(1);  // the script will never have its turn
    } else if (options.content.empty()) {
        ShowWhyItEnds();
        Quit(1);
    } else if (mendable.empty()) {
        for (const auto& folder : options.content) mendable.push_back(std::make_unique<ContentFolder>(folder));
        Log::Warning("The game starts again as soon as a mended file is saved");
    }
}

bool Application::get_startsAgain() { return startsAgain && !interrupted; }

void Application::BeginAnew() {
    std::ifstream file("/proc/self/cmdline", std::ios::binary);
    std::string line{std::istreambuf_iterator(file), {}};
    std::vector<char*> arguments;
    for (size_t at = 0; at < line.size(); at = line.find('\0', at) + 1) arguments.push_back(&line[at]);
    arguments.push_back(nullptr);
    close_range(STDERR_FILENO + 1, ~0U, CLOSE_RANGE_CLOEXEC);  // libraries leave sockets open
    execv("/proc/self/exe", arguments.data());
}

bool Application::get_isStuck() { return !mendable.empty(); }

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
