/*
 * Builds small scenes, draws them without a visible window and checks the colors of single pixels,
 * along with some values such as bounds, particle counts and converted coordinates. Positions are
 * mostly given in world units: GetColorAt turns them into pixels at 10 pixels per unit, and
 * GetColorName turns the result into a word that makes failures readable. Tests of behavior over
 * time first advance the game loop or store states for interpolation, because taking a picture
 * alone does not move anything. The fixture supplies the camera and destroys all root objects
 * after each test.
 */
#include "engine/physics/Physics.h"
#include "engine/render/LineRenderer.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/Parallax.h"
#include "engine/render/ParticleSystem.h"
#include "engine/render/Seam.h"
#include "engine/render/SkinnedMeshRenderer.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/render/TextRenderer.h"
#include "engine/render/TrailRenderer.h"
#include "engine/scene/Loop.h"
#include "engine/scene/Time.h"
#include "tests/Allocations.h"
#include "tests/render/PictureTest.h"

namespace brawl::engine {
namespace {

constexpr Color kRed{1, 0, 0}, kGreen{0, 1, 0}, kBlue{0, 0, 1};

class SceneTest : public PictureTest {
protected:
    // The position is in world coordinates even if there is a parent, because AddObject sets it
    // after attaching the object.
    Ref<MeshRenderer> AddBlock(Vector3 position, Vector3 size, Color color, Ref<SceneObject> parent = nullptr) {
        auto block = AddObject("Block", position, parent)->AddComponent<MeshRenderer>();
        block->size = size;
        block->color = color;
        return block;
    }
};

TEST_F(SceneTest, SmallerZIsFartherRightAndLargerYIsHigher) {
    AddBlock({0, 3, -6}, {1, 1, 1}, kRed);
    Picture picture = TakePicture();
    // The block is at pixel 100 + 6 * 10 = 160 and 50 + 3 * 10 = 80, so rows count from the
    // bottom. The other two pixels are where it would appear if one axis were reversed.
    EXPECT_EQ(GetColorName(picture.GetPixel(160, 80)), "red");
    EXPECT_EQ(GetColorName(picture.GetPixel(40, 80)), "white");
    EXPECT_EQ(GetColorName(picture.GetPixel(160, 20)), "white");
}

TEST_F(SceneTest, TheTopLayerStaysOnTopOfMirroredBlocks) {
    auto block = AddBlock({0, 0, 0}, {1, 4, 4}, kRed);
    block->topColor = kGreen;
    block->topHeight = 1;
    // Mirroring both axes would carry the layer from y = 1 to 2 down to y = -2 to -1 if it were
    // simply part of the scaled shape.
    block->get_object()->set_localScale({1, -1, -1});
    Picture picture = TakePicture();
    EXPECT_EQ(GetColorName(GetColorAt(picture, 1.5f, 0)), "green");
    EXPECT_EQ(GetColorName(GetColorAt(picture, -1.5f, 0)), "red");
}

TEST_F(SceneTest, GradientsRunFromTopToBottom) {
    AddBlock({0, 0, 0}, {1, 8, 4}, kRed)->lowColor = kBlue;
    Picture picture = TakePicture();
    // This is 0.2 below the upper edge of a block 8 units high, so an even gradient has mixed in
    // only 0.025 of the other color, which is within the tolerance of GetColorName.
    EXPECT_EQ(GetColorName(GetColorAt(picture, 3.8f, 0)), "red");
    EXPECT_EQ(GetColorName(GetColorAt(picture, -3.8f, 0)), "blue");
}

TEST_F(SceneTest, PositiveAnglesRotateCounterclockwise) {
    // Positive angles turn the y axis towards the z axis, which points to the left of the screen.
    auto post = AddBlock({0, 0, 0}, {1, 4, 0.4f}, kRed);
    post->get_object()->set_eulerAngles({45, 0, 0});
    Picture picture = TakePicture();
    EXPECT_EQ(GetColorName(GetColorAt(picture, 1, 1)), "red");
    EXPECT_EQ(GetColorName(GetColorAt(picture, 1, -1)), "white");
}

TEST_F(SceneTest, LinesHaveTheirPointsWidthAndMaterial) {
    Material material(kBlue);
    auto line = AddObject("Line", {})->AddComponent<LineRenderer>();
    line->points = {{0, 0, 4}, {0, 0, 0}, {0, 3, 0}};
    line->width = 0.6f;
    line->sharedMaterial = &material;
    Picture picture = TakePicture();
    // The x of these vectors is the world y, and their y is the world z. Half the width is 0.3, so
    // the line covers 0.2 beside its middle but not 0.5, and its end at z = 4 reaches 4.2 but not
    // 4.5.
    for (Vector2 on : {Vector2(0, 4.2f), Vector2(0, 2), Vector2(0.2f, 2), Vector2(0, 0), Vector2(2, 0.2f)})
        EXPECT_EQ(GetColorName(GetColorAt(picture, on.x, on.y)), "blue") << on.x << ", " << on.y;
    for (Vector2 off : {Vector2(0, 4.5f), Vector2(0.5f, 2), Vector2(2, 0.5f), Vector2(3.5f, 0)})
        EXPECT_EQ(GetColorName(GetColorAt(picture, off.x, off.y)), "white") << off.x << ", " << off.y;

    material.set_color(kGreen);
    EXPECT_EQ(GetColorName(GetColorAt(TakePicture(), 0, 2)), "green")
        << "a change of the material must affect the line";
}

TEST_F(SceneTest, ChangingAnOwnMaterialKeepsTheSharedOne) {
    Material material(kRed);
    auto one = AddBlock({0, 0, 3}, {1, 1, 1}, {}), other = AddBlock({0, 0, -3}, {1, 1, 1}, {});
    one->sharedMaterial = other->sharedMaterial = &material;
    // get_material must give this block a material of its own first. Changing the shared one would
    // turn both blocks green.
    one->get_material()->set_color(kGreen);
    Picture picture = TakePicture();
    EXPECT_EQ(GetColorName(GetColorAt(picture, 0, 3)), "green");
    EXPECT_EQ(GetColorName(GetColorAt(picture, 0, -3)), "red");
}

TEST_F(SceneTest, TexturesRepeatAndMove) {
    Picture halves(2, 1);
    halves.SetPixel(0, 0, kRed);
    halves.SetPixel(1, 0, kBlue);
    Texture texture(halves);
    texture.set_pointFiltered(true);
    Material material;
    material.set_texture(&texture);
    // The value is the width of one repetition in units, so the block of 8 units shows the texture
    // twice.
    material.SetFloat("tile", 4);
    AddBlock({0, 0, 0}, {1, 2, 8}, {})->sharedMaterial = &material;
    Picture picture = TakePicture();  // each color is 2 units wide, starting at the left side (z = 4)
    EXPECT_EQ(GetColorName(GetColorAt(picture, 0, 3)), "red");
    EXPECT_EQ(GetColorName(GetColorAt(picture, 0, 1)), "blue");
    EXPECT_EQ(GetColorName(GetColorAt(picture, 0, -1)), "red");
    // Half a repetition is 2 units, exactly one color, so red and blue change places.
    material.set_textureOffset({0.5f, 0});
    EXPECT_EQ(GetColorName(GetColorAt(TakePicture(), 0, 3)), "blue");
}

TEST_F(SceneTest, TheBoundsOfASpriteContainItsPicture) {
    Ref<Texture> texture;
    Ref<Sprite> sprite = new Sprite(texture, {0, 0, 200, 100});
    sprite->pivot = {0, 0.5f};  // the left edge
    auto renderer = AddObject("Sprite", {0, 3, 0})->AddComponent<SpriteRenderer>();
    renderer->sprite = sprite;
    // 200 x 100 pixels become 2 x 1 units. With the pivot at the left edge, the sprite extends to
    // the right, towards negative z, and flipping mirrors it around the pivot. The bounds do not
    // need a texture.
    EXPECT_EQ(renderer->get_bounds(), Bounds::Between({0, 2.5f, -2}, {0, 3.5f, 0}));
    renderer->flipX = true;
    EXPECT_EQ(renderer->get_bounds(), Bounds::Between({0, 2.5f, 0}, {0, 3.5f, 2}));
    // The sprite is not a scene object, so destroying the roots in TearDown would not include it.
    Scene::Destroy(sprite);
}

TEST_F(SceneTest, MeshCornersMoveWithTheirBones) {
    Mesh mesh;
    // Each corner is given relative to one bone: the first two hang on the lower bone and the last
    // two on the upper one. Together they form a square from y = -2 to 2 and from z = -1 to 1.
    mesh.Read(R"({"parts": [{"outline": [[{"bone": 0, "at": [0, 0, 1]}], [{"bone": 0, "at": [0, 0, -1]}],
                                          [{"bone": 1, "at": [0, 0, -1]}], [{"bone": 1, "at": [0, 0, 1]}]]}]})");
    auto lower = AddObject("Lower", {0, -2, 0}), upper = AddObject("Upper", {0, 2, 0});
    auto coat = AddObject("Coat", {})->AddComponent<SkinnedMeshRenderer>();
    Material material(kGreen);
    coat->sharedMesh = &mesh;
    coat->sharedMaterial = &material;
    coat->bones = {lower, upper};
    EXPECT_EQ(GetColorName(GetColorAt(TakePicture(), 0, 0)), "green");
    // Only the upper edge moves, which slants the shape. At y = 1.8, 95% of the way up, it is
    // shifted by 0.95 * 6 = 5.7 and covers z = 4.7 to 6.7, while at y = -1.8 it is shifted by just
    // 0.3.
    upper->set_position({0, 2, 6});
    Picture picture = TakePicture();
    EXPECT_EQ(GetColorName(GetColorAt(picture, 1.8f, 5.7f)), "green");
    EXPECT_EQ(GetColorName(GetColorAt(picture, -1.8f, 0)), "green");
    EXPECT_EQ(GetColorName(GetColorAt(picture, 1.8f, 0)), "white");
}

