#pragma once
#include <filesystem>
#include <functional>
#include <string>
#include <vector>

#include "engine/types/Script.h"

namespace brawl::engine {

/// What the command line asks for.
struct Options {
    bool headless = false;  ///< no window: offscreen drawing, silent sound
    float seconds = 0;      ///< end after so much game time; 0 = never
    bool fast = false;      ///< as fast as the machine can, drawing only for pictures
    float fps = 0;          ///< drawn frames a second; 0 = the display's rate
    std::string content;    ///< folder with changed content, reloaded live
    int seed = 0;           ///< 0 = from the clock
    std::string scene;      ///< start here
    std::string run;        ///< Lua file to run once the game has started
    struct Shot {
        std::string file;
        float at;  ///< game time
    };
    std::vector<Shot> shots;

    /// Throws std::invalid_argument with a text for the user.
    static Options Parse(int count, char** arguments);
};

/// The running program.
class SCRIPT Application {
public:
    /// Opens window and sound, calls `start`, and runs until the player or the program ends it; returns the exit code.
    static int Run(const Options& options, const std::function<void()>& start);
    static const Options& get_options();

    SCRIPT static void Quit(int exitCode = 0);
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
