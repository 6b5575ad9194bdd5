#pragma once
#include <filesystem>
#include <functional>
#include <string>
#include <vector>

#include "engine/types/Script.h"

namespace brawl::engine {

/// The command line options. `--help` describes them.
struct Options {
    std::string scene, run;
    std::vector<std::filesystem::path> content;  ///< content folders; later folders have priority
    int seed = 0;                                ///< 0 means a random seed
    float seconds = 0, fps = 0;
    bool headless = false, fast = false, help = false;
    struct Shot {
        std::string file;
        float at;  ///< in seconds of game time
    };
    std::vector<Shot> shots;

    /// Reads the command line options. If they are invalid, throws std::invalid_argument with a message for the user.
    static Options Parse(int count, char** arguments);
    /// Returns the text for --help, which describes all options.
    static std::string GetHelpText();
};

/// Starts, runs and ends the program.
class SCRIPT Application {
public:
    /// Opens the window and the sound device, calls `start`, and runs the game until it ends. Returns the exit code.
    static int Run(const Options& launchOptions, const std::function<void()>& start);
    static const Options& get_options();

    SCRIPT static void Quit(int newExitCode = 0);
    /// Must be called when the script of the `--run` option has finished. If the time limit from `--seconds` is reached
    /// before that, an error is logged.
    static void OnCommandLineScriptFinished();
    /// Ends the game, so that `Run` returns. The caller of `Run` must then check `get_wantsRestart` and start the
    /// program again.
    SCRIPT static void Restart();
    /// Must be called in the exception handler if a scene can't be loaded, or if a step of the game's start fails. The
    /// reaction depends on the cause:
    /// - If updated content may contain the error, the game restarts. After three failures, it uses other content, see
    ///   `ContentTrial`.
    /// - If a developer is working on the content, the game waits until a file is saved. With the option `--run`, it
    ///   ends instead.
    /// - Otherwise the game shows the error and ends.
    ///
    /// With the option `--scene`, this function does nothing.
    static void RecoverFromLoadFailure();
    static bool get_wantsRestart();
    /// Starts the program again in the same process, with the same options. Returns only if this fails.
    static void RestartProcess();
    /// Returns whether the game couldn't start, and waits until a developer corrects a file.
    static bool get_waitsForFix();
    /// The maximum frame rate while the device runs on battery. 0 means no extra limit.
    SCRIPT static void set_maxBatteryFrameRate(int to);
    SCRIPT static int get_maxBatteryFrameRate();
    /// If false, the game pauses while another window has the focus.
    SCRIPT static void set_runInBackground(bool to);
    SCRIPT static bool get_runInBackground();
    /// Prevents the screen from turning off.
    static void set_neverSleep(bool to);

    SCRIPT static std::string get_dataPath();        ///< the program's folder, in which the game never writes
    SCRIPT static std::string get_persistentPath();  ///< the folder for the player's settings and files
    SCRIPT static std::string get_cachePath();
    /// Returns the path of a file that the game wants to write. Use this function for file names from scripts, servers
    /// or other players. Throws an exception if the file is outside of the player's folder and the cache folder. File
    /// names without a folder refer to the player's folder.
    static std::filesystem::path GetWritablePath(const std::string& fileName);
};

}  // namespace brawl::engine