TEST_F(SceneTest, SortsByLayerThenOrderThenDistance) {
    struct Case {
        const char* why;
        float x;
        int order;
        const char* layer;
        const char* seen;
    } cases[] = {
        {"nearer to the camera", -1, 0, "Default", "green"},
        {"farther away", 1, 0, "Default", "red"},
        {"higher order", 1, 1, "Default", "green"},
        {"lower order", -1, -1, "Default", "red"},
        {"the front layer", 1, -1, "Foreground", "green"},
        {"the back layer", -1, 1, "Background", "red"},
        {"added later at the same position", 0, 0, "Default", "green"},
    };
    AddBlock({0, 0, 0}, {1, 1, 1}, kRed);
    auto second = AddBlock({0, 0, 0}, {1, 1, 1}, kGreen);
    for (const Case& now : cases) {
        second->get_object()->set_position({now.x, 0, 0});
        second->sortingOrder = now.order;
        second->sortingLayerName = now.layer;
        EXPECT_EQ(GetColorName(GetColorAt(TakePicture(), 0, 0)), now.seen) << now.why;
    }
}

TEST_F(SceneTest, NothingIsDrawnBetweenThePartsOfASortingGroup) {
    auto group = AddObject("Group", {});
    group->AddComponent<SortingGroup>();
    AddBlock({0, 0, 0}, {1, 1, 1}, kRed, group)->sortingOrder = -5;
    AddBlock({0, 2, 0}, {1, 1, 1}, kRed, group)->sortingOrder = 5;
    auto otherObject = AddBlock({0, 1, 0}, {1, 6, 0.4f}, kBlue);
    // Both orders lie between -5 and 5. Without the group, the bar would cover the lower block but
    // be hidden by the upper one, so the two colors would differ.
    for (int order : {-1, 1}) {
        otherObject->sortingOrder = order;
        Picture picture = TakePicture();
        EXPECT_EQ(GetColorName(GetColorAt(picture, 0, 0)), GetColorName(GetColorAt(picture, 2, 0))) << order;
        EXPECT_EQ(GetColorName(GetColorAt(picture, 0, 0)), order < 0 ? "red" : "blue");
    }
}

