/*
 * Starts the finished program as a separate process and judges it by its log and exit code.
 * BootTest supplies the commands: RunGame passes options, and RunGameWithScript first writes a Lua
 * script that ends the game with a chosen number. The player's files are in a folder that belongs
 * to the test, so a test can prepare them before a run and several runs can share them. The tests
 * cover the start, reloading, patches, script errors and signals.
 */
#include "tests/framework/BootTest.h"

#include <thread>

#include "engine/assets/Bundle.h"
#include "engine/assets/BundleList.h"

using namespace brawl::engine;
using testing::AllOf;
using testing::HasSubstr;
using testing::Not;

TEST_F(BootTest, StartsWithPackedContent) {
    EXPECT_THAT(RunGame("--seconds 1"), AllOf(HasSubstr("Load lua patch bundle sucess."), HasSubstr("Start game.")));
    EXPECT_EQ(exitCode, 0);
    // Scripts report success with 7, which can't be mistaken for a normal end with 0 or a failed
    // start with 1.
    RunGameWithScript("quit(engine.Scene.IsLoaded('match') and 7 or 1)");
    EXPECT_EQ(exitCode, 7);
}

TEST_F(BootTest, RunsAScriptInScenesWithoutTheFramework) {
    // The options are appended directly to the path of the script, so they must begin with a
    // space.
    RunGameWithScript("wait(0.2) quit(engine.Scene.Find('GameFramework') and 1 or 7)", " --scene arenas/island");
    EXPECT_EQ(exitCode, 7);
}

TEST_F(BootTest, RunsNoScriptsBeforePermissionsAreGranted) {
    // With -1 the permissions aren't granted during the run. The game must keep running without
    // loading the patch bundle, and still end normally.
    WriteFile(playerFolder / "settings.json", R"({"GrantPermissionsAfter": -1})");
    EXPECT_THAT(RunGame("--seconds 1"), Not(HasSubstr("patch bundle")));
    EXPECT_EQ(exitCode, 0);
    // Now they are granted after 0.5, which leaves enough of the second for the start.
    WriteFile(playerFolder / "settings.json", R"({"GrantPermissionsAfter": 0.5})");
    EXPECT_THAT(RunGame("--seconds 1"), HasSubstr("Start game."));
}

TEST_F(BootTest, ReloadsChangedRulesWhileTheGameRuns) {
    auto save = [&](const std::string& health) {
        WriteFile(testFolder / "content/scripts/match/rules.lua",
                  "CSharpCallLuaManager = {GetCharHP = function() return " + health + " end}");
    };
    // The first version must exist before the game starts, because the script expects the value 50
    // at once.
    save("50");
    // The thread changes the rules as soon as settings.json appears, which the script causes only
    // after it has seen the 50. So the change can't come too early. If the game fails before that,
    // the destructor of the jthread requests a stop and joins the thread, which keeps the test
    // from waiting forever.
    std::jthread developer([&](std::stop_token end) {
        while (!fs::exists(playerFolder / "settings.json") && !end.stop_requested()) std::this_thread::yield();
        save("70");
    });
    // The exit code tells what went wrong: 1 means that the first rules weren't loaded, and 2 that
    // the new ones didn't arrive within 20 seconds.
    WriteFile(testFolder / "run.lua", R"(
        engine.Log.ExpectError "no such function" -- because the other rules are missing
        if CSharpCallLuaManager:GetCharHP() ~= 50 then quit(1) end
        game.game_runtime.SwitchSoundVolume(true) -- writes settings.json, for which the other thread waits
        local endTime = os.time() + 20
        while os.time() < endTime and CSharpCallLuaManager:GetCharHP() ~= 70 do waitFrame() end
        quit(CSharpCallLuaManager:GetCharHP() == 70 and 7 or 2))");
    RunGame("--content " + (testFolder / "content").string() + " --run " + (testFolder / "run.lua").string());
    EXPECT_EQ(exitCode, 7);
}

TEST_F(BootTest, SoundStaysOffAfterARestart) {
    RunGameWithScript("game.game_runtime.SwitchSoundVolume(false) quit()");
    // Both runs use the same player folder, so the second one finds the setting that the first one
    // saved.
    RunGameWithScript("waitReal(1) quit(engine.AudioMixer.GetVolumeInDecibels('sfx') < -70 and 7 or 1)");
    EXPECT_EQ(exitCode, 7);
}

