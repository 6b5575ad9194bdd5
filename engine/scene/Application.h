#pragma once
#include <filesystem>
#include <functional>
#include <string>
#include <vector>

#include "engine/types/Script.h"

namespace brawl::engine {

/// What the command line asks for. `Help` tells what each of them does.
struct Options {
    std::string scene, run;
    std::vector<std::filesystem::path> content;  ///< folders, the most important one last
    int seed = 0;                                ///< 0 = from the clock
    float seconds = 0, fps = 0;
    bool headless = false, fast = false, help = false;
    struct Shot {
        std::string file;
        float at;  ///< game time
    };
    std::vector<Shot> shots;

    /// Throws std::invalid_argument with a text for the user.
    static Options Parse(int count, char** arguments);
    /// A line for each option.
    static std::string Help();
};

/// The running program.
class SCRIPT Application {
public:
    /// Opens window and sound, calls `start`, and runs until the player or the program ends it; returns the exit code.
    static int Run(const Options& options, const std::function<void()>& start);
    static const Options& get_options();

    SCRIPT static void Quit(int exitCode = 0);
    /// The script from the command line has come to its end. Time that runs out before it is an error.
    static void EndScript();
    /// The program ends, and whoever called `Run` is to start it anew.
    SCRIPT static void StartAgain();
    /// For a start that fails on its content, called where the error is caught: it is tried again if that may lead to
    /// other content (see ContentTrial), or as soon as a developer has saved some. Otherwise the player reads why, and
    /// the program ends.
    static void FailToStart();
    static bool get_startsAgain();
    /// Becomes the same program with the same options. Whatever the old one was doing ends here.
    static void BeginAnew();
    /// And nothing goes on before a file is mended.
    static bool get_isStuck();
    /// Of the drawing; holds while the machine runs on its battery. 0 = as the display does.
    SCRIPT static void set_targetFrameRate(int to);
    SCRIPT static int get_targetFrameRate();
    /// Off: the game stands still while the player is busy with another window.
    SCRIPT static void set_runInBackground(bool to);
    SCRIPT static bool get_runInBackground();
    /// Keeps the screen from dimming.
    static void set_neverSleep(bool to);

    SCRIPT static std::string get_dataPath();        ///< beside the program, read only
    SCRIPT static std::string get_persistentPath();  ///< the player's own files
    SCRIPT static std::string get_cachePath();
    /// Where a file may be written that a script, a server or another player names: only in the player's own folder or
    /// the cache; throws otherwise. Names without a folder lie in the player's own.
    static std::filesystem::path FindOwnFile(const std::string& name);
};

}  // namespace brawl::engine