TEST_F(SceneTest, PositionsAreInterpolatedBetweenFrames) {
    auto block = AddBlock({0, 0, 3}, {1, 1, 1}, kRed);
    // Two stored states are needed: interpolation 0 shows the older one and 1 the newer one, so
    // 0.5 shows the block at z = 1.5.
    Renderer::StoreStateForInterpolation();
    block->get_object()->set_position({0, 0, 0});
    Renderer::StoreStateForInterpolation();
    EXPECT_EQ(GetColorName(GetColorAt(TakePicture(0), 0, 3)), "red");
    EXPECT_EQ(GetColorName(GetColorAt(TakePicture(0.5f), 0, 1.5f)), "red");
    EXPECT_EQ(GetColorName(GetColorAt(TakePicture(1), 0, 0)), "red");
    EXPECT_EQ(block->get_object()->get_position(), Vector3()) << "drawing must not move the object";

    block->get_object()->set_position({0, 0, -3});
    // Applies to the next stored state. Without it, the block would be drawn halfway, at z = -1.5.
    Renderer::SkipInterpolationOnce(block->get_object());
    Renderer::StoreStateForInterpolation();
    EXPECT_EQ(GetColorName(GetColorAt(TakePicture(0.5f), 0, -3)), "red") << "the object must jump to its new position";
    // Halfway along these 9 units would be z = 1.5. The earlier movement of 3 units was still
    // interpolated.
    block->get_object()->set_position({0, 0, 6});
    Renderer::StoreStateForInterpolation();
    EXPECT_EQ(GetColorName(GetColorAt(TakePicture(0.5f), 0, 6)), "red") << "long movements must not be interpolated";
}

