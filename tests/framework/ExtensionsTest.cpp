/*
 * Checks small helpers that the game uses on top of the engine: searches in the object tree,
 * layers, components, rectangles, input validation, followers, text conversion, file names and
 * compression. The scene tests build their objects below a root that the fixture creates and
 * destroys, and the tests of followers run whole engine frames so that the components do their
 * work. The remaining tests need no scene and only compare inputs with results.
 */
#include <gmock/gmock.h>

#include "engine/canvas/InputField.h"
#include "engine/canvas/Rectangle.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Loop.h"
#include "engine/scene/Template.h"
#include "game/framework/boot/GameException.h"
#include "game/framework/boot/ZipHelper.h"
#include "game/framework/util/Layer.h"
#include "game/framework/util/ObjectExtensions.h"
#include "game/framework/util/SceneMarkers.h"
#include "game/framework/util/Util.h"
#include "game/presentation/motion/Followers.h"

using namespace brawl;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Each test gets its own root. Objects created below it are destroyed together with it, so tests
// don't have to clean up.
struct ExtensionsTest : testing::Test {
    Ref<SceneObject> root = Scene::New("root");
    ~ExtensionsTest() override { Scene::DestroyNow(root); }
    Ref<SceneObject> CreateChild(const char* name, Ref<SceneObject> parent) { return Scene::New(name, parent); }
};

}  // namespace

TEST_F(ExtensionsTest, SearchesLevelByLevel) {
    Ref<SceneObject> a = CreateChild("a", root), b = CreateChild("b", root);
    // The tree is root > a > x > x and root > b > x. `deep` is the inner x below a, at level 3,
    // and `shallow` is the x below b, at level 2.
    Ref<SceneObject> deep = CreateChild("x", CreateChild("x", a)), shallow = CreateChild("x", b);
    deep->set_tag("Wanted");
    b->set_tag("Wanted");
    // An inactive object must still be found, both by name and by tag.
    b->SetActive(false);
    // Two objects named x are at level 2. The one below a wins because a was created before b.
    EXPECT_EQ(VentrelExtension::FindInChildren(root, "x"), a->GetChild(0));
    EXPECT_EQ(VentrelExtension::FindInChildren(b, "x"), shallow);
    EXPECT_EQ(VentrelExtension::FindInChildren(b, "b"), b);
    EXPECT_EQ(VentrelExtension::FindInChildren(root, "X"), nullptr);
    // The list isn't empty at the start, which shows that results are appended and existing
    // entries are kept. Object b at level 1 comes before `deep` at level 3, although a's branch is
    // the first one.
    std::vector<Ref<SceneObject>> found{root};
    VentrelExtension::GetTransformsByTag(root, "Wanted", found);
    EXPECT_THAT(found, ElementsAre(root, b, deep));
    VentrelExtension::SetLayerRecursively(root, 9);
    EXPECT_EQ(deep->get_layer() + shallow->get_layer(), 18);
}

TEST_F(ExtensionsTest, LayersHaveNamesAndCollisionRules) {
    engine::Template file;
    file.Read(R"({"objects": [{"name": "bit", "layer": "Debris"}]})");
    EXPECT_TRUE(IsDebris(*file.get_root()));
    // A misspelled layer name must be an error, not a silent fallback to another layer.
    EXPECT_ANY_THROW(engine::Template().Read(R"({"objects": [{"name": "bit", "layer": "Derbis"}]})"));

    struct Case {
        Layer one, other;
        bool collide;
    };
    for (auto [one, other, collide] :
         {Case{Layer::Default, Layer::Player1, true}, Case{Layer::Player1, Layer::Player2, true},
          Case{Layer::Player1, Layer::Player1, false}, Case{Layer::Horde, Layer::Horde, false},
          Case{Layer::Player3, Layer::OffScreen, false}, Case{Layer::OffScreen, Layer::Default, true},
          Case{Layer::Untouchable, Layer::Default, false}, Case{Layer::LooseWeapons, Layer::Player4, true}})
        EXPECT_EQ(engine::Physics::DoLayersCollide(GetLayerNumber(one), GetLayerNumber(other)), collide)
            << GetLayerNumber(one) << " and " << GetLayerNumber(other);
}

TEST_F(ExtensionsTest, DoesNotAddAComponentTwice) {
    // The root has no such component yet, so this call adds it. The next call looks it up by its
    // runtime type and must return the same one.
    auto marker = ObjectExtensions::FetchComponent<RemoveOnLevelChange>(root);
    EXPECT_EQ(VentrelExtension::GetOrAddComponent(root, marker->get_type()), marker);
}

TEST_F(ExtensionsTest, ResizesAroundThePivot) {
    auto rectangle = root->AddComponent<engine::Rectangle>();
    for (Vector2 pivot : {Vector2(0.5f, 0.5f), Vector2(0, 0), Vector2(1, 0.25f)}) {
        rectangle->pivot = pivot;
        rectangle->set_size({100, 40});
        Vector2 position = rectangle->anchoredPosition;
        // The size grows by 60 and shrinks by 20 units. With a pivot of 0.5 the change is split
        // evenly between both sides, with a pivot of 0 or 1 it is all on one side. The anchored
        // position therefore stays the same for every pivot.
        ObjectExtensions::SetRectWidth(rectangle, {160, 20});
        EXPECT_EQ(rectangle->get_size(), Vector2(160, 20));
        EXPECT_EQ(rectangle->anchoredPosition, position);
    }
}

