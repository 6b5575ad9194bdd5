/*
 * Tests script routines, which are Lua functions that can wait for frames, for seconds or for
 * other routines. A routine runs at once up to its first wait, and later parts run when
 * ContinueRoutines is called after a frame. The scripts write their progress to the global table
 * "seen", and the tests compare its joined text after a number of frames. Time and Log are shared
 * by the whole program, so tests that change them have to restore them.
 */
#include <gmock/gmock.h>

#include "Samples.h"
#include "engine/console/Log.h"
#include "engine/scene/Loop.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Time.h"
#include "engine/script/Lua.h"
#include "tests/TemporaryFolder.h"

using namespace brawl::engine;

namespace {

class ScriptRoutineTest : public testing::Test {
protected:
    // The frame runs first and moves the time on, so routines whose wait ends in this frame
    // continue in the same round.
    void RunFrames(int count) {
        for (int i = 0; i < count; ++i) {
            Loop::RunFrame();
            lua.ContinueRoutines();
        }
    }
    // The entries must be texts or numbers without gaps, because table.concat raises an error for
    // other values. An empty table gives "".
    std::string GetSeenText() { return lua.Load("return table.concat(seen, ' ')").Call<std::string>(); }

    Lua lua;
};

// The wait of 0.1 seconds starts in frame 1. It isn't over after four more frames but is after the
// fifth, which fits frames of 0.02 seconds. With the scale 0, wait would stand still, but waitReal
// continues and needs two frames for 0.04 seconds.
TEST_F(ScriptRoutineTest, WaitsForTimeAndFrames) {
    lua.Run(R"(
        seen = {}
        local function note(text) seen[#seen + 1] = text end
        startRoutine(function(first)
            note(first)
            waitFrame() note("frame")
            wait(0.1) note("game")
            waitReal(0.04) note("real")
        end, "now"))");
    EXPECT_EQ(GetSeenText(), "now");
    RunFrames(1);
    EXPECT_EQ(GetSeenText(), "now frame");
    RunFrames(4);
    EXPECT_EQ(GetSeenText(), "now frame");
    RunFrames(1);
    EXPECT_EQ(GetSeenText(), "now frame game");
    Time::SetScale("test", 0);
    RunFrames(2);
    EXPECT_EQ(GetSeenText(), "now frame game real");
    // The scale isn't part of the fixture and would stay at 0 for the following tests.
    Time::SetScale("test", 1);
}

// The ten frames of the pause must not count towards the wait. The remaining 0.04 seconds then
// pass within three frames.
TEST_F(ScriptRoutineTest, WaitStopsDuringAPause) {
    lua.Run("seen = {} startRoutine(function() wait(0.04) seen[1] = 'done' end)");
    Time::SetScale("test", 0);
    RunFrames(10);
    EXPECT_EQ(GetSeenText(), "");
    Time::SetScale("test", 1);
    RunFrames(3);
    EXPECT_EQ(GetSeenText(), "done");
}

TEST_F(ScriptRoutineTest, AnErrorStopsOnlyItsOwnRoutine) {
    std::vector<std::string> logged;
    int listener = Log::AddListener([&](LogLevel level, const std::string& text, const std::string& stack) {
        if (level == LogLevel::Exception) logged.push_back(text + stack);
    });
    // wait(nothing) fails at once because the variable is nil, so its message comes before "lost",
    // which follows a frame later. The foreign yield stops its routine without a log entry. The
    // last routine stops "other" before it can write "too far", and a stopped routine counts as
    // finished for the one that waits for it.
    lua.Run(R"(
        seen = {}
        startRoutine(function() waitFrame() error("lost") end)
        startRoutine(function() wait(nothing) end)
        startRoutine(function() coroutine.yield("routine") end)
        local other = startRoutine(function() waitFrame() seen[1] = "went on" waitFrame() seen[2] = "too far" end)
        startRoutine(function() wait(other) seen[2] = "after" end)
        startRoutine(function() waitFrame() other:Stop() end))");
    RunFrames(4);
    // Messages are queued first, so they must be delivered before the listener is removed.
    Log::SendQueuedMessagesToListeners();
    Log::RemoveListener(listener);
    EXPECT_EQ(GetSeenText(), "went on after");
    ASSERT_EQ(logged.size(), 2u);
    EXPECT_THAT(logged[0], testing::HasSubstr("wait needs seconds or a routine"));
    EXPECT_THAT(logged[1], testing::AllOf(testing::HasSubstr("lost"), testing::HasSubstr("traceback")));
}

// startRoutine runs the new routine at once, so startAgain nests without a pause until an error
// ends it. That must give a single log entry, and the routine that started it must go on.
TEST_F(ScriptRoutineTest, ARoutineThatEndlesslyStartsItselfDoesNotStopOthers) {
    const int errors = Log::get_errorCount();
    lua.Run(R"(
        seen = {}
        local function startAgain() startRoutine(startAgain) end
        startRoutine(function() waitFrame() startRoutine(startAgain) waitFrame() seen[1] = "caller" end)
        startRoutine(function() waitFrame() waitFrame() waitFrame() seen[2] = "other" end))");
    RunFrames(4);
    EXPECT_EQ(GetSeenText(), "caller other");
    EXPECT_EQ(Log::get_errorCount(), errors + 1);
}

TEST_F(ScriptRoutineTest, WaitsForRoutinesOfTheProgram) {
    Ref<SceneObject> object = Scene::New("Ann");
    lua.get_globals().Set("walker", object->AddComponent<brawl::Post::Walker>());
    lua.Run(R"(
        seen = {}
        local rest = walker:Rest(2)
        assert(not walker.tired)
        startRoutine(function()
            wait(walker:StartRoutine(rest))
            seen[1] = rest.done and not walker.tired and "rested"
        end)
        assert(walker.tired))");
    RunFrames(1);
    EXPECT_EQ(GetSeenText(), "");
    RunFrames(2);
    EXPECT_EQ(GetSeenText(), "rested");
    Scene::DestroyNow(object);
}

TEST_F(ScriptRoutineTest, ErrorsNameTheLineThatWaitsOutsideOfARoutine) {
    lua.Run(R"(
        local function rule()
            wait(1)
        end
        seen = {select(2, pcall(rule))}
        startRoutine(function() seen[2] = select(2, pcall(string.gsub, "a", "a", rule)) end))");
    const std::string message = "chunk:3: only a routine can wait: startRoutine(function() ... end)";
    EXPECT_EQ(GetSeenText(), message + " " + message);
}

TEST_F(ScriptRoutineTest, ScriptFilesRunAsRoutinesWithTheirOwnGlobals) {
    brawl::TemporaryFolder folder("routine_test");
    std::string path = folder / "run_test.lua";
    // The variables seen and mine belong to the file, while _G.Look is stored in the shared
    // globals. Look still reads mine from the file, so it returns 1 before the frame and
    // "function" after it.
    brawl::WriteFile(path, "seen = {} mine = 1 function _G.Look() return mine end waitFrame() mine = type(quit)");
    lua.RunFile(path);
    EXPECT_EQ(lua.get_globals().Get<LuaFunction>("Look").Call<int>(), 1);
    RunFrames(1);
    EXPECT_EQ(lua.get_globals().Get<LuaFunction>("Look").Call<std::string>(), "function");
    EXPECT_FALSE(lua.get_globals().Get("mine"));
    int errors = Log::get_errorCount();
    // A missing file is logged as an error and doesn't throw, so the caller can go on.
    lua.RunFile("/nowhere.lua");
    EXPECT_EQ(Log::get_errorCount(), errors + 1);
}

}  // namespace