TEST_F(SceneTest, ParallaxMovesDistantObjectsLess) {
    auto hill = AddBlock({}, {1, 1, 1}, kRed);
    Ref<SceneObject> arena = Scene::New("arena");
    hill->get_object()->SetParent(arena);
    hill->get_object()->AddComponent<Parallax>()->distance = 0.75f;
    hill->get_object()->set_position({8, 0, 4});
    // The parallax position is updated by the game loop, so a frame must run after each movement
    // and before the check.
    Loop::RunFrame();
    EXPECT_EQ(GetColorName(TakePicture().GetPixel(60, 50)), "red");
    camera->get_object()->set_position({-5, 0, 4});  // moves the arena by 40 pixels to the right of the screen
    Loop::RunFrame();
    // With a distance of 0.75, the hill follows the camera by 3 of its 4 units, to z = 7. On the
    // screen it moves by only 10 pixels, from 60 to 70.
    EXPECT_EQ(GetColorName(TakePicture().GetPixel(70, 50)), "red");
    Vector3 before = hill->get_object()->get_position();
    arena->set_position({0, 0, 60});
    camera->get_object()->set_position({-5, 0, 64});
    Loop::RunFrame();
    EXPECT_LT(Distance(hill->get_object()->get_position(), before + Vector3(0, 0, 60)), 1e-4f)
        << "the hill must move with its arena";
    // The camera is now 56 units away from the arena. Following it by 0.75 of that without a limit
    // would pull the hill back to about z = 22.
    camera->get_object()->set_position({-5, 0, 4});
    Loop::RunFrame();
    EXPECT_GT(hill->get_object()->get_position().z, 50) << "the hill must stay with its arena when the camera leaves";
    Scene::DestroyNow(arena);
}

TEST_F(SceneTest, ArenasAreCutAtTheSeamBetweenThem) {
    Ref<SceneObject> left = AddObject("left", {0, 0, 6}), right = AddObject("right", {0, 0, -6});
    // Both blocks reach across the seam and overlap from z = -8 to 8. Their centers lie on the
    // wrong side of it, so the side must follow from the arena and not from the block itself.
    AddBlock({5, 0, -2}, {1, 4, 20}, kRed, left)->sortingLayerName = "Foreground";  // mist of the left arena
    AddBlock({5, 0, 2}, {1, 4, 20}, kBlue, right);                                  // a river of the right arena
    Ref<SceneObject> fighter = AddObject("fighter", {0, 0, 6});
    fighter->AddComponent<SortingGroup>();
    AddBlock({0, 0, 0}, {1, 1, 4}, kGreen, fighter);
    EXPECT_EQ(GetColorName(GetColorAt(TakePicture(), 1, 1)), GetColorName(GetColorAt(TakePicture(), 1, -1)))
        << "one arena must cover the other";
    AddObject("seam", {})->AddComponent<Seam>();
    Picture picture = TakePicture();
    EXPECT_EQ(GetColorName(GetColorAt(picture, 1, 0.5f)), "red");
    EXPECT_EQ(GetColorName(GetColorAt(picture, 1, -0.5f)), "blue");
    // The fighter stands on the left but its block extends to z = -2, so this point would be
    // missing if it were cut like the left arena.
    EXPECT_EQ(GetColorName(GetColorAt(picture, 0, -1)), "green") << "objects in a sorting group must not be cut";
}

