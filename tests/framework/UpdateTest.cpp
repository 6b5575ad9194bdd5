/*
 * Checks how the game updates its content from a web server, by running the real program against a
 * server inside the test. The fixture keeps all files of the server in memory and signs a newer
 * version of the content. Tests change these files or the player's settings, start the game, and
 * judge by its exit code and log which content it used. What the game has downloaded stays in the
 * player's folder, so several starts in one test build on each other.
 */
#include <httplib.h>

#include <random>
#include <thread>

#include "engine/assets/Bundle.h"
#include "engine/assets/BundleList.h"
#include "tests/framework/BootTest.h"

using namespace brawl::engine;
using testing::AllOf;
using testing::HasSubstr;
using testing::Not;

namespace {

constexpr const char* kChangedBundle = "sounds.dat";  // the bundle that differs in the new version

/// Starts a web server that offers a newer version of the content.
class UpdateTest : public BootTest {
protected:
    // Copies the shipped content into memory, adds one asset to one bundle, and signs the new
    // list. The server must be listening before its address is written to the settings at the end.
    UpdateTest() {
        const fs::path shipped = program.parent_path() / "content";
        for (const auto& entry : fs::recursive_directory_iterator(shipped))
            if (entry.is_regular_file()) serverFiles[entry.path().lexically_relative(shipped)] = ReadFile(entry.path());
        BundleList list = BundleList::Read(serverFiles[BundleList::kFile], GetPublicKey(ReadSigningKey()));
        oldVersion = list.version;

        Bundle sounds(serverFiles[kChangedBundle]);
        std::map<std::string, std::string> changed{{"sounds/news.txt", "a new sound"}};
        for (const std::string& name : sounds.List()) changed[name] = sounds.Read(name);
        for (BundleRecord& bundle : list.bundles) {
            if (bundle.file != kChangedBundle) continue;
            bundle.assets.push_back("sounds/news.txt");
            serverFiles[kChangedBundle] = Bundle::Pack(changed);
            // The length and the hash must come from the newly packed bytes. Otherwise the game
            // would refuse the download because it differs from the list.
            bundle.length = serverFiles[kChangedBundle].size();
            bundle.sha256 = Sha256(serverFiles[kChangedBundle]);
        }
        ++list.version;
        // The signature covers the whole list, so signing comes after the last change.
        serverFiles[BundleList::kFile] = list.Write(ReadSigningKey());

        server.Get("/(.*)", [this](const httplib::Request& request, httplib::Response& response) {
            // The name is the path without its first slash, which is how the keys of `serverFiles`
            // are written.
            std::string name = request.matches[1];
            if (!serverFiles.contains(name)) return void(response.status = 404);
            response.set_content_provider(
                serverFiles[name].size(), "application/octet-stream",
                [this, &bytes = serverFiles[name]](size_t offset, size_t length, httplib::DataSink& sink) {
                    // Waits before each piece of at most 64 KiB. With a delay of 20 ms, a download
                    // gets at most about 3 MB per second, which leaves time to interrupt it.
                    std::this_thread::sleep_for(responseDelay);
                    return sink.write(bytes.data() + offset, std::min<size_t>(length, 64 << 10));
                });
        });
        // The system picks a free port. Binding happens before the thread starts, so the port is
        // already known when the settings are written.
        port = server.bind_to_any_port("127.0.0.1");
        thread = std::thread([this] { server.listen_after_bind(); });
        SetUpdateServerEnabled(true);
    }
    ~UpdateTest() override {
        // The thread only ends after the server has stopped, and it must be joined before its
        // object is destroyed.
        server.stop();
        thread.join();
    }

    /// Publishes a new version of the content, in which this bundle is added or replaced.
    void PublishBundle(const std::string& file, const std::map<std::string, std::string>& assets) {
        BundleList list = BundleList::Read(serverFiles[BundleList::kFile], GetPublicKey(ReadSigningKey()));
        serverFiles[file] = Bundle::Pack(assets);
        BundleRecord record{file, serverFiles[file].size(), Sha256(serverFiles[file]), {}, {}};
        for (const auto& [name, bytes] : assets) record.assets.push_back(name);
        // Removes the old record of a replaced bundle, so that each file is listed once.
        std::erase_if(list.bundles, [&](const BundleRecord& other) { return other.file == file; });
        list.bundles.push_back(record);
        ++list.version;
        serverFiles[BundleList::kFile] = list.Write(ReadSigningKey());
    }

