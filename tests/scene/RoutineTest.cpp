/*
 * Starts coroutines on a component, runs single frames by hand and compares `callbackLog` with the
 * steps that should have happened by then. A frame lasts 0.02 seconds here, so a wait of 0.1
 * seconds ends in the fifth frame. The log and the time scale are global, which is why the fixture
 * resets them around each test.
 */
#include <gmock/gmock.h>

#include "engine/scene/Loop.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Time.h"
#include "tests/scene/Samples.h"

namespace brawl::engine::samples {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class RoutineTest : public testing::Test {
protected:
    // `owner` is created before this body runs, so its first frame is already over when a test
    // begins. Clearing the log afterwards also drops entries written during that frame.
    RoutineTest() {
        Loop::RunFrame();
        callbackLog.clear();
    }
    ~RoutineTest() override {
        Scene::DestroyNow(owner->get_object());
        Loop::RunFrame();
        Time::SetScale("test", 1);
    }
    // Puppet overrides no callbacks, so the log contains just the entries of the routines.
    Ref<Component> owner = Scene::New("owner")->AddComponent<Puppet>();
};

// `name` is passed by value, so the coroutine keeps its own copy. A reference to a temporary
// string would dangle after the first wait.
Routine LogThreeSteps(std::string name) {
    callbackLog.push_back(name + " begins");
    co_await NextFrame{};
    callbackLog.push_back(name + " goes on");
    co_await Seconds{0.1f};
    callbackLog.push_back(name + " ends");
}

Routine WaitForInnerRoutine() {
    co_await LogThreeSteps("inner");
    callbackLog.push_back("outer ends");
}

Routine ThrowAfterOneFrame() {
    co_await NextFrame{};
    throw std::runtime_error("lost the thread");
}

Routine CatchExceptionOfInnerRoutine() {
    try {
        co_await ThrowAfterOneFrame();
    } catch (const std::runtime_error& error) {
        callbackLog.push_back(error.what());
    }
}

/// Waits for a condition that captures more data than a std::function can store without an allocation.
Routine LogWhenCountIsReached(std::shared_ptr<int> count, std::string text, int wantedCount) {
    auto isReached = [=] { return *count == wantedCount && !text.empty(); };
    co_await Until{isReached};
    callbackLog.push_back(text);
    // Capturing by reference works here, because the parameters live in the coroutine's frame
    // while it waits.
    co_await Until{[&] { return *count > wantedCount && !text.empty(); }};
    callbackLog.push_back("another");
}

TEST_F(RoutineTest, WaitsForAnyCondition) {
    auto count = std::make_shared<int>(0);
    Routine routine = LogWhenCountIsReached(count, "the third frame", 3);
    owner->StartRoutine(routine);
    // Runs frames with counts of 0, 1 and 2. The count is 3 after the loop, but no frame has seen
    // it yet.
    for (; *count < 3; ++*count) Loop::RunFrame();
    EXPECT_THAT(callbackLog, IsEmpty());
    Loop::RunFrame();
    EXPECT_THAT(callbackLog, ElementsAre("the third frame"));
    ++*count;
    Loop::RunFrame();
    EXPECT_THAT(callbackLog, ElementsAre("the third frame", "another"));
    // `routine` still exists here, so a finished routine must release its parameters and
    // conditions without waiting for its last handle.
    EXPECT_EQ(count.use_count(), 1);
}

TEST_F(RoutineTest, ContinuesAfterFramesAndSeconds) {
    Routine routine = LogThreeSteps("a");
    EXPECT_THAT(callbackLog, IsEmpty()) << "a routine must not run before it is started";
    owner->StartRoutine(routine);
    EXPECT_THAT(callbackLog, ElementsAre("a begins"));
    Loop::RunFrame();
    EXPECT_THAT(callbackLog, ElementsAre("a begins", "a goes on"));
    for (int i = 0; i < 4; ++i) Loop::RunFrame();
    EXPECT_FALSE(routine.get_done());
    Loop::RunFrame();  // 0.1 seconds after the second step
    EXPECT_TRUE(routine.get_done());
}

TEST_F(RoutineTest, SummedFrameTimesReachTheirLimitInTheRightFrame) {
    int sent = 0;
    float counted = 0;
    // Ten frames of 0.02 seconds make 0.2, so 500 frames send 50 times. If rounding kept a sum
    // just below the limit, each round would take 11 frames and only 45 would fit.
    for (int frame = 0; frame < 500; ++frame)
        if (Time::Reached(counted += Time::get_unscaledDeltaTime(), 0.2f)) counted = 0, ++sent;
    EXPECT_EQ(sent, 50);
}

TEST_F(RoutineTest, WaitsForAnotherRoutine) {
    Routine routine = owner->StartRoutine(WaitForInnerRoutine());
    // One frame for NextFrame and five for the 0.1 seconds; the outer routine goes on in the same
    // frame in which the inner one ends.
    for (int i = 0; i < 6; ++i) Loop::RunFrame();
    EXPECT_THAT(callbackLog, ElementsAre("inner begins", "inner goes on", "inner ends", "outer ends"));
    EXPECT_TRUE(routine.get_done());
}

TEST_F(RoutineTest, OnlyRealSecondsContinueDuringAPause) {
    auto wait = [](bool real) -> Routine {
        if (real)
            co_await RealSeconds{0.1f};
        else
            co_await Seconds{0.1f};
    };
    // With a scale of 0 game time stands still, so Seconds makes no progress while RealSeconds is
    // over after five of the six frames.
    Time::SetScale("test", 0);
    Loop::RunFrame();
    Routine game = owner->StartRoutine(wait(false)), real = owner->StartRoutine(wait(true));
    for (int i = 0; i < 6; ++i) Loop::RunFrame();
    EXPECT_FALSE(game.get_done());
    EXPECT_TRUE(real.get_done());
}

TEST_F(RoutineTest, EndsWithItsOwnerOrWhenStopped) {
    Routine stopped = owner->StartRoutine(LogThreeSteps("a"));
    stopped.Stop();
    stopped.Stop();
    EXPECT_TRUE(stopped.get_done());
    owner->StartRoutine(WaitForInnerRoutine());
    // Deactivating the owner ends the outer routine together with the inner one it waits for.
    // Eight frames would have been enough for both to finish.
    owner->get_object()->SetActive(false);
    for (int i = 0; i < 8; ++i) Loop::RunFrame();
    EXPECT_THAT(callbackLog, ElementsAre("a begins", "inner begins"));
}

TEST_F(RoutineTest, ExceptionsReachTheWaitingRoutine) {
    owner->StartRoutine(CatchExceptionOfInnerRoutine());
    Loop::RunFrame();
    EXPECT_THAT(callbackLog, ElementsAre("lost the thread"));
}

}  // namespace
}  // namespace brawl::engine::samples