TEST_F(SceneTest, CamerasDrawTheirLayersInTheirPartOfTheScreen) {
    auto block = AddBlock({0, 0, 0}, {1, 4, 4}, kRed);
    block->get_object()->set_layer(3);
    camera->cullingMask = ~(1 << 3);
    EXPECT_EQ(GetColorName(GetColorAt(TakePicture(), 0, 0)), "white");
    camera->cullingMask = 1 << 3;
    EXPECT_EQ(GetColorName(GetColorAt(TakePicture(), 0, 0)), "red");

    camera->rect = {0, 0, 0.5f, 1};
    // The view is now 100 pixels wide and centered at x = 50. The right half belongs to no camera
    // and therefore does not get the white background.
    Picture picture = TakePicture();
    EXPECT_EQ(GetColorName(picture.GetPixel(50, 50)), "red");
    EXPECT_EQ(GetColorName(picture.GetPixel(150, 50)), "black");
}

TEST_F(SceneTest, ScreenPositionsConvertToWorldPositionsAndBack) {
    for (Vector3 world : {Vector3(0, 0, 0), Vector3(0, 4, -7), Vector3(3, -2, 5)}) {
        Vector3 screen = camera->WorldToScreenPoint(world);
        EXPECT_LT(Distance(camera->ScreenToWorldPoint(screen), world), 0.001f);
        Vector3 viewport = camera->WorldToViewportPoint(world);
        EXPECT_LT(Distance(camera->ViewportToWorldPoint(viewport), world), 0.001f);
        // The z of a screen position is the depth in front of the camera, which stands at x = -5
        // and looks along the x axis. Converting back depends on it.
        EXPECT_FLOAT_EQ(screen.z, world.x + 5);
    }
    EXPECT_GT(camera->WorldToScreenPoint({0, 0, -1}).x, camera->WorldToScreenPoint({0, 0, 1}).x);
    Ray ray = camera->ScreenPointToRay(camera->WorldToScreenPoint({0, 2, 3}));
    // The ray starts in the plane of the camera, so it takes 5 units to reach x = 0.
    EXPECT_LT(Distance(ray.origin + ray.direction * 5, {0, 2, 3}), 0.001f);
}

TEST_F(SceneTest, TextStaysWithinItsRectangle) {
    auto text = AddObject("Text", {0, 0, 0})->AddComponent<TextRenderer>();
    text->text = "HH";
    text->size = 4;
    text->color = {0, 0, 0};
    Picture picture = TakePicture();
    int ink = 0, outside = 0;
    for (int y = 0; y < kHeight; ++y)
        for (int x = 0; x < kWidth; ++x) {
            if (picture.GetPixel(x, y).r > 0.5f) continue;
            bool within = x > 60 && x < 140 && y > 25 && y < 75;
            ++(within ? ink : outside);
        }
    // Without a minimum, a picture with no text at all would pass.
    EXPECT_GT(ink, 300);
    EXPECT_EQ(outside, 0);
}

TEST_F(SceneTest, ShadowsOnlyFallOnObjectsBehind) {
    camera->shadowOffset = {1, 0};
    camera->shadowStrength = 1;
    AddBlock({2, 0, 0}, {1, 8, 18}, kGreen);
    AddBlock({0, 0, 3}, {1, 2, 2}, kRed)->castsShadow = true;
    AddBlock({-1, 0, 1}, {0.5f, 1, 0.6f}, kBlue);
    Picture picture = TakePicture();
    // The shadow of the red block, which covers z = 2 to 4, is shifted by 1 to the right and
    // covers z = 1 to 3. At 1.6 it is visible beside the block.
    EXPECT_EQ(GetColorName(GetColorAt(picture, 0, 1.6f)), "black") << "there must be a shadow on the wall behind";
    EXPECT_EQ(GetColorName(GetColorAt(picture, 0, 3)), "red") << "an object must not cast a shadow on itself";
    EXPECT_EQ(GetColorName(GetColorAt(picture, 0, 1)), "blue") << "there must be no shadow on nearer objects";
}

