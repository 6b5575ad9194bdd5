#include "engine/assets/AssetLoad.h"

#include <gmock/gmock.h>
#include <thread>

#include "engine/assets/ContentFolder.h"
#include "engine/assets/TextAsset.h"
#include "engine/canvas/Animation.h"
#include "engine/console/Log.h"
#include "engine/render/Material.h"
#include "engine/scene/Template.h"
#include "tests/TemporaryFolder.h"

using namespace brawl::engine;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::ThrowsMessage;
namespace fs = std::filesystem;

namespace {

/// Each test has its own content folder, whose files can be loaded as assets.
class AssetsTest : public testing::Test {
protected:
    void SetUp() override {
        WriteContentFile("maps/yard.txt", "grass");
        WriteContentFile("scripts/patch/patch_main.lua", "return 1");
        folder = std::make_shared<ContentFolder>(root);
        Assets::AddSource(folder);
    }
    void TearDown() override {
        Assets::RemoveSource(folder);
        Assets::UnloadUnused();
    }
    void WriteContentFile(const fs::path& name, std::string_view text) { brawl::WriteFile(root / name, text); }

    brawl::TemporaryFolder root{"assets"};
    std::shared_ptr<ContentFolder> folder;
};

}  // namespace

TEST_F(AssetsTest, LoadsEachAssetOnlyOnce) {
    Ref<TextAsset> yard = Assets::Load<TextAsset>("maps/yard");
    EXPECT_EQ(yard->get_text(), "grass");
    EXPECT_EQ(Assets::Load("maps/yard.txt"), yard);
    EXPECT_EQ(Assets::Load<TextAsset>("scripts/patch_patch_main.lua.bytes")->get_text(), "return 1");
    EXPECT_TRUE(Assets::Has("scripts/patch/patch_main.lua"));
    EXPECT_THAT([] { Assets::Load<TextAsset>("maps/beach"); },
                ThrowsMessage<std::runtime_error>(HasSubstr("maps/beach")));
}

TEST_F(AssetsTest, RefusesFilesWithoutAssetClass) {
    WriteContentFile("maps/odd.rigidbody.json", "{}");
    Assets::ReloadChangedFiles();
    EXPECT_THAT([] { Assets::Load("maps/odd"); },
                ThrowsMessage<std::runtime_error>(
                    HasSubstr(R"(can't load maps/odd.rigidbody.json, because there is no asset class "Rigidbody")")));
}

TEST_F(AssetsTest, NamesTheWrongEncodingOfAFile) {
    using namespace std::string_view_literals;
    WriteContentFile("scripts/greet.lua", "\xff\xfep\0r\0i\0n\0t\0"sv);
    Assets::ReloadChangedFiles();
    EXPECT_THAT([] { Assets::Load<TextAsset>("scripts/greet"); },
                ThrowsMessage<std::runtime_error>(HasSubstr("save it as UTF-8")));
}

TEST_F(AssetsTest, PrefersTemplatesToOtherFilesWithTheSameName) {
    WriteContentFile("sword.json", R"({"objects": [{"name": "Sword"}]})");
    WriteContentFile("sword.bak", R"({"objects": [{"name": "Old sword"}]})");
    WriteContentFile("sword.jpg", Picture(1, 1).EncodePng());
    Assets::ReloadChangedFiles();
    EXPECT_EQ(Assets::Load("sword"), Assets::Load<Template>("sword"));
    EXPECT_THAT(Assets::Load<TextAsset>("sword")->get_text(), HasSubstr("\"Sword\""));
    EXPECT_NO_THROW(Assets::Load<Texture>("sword"));
}

TEST_F(AssetsTest, UpdatesLoadedAssetsWhenFilesChange) {
    Ref<TextAsset> yard = Assets::Load<TextAsset>("maps/yard");
    WriteContentFile("maps/yard.txt", "grass and mud");
    WriteContentFile("maps/night/moon.txt", "dark");
    Assets::ReloadChangedFiles();
    EXPECT_EQ(yard->get_text(), "grass and mud");
    EXPECT_EQ(Assets::Load<TextAsset>("maps/night/moon")->get_text(), "dark");

    WriteContentFile("maps/night/moon.txt", "bright");  // new folders must be watched, too
    Assets::ReloadChangedFiles();
    EXPECT_EQ(Assets::Load<TextAsset>("maps/night/moon")->get_text(), "bright");
}

