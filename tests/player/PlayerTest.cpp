/*
 * Runs the finished game as a separate process and judges it by its exit code, its log and its
 * screenshots. Each test first writes the settings or Lua scripts it needs into a temporary
 * folder, then calls RunGame(), which starts the program there. The scripts report their result
 * with quit() or a failed assert, so most tests only compare the exit code and print the log if
 * it's wrong.
 */
#include <gmock/gmock.h>
#include <sys/wait.h>

#include <set>
#include <sstream>

#include "engine/render/Picture.h"
#include "tests/TemporaryFolder.h"

using brawl::engine::Color;
using brawl::engine::Picture;
namespace fs = std::filesystem;

namespace {

// Reads in binary mode, so that pictures keep their exact bytes. A file that doesn't exist gives
// an empty string.
std::string ReadWholeFile(const fs::path& file) {
    std::ostringstream text;
    text << std::ifstream(file, std::ios::binary).rdbuf();
    return text.str();
}

/// Starts the game as players get it: the program, the libraries and the signed bundles are copied to a folder without
/// the sources.
class PlayerTest : public testing::Test {
protected:
    // Each test gets its own copy, so settings and caches written by one test can't affect
    // another.
    void SetUp() override {
        fs::path buildFolder = PROGRAM_DIR;
        fs::create_directories(folder / "game");
        for (const char* part : {"brawlweave", "libengine.so", "libgame.so", "content"})
            fs::copy(buildFolder / part, folder / "game" / part, fs::copy_options::recursive);
    }

    /// Runs the game with these options and returns its exit code. The output is stored in "log".
    int RunGame(const std::string& options) {
        // Changes to the folder first, so that options can name scripts and pictures without a
        // path. Settings and caches go to "own" and "cache" there and not to those of the user,
        // and the fixed seed makes runs comparable.
        std::string command = "cd " + folder.string() + " && XDG_DATA_HOME=$PWD/own XDG_CACHE_HOME=$PWD/cache " +
                              "game/brawlweave --headless --fast --seed 1 " + options + " >log 2>&1 </dev/null";
        int status = std::system(command.c_str());
        log = ReadWholeFile(folder / "log");
        // -1 can't be a real exit code, so it shows that the command didn't end normally.
        return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
    }

    brawl::TemporaryFolder folder{"player"};
    std::string log;
};

// Uses a set, so each color counts once however many pixels have it. Transparency is ignored.
size_t CountColors(const Picture& picture) {
    std::set<std::tuple<float, float, float>> colors;
    for (int y = 0; y < picture.get_height(); ++y)
        for (int x = 0; x < picture.get_width(); ++x) {
            Color color = picture.GetPixel(x, y);
            colors.emplace(color.r, color.g, color.b);
        }
    return colors.size();
}

TEST_F(PlayerTest, MutedSoundStaysMutedAtTheNextStart) {
    fs::create_directories(folder / "own/brawlweave");
    std::ofstream(folder / "own/brawlweave/settings.json") << R"({"Master": 1})";
    // 0 counts as true in Lua, so `and 0 or 1` does give 0 if the volume is below -70.
    std::ofstream(folder / "run.lua") << "quit(engine.AudioMixer.GetVolumeInDecibels 'master' < -70 and 0 or 1)";
    EXPECT_EQ(RunGame("--run run.lua"), 0) << log;
}

TEST_F(PlayerTest, KeepsTheSettingsOfAnEarlyVersion) {
    fs::create_directories(folder / "own/brawlweave");
    // `SavedMaps` is JSON inside a string, which is why its quotes are escaped. The file has no
    // `ResolutionWidth`, so the game has to find one itself.
    std::ofstream(folder / "own/brawlweave/settings.json") << R"({
        "Resolution": 0,
        "SavedMaps": "{\"SaveableCategories\": [{\"CategoryName\": \"Woods\", \"Actives\": [true, false]}]}"
    })";
    // Lua counts from 1, so the list [true, false] belongs to woods[1] and woods[2]. A failed
    // assert ends the script before quit(0).
    std::ofstream(folder / "run.lua") << R"(
        while not game.MapSelectionHandler.Instance do waitFrame() end
        wait(1)
        local woods = game.MapSelectionHandler.Instance.Categories[1].CategoryMaps
        assert(woods[1].IsLocallyActive and not woods[2].IsLocallyActive, "only the second arena must be switched off")
        assert(engine.Settings.GetInt "ResolutionWidth" == engine.Window.width, "the resolution must be chosen")
        quit(0))";
    EXPECT_EQ(RunGame("--run run.lua"), 0) << log;
}

TEST_F(PlayerTest, ShowsFightsWithoutErrors) {
    // Stops the test on failure, because the checks below need both pictures.
    ASSERT_EQ(RunGame("--seconds 20 --shot early.png@3 --shot late.png@15"), 0) << log;
    std::string early = ReadWholeFile(folder / "early.png"), late = ReadWholeFile(folder / "late.png");
    EXPECT_GT(CountColors(Picture::Decode(early)), 100u) << "the picture must not be empty";
    EXPECT_NE(early, late) << "the picture must change during a fight";
}

TEST_F(PlayerTest, LoggedErrorsChangeTheExitCodeUnlessTheyAreExpected) {
    for (bool isExpected : {false, true}) {
        // The first run leaves the error unannounced and must end with 1, although the script
        // itself asks for 0. The second run announces it, which keeps the 0. The message must be
        // in the log both times.
        std::ofstream(folder / "error.lua") << (isExpected ? "engine.Log.ExpectError 'on purpose' " : "")
                                            << "startRoutine(function() error('an error on purpose') end) quit(0)";
        EXPECT_EQ(RunGame("--run error.lua"), isExpected ? 0 : 1);
        EXPECT_THAT(log, testing::HasSubstr("an error on purpose"));
    }
}

}  // namespace