TEST_F(SceneTest, FlashesFadeOut) {
    Renderer::Flash({1, 0, 0}, 0.1f);
    EXPECT_EQ(GetColorName(GetColorAt(TakePicture(0), 0, 0)), "red");
    // Each stored state advances the flash by 0.02 seconds. After 3 of them 0.06 of 0.1 seconds
    // have passed, and after 6 the flash is over.
    for (int i = 0; i < 3; ++i) Renderer::StoreStateForInterpolation();
    EXPECT_EQ(GetColorName(GetColorAt(TakePicture(0), 0, 0)), "mixed");
    for (int i = 0; i < 3; ++i) Renderer::StoreStateForInterpolation();
    EXPECT_EQ(GetColorName(GetColorAt(TakePicture(0), 0, 0)), "white");
}

TEST_F(SceneTest, HighlightsSurroundObjectsInTheirLayers) {
    camera->highlightMask = 1 << 9;
    camera->highlightColor = kBlue;
    auto block = AddBlock({0, 0, 0}, {1, 2, 2}, kRed);
    AddBlock({-2, 0, -1}, {1, 4, 1}, kGreen);
    EXPECT_EQ(GetColorName(GetColorAt(TakePicture(), 0, 1.2f)), "white");
    block->get_object()->set_layer(9);
    Picture picture = TakePicture();
    // This point is 0.2 outside the block, whose edge is at z = 1. The point at 1.8 is too far
    // away to be part of the highlight.
    EXPECT_EQ(GetColorName(GetColorAt(picture, 0, 1.2f)), "blue");
    EXPECT_EQ(GetColorName(GetColorAt(picture, 0, 0)), "red");
    EXPECT_EQ(GetColorName(GetColorAt(picture, 0, -1.2f)), "blue") << "the highlight must cover nearer objects";
    EXPECT_EQ(GetColorName(GetColorAt(picture, 0, 1.8f)), "white");
}

TEST_F(SceneTest, ParticlesAppearAndDisappear) {
    auto dust = AddObject("Dust", {})->AddComponent<ParticleSystem>();
    dust->lifetime = {0.1f, 0.1f};
    dust->rate = 100;
    dust->duration = 0.2f;
    dust->bursts = {{0, 7}};
    EXPECT_FALSE(dust->get_isPlaying());
    dust->Play();
    Loop::RunFrame();
    // A rate of 100 per second gives 2 particles in a frame of 0.02 seconds.
    EXPECT_EQ(dust->get_particleCount(), 9) << "there must be 7 particles from the burst and 2 from the rate";
    dust->emission = false;
    // The particles live for 5 frames, so 7 more remove them all. Only 8 frames or 0.16 seconds
    // have passed by then, less than the duration, so the system still counts as playing.
    for (int i = 0; i < 7; ++i) Loop::RunFrame();
    EXPECT_EQ(dust->get_particleCount(), 0);
    EXPECT_TRUE(dust->get_isPlaying());
    dust->Emit(3);
    EXPECT_EQ(dust->get_particleCount(), 3) << "Emit must work even if emission is turned off";
    // After 17 frames both the duration and the lives of the emitted particles are over, and
    // playing ends only then.
    for (int i = 0; i < 9; ++i) Loop::RunFrame();
    EXPECT_FALSE(dust->get_isPlaying());
}

TEST_F(SceneTest, HeavyParticlesFall) {
    auto rain = AddObject("Rain", {})->AddComponent<ParticleSystem>();
    rain->lifetime = {9, 9};
    rain->speed = {0, 0};
    rain->size = {2, 2};
    rain->startColor = kBlue;
    rain->endTint = {1, 1, 1, 1};
    rain->gravity = 1;
    rain->Emit(1);
    // 35 frames are 0.7 seconds, in which a particle falls 0.5 * 9.81 * 0.7 * 0.7 = 2.4 units.
    for (int i = 0; i < 35; ++i) Loop::RunFrame();
    Picture picture = TakePicture();
    EXPECT_EQ(GetColorName(GetColorAt(picture, -2.4f, 0)), "blue");
    EXPECT_EQ(GetColorName(GetColorAt(picture, 2.4f, 0)), "white");
}