TEST_F(BootTest, UsesTheNewestUndamagedPatch) {
    const std::string script = "scripts/patch_patch_main.lua.bytes";
    const std::string bundle = Bundle::Pack({{script, "print 'the downloaded patch'"}});
    // Creates a correctly signed list with the given version, so that a case can be wrong in its
    // version alone.
    auto index = [&](int64_t version) {
        BundleRecord record{"game/lua/patch.dat", bundle.size(), Sha256(bundle), {script}, {}};
        return BundleList{version, {record}}.CreateSignedIndexText(ReadSigningKey());
    };
    // The version 2^40 is higher than that of the packed content. The number must have 64 bits
    // before it is shifted, because an int is too small for the result. The unsigned variant is
    // the same text, cut off where the signature begins.
    const std::string undamaged = index(int64_t{1} << 40),
                      unsignedIndex = undamaged.substr(0, undamaged.find("signature"));
    std::string damaged = bundle;
    // Flipping one bit leaves the size as it was, so only the hash reveals the damage.
    damaged[damaged.size() / 2] ^= 1;

    const struct {
        std::string bundle, index;
        const char* reason;  // null if this patch is used
    } cases[] = {
        {bundle, undamaged, nullptr},
        {damaged, undamaged, "patch.dat: it differs from the signed list"},
        {bundle, unsignedIndex, "patch.dat: it is not signed"},
        {bundle.substr(0, bundle.size() / 2), "", "patch.dat: Can't read"},
        {bundle, index(0), "version 0 is older than"},
    };
    for (const auto& [bytes, text, reason] : cases) {
        SCOPED_TRACE(reason ? reason : "undamaged");
        // One case writes no index, so it would otherwise find the index of the case before it.
        fs::remove_all(playerFolder / "content");
        WriteFile(playerFolder / "content/game/lua/patch.dat", bytes);
        if (!text.empty()) WriteFile(playerFolder / "content/game/lua/patch_bundle_info.txt", text);
        std::string log = RunGame("--seconds 0.5");
        EXPECT_EQ(exitCode, 0);
        // The downloaded script takes the place of the packed one and only prints a line. "Start
        // game." is therefore missing if the patch is used, and present if the game falls back to
        // the packed content.
        if (reason)
            EXPECT_THAT(log, AllOf(HasSubstr("Not using"), HasSubstr(reason), HasSubstr("Start game."),
                                   Not(HasSubstr("the downloaded patch"))));
        else
            EXPECT_THAT(log, AllOf(HasSubstr("the downloaded patch"), Not(HasSubstr("Start game."))));
    }
}

TEST_F(BootTest, ReportsWhyThePatchCantBeLoaded) {
    // This test damages the packed content, so it works on a copy. The program needs its libraries
    // and its content next to it.
    program = testFolder / "program/brawlweave";
    fs::create_directories(program.parent_path());
    for (const char* part : {"brawlweave", "libengine.so", "libgame.so", "content"})
        fs::copy(fs::path(PROGRAM).parent_path() / part, testFolder / "program" / part, fs::copy_options::recursive);
    const fs::path patch = testFolder / "program/content/game/lua/patch.dat",
                   index = patch.parent_path() / "patch_bundle_info.txt";
    // The third number says how many names follow. It is missing in the first case and 0 in the
    // second, and in the third case it announces 3 names although only 2 follow. The last index is
    // well formed, so the game gets as far as checking the signature.
    const struct {
        const char *index, *message;
    } cases[] = {
        {"1024 -7\n", "lua patch info file error1."},
        {"1024 -7 0\n", "lua patch info file error2."},
        {"1024 -7 3\na\nb\n", "lua patch info file error3."},
        {"1024 -7 2\na\nb\n", "lua patch is damaged or not signed."},
    };
    for (const auto& [text, message] : cases) {
        WriteFile(index, text);
        EXPECT_THAT(RunGame("--seconds 0.1"), AllOf(HasSubstr(message), Not(HasSubstr("Start game."))));
        EXPECT_EQ(exitCode, 1);
    }
    fs::remove(index);
    // If the index of the patches is missing, the game ends immediately and doesn't wait for a corrected file.
    EXPECT_THAT(RunGame(""), HasSubstr("lua patch info not exist."));
    // The index is still missing here, yet the message is about the patch, so the game looks for
    // the patch first.
    fs::remove(patch);
    EXPECT_THAT(RunGame(""), HasSubstr("lua patch not exist."));
}

