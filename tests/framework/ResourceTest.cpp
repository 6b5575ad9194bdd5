/*
 * Checks how the resource component loads assets, answers requests, and unloads what nobody uses,
 * with real files in a temporary folder. Requests are queued, and later engine frames load them
 * and call the callbacks, which write one line of text per result into `reports`. A test therefore
 * makes its requests, runs frames until enough lines have arrived, and compares the lines and
 * their order. The last tests pack real bundles with the packing program, and then register, load,
 * and damage them.
 */
#include <gmock/gmock.h>
#include <unistd.h>

#include "engine/assets/AssetBundle.h"
#include "engine/assets/Assets.h"
#include "engine/assets/BundleStorage.h"
#include "engine/assets/ContentFolder.h"
#include "engine/assets/TextAsset.h"
#include "engine/scene/LiveObjects.h"
#include "engine/scene/Loop.h"
#include "engine/scene/Template.h"
#include "game/framework/boot/BaseComponent.h"
#include "game/framework/lua/LuaBehaviour.h"
#include "game/framework/resources/ResourceComponent.h"
#include "tests/TemporaryFolder.h"

using namespace brawl;
using namespace brawl::GameRuntime;
using engine::Assets;
using engine::TextAsset;
using testing::ElementsAre;
namespace fs = std::filesystem;

namespace {

/// Creates a small content folder, and a resource component that loads assets from it.
class ResourceTest : public testing::Test {
protected:
    // Writes the files before the folder becomes a source of assets, then creates the framework
    // object. The last step runs one frame, so that the components have started before a test uses
    // them.
    void SetUp() override {
        WriteFile("content/ui/home.json",
                  R"({"objects": [{"name": "Home", "children": [{"template": "ui/button"}]}]})");
        WriteFile("content/ui/button.json", R"({"objects": [{"name": "Button"}]})");
        for (const char* name : {"a", "b", "c", "d"}) WriteFile(std::string("content/texts/") + name + ".txt", name);
        folder = std::make_shared<engine::ContentFolder>(root / "content");
        Assets::AddSource(folder);

        framework = Scene::New("Framework");
        framework->AddComponent<BaseComponent>();
        resources = framework->AddComponent<ResourceComponent>();
        // With a single helper, assets are loaded one after another. Tests that compare the order
        // of reports rely on this.
        resources->load_resource_agnet_helper_count_ = 1;
        engine::Loop::RunFrame();
    }
    // Undoes the setup in reverse. The components are destroyed first, so that they no longer hold
    // assets when the unused ones are unloaded, and the next test starts without leftovers.
    void TearDown() override {
        GameComponentManager::Shutdown(ShutdownType::kNone);
        Scene::DestroyNow(framework);
        engine::Loop::RunFrame();
        Assets::RemoveSource(folder);
        Assets::UnloadUnused();
    }
    void WriteFile(const fs::path& name, std::string_view text) { brawl::WriteFile(root / name, text); }
    /// Runs frames until `reportCount` results were reported.
    void WaitForReports(size_t reportCount) {
        // Gives up after 10,000 frames, so a report that never comes makes a comparison fail
        // instead of blocking the tests. One frame can add several reports, so there may be more
        // than requested.
        for (int i = 0; i < 10000 && reports.size() < reportCount; ++i) {
            engine::Loop::RunFrame();
            usleep(100);
        }
    }
    LoadAssetCallbacks CreateReportingCallbacks() {
        auto success = [this](std::string name, Ref<Object> asset, float, std::any data) {
            // The report is the requested name followed by the request's own data, as in "ui/home
            // for you". The data must be a string literal, because the cast throws for any other
            // type.
            reports.push_back(name + (asset ? "" : " is empty") +
                              (data.has_value() ? std::any_cast<const char*>(data) : ""));
        };
        LoadReports others;
        others.failure = [this](std::string name, LoadResourceStatus status, std::string, std::any) {
            reports.push_back(name + " " + ToString(status));
        };
        others.dependencyAsset = [this](std::string name, std::string other, int loaded, int total, std::any) {
            reports.push_back(name + " needs " + other + " " + std::to_string(loaded) + "/" + std::to_string(total));
        };
        return {success, others};
    }

    // Declared first and so destroyed last, after the members that refer to files in it.
    TemporaryFolder root{"resources"};
    std::shared_ptr<engine::ContentFolder> folder;
    Ref<SceneObject> framework;
    Ref<ResourceComponent> resources;
    std::vector<std::string> reports;
};

}  // namespace