TEST_F(ExtensionsTest, CallsEachValidationListenerOnce) {
    auto field = root->AddComponent<engine::InputField>();
    int calls = 0;
    auto upper = std::make_shared<const VentrelExtension::Validation>([&](auto&, int, const std::string& typed) {
        ++calls;
        return typed == "a" ? std::string("A") : "";
    });
    VentrelExtension::AddValidateListener(field, upper);
    // Adding the same shared pointer again must have no effect. Otherwise one typed character
    // would raise `calls` to 2.
    VentrelExtension::AddValidateListener(field, upper);
    EXPECT_EQ(field->validate("", 0, "a"), "A");
    EXPECT_EQ(calls, 1);
    VentrelExtension::RemoveValidateListener(field, upper);
    // Without listeners the field's validation function is empty again, rather than a function
    // that does nothing.
    EXPECT_FALSE(field->validate);
}

TEST_F(ExtensionsTest, FollowersStayInThePlayPlane) {
    Ref<SceneObject> hand = CreateChild("hand", root), eye = CreateChild("eye", root);
    hand->set_localPosition({3, 1, 2});
    hand->AddComponent<KeepLocalPositionButStayInDimention>();
    auto follower = eye->AddComponent<FollowTransform>();
    follower->target = hand;
    follower->multiplier = 0.5f;
    engine::Loop::RunFrame();
    // The hand keeps its local position (3, 1, 2), but its world x is forced to 0. The eye follows
    // at half the distance from the origin: 0.5 * (0, 1, 2) = (0, 0.5, 1).
    EXPECT_EQ(hand->get_position(), Vector3(0, 1, 2));
    EXPECT_EQ(eye->get_position(), Vector3(0, 0.5f, 1));

    root->set_position({7, 10, 0});
    follower->multiplier = 1;
    follower->cap = {-10, -5};
    follower->capTop = {0, 4};
    engine::Loop::RunFrame();
    // The moved root would put the hand at (10, 11, 2), and x is forced to 0 again. In the caps,
    // the first number limits z and the second limits y. The eye's y is therefore cut from 11 to
    // 4, and its z from 2 to 0.
    EXPECT_EQ(hand->get_position(), Vector3(0, 11, 2));
    EXPECT_EQ(eye->get_position(), Vector3(0, 4, 0));

    auto facing = eye->AddComponent<StayInDimension>();
    facing->type = StayInDimension::Type::rotation;
    // The root now looks along the diagonal (1, 1, 1), and the eye inherits this. Without its x
    // part the direction is (0, 1, 1), so y and z stay equal.
    root->set_rotation(Quaternion::LookRotation({1, 1, 1}));
    engine::Loop::RunFrame();
    Vector3 forward = eye->get_forward();
    EXPECT_NEAR(forward.x, 0, 1e-5);
    EXPECT_NEAR(forward.y, forward.z, 1e-5);
}

TEST(UtilTest, ConvertsBytesToTextAndBack) {
    // The low digit of each byte is written first: 0x1F becomes "F1" and 0xA0 becomes "0A".
    EXPECT_EQ(Util::Bytes2String({0x1F, 0xA0, 0x00}), "F10A00");
    EXPECT_THAT(Util::String2Bytes("F10A00"), ElementsAre(0x1F, 0xA0, 0x00));
    // Only capital letters are digits. The "f" counts as 0, and the "1" is the high digit, which
    // gives 0x10.
    EXPECT_THAT(Util::String2Bytes("f1"), ElementsAre(0x10));
    // Text with an odd number of digits gives no bytes at all, not even for its complete pairs.
    EXPECT_THAT(Util::String2Bytes("F10"), IsEmpty());
}

TEST(UtilTest, FindsFilesByExactCase) {
    // Both kinds of slashes separate folders. The paths are relative, so the tests have to run in
    // the folder that contains `tests`.
    EXPECT_TRUE(Util::IsCaseMatch("tests\\framework/CMakeLists.txt"));
    EXPECT_FALSE(Util::IsCaseMatch("tests/Framework/CMakeLists.txt"));
    EXPECT_FALSE(Util::IsCaseMatch("tests/framework/cmakelists.txt"));
    // A folder doesn't count as a file, even if its case is right.
    EXPECT_FALSE(Util::IsCaseMatch("tests/framework"));
}

TEST(ZipTest, DecompressesOnlyCompleteDataOfTheExpectedLength) {
    GameRuntime::DefaultZipHelper zip;
    std::string plain(100'000, 'x'), packed = zip.Compress(plain);
    EXPECT_LT(packed.size(), 1000);
    EXPECT_EQ(zip.Decompress(packed, plain.size()), plain);
    EXPECT_EQ(zip.Decompress(zip.Compress(""), 0), "");
    // The expected length must be exact: 99,999 and 100,001 are both refused for 100,000 bytes.
    for (size_t length : {plain.size() - 1, plain.size() + 1})
        EXPECT_THROW(zip.Decompress(packed, length), GameException);
    EXPECT_THROW(zip.Decompress(packed.substr(0, packed.size() / 2), plain.size()), GameException);
}
