#pragma once
#include <filesystem>
#include <functional>
#include <string>
#include <vector>

#include "engine/types/Script.h"

namespace brawl::engine {

/// The options from the command line. `Help` describes them.
struct Options {
    std::string scene, run;
    std::vector<std::filesystem::path> content;  ///< content folders; files in later ones replace those in earlier ones
    int seed = 0;                                ///< 0 means a random seed
    float seconds = 0, fps = 0;
    bool headless = false, fast = false, help = false;
    struct Shot {
        std::string file;
        float at;  ///< in seconds of game time
    };
    std::vector<Shot> shots;

    /// Reads the command line. Throws std::invalid_argument with a message for the user if it is invalid.
    static Options Parse(int count, char** arguments);
    /// Returns the description of all options for --help.
    static std::string Help();
};

/// Starts, runs and ends the program.
class SCRIPT Application {
public:
    /// Opens the window and the sound, calls `start`, and runs the game until it ends. Returns the exit code.
    static int Run(const Options& options, const std::function<void()>& start);
    static const Options& get_options();

    SCRIPT static void Quit(int exitCode = 0);
    /// Must be called when the script from the command line has finished. If `--seconds` expires before that, an error
    /// is logged.
    static void NotifyScriptFinished();
    /// Ends the game. Afterwards, the caller of `Run` starts the program again, see `get_wantsRestart`.
    SCRIPT static void Restart();
    /// Must be called in the exception handler if loading the start scene fails. If the error may be caused by updated
    /// content, the game restarts without it (see ContentTrial). If a developer is working on the content, the game
    /// waits until a file is saved. Otherwise it shows the error and ends.
    static void HandleStartFailure();
    static bool get_wantsRestart();
    /// Replaces the current process by a new one of the same program with the same options. Returns only if that fails.
    static void RestartProcess();
    /// Returns whether the start has failed and the game waits until a developer corrects a file.
    static bool get_waitsForFix();
    /// The maximum number of drawn pictures per second while the device runs on battery. 0 means the display's frame
    /// rate.
    SCRIPT static void set_targetFrameRate(int to);
    SCRIPT static int get_targetFrameRate();
    /// If false, the game stops while another window has the focus.
    SCRIPT static void set_runInBackground(bool to);
    SCRIPT static bool get_runInBackground();
    /// Prevents the screen from turning off.
    static void set_neverSleep(bool to);

    SCRIPT static std::string get_dataPath();        ///< the program's folder, which is read-only
    SCRIPT static std::string get_persistentPath();  ///< the folder for the player's settings and files
    SCRIPT static std::string get_cachePath();
    /// Returns the path for a file name that comes from a script, a server or another player. Throws an exception if
    /// the file would be outside of the player's folder and the cache folder. Names without a folder refer to the
    /// player's folder.
    static std::filesystem::path GetWritablePath(const std::string& name);
};

}  // namespace brawl::engine