    /// Publishes a new version of a bundle, in which one file is changed.
    void PublishChangedAsset(const std::string& file, const std::string& asset, const std::string& bytes) {
        Bundle bundle(serverFiles[file]);
        std::map<std::string, std::string> assets;
        for (const std::string& name : bundle.List()) assets[name] = bundle.Read(name);
        EXPECT_TRUE(assets.contains(asset));
        assets[asset] = bytes;
        // Some bundles have an index of their own with a separate signature and version. For the
        // others this lookup gives an empty text, and the main list is updated instead.
        std::string& index = serverFiles[BundleList::GetIndexFileName(file)];
        if (index.empty()) return PublishBundle(file, assets);
        BundleList list = BundleList::ReadIndex(index, GetPublicKey(ReadSigningKey()));
        serverFiles[file] = Bundle::Pack(assets);
        list.bundles[0].length = serverFiles[file].size();
        list.bundles[0].sha256 = Sha256(serverFiles[file]);
        list.version += 10;
        index = list.CreateSignedIndexText(ReadSigningKey());
    }

    // Without a server the address is empty. This is also the only place that passes on
    // `maxUpdateSeconds`, so a test that changes it has to call this method again.
    void SetUpdateServerEnabled(bool isEnabled) {
        std::string address = isEnabled ? "http://127.0.0.1:" + std::to_string(port) : "";
        WriteFile(playerFolder / "settings.json", R"({"UpdateServer": ")" + address + R"(", "MaxUpdateSeconds": )" +
                                                      std::to_string(maxUpdateSeconds) + "}");
    }
    /// Starts the game. Returns 0 if the game uses its installed content, 1 if it uses the content of the server, and
    /// -1 after an error.
    int StartGameAndGetVersion() {
        // The exit code combines two facts: 10 or 11 for the new sound, plus the increase of the
        // version. Old content gives 10 + 0 = 10, and the update gives 11 + 1 = 12. A mixture,
        // such as the new version without the new sound, gives 11 and therefore counts as an
        // error.
        log = RunGameWithScript(
            "quit((engine.Assets.Has('sounds/news') and 11 or 10) + game.GameEntry.Resource.Version - " +
            std::to_string(oldVersion) + ")");
        EXPECT_THAT(log, HasSubstr("Start game."));
        return exitCode == 10 ? 0 : exitCode == 12 ? 1 : -1;
    }

    // The server's thread reads this map and the delay without a lock, so change them only between
    // two runs of the game.
    std::map<std::string, std::string> serverFiles;
    int64_t oldVersion;
    httplib::Server server;
    std::thread thread;
    int port;
    std::chrono::milliseconds responseDelay{0};
    int maxUpdateSeconds = 1000;  ///< how long the game waits for an update; long, because the computer may be busy
    std::string log;
};

}  // namespace

TEST_F(UpdateTest, DownloadsUpdatesOnceAndRepairsDamagedFiles) {
    EXPECT_EQ(StartGameAndGetVersion(), 1);
    EXPECT_THAT(log, HasSubstr("Updating 1 bundles"));
    SetUpdateServerEnabled(false);
    // The server is off, so the new content can only come from the player's folder.
    EXPECT_EQ(StartGameAndGetVersion(), 1);

    for (const auto& entry : fs::directory_iterator(playerFolder / "content"))
        if (entry.path().filename().string().starts_with("sounds")) fs::remove(entry.path());
    // Without its downloaded bundle the update is incomplete. The game must then use the installed
    // content as a whole, not the new list with an old bundle.
    EXPECT_EQ(StartGameAndGetVersion(), 0);
    EXPECT_THAT(log, HasSubstr("'sounds.dat' is missing or damaged"));
    SetUpdateServerEnabled(true);
    EXPECT_EQ(StartGameAndGetVersion(), 1);
    EXPECT_EQ(StartGameAndGetVersion(), 1);
    // The repaired bundle has been stored, so this start has nothing to download.
    EXPECT_THAT(log, Not(HasSubstr("Updating")));
}

/// Players with a slow connection don't have to wait for an update.
TEST_F(UpdateTest, StartsWithItsContentIfTheUpdateTakesTooLong) {
    maxUpdateSeconds = 0;
    SetUpdateServerEnabled(true);
    // The download goes on while the game runs. The script waits for its end and then checks that
    // the running game still uses the old content. The new sound may only appear at the next
    // start.
    log = RunGameWithScript(R"(
        local newList = engine.Application.persistentPath .. "/content/bundles.txt" -- is written when the download is complete
        while not pcall(game.CSCall.LastWriteTime, newList) do waitFrame() end
        quit(engine.Assets.Has "sounds/news" and 1 or 7))");
    EXPECT_EQ(exitCode, 7) << log;
    EXPECT_EQ(StartGameAndGetVersion(), 1) << log;
}

TEST_F(UpdateTest, DownloadsBundlesWithSpecialCharactersInTheirNames) {
    // In an address, "#" would begin a fragment and "%" an encoded character, so the game has to
    // encode the name before it asks for the file.
    PublishBundle("2 Snakes & 100% #1.dat", {{"snakes/news.txt", "two more"}});
    log = RunGameWithScript("quit(engine.Assets.Has('snakes/news') and 7 or 1)");
    EXPECT_EQ(exitCode, 7) << log;
}

