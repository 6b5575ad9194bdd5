/*
 * Packs small interfaces and texts into real bundles with the packing tool and loads them through
 * BundleManager. The helpers start requests as routines, their callbacks add a line to "results",
 * and WaitForResults runs frames until the routines are done. The manager's caches are static and
 * outlive a test, so TearDown has to empty them. The tests cover caching, failed requests and
 * requests that share a bundle.
 */
#include "game/framework/resources/BundleManager.h"

#include <gmock/gmock.h>

#include "engine/assets/Assets.h"
#include "engine/assets/BundleStorage.h"
#include "engine/scene/Loop.h"
#include "engine/script/Lua.h"
#include "game/framework/lua/LuaBehaviour.h"
#include "game/framework/util/SceneMarkers.h"
#include "tests/TemporaryFolder.h"

using namespace brawl;
using engine::Assets;
using engine::BundleStorage;
using testing::Contains;
using testing::ElementsAre;
using testing::Key;
namespace fs = std::filesystem;

namespace {

/// Packs some user interfaces into bundles, and describes them in the Lua table "UIPathData".
class BundleManagerTest : public testing::Test {
protected:
    void SetUp() override {
        // The rule gives each file in "ui" a bundle of its own, such as ui/login.dat. The other
        // folders become one bundle each, such as parts.dat and texts.dat. The login interface
        // uses a button from "parts", so it depends on a second bundle.
        WriteFile("bundles.json", R"({"rules": [{"files": "ui/", "bundle": "ui/*.dat"}]})");
        WriteFile("ui/login.json", R"({"objects": [{"name": "Login", "children": [{"template": "parts/button"}]}]})");
        WriteFile("ui/score.json", R"({"objects": [{"name": "Score"}]})");
        WriteFile("ui/rules.txt", "no biting");
        WriteFile("parts/button.json", R"({"objects": [{"name": "Button"}]})");
        WriteFile("texts/a.txt", "a");
        WriteFile("texts/b.txt", "b");
        std::string command = QuoteForShell(PACK) + " content " + (root / "content").string() + " " +
                              (root / "packed").string() + " " + QuoteForShell(KEY_FILE);
        ASSERT_EQ(std::system(command.c_str()), 0);
        storage = std::make_shared<BundleStorage>(
            BundleStorage::Open({root / "packed"})->get_list(),
            std::vector<fs::path>{root / "packed", BundleManager::GetBundleLoadPath(false)});
        Assets::AddSource(storage);
        LuaBehaviour::SetLuaEnv(&lua);
        // The entries "texts" and "b" point to the same bundle on purpose. "lost" has a path that
        // leads out of the content folder, and "rules" a bundle with only a text.
        lua.Run(R"(UIPathData = {
            login = {path = "ui/login.dat", destroy_type = 2}, score = {path = "ui/score.dat", destroy_type = 1},
            rules = {path = "ui/rules.dat"}, lost = {path = "../lost.dat"}, texts = {path = "texts.dat"}, b = {path = "texts.dat"}})");
        // The routines need a component to run on, and it doesn't matter which one.
        runner = Scene::New("Runner")->AddComponent<RemoveOnLevelChange>();
    }
    // The caches let go of their assets first. The source is removed after one more frame, and
    // only then are the unused assets unloaded, so the next test starts without them.
    void TearDown() override {
        BundleManager::ReleaseCacheUIAsset(true);
        BundleManager::ReleaseCacheAsset(true);
        BundleManager::ClearCommonAb({});
        Scene::DestroyNow(runner->get_object());
        engine::Loop::RunFrame();
        Assets::RemoveSource(storage);
        Assets::UnloadUnused();
    }
    void WriteFile(const fs::path& name, std::string_view text) { brawl::WriteFile(root / "content" / name, text); }
    // Records the name of the interface and that of its root object, for example "login=Login", or
    // "login=none" if the callback gets no template.
    void StartLoadingUI(const std::string& name) {
        auto callback = [this](Corvale::IUIPathData data, Ref<engine::Template> interface, engine::LuaValue,
                               engine::LuaValue) {
            results.push_back(data.get_name() + "=" + (interface ? interface->get_root()->get_name() : "none"));
        };
        routines.push_back(runner->StartRoutine(BundleManager::LoadUI(name, callback, {}, {})));
    }
    void StartLoadingBundle(const std::string& name, bool loadsAllAssets) {
        // The callback gets its own copy of the name and appends the assets to it, for example
        // "texts texts/a texts/b".
        auto callback = [this](std::string name, std::vector<Ref<Asset>> assets, engine::LuaValue) {
            for (const Ref<Asset>& asset : assets) name += " " + asset->get_name();
            results.push_back(name);
        };
        routines.push_back(runner->StartRoutine(BundleManager::LoadBundle(name, loadsAllAssets, false, callback, {})));
    }
    std::vector<std::string> WaitForResults() {
        auto running = [](const Routine& routine) { return !routine.get_done(); };
        // Routines only advance while frames run. The limit of 10,000 frames, with a pause of 100
        // microseconds after each, ends the loop after a second or more if a routine never
        // finishes.
        for (int i = 0; i < 10000 && std::any_of(routines.begin(), routines.end(), running); ++i) {
            engine::Loop::RunFrame();
            usleep(100);
        }
        routines.clear();
        // Returns the results and leaves the list empty for the next requests.
        return std::exchange(results, {});
    }

    TemporaryFolder root{"interfaces"};
    std::shared_ptr<BundleStorage> storage;
    engine::Lua lua;
    Ref<Component> runner;
    std::vector<Routine> routines;
    std::vector<std::string> results;
};

}  // namespace

TEST_F(BundleManagerTest, LoadsInterfacesWithDependenciesAndCachesThem) {
    StartLoadingUI("login");
    StartLoadingUI("score");
    EXPECT_THAT(WaitForResults(), testing::UnorderedElementsAre("login=Login", "score=Score"));
    // Only the bundle that the login interface depends on is listed here, not the bundles of the
    // interfaces themselves.
    EXPECT_THAT(BundleManager::commonAb, ElementsAre(Key("parts.dat")));
    StartLoadingUI("login");
    EXPECT_THAT(results, ElementsAre("login=Login"));  // immediately, because it is cached
    results.clear();

    // These references don't keep the assets alive. They become null when an asset is unloaded,
    // which is how the checks below notice it.
    Ref<Asset> login = Assets::Load("ui/login"), score = Assets::Load("ui/score");
    // Without force, only the score with destroy_type 1 is released. The login has destroy_type 2
    // and stays until the call with true.
    BundleManager::ReleaseCacheUIAsset(false);
    EXPECT_TRUE(login);
    EXPECT_FALSE(score);
    BundleManager::ReleaseCacheUIAsset(true);
    EXPECT_FALSE(login);

    Ref<Asset> button = Assets::Load("parts/button");
    // The argument lists the bundles to keep, so an empty list unloads all of them.
    BundleManager::ClearCommonAb({"parts.dat"});
    EXPECT_TRUE(button);
    BundleManager::ClearCommonAb({});
    EXPECT_FALSE(button);
}

TEST_F(BundleManagerTest, AnswersRequestsEvenIfLoadingFails) {
    StartLoadingUI("rules");  // its bundle contains no template
    StartLoadingUI("lost");   // its bundle would be outside of the content folder
    EXPECT_THAT(WaitForResults(), testing::UnorderedElementsAre("rules=none", "lost=none"));
    // A name that isn't in UIPathData gets no answer at all, whereas the failed requests above are
    // answered without a template.
    StartLoadingUI("unknown");
    EXPECT_THAT(WaitForResults(), ElementsAre());

    StartLoadingUI("score");
    StartLoadingUI("score");  // replaces the first request
    EXPECT_THAT(WaitForResults(), ElementsAre("score=Score"));
}

TEST_F(BundleManagerTest, RequestsForTheSameBundleShareOneLoad) {
    StartLoadingBundle("texts", true);
    StartLoadingBundle("texts", true);
    // This request doesn't ask for all assets, so it gets only the one that is called like the
    // request, although the bundle also contains texts/a.
    StartLoadingBundle("b", false);
    EXPECT_THAT(WaitForResults(),
                testing::UnorderedElementsAre("texts texts/a texts/b", "texts texts/a texts/b", "b texts/b"));
}

TEST_F(BundleManagerTest, ContinuesLoadingIfTheFirstRequestIsStopped) {
    StartLoadingBundle("texts", true);
    StartLoadingBundle("texts", true);
    // The first request is stopped before any frame has run, while the second one depends on the
    // same load. The load must go on, and both callbacks still get their answer.
    routines.front().Stop();
    // The stopped routine is taken off the list, so WaitForResults waits only for the second one.
    routines.erase(routines.begin());
    EXPECT_THAT(WaitForResults(), ElementsAre("texts texts/a texts/b", "texts texts/a texts/b"));
}
