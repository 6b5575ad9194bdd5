/*
 * Tests the touch controls of a fighter: the zones of a stick, which come from the colors of mask
 * images, and a knob that follows a finger within a ring. The zone tests build small masks, hand
 * them to a ControlSetting and then ask TouchStick about positions. The knob test sends touches
 * through the engine's input. Both depend on running a frame after each change, because the
 * components do their work during frames.
 */
#include "engine/canvas/Canvas.h"
#include "engine/canvas/EventSystem.h"
#include "engine/canvas/Image.h"
#include "engine/input/Input.h"
#include "game/fighter/touch/ControlSetting.h"
#include "game/fighter/touch/ScrollCircle.h"
#include "game/fighter/touch/TouchStick.h"
#include "tests/render/PictureTest.h"

namespace brawl {
namespace {

using engine::Image;
using engine::Picture;
using engine::Rectangle;
using engine::TouchPhase;

class TouchTest : public engine::PictureTest {
protected:
    void SetUp() override {
        PictureTest::SetUp();
        canvas = AddObject("Canvas", {});
        canvas->AddComponent<engine::Canvas>();
        AddObject("Events", {})->AddComponent<engine::EventSystem>();
    }

    /// Creates a square mask image with one background color. "pixels" contains positions and colors of single pixels.
    Ref<Image> CreateMask(int size, Color background, std::vector<std::tuple<int, int, Color>> pixels = {}) {
        Picture picture(size, size);
        for (int y = 0; y < size; ++y)
            for (int x = 0; x < size; ++x) picture.SetPixel(x, y, background);
        // The single pixels come after the background, which would otherwise erase them.
        for (auto [x, y, color] : pixels) picture.SetPixel(x, y, color);
        auto image = AddObject("mask", {}, canvas)->AddComponent<Image>();
        image->sprite = new engine::Sprite(new engine::Texture(picture));
        return image;
    }

    // Adds one more ControlSetting to the canvas with each call. Its fields must be set before the
    // frame runs, because that is when the masks are taken over.
    void SetZoneMasks(Ref<Image> first, Ref<Image> second) {
        auto setting = canvas->AddComponent<ControlSetting>();
        setting->use_new_Input = true;
        setting->control_image = first;
        setting->control_image2 = second;
        engine::Loop::RunFrame();
    }

    Ref<SceneObject> canvas;
};

// A mask contains the two zones of a touch stick: red pixels belong to the zone for up and down, and green pixels to
// the zone for left and right. The color value and the alpha value of a pixel must both be at least 10 of 255.
const Color kNoZone{0, 0, 0, 0}, kUpOrDown{10 / 255.f, 0, 0, 10 / 255.f}, kTooDark{9 / 255.f, 0, 0, 1},
    kTransparent{1, 0, 0, 0}, kLeftOrRight{0, 1, 0, 1};

TEST_F(TouchTest, CombinesTheZonesOfBothMasks) {
    SetZoneMasks(
        CreateMask(64, kNoZone, {{32, 32, kUpOrDown}, {0, 0, kTooDark}, {16, 32, kTransparent}, {63, 32, kUpOrDown}}),
        CreateMask(64, kNoZone, {{48, 32, kLeftOrRight}, {32, 32, kLeftOrRight}}));
    EXPECT_TRUE(TouchStick::get_Use_new_input());
    struct Case {
        float x, y;
        bool isUpOrDown, isLeftOrRight;
    };
    const float nan = std::numeric_limits<float>::quiet_NaN();
    // The x positions from -1 to 1 cover the 64 columns of the mask, so the column is (x + 1) *
    // 32, rounded down. 0 gives 32, where both masks have a zone; -0.5 gives the transparent pixel
    // at 16; 0.5 gives 48; 0.99 gives 63, the last column. 1 gives 64, which is already outside.
    // Every comparison with NaN is false, so a check that only looks for values that are too small
    // or too large would let it through.
    for (const Case& c : {Case{0, 0, true, true},
                          {-1, -1, false, false},
                          {-0.5f, 0, false, false},
                          {0.5f, 0, false, true},
                          {1, 0, false, false},
                          {0, 1, false, false},
                          {0.99f, 0, true, false},
                          {nan, 0, false, false},
                          {0, nan, false, false}}) {
        EXPECT_EQ(TouchStick::IsInBottomOrTopArea(c.x, c.y), c.isUpOrDown) << c.x << ", " << c.y;
        EXPECT_EQ(TouchStick::IsInLeftOrRightArea(c.x, c.y), c.isLeftOrRight) << c.x << ", " << c.y;
    }
}

TEST_F(TouchTest, RefusesMasksOfDifferentSizes) {
    // These masks put the zone for up and down everywhere, which makes it visible below whether
    // they are still in use.
    SetZoneMasks(CreateMask(8, kUpOrDown), CreateMask(8, kUpOrDown));
    // The sizes 8 and 4 don't match. Both masks are empty, so using them in spite of this would
    // turn the result below to false.
    SetZoneMasks(CreateMask(8, kNoZone), CreateMask(4, kNoZone));
    EXPECT_TRUE(TouchStick::IsInBottomOrTopArea(0, 0)) << "the old zones must stay in use";
}

TEST_F(TouchTest, KeepsTheKnobInsideTheRing) {
    auto ring = AddObject("ring", {}, canvas), touch = AddObject("touch", {}, ring);
    auto ringRectangle = ring->AddComponent<Rectangle>();
    // With both anchors at zero, the position of the ring counts from the corner of the canvas.
    // The ring's center is then at (200, 200), in the same coordinates as the touches.
    ringRectangle->anchorMin = ringRectangle->anchorMax = {};
    ringRectangle->anchoredPosition = {200, 200};
    ringRectangle->sizeDelta = {200, 200};
    ring->AddComponent<Image>();
    auto knob = touch->AddComponent<Rectangle>();
    // The knob is never assigned to the circle, which finds it among the children of the ring.
    auto circle = ring->AddComponent<ScrollCircle>();
    circle->horizontal = true;
    circle->bounded = circle->inertia = false;
    engine::Loop::RunFrame();
    // The radius is half the width of the ring.
    EXPECT_EQ(circle->m_radius, 100);

    engine::Input::SendTouch(1, TouchPhase::Began, {200, 200});
    engine::Loop::RunFrame();
    struct Case {
        Vector2 finger, knob;
    };
    // The knob's position is relative to the center of the ring. The finger at (230, 240) is 50
    // away from it, so the knob follows to (30, 40). (500, 600) is (300, 400) away, a distance of
    // 500, which is shortened to the radius of 100 and gives (60, 80). (0, 200) gives (-200, 0),
    // which becomes (-100, 0).
    for (const Case& c : {Case{{230, 240}, {30, 40}}, {{500, 600}, {60, 80}}, {{0, 200}, {-100, 0}}}) {
        engine::Input::SendTouch(1, TouchPhase::Moved, c.finger);
        engine::Loop::RunFrame();
        EXPECT_NEAR(knob->anchoredPosition.x, c.knob.x, 0.5f) << c.finger.x;
        EXPECT_NEAR(knob->anchoredPosition.y, c.knob.y, 0.5f) << c.finger.x;
    }
    // The input is shared by the whole program, so the finger must be lifted before another test
    // runs.
    engine::Input::SendTouch(1, TouchPhase::Ended, {0, 200});
    engine::Loop::RunFrame();
}

}  // namespace
}  // namespace brawl