TEST_F(UpdateTest, KeepsItsContentIfTheServerSendsInvalidFiles) {
    const auto good = serverFiles;
    auto sign = [&](const std::string& key) {
        SecretKey other = ReadSigningKey();
        // Flips one bit of the key, because the length of "x" is 1. The list keeps its content,
        // and only its signature is wrong.
        other[0] ^= key.size();
        return BundleList::Read(good.at(BundleList::kFile), GetPublicKey(ReadSigningKey())).Write(other);
    };
    // Each case damages the valid files in one way and names a text that the log must contain. The
    // positions and lengths of 1000 need a bundle with more bytes than that.
    const struct {
        const char* damage;
        std::function<void()> apply;
        const char* reason;
    } cases[] = {
        {"missing list", [&] { serverFiles.erase(BundleList::kFile); }, "404"},
        {"list with another signature", [&] { serverFiles[BundleList::kFile] = sign("x"); }, "signature"},
        {"missing bundle", [&] { serverFiles.erase(kChangedBundle); }, "404"},
        {"changed bytes", [&] { serverFiles[kChangedBundle][1000] ^= 1; }, "differs from the signed list"},
        {"missing bytes", [&] { serverFiles[kChangedBundle].resize(1000); }, "Can't download sounds"},
        {"additional bytes", [&] { serverFiles[kChangedBundle] += "!"; }, "the server sent more bytes than expected"},
    };
    for (const auto& [damage, apply, reason] : cases) {
        SCOPED_TRACE(damage);
        // Undoes the previous damage, so that the cases don't add up.
        serverFiles = good;
        apply();
        EXPECT_EQ(StartGameAndGetVersion(), 0);
        EXPECT_THAT(log, HasSubstr(reason));
    }
    serverFiles = good;
    // None of the refused downloads may leave anything behind that prevents a valid update.
    EXPECT_EQ(StartGameAndGetVersion(), 1);
}

TEST_F(UpdateTest, DownloadsAndAppliesPatches) {
    SecretKey other = ReadSigningKey();
    other[5] ^= 1;
    // The patch makes `IsEditorMode` return true, so exit code 7 means that it was applied and 1
    // that it wasn't.
    const std::string script = "quit(game.game_runtime.IsEditorMode() and 7 or 1)", patch = R"(-- HotfixDll 1
        local Rules = class("HotfixDll.Rules", ReplaceType "game_runtime")
        Rules:method(ReplaceFunction())
        function Rules.IsEditorMode() return true end)";
    // The key only signs the patch itself. `PublishBundle` signs the list with the right key, so
    // the bundle is accepted in both cases, and the patch must be checked separately.
    auto publish = [&](const SecretKey& key) {
        PublishBundle(
            "hotfix.dat",
            {{"hotfix/rules.lua", Sign(patch, key)},
             {"hotfix/start.json",
              R"({"objects": [{"components": [{"type": "RuntimeLoad", "m_hotfixDll": "asset:hotfix/rules"}]}]})"}});
    };
    SetUpdateServerEnabled(false);
    RunGameWithScript(script);
    EXPECT_EQ(exitCode, 1);
    SetUpdateServerEnabled(true);
    publish(ReadSigningKey());
    RunGameWithScript(script);
    EXPECT_EQ(exitCode, 7);

    publish(other);
    EXPECT_THAT(RunGameWithScript(script), HasSubstr("its signature is wrong"));
    EXPECT_EQ(exitCode, 1);
}

/// New content may need a newer program. An older program must then keep the newest content that it can use.
TEST_F(UpdateTest, KeepsOldContentIfTheUpdateNeedsANewerProgram) {
    for (int i = 0; i < 2; ++i)
        EXPECT_EQ(StartGameAndGetVersion(), 1);  // the second start uses the new content from the beginning
    // Each of these three bundles uses something that the program doesn't have: a component, a
    // class in the main script, and a class in a patch.
    PublishChangedAsset("scenes.dat", "scenes/boot.json", R"({"objects": [{"components": [{"type": "NotYet"}]}]})");
    PublishChangedAsset("game/lua/lua.dat", "scripts/main.lua.bytes", "game.NotYet.Start()");
    PublishChangedAsset("game/lua/patch.dat", "scripts/patch_patch_main.lua.bytes", "game.NotYet.Start()");
    // The result is 1 and not 0, because the game returns to the previous update instead of its
    // installed content.
    EXPECT_EQ(StartGameAndGetVersion(), 1) << log;
    EXPECT_THAT(log, AllOf(HasSubstr("main:1: there is no class \"NotYet\""), HasSubstr("there is no such component"),
                           HasSubstr("patch_main:1: there is no class \"NotYet\"")));
    EXPECT_EQ(StartGameAndGetVersion(), 1) << log;
    // The refused content must be remembered. Otherwise every start would download it and fail
    // again.
    EXPECT_THAT(log, AllOf(Not(HasSubstr("NotYet")), Not(HasSubstr("Updating"))));
}

