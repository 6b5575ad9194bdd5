/*
 * Runs the game loop frame by frame and checks what animations and other components that depend on
 * time or position do to scene objects. The fixture creates a fresh object for each test and
 * destroys it afterwards together with the components added to it. The expected numbers rest on a
 * frame of 0.02 seconds, so an animation of 0.1 seconds takes 5 frames.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "engine/render/LineRenderer.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/Renderer.h"
#include "engine/render/View.h"
#include "engine/scene/Loop.h"
#include "engine/scene/Scene.h"
#include "game/fighter/skins/PlayerColor.h"
#include "game/framework/util/SceneMarkers.h"
#include "game/presentation/motion/CodeAnimation.h"
#include "game/presentation/motion/CodeStateAnimation.h"

namespace brawl {
namespace {

class TweenTest : public testing::Test {
protected:
    void TearDown() override { Scene::DestroyNow(object); }

    static void RunFrames(int count) {
        for (int i = 0; i < count; ++i) engine::Loop::RunFrame();
    }

    Ref<SceneObject> object = Scene::New("tween");
};

TEST_F(TweenTest, RepeatsTheAnimation) {
    struct {
        const char* name;
        float duration;
        bool looping;
        // The first run is not part of loops, so 2 loops give 3 runs. With looping, loops has no
        // effect: 50 frames / 5 frames per run = about 10 runs. A duration of 0 ends a run about
        // once per frame.
        int loops, minRuns, maxRuns;  // expected number of runs within 50 frames
    } cases[] = {
        {"once", 0.1f, false, 0, 1, 1},
        {"two repetitions", 0.1f, false, 2, 3, 3},
        {"looping", 0.1f, true, 0, 8, 13},
        {"two repetitions and looping", 0.1f, true, 2, 8, 13},
        {"looping with a duration of 0", 0, true, 0, 45, 55},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        int runs = 0;
        Ref<CodeAnimation> tween = object->AddComponent<CodeAnimation>();
        tween->StopRoutines();  // the animation has started when the component was added
        tween->curve = Curve({{0, 1}, {1, 2}});
        tween->duration = c.duration;
        tween->looping = c.looping;
        tween->loops = c.loops;
        tween->EndEvent.AddListener([&] { ++runs; });
        tween->Play();
        RunFrames(50);
        EXPECT_GE(runs, c.minRuns);
        EXPECT_LE(runs, c.maxRuns);
        // The tween stays on the object during the next cases. If it kept running, it would change
        // the scale they check and call a listener whose runs variable no longer exists.
        tween->set_enabled(false);
        EXPECT_EQ(object->get_localScale(), Vector3::one);
        RunFrames(2);
        EXPECT_EQ(object->get_localScale(), Vector3::one) << "a disabled animation must not change the scale";
    }
}

/// Gives the test access to the position at which an object is drawn between two game frames.
struct DrawnPosition : engine::MeshRenderer {
    static float GetX(const engine::MeshRenderer& renderer) {
        engine::View view;
        view.interpolation = 0.5f;
        // A protected member may only be named through the derived class, but the resulting
        // pointer belongs to the class that declares the member, so it also works on a plain
        // MeshRenderer.
        return (renderer.*&DrawnPosition::GetInterpolatedPlacement)(view).position.x;
    }
};

TEST_F(TweenTest, JumpsBackToTheBeginningWithoutPassingThePositionsBetween) {
    Ref<engine::MeshRenderer> renderer = object->AddComponent<engine::MeshRenderer>();
    Ref<CodeAnimation> tween = object->AddComponent<CodeAnimation>();
    tween->StopRoutines();
    tween->animationType = CodeAnimation::AnimationType::Position;
    tween->curve = Curve({{0, 0}, {1, 1}});
    tween->duration = 0.2f;
    tween->looping = true;
    tween->Play();
    for (int i = 0; i < 50; ++i) {
        RunFrames(1);
        engine::Renderer::StoreStateForInterpolation();
        // A step is 0.1, so the drawn position is normally 0.05 behind. Interpolating the jump
        // from the end to the beginning would draw the object almost 0.5 away.
        EXPECT_NEAR(DrawnPosition::GetX(*renderer), object->get_position().x, 0.11f);
    }
}

TEST_F(TweenTest, RepeatsAMovementWithoutAPause) {
    Ref<CodeAnimation> tween = object->AddComponent<CodeAnimation>();
    tween->StopRoutines();
    tween->animationType = CodeAnimation::AnimationType::Position;
    tween->curve = Curve({{0, 0}, {1, 1}});
    tween->duration = 0.3f;  // 15 frames, whose sum is slightly less than 0.3 because of rounding errors
    tween->looping = true;
    tween->Play();
    RunFrames(1);
    for (int i = 0; i < 50; ++i) {
        const float lastX = object->get_position().x;
        RunFrames(1);
        // Adding 1 before the modulo hides the jump: from 14/15 back to 0 the difference is
        // -14/15, which becomes 1/15 like any other step. A pause would give 0.
        EXPECT_NEAR(std::fmod(object->get_position().x - lastX + 1, 1), 1 / 15.0f, 0.001f) << "frame " << i;
    }
}

TEST_F(TweenTest, SmoothLoopsTurnRoundSlowly) {
    const Curve curve = Curve::CreateSmooth({{0, 0}, {0.5f, 10}, {1, 0}});
    // Straight lines between these keys would change by 0.4 within 0.02. The times -0.02 and 1.02
    // lie outside the keys and must stay close to the end values too.
    for (float turningPoint : {0.0f, 0.5f, 1.0f})
        for (float offset : {-0.02f, 0.02f})
            EXPECT_NEAR(curve.Evaluate(turningPoint + offset), curve.Evaluate(turningPoint), 0.1f) << turningPoint;
}

// Moves the object from inside a frame, so the test depends on the lines being updated after
// routines have run.
static Routine MoveInNextFrame(Ref<SceneObject> object) {
    co_await engine::NextFrame{};
    object->set_position({0, 0, 60});
}

TEST_F(TweenTest, TheLinesOfABodyFollowAMovementInTheSameFrame) {
    Ref<engine::LineRenderer> line = object->AddComponent<engine::LineRenderer>();
    Ref<SetLinePositions> body = object->AddComponent<SetLinePositions>();
    body->transforms = {object};
    RunFrames(1);
    body->StartRoutine(MoveInNextFrame(object));
    RunFrames(1);
    EXPECT_EQ(line->GetPosition(0), Vector3(0, 0, 60));
}

TEST_F(TweenTest, ObjectsStayVisibleWhileTheirMapIsMovedAside) {
    Ref<SceneObject> sushi = Scene::New("sushi");
    sushi->AddComponent<RemoveOffScreen>();
    RunFrames(200);  // during the first three seconds, the object is never removed
    // The object is now old enough to be removed, so only the stopped time can protect it at its
    // distant position.
    Time::SetScale("test", 0);
    sushi->set_position({0, 0, 60});
    RunFrames(2);
    EXPECT_TRUE(sushi);
    Time::SetScale("test", 1);
    RunFrames(2);
    EXPECT_FALSE(sushi);
}

TEST_F(TweenTest, HidingTheObjectShowsTheFinalState) {
    Ref<CodeStateAnimation> panel = object->AddComponent<CodeStateAnimation>();
    // The end of curve is the position for state1 = true, which is 0, and the end of curve2 is the
    // one for false, which is 1.
    panel->curve = Curve({{0, 1}, {1, 0}});
    panel->curve2 = Curve({{0, 0}, {1, 1}});
    RunFrames(1);
    panel->state1 = false;
    RunFrames(5);
    EXPECT_TRUE(panel->get_isAnimating());
    object->SetActive(false);
    EXPECT_EQ(object->get_localPosition(), Vector3::one);
    object->SetActive(true);
    panel->state1 = true;
    RunFrames(60);
    EXPECT_EQ(object->get_localPosition(), Vector3::zero);
}

}  // namespace
}  // namespace brawl