TEST_F(AssetsTest, EntriesDeletedFromAFileLoseTheirEffect) {
    WriteContentFile("dot.png", Picture(1, 1).EncodePng());
    WriteContentFile("frame.sprite.json", R"({"texture": "dot", "border": [1, 2, 3, 4], "pivot": [0, 1]})");
    WriteContentFile("paint.material.json", R"({"color": "#ff0000", "shader": "Ice", "floats": {"glow": 1}})");
    Assets::ReloadChangedFiles();
    Ref<Sprite> frame = Assets::Load<Sprite>("frame");
    EXPECT_EQ(frame->border, Vector4(1, 2, 3, 4));
    EXPECT_EQ(frame->pivot, Vector2(0, 1));
    Ref<Material> paint = Assets::Load<Material>("paint");
    EXPECT_EQ(paint->GetFloat("glow"), 1);

    WriteContentFile("frame.sprite.json", R"({"texture": "dot"})");
    WriteContentFile("paint.material.json", "{}");
    Assets::ReloadChangedFiles();
    EXPECT_EQ(frame->border, Vector4());
    EXPECT_EQ(frame->pivot, Vector2(0.5f, 0.5f));
    EXPECT_EQ(paint->get_color(), Color());
    EXPECT_EQ(paint->get_shader(), "Default");
    EXPECT_EQ(paint->GetFloat("glow"), 0);
}

TEST_F(AssetsTest, InvalidFilesDontChangeLoadedAnimations) {
    WriteContentFile("door.animation.json", R"({"start": "open", "states": {"open": {}}})");
    Assets::ReloadChangedFiles();
    Ref<Animation> door = Assets::Load<Animation>("door");
    WriteContentFile("door.animation.json", R"({"start": "open", "states": {"closed": {}}})");
    Assets::ReloadChangedFiles();
    EXPECT_TRUE(door->Find(door->get_start()));
}

TEST_F(AssetsTest, DeletedFilesAreNotReportedAsReloaded) {
    Ref<TextAsset> yard = Assets::Load<TextAsset>("maps/yard");
    int callCount = 0;
    Callback<Ref<Asset>> countCall([&](const Ref<Asset>&) { ++callCount; });
    Assets::get_refreshed().Add(countCall);
    fs::remove(root / "maps/yard.txt");
    Assets::ReloadChangedFiles();
    EXPECT_EQ(callCount, 0);
    EXPECT_EQ(yard->get_text(), "grass");
    WriteContentFile("maps/yard.txt", "mud");
    Assets::ReloadChangedFiles();
    EXPECT_EQ(callCount, 1);
    EXPECT_EQ(yard->get_text(), "mud");
    Assets::get_refreshed().Remove(countCall);
}

TEST_F(AssetsTest, UnloadsUnusedAssets) {
    Ref<TextAsset> held = Assets::Load<TextAsset>("maps/yard");
    Assets::Load("scripts/patch_patch_main");
    Assets::UnloadUnused();
    EXPECT_THAT(Assets::GetLoadedAssets(), ElementsAre(held));
}

TEST_F(AssetsTest, RequestsForTheSameAssetShareOneLoad) {
    auto load = AssetLoad::Start("maps/yard");
    EXPECT_EQ(AssetLoad::Start("maps/yard"), load);
    while (!load->ContinueLoading()) std::this_thread::yield();
    EXPECT_EQ(load->get_asset(), Assets::Load("maps/yard"));

    auto missing = AssetLoad::Start("maps/beach");
    EXPECT_TRUE(missing->ContinueLoading());
    EXPECT_THROW(missing->get_asset(), std::runtime_error);
}

TEST_F(AssetsTest, UpdatesTemplatesThatContainAChangedTemplate) {
    WriteContentFile("parts/hand.json", R"({"objects": [{"name": "Hand", "tag": "left"}]})");
    WriteContentFile("parts/arm.json", R"({"objects": [{"name": "Arm", "children": [{"template": "parts/hand"}]}]})");
    WriteContentFile("body.json", R"({"objects": [{"name": "Body", "children": [{"template": "parts/arm"}]}]})");
    Assets::ReloadChangedFiles();
    auto load = AssetLoad::Start("body");
    while (!load->ContinueLoading()) std::this_thread::yield();
    Ref<Template> body = Assets::Load<Template>("body");
    EXPECT_EQ(load->get_asset(), body);
    EXPECT_EQ(body->get_root()->Find("Arm/Hand")->get_tag(), "left");

    WriteContentFile("parts/hand.json", R"({"objects": [{"name": "Hand", "tag": "right"}]})");
    Assets::ReloadChangedFiles();
    EXPECT_EQ(body->get_root()->Find("Arm/Hand")->get_tag(), "right");

    WriteContentFile("parts/hand.json", R"({"objects": [{"name": "Hand", )");  // an incomplete file
    Assets::ReloadChangedFiles();
    EXPECT_EQ(body->get_root()->Find("Arm/Hand")->get_tag(), "right");

    const int errorCount = Log::get_errorCount();
    fs::remove(root / "parts/hand.json");
    Assets::ReloadChangedFiles();
    EXPECT_EQ(Log::get_errorCount(), errorCount + 1) << "a deleted template must be reported if others contain it";
}

TEST_F(AssetsTest, CopiesOfTemplatesCanChangeAndAddParts) {
    WriteContentFile("cart.json", R"({"objects": [{"name": "Cart",
        "components": [{"type": "BoxCollider"}], "children": [{"name": "box"}]}]})");
    WriteContentFile("car.json", R"({"objects": [{"template": "cart",
        "components": [{"type": "BoxCollider", "friction": 2}, {"type": "AudioSource"}, {"type": "AudioSource"}],
        "children": [{"name": "box", "tag": "changed"}, {"name": "wheel"}, {"name": "wheel"}]}]})");
    Assets::ReloadChangedFiles();
    Ref<SceneObject> car = Assets::Load<Template>("car")->get_root();
    EXPECT_EQ(car->get_childCount(), 3) << "a car has a box and two wheels";
    EXPECT_EQ(car->Find("box")->get_tag(), "changed");
    EXPECT_EQ(car->get_components().size(), 3u) << "a car has a collider and two sources of sound";
}

TEST_F(AssetsTest, RefusesTemplatesThatContainThemselves) {
    WriteContentFile("parts/endless.json",
                     R"({"objects": [{"name": "A", "children": [{"template": "parts/endless"}]}]})");
    Assets::ReloadChangedFiles();
    EXPECT_THROW(Assets::Load<Template>("parts/endless"), std::runtime_error);
}