TEST_F(SceneTest, ParticlesCanEndAtTheGround) {
    Ref<SceneObject> ground = AddObject("Ground", {0, 1, 0});
    ground->AddComponent<BoxCollider>()->size = {1, 1, 4};
    for (auto [endsAtGround, movesWithObject] : {std::pair(false, false), {true, false}, {true, true}}) {
        auto rain = AddObject("Rain", {0, 3, 0})->AddComponent<ParticleSystem>();
        rain->lifetime = {9, 9};
        rain->speed = {0, 0};
        rain->gravity = 1;
        rain->endsAtGround = endsAtGround;
        rain->movesWithObject = movesWithObject;
        rain->Emit(1);
        // The top of the ground is at y = 1.5, so the particle falls 1.5 units, which takes about
        // 0.55 seconds or 28 frames. It is still in the air after 15 frames and would be far below
        // after 50.
        for (int i = 0; i < 15; ++i) Loop::RunFrame();
        EXPECT_EQ(rain->get_particleCount(), 1) << "the particle must exist until it reaches the ground";
        for (int i = 0; i < 35; ++i) Loop::RunFrame();
        EXPECT_EQ(rain->get_particleCount(), endsAtGround ? 0 : 1);
    }
}

TEST_F(SceneTest, TrailsHaveTheSameLengthInSlowMotion) {
    for (float timeScale : {1.0f, 0.2f}) {
        auto trail = AddObject("Spark", {0, 0, 8})->AddComponent<TrailRenderer>();
        trail->time = 0.2f;
        trail->width = 2;
        trail->startColor = trail->endColor = kRed;
        Time::SetScale("test", timeScale);
        for (int steps = 0; steps < 20;) {
            Loop::RunFrame();
            // Slow motion has frames without a game step. Moving the object only in the others
            // keeps its speed in game time the same for both scales.
            if (!Time::get_frameHasFixedStep()) continue;
            ++steps;
            trail->get_object()->set_position({0, 0, 8 - 0.4f * steps});
            Renderer::StoreStateForInterpolation();
        }
        Time::SetScale("test", 1);
        Picture picture = TakePicture();
        // 0.4 units per step over 0.2 seconds, or 10 steps, make a trail of 4 units behind the
        // object at z = 0. If the trail aged in real time, slow motion would shorten it to about
        // 0.8 units and leave this point white.
        EXPECT_EQ(GetColorName(GetColorAt(picture, 0, 2)), "red") << timeScale;
        EXPECT_EQ(GetColorName(GetColorAt(picture, 0, 5)), "white") << timeScale;
        Scene::DestroyNow(trail->get_object());
    }
}

TEST_F(SceneTest, DrawingAnUnchangedSceneAllocatesNoMemory) {
    for (int i = 0; i < 20; ++i) {
        auto line = AddObject("Line", {0, 0, i * 0.2f})->AddComponent<LineRenderer>();
        line->points = {{0, 0, 0}, {0, 1, 0}, {0, 1, 1}};
        line->outline = 0.1f;
        line->castsShadow = true;
        AddBlock({0, -1, i * 0.3f}, {1, 1, 1}, kRed)->castsShadow = true;
    }
    auto text = AddObject("Text", {})->AddComponent<TextRenderer>();
    // A string of this length needs memory of its own, so copying it while drawing would be
    // counted.
    text->text = "Round 1, a text longer than what fits into the string itself";
    auto frame = [] {
        Renderer::StoreStateForInterpolation();
        Renderer::DrawFrame(0.5f);
    };
    // The first frames may allocate buffers that are reused later, so counting starts after them.
    for (int i = 0; i < 3; ++i) frame();
    int64_t before = GetAllocationCount();
    for (int i = 0; i < 5; ++i) frame();
    EXPECT_EQ(GetAllocationCount(), before);
    // There are 41 objects, most of them with shadows, so the limit can only be kept if many are
    // drawn in one call.
    EXPECT_LT(Renderer::get_drawCalls(), 12);
}

}  // namespace
}  // namespace brawl::engine