TEST_F(ResourceTest, AnswersEachRequestOnceInALaterFrame) {
    // Both names mean the same asset, with and without the "Assets/" prefix and the extension.
    // Each report still uses the name from its own request.
    resources->LoadAsset("Assets/ui/home.prefab", nullptr, 0, CreateReportingCallbacks(), " for me");
    resources->LoadAsset("ui/home", nullptr, 0, CreateReportingCallbacks(), " for you");
    EXPECT_THAT(reports, ElementsAre());
    EXPECT_EQ(resources->get_LoadWaitingTaskCount(), 1);  // both requests share one load
    // Each request gets two reports, one for the button that the template needs and one for the
    // result.
    WaitForReports(4);
    EXPECT_THAT(reports,
                ElementsAre("Assets/ui/home.prefab needs ui/button.json 1/1", "ui/home needs ui/button.json 1/1",
                            "Assets/ui/home.prefab for me", "ui/home for you"));
}

TEST_F(ResourceTest, AnErrorInOneCallbackDoesNotAffectOthers) {
    resources->LoadAsset("texts/a", nullptr, 0,
                         {[](std::string, Ref<Object>, float, std::any) { throw std::runtime_error("on purpose"); }});
    resources->LoadAsset("texts/a", nullptr, 0, CreateReportingCallbacks());
    // One report is enough, because the first callback throws before it could add any.
    WaitForReports(1);
    EXPECT_THAT(reports, ElementsAre("texts/a"));
}

TEST_F(ResourceTest, ReportsWhyLoadingFailed) {
    WriteFile("content/ui/broken.json", "{");
    // The broken file is newer than the source that `SetUp` added, so the sources must look at
    // their files again.
    Assets::ReloadChangedFiles();
    resources->LoadAsset("ui/away", nullptr, 0, CreateReportingCallbacks());
    resources->LoadAsset("texts/a", &engine::TypeOf<engine::Template>(), 0, CreateReportingCallbacks());
    resources->LoadAsset("ui/broken", nullptr, 0, CreateReportingCallbacks());
    WaitForReports(3);
    // The first asset doesn't exist, the second is a text and not a template, and the third exists
    // but can't be read.
    EXPECT_THAT(reports, ElementsAre("ui/away kNotExist", "texts/a kTypeError", "ui/broken kChildAssetError"));
}

TEST_F(ResourceTest, LoadsAssetsWithHighPriorityFirst) {
    // The priorities are 0 for a, 1 for b, 2 for c, and 1 for d. Of the two equal ones, b comes
    // first because it was requested first.
    int priority = 0;
    for (const char* name : {"texts/a", "texts/b", "texts/c"})
        resources->LoadAsset(name, nullptr, priority++, CreateReportingCallbacks());
    resources->LoadAsset("texts/d", nullptr, 1, CreateReportingCallbacks());
    WaitForReports(4);
    EXPECT_THAT(reports, ElementsAre("texts/c", "texts/b", "texts/d", "texts/a"));
}

TEST_F(ResourceTest, AssetsStayLoadedUntilAllUsersUnloadThem) {
    // Without an expiry time, an asset can go as soon as its last user has unloaded it.
    resources->set_AssetExpireTime(0);
    Ref<Object> first = resources->LoadAssetSynch("texts/a");
    // The result is ignored, but the call still counts as a second use.
    resources->LoadAssetSynch("texts/a");
    // A plain pointer doesn't keep the asset loaded. After `first` is cleared, only the second use
    // does.
    engine::Object* asset = first.get();
    EXPECT_EQ(static_cast<TextAsset*>(asset)->get_text(), "a");
    resources->UnloadAsset(first);
    first = nullptr;
    resources->ForceUnloadUnusedAssets(true);
    engine::Loop::RunFrame();
    // The test must stop here if the asset is gone, because `asset` would then point to a
    // destroyed object.
    ASSERT_EQ(Assets::GetLoadedAssets("texts/a.txt").size(), 1);
    resources->UnloadAsset(asset);
    engine::Loop::RunFrame();
    EXPECT_EQ(Assets::GetLoadedAssets("texts/a.txt").size(), 0);
    EXPECT_EQ(resources->LoadAssetSynch("texts/away"), nullptr);
}

TEST_F(ResourceTest, UnloadsUnusedAssetsOnRequestButNotTooOften) {
    // Returns the number of the frame after which no asset was loaded any more, or 0 if some were
    // left after all frames.
    auto unloadedAfter = [&](int frames) {
        for (int i = 1; i <= frames; ++i) {
            engine::Loop::RunFrame();
            if (Assets::GetLoadedAssets().empty()) return i;
        }
        return 0;
    };
    // Unloads once, so that the minute until the next ordinary unloading starts now.
    resources->ForceUnloadUnusedAssets(false);
    engine::Loop::RunFrame();
    // Nobody keeps the result, so the asset is unused from the start.
    Assets::Load("texts/a");
    resources->UnloadUnusedAssets(false);
    EXPECT_NEAR(unloadedAfter(4000), 3000, 2);  // 3000 frames are one minute
    Assets::Load("texts/a");
    resources->ForceUnloadUnusedAssets(false);
    // A forced request ignores the minute and takes effect in the next frame.
    EXPECT_EQ(unloadedAfter(10), 1);
}