TEST_F(UpdateTest, ReturnsToTheOldContentIfTheUpdateHasNoFirstScene) {
    Bundle scenes(serverFiles["scenes.dat"]);
    std::map<std::string, std::string> assets;
    for (const std::string& name : scenes.List())
        if (name != "scenes/boot.json") assets[name] = scenes.Read(name);
    PublishBundle("scenes.dat", assets);
    StartGameAndGetVersion();  // installs the update
    // From now on the game only has its installed content and the faulty update on disk.
    SetUpdateServerEnabled(false);
    setenv("SDL_VIDEODRIVER", "none", true);  // a missing display must not count as a fault of the update
    for (int i = 0; i < 3; ++i) EXPECT_THAT(RunGame("--seconds 1"), HasSubstr("can't use the display"));
    unsetenv("SDL_VIDEODRIVER");
    for (int i = 0; i < 3; ++i) {  // neither must mistakes in the options
        EXPECT_THAT(RunGame("--seconds 1 --content /nowhere"), HasSubstr("there is no folder"));
        EXPECT_THAT(RunGame("--seconds 1 --scene nowhere"), HasSubstr("there is no scene \"nowhere\""));
    }
    // These failures are the fault of the update. After three of them, the next start must give it
    // up and use the installed content.
    for (int i = 0; i < 3; ++i) EXPECT_THAT(RunGame("--seconds 1"), HasSubstr("there is no scene \"boot\""));
    EXPECT_EQ(StartGameAndGetVersion(), 0) << log;
}

TEST_F(UpdateTest, DownloadsContinueAfterScriptErrorsAndRepeatedRequests) {
    // The loop asks for 2.txt, 2.txt and 3.txt, so the first two requests have the same target.
    // Each listener notes its path before it fails on purpose, and the script only ends when all
    // three have been called.
    log = RunGameWithScript(R"(
        engine.Log.ExpectError "on purpose"
        local paths, Download = {}, game.GameEntry.Download
        for i = 1, 3 do
            local id = Download:AddDownload(math.max(i, 2) .. ".txt", ")" +
                            ("http://127.0.0.1:" + std::to_string(port) + "/" + BundleList::kFile) + R"(")
            DownloadManager.listeners[id] = {done = function(path) paths[i] = path; error "on purpose" end}
        end
        while not (paths[1] and paths[2] and paths[3]) do waitFrame() end
        quit(7))");
    EXPECT_EQ(exitCode, 7) << log;
    EXPECT_EQ(ReadFile(playerFolder / "Data/3.txt"), serverFiles[BundleList::kFile]);
}

/// Kills the game at random moments during an update. Afterwards the game must start with either the old or the
/// new content, but never with a mixture.
TEST_F(UpdateTest, UpdatesCanBeInterruptedAtAnyTime) {
    std::mt19937 random{std::random_device{}()};
    // The parameters are the folder for the player's data, the program, and the seconds until it
    // is killed. The KILL signal can't be handled, so the game gets no chance to tidy up.
    WriteFile(testFolder / "cut.sh",
              "XDG_DATA_HOME=$1 XDG_CACHE_HOME=$1 timeout -s KILL $3 \"$2\" --headless --fast --seconds 9");
    for (int i = 0; i < 6; ++i) {
        SetUpdateServerEnabled(true);
        responseDelay = std::chrono::milliseconds(20);
        std::string seconds = std::to_string(std::uniform_real_distribution(0.1, 1.2)(random));
        std::string command = "sh " + (testFolder / "cut.sh").string() + " " + testFolder.string() + " " +
                              brawl::QuoteForShell(PROGRAM) + " " + seconds;
        // A killed program gives a bad exit status, which is expected here. Only -1 means that the
        // command couldn't be started.
        ASSERT_NE(std::system((command + " > /dev/null 2>&1").c_str()), -1);
        // The next start must manage with the files that the killed game left, without repairing
        // them from the server.
        SetUpdateServerEnabled(false);
        int version = StartGameAndGetVersion();
        // The random time is part of the message, so that a failure can be repeated with the same
        // value.
        EXPECT_GE(version, 0) << "killed after " << seconds << " s\n" << log;
        // A completed update would leave the next round nothing to interrupt. After an incomplete
        // one the files stay, so the next round begins with these remains.
        if (version == 1) fs::remove_all(playerFolder / "content");
    }
    SetUpdateServerEnabled(true);
    responseDelay = {};
    EXPECT_EQ(StartGameAndGetVersion(), 1) << log;
}