TEST_F(BootTest, ScriptErrorsDontStopTheGame) {
    // Each frame runs one step. The counter goes up before the step runs, so a step that fails
    // isn't repeated. The script quits with 5 only if more than two further frames followed the
    // last step, which shows that Update is still called after all the mistakes.
    std::string log = RunGameWithScript(R"(
        engine.Log.ExpectError "" -- allows all errors, because the test checks the log below
        local frames = 0
        local steps = {
            function() error("the script's mistake") end,
            function() game.GameEntry.Download:AddDownload("../settings.json", "http://x") end,
            function() _G.TickSystem = nil; game.LuaTick.RegLuaTick(1, 1, "lonely") end,
            function() game.HotLoadPath.LocalDataPath = "/" end,
            function() engine.Assets.Load("no/such/thing") end,
            function() game.GameEntry.Base.GameSpeed = 0 / 0 end,
            function() game.TimeHandler.managerTime = 1e9 end,
            function() engine.Input.SendKey(100000, true) end,
            function() engine.Scene.New("body"):AddComponent(game.SkinManager):HasSkinPart(77) end,
            function() game.GameManager.Instance:StartMatch(nil, true, false, 0) end,
            function() local one = engine.Scene.New("one"); engine.Scene.Copy(one, one) end,
            function()
                local body = engine.Scene.New("far"):AddComponent(engine.Rigidbody)
                startRoutine(function() waitFrame() body.centerOfMass = engine.Vector3(0, 5000, 0) end)
            end,
            function() engine.Camera.main.blur = 1e9; engine.Renderer.TakeScreenshot(); engine.Camera.main.blur = 0 end,
            function() local function again() coroutine.wrap(again)() end; again() end,
            function()
                local inner
                local function again()
                    inner = function() end -- LuaJIT never compiles this, so the recursion gets deeper
                    return (("x"):gsub("x", again))
                end
                again()
            end,
        }
        ModuleManager.Add({Update = function()
            frames = frames + 1
            if steps[frames] then steps[frames]() end
        end})
        waitReal(0.5)
        quit(frames > #steps + 2 and 5 or 1))");
    EXPECT_EQ(exitCode, 5) << log;
    std::vector<std::string> errors;
    std::istringstream lines(log);
    for (std::string line; std::getline(lines, line);) errors.push_back(line);
    for (const char* expected :
         {"run.lua:5: the script's mistake",
          "can't download to '../settings.json', because it is outside of the folder", "no such table TickSystem",
          "There is no asset 'no/such/thing'", "nan times as fast; the maximum is 100",
          "time can't run 1000000000 times as fast", "there is no key 100000", "SkinBigPartType", "MapWrapper",
          "without end", "stack overflow", "HotLoadPath.LocalDataPath is read-only"})
        EXPECT_THAT(errors, testing::Contains(AllOf(HasSubstr("exception"), HasSubstr(expected))));
}

TEST_F(BootTest, TheSecondSignalEndsTheGameIfAScriptHangs) {
    // An endless loop in Lua never returns to the engine, so the game can't react to a signal
    // between two frames.
    WriteFile(testFolder / "run.lua", "print('hanging') while true do end");
    // The shell script needs the process ID of the game, which popen wouldn't provide. It waits
    // until the log shows that the loop has begun, sends one signal and checks after 0.2 seconds
    // that the game still exists. Then a loop in the background keeps sending signals while the
    // script waits for the game. The ID is stored in "game", because $! changes to that of the
    // loop, which is stopped at the end.
    WriteFile(testFolder / "test.sh",
              "XDG_DATA_HOME=$1 XDG_CACHE_HOME=$1 \"$2\" --headless --run $1/run.lua > $1/log 2>&1 & "
              "while kill -0 $! && ! grep -q hanging $1/log; do sleep 0.05; done; "
              "game=$!; kill $game; sleep 0.2; kill -0 $game || exit 1; "
              "while kill $game; do sleep 0.2; done & "  // two signals in quick succession may count as one
              "wait $game; code=$?; kill $!; exit $code");
    std::string command =
        "sh " + (testFolder / "test.sh").string() + " " + testFolder.string() + " " + brawl::QuoteForShell(PROGRAM);
    int status = std::system(command.c_str());
    // A shell reports a process that was ended by a signal as 128 plus the number of the signal,
    // here 128 + 15 = 143.
    EXPECT_EQ(WEXITSTATUS(status), 128 + SIGTERM);
}