TEST_F(ResourceTest, UnloadsAssetsThatScriptsNoLongerUse) {
    engine::Lua scripts;
    LuaBehaviour::SetLuaEnv(&scripts);
    // The global variable in Lua is the only reference to the asset, and it must count as a use.
    scripts.Run("text = engine.Assets.Load('texts/a')");
    resources->ForceUnloadUnusedAssets(true);
    engine::Loop::RunFrame();
    EXPECT_EQ(Assets::GetLoadedAssets().size(), 1);
    // This only turns the reference into garbage. The asset can't go until Lua has collected it,
    // so unloading has to include that step.
    scripts.Run("text = nil");
    resources->ForceUnloadUnusedAssets(true);
    engine::Loop::RunFrame();
    EXPECT_EQ(Assets::GetLoadedAssets().size(), 0);
}

TEST_F(ResourceTest, LoadsARegisteredBundle) {
    WriteFile("source/bundles.json", R"({"rules": [{"files": "", "bundle": "patch.dat", "alone": true}]})");
    WriteFile("source/scripts/patch/patch_main.lua", "return 1");
    std::string command = QuoteForShell(PACK) + " content " + (root / "source").string() + " " +
                          (root / "own").string() + " " + QuoteForShell(KEY_FILE);
    ASSERT_EQ(std::system(command.c_str()), 0);
    resources->GetResourceManager()->ReadWritePath = root / "own";
    auto pair = engine::BundleStorage::OpenBundleWithIndex("patch.dat", {root / "own"});
    const engine::BundleRecord& record = pair->get_list().bundles.front();

    // Registers the bundle with this hash code, loads it, and returns the only report. A name can
    // be registered once, so callers must remove it before the next call.
    auto load = [&](int hashCode) {
        resources->AddResourceInfo("patch", "", record.assets, static_cast<int>(record.length), hashCode, false);
        EXPECT_ANY_THROW(resources->AddResourceInfo("patch", "", {}, 0, 0, false));
        resources->LoadResource("patch", 0,
                                {[this](std::string name, float, std::any) { reports.push_back(name); },
                                 {[this](std::string name, LoadResourceStatus status, std::string, std::any) {
                                     reports.push_back(name + " " + ToString(status));
                                 }}});
        WaitForReports(1);
        // Empties the list as well, because the next call waits until it contains one report
        // again.
        return std::exchange(reports, {}).at(0);
    };
    // The hash code is wrong by 1, so the file counts as absent although it is there.
    EXPECT_EQ(load(record.get_hashCode() + 1), "patch kNotExist");
    resources->RemoveResourceInfo("patch");
    EXPECT_EQ(load(record.get_hashCode()), "patch");
    // The packed file was scripts/patch/patch_main.lua. Its last folder has become a part of the
    // file name.
    EXPECT_TRUE(resources->HasAsset("scripts/patch_patch_main.lua.bytes"));
    resources->RemoveResourceInfo("patch");
    EXPECT_EQ(load(record.get_hashCode()), "patch");
    EXPECT_EQ(engine::LiveObjects::Find(engine::TypeOf<engine::AssetBundle>()).size(), 1)
        << "the previous bundle is closed";
    resources->RemoveResourceInfo("patch");
    EXPECT_FALSE(resources->HasAsset("scripts/patch_patch_main.lua.bytes"));
}

TEST_F(ResourceTest, CountsDamagedBundles) {
    WriteFile("source/maps/yard.txt", "grass");
    std::string command = QuoteForShell(PACK) + " content " + (root / "source").string() + " " +
                          (root / "shipped").string() + " " + QuoteForShell(KEY_FILE);
    ASSERT_EQ(std::system(command.c_str()), 0);
    resources->GetResourceManager()->ReadWritePath = root / "own";
    // The player's own folder comes before the shipped one, so its bundles are preferred.
    Assets::AddBundlesAndFolders({root / "own", root / "shipped"});
    auto damaged = [&] {
        resources->CheckResourceFix([this](int count, int64_t) { reports.push_back(std::to_string(count)); });
        WaitForReports(1);
        return std::exchange(reports, {}).at(0);
    };
    EXPECT_TRUE(resources->ConfirmResourceOK());
    EXPECT_EQ(damaged(), "0");
    WriteFile("own/maps.dat", "half");
    // A damaged bundle in the player's folder is noticed here even if the shipped copy can replace
    // it. `CheckResourceFix` only counts bundles without any intact copy.
    EXPECT_FALSE(resources->ConfirmResourceOK());
    EXPECT_EQ(damaged(), "0");  // the undamaged bundle of the program is used instead
    WriteFile("shipped/maps.dat", "");
    EXPECT_EQ(damaged(), "1");
}
