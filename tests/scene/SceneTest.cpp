/*
 * Builds small scenes, runs frames by hand and checks callbacks, timing, transforms, searches and
 * messages. Components report to the global `callbackLog`, and most callback tests empty it with
 * TakeCallbackLog between steps, so that each comparison covers one step. Scenes, log and time
 * scale outlive a test, so the fixture resets them.
 */
#include <gmock/gmock.h>

#include <thread>

#include "engine/console/Log.h"
#include "engine/scene/Loop.h"
#include "engine/scene/Message.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Time.h"
#include "engine/scene/Tween.h"
#include "tests/scene/Samples.h"

namespace brawl::engine::samples {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class SceneTest : public testing::Test {
protected:
    void SetUp() override { callbackLog.clear(); }
    // Asks for the roots again in each round, because DestroyNow changes that list. The frame
    // afterwards lets the loop finish its work before the next test.
    void TearDown() override {
        while (!Scene::get_roots().empty()) Scene::DestroyNow(Scene::get_roots().back());
        Loop::RunFrame();
        Time::SetScale("test", 1);
    }
    static std::vector<std::string> TakeCallbackLog() { return std::exchange(callbackLog, {}); }
};

TEST_F(SceneTest, RunsTheCallbacksOfAFrameInOrder) {
    Ref<SceneObject> object = Scene::New("a");
    object->AddComponent<CallbackLogger>();
    // Created and Enabled run inside AddComponent, while Start waits for the next frame.
    EXPECT_THAT(TakeCallbackLog(), ElementsAre("a Created", "a Enabled"));
    Loop::RunFrame();
    EXPECT_THAT(TakeCallbackLog(), ElementsAre("a Start", "a FixedStep", "a Update", "a LateUpdate"));
    Scene::Destroy(object);
    EXPECT_TRUE(object) << "the object must exist until the end of the frame";
    Loop::RunFrame();
    // Destroy takes effect at the end of the frame, so the object still gets its complete set of
    // updates first.
    EXPECT_THAT(TakeCallbackLog(), ElementsAre("a FixedStep", "a Update", "a LateUpdate", "a Disabled", "a Destroyed"));
    EXPECT_FALSE(object);
    EXPECT_THROW(object->get_name(), NullReference);
}

TEST_F(SceneTest, CallsComponentsWithALowerOrderFirst) {
    Ref<SceneObject> off = Scene::New("o");
    off->SetActive(false);
    off->AddComponent<CallbackLogger>();
    off->AddComponent<EarlyComponent>();
    EXPECT_THAT(TakeCallbackLog(), IsEmpty()) << "components of an inactive object must not run";
    off->SetActive(true);
    // Created was held back until the object became active. EarlyComponent was added second but
    // goes first, because its kOrder of -5 is lower.
    EXPECT_THAT(TakeCallbackLog(), ElementsAre("o Created early", "o Created", "o Enabled"));
    Loop::RunFrame();
    EXPECT_THAT(TakeCallbackLog(),
                ElementsAre("o Start early", "o Start", "o FixedStep", "o Update early", "o Update", "o LateUpdate"));
}

TEST_F(SceneTest, EnablingAgainDoesNotCallStartAgain) {
    Ref<SceneObject> parent = Scene::New("parent");
    Ref<CallbackLogger> logger = Scene::New("child", parent)->AddComponent<CallbackLogger>();
    Loop::RunFrame();
    TakeCallbackLog();
    parent->SetActive(false);
    EXPECT_THAT(TakeCallbackLog(), ElementsAre("child Disabled"));
    Loop::RunFrame();
    EXPECT_THAT(TakeCallbackLog(), IsEmpty());
    // The child is enabled through its parent, then disabled and enabled by itself. That makes
    // three entries, and none of them may lead to another Start.
    parent->SetActive(true);
    logger->set_enabled(false);
    logger->set_enabled(true);
    EXPECT_THAT(TakeCallbackLog(), ElementsAre("child Enabled", "child Disabled", "child Enabled"));
    Loop::RunFrame();
    EXPECT_THAT(TakeCallbackLog(), ElementsAre("child FixedStep", "child Update", "child LateUpdate"));
}

Routine EnableInNextFrame(Ref<Component> component) {
    co_await NextFrame{};
    component->set_enabled(true);
}

TEST_F(SceneTest, StartsComponentsEnabledDuringTheirFirstFrame) {
    Ref<CallbackLogger> logger = Scene::New("a")->AddComponent<CallbackLogger>();
    logger->set_enabled(false);
    // The routine continues although its component is disabled, because the object is still
    // active.
    logger->StartRoutine(EnableInNextFrame(logger));
    TakeCallbackLog();
    Loop::RunFrame();
    // The routine enables the component after the updates of this frame, so FixedStep and Update
    // are absent. Start must still come before the first LateUpdate.
    EXPECT_THAT(TakeCallbackLog(), ElementsAre("a Enabled", "a Start", "a LateUpdate"));
}

TEST_F(SceneTest, AnExceptionStopsOnlyItsOwnCallback) {
    Scene::New("bad")->AddComponent<ThrowingComponent>();
    Scene::New("good")->AddComponent<CallbackLogger>();
    std::vector<std::string> lines;
    int listener =
        Log::AddListener([&](LogLevel, const std::string& text, const std::string&) { lines.push_back(text); });
    Loop::RunFrame();
    Loop::RunFrame();
    // The listener refers to the local `lines`, so it must be removed before this function ends.
    Log::RemoveListener(listener);
    EXPECT_EQ(std::count(callbackLog.begin(), callbackLog.end(), "good Update"), 2);
    // One line for each of the two frames: the component is called again after its exception.
    ASSERT_EQ(lines.size(), 2u);
    EXPECT_THAT(lines[0], HasSubstr("out of tea (in Update of engine.samples.ThrowingComponent 'bad')"));
}

TEST_F(SceneTest, FixedStepsFollowGameTime) {
    Scene::New("a")->AddComponent<CallbackLogger>();
    Loop::RunFrame();
    struct Case {
        float scale;
        int frames, steps;
    };
    // A step lasts as long as a frame at scale 1, so the expected number is frames times scale: 40
    // * 0.25 = 10 and 10 * 2 = 20.
    for (const Case& c : {Case{1, 10, 10}, Case{0.25f, 40, 10}, Case{0, 10, 0}, Case{2, 10, 20}}) {
        Time::SetScale("test", c.scale);
        TakeCallbackLog();
        for (int i = 0; i < c.frames; ++i) Loop::RunFrame();
        auto all = TakeCallbackLog();
        // One step more or less is allowed, since a step may fall just before or after the counted
        // frames.
        EXPECT_NEAR(std::count(all.begin(), all.end(), "a FixedStep"), c.steps, 1) << "scale " << c.scale;
        EXPECT_EQ(std::count(all.begin(), all.end(), "a Update"), c.frames) << "Update must run in every frame";
    }
}

TEST_F(SceneTest, TimesStayExactWhenTheGameRunsForHours) {
    Time::SetScale("test", 100);
    while (Time::get_time() < 5 * 3600) Loop::RunFrame();
    Time::SetScale("test", 1);
    Loop::RunFrame();
    const double before = Time::get_time();
    Loop::RunFrame();
    // At 18000 seconds neighbouring float values are about 0.002 apart. A clock summed in float
    // would miss this tolerance by far.
    EXPECT_NEAR(Time::get_time() - before, 0.02, 1e-6);
}

TEST_F(SceneTest, StoppedTweensDoNotRunAgain) {
    int steps = 0;
    Ref<Tween> tween = Tween::Animate(Scene::New("a"), 1, [&](float) { ++steps; });
    Loop::RunFrame();
    tween->Stop();
    Loop::RunFrame();
    EXPECT_EQ(steps, 1);
}

TEST_F(SceneTest, PlacesChildrenRelativeToTheirParents) {
    Ref<SceneObject> parent = Scene::New("parent"), child = Scene::New("child", parent);
    child->set_localPosition({0, 0, 2});
    parent->set_pose({{1, 2, 3}, Quaternion::AngleAxis(90, Vector3::right)});
    parent->set_localScale({1, 1, 2});
    // The local position (0, 0, 2) is scaled to (0, 0, 4), turned to (0, -4, 0) and moved by (1,
    // 2, 3), which gives (1, -2, 3).
    EXPECT_LT(Distance(child->get_position(), {1, -2, 3}), 1e-5f);
    child->SetParent(nullptr, true);
    EXPECT_LT(Distance(child->get_position(), {1, -2, 3}), 1e-5f) << "the object must keep its position in the world";
    EXPECT_LT(Distance(child->get_forward(), Vector3::down), 1e-5f);
    // An object that is its own parent would make a circle in the tree.
    EXPECT_THROW(parent->set_parent(parent), std::invalid_argument);
}

TEST_F(SceneTest, ManyRotationsDoNotDistortObjects) {
    Ref<SceneObject> mill = Scene::New("mill"), sail = Scene::New("sail", mill);
    // Each round reads the world rotation and writes it back, so rounding errors pass through both
    // objects. Without a correction they would add up and stretch the axes, which the length of
    // `up` reveals.
    for (int i = 0; i < 100000; ++i) {
        mill->Rotate({-0.1f, 0, 0});
        sail->set_rotation(sail->get_rotation() * Quaternion::Euler({0.14f, 0, 0}));
    }
    EXPECT_NEAR(sail->get_up().get_magnitude(), 1, 1e-3f);
}

TEST_F(SceneTest, FindsObjectsByPathAndComponentsByClass) {
    Ref<SceneObject> root = Scene::New("root"), a = Scene::New("a", root), b = Scene::New("b", a);
    b->AddComponent<CallbackLogger>();
    EXPECT_EQ(root->Find("a/b"), b);
    // Scene::Find accepts a path that begins below a root, but SceneObject::Find starts at the
    // direct children, so "b" alone is not found.
    EXPECT_EQ(Scene::Find("a/b"), b);
    EXPECT_FALSE(root->Find("b"));
    EXPECT_EQ(root->GetComponentInChildren<CallbackLogger>()->get_object(), b);
    a->SetActive(false);
    EXPECT_FALSE(root->GetComponentInChildren<CallbackLogger>());
    EXPECT_TRUE(root->GetComponentInChildren<CallbackLogger>(true));
}

TEST_F(SceneTest, FindAllReturnsOnlyActiveComponents) {
    auto names = [] {
        std::string all;
        for (const Ref<CallbackLogger>& logger : Scene::FindAll<CallbackLogger>()) all += logger->get_name();
        return all;
    };
    EXPECT_EQ(names(), "");
    Ref<SceneObject> root = Scene::New("r"), a = Scene::New("a", root), b = Scene::New("b", root);
    Ref<CallbackLogger> onA = a->AddComponent<CallbackLogger>(), onB = b->AddComponent<CallbackLogger>();
    EXPECT_EQ(names(), "ab");
    b->set_siblingIndex(0);
    EXPECT_EQ(names(), "ba") << "the components must be in the order of the scene tree";
    EXPECT_EQ(Scene::FindFirst<CallbackLogger>(), onB);
    b->SetActive(false);
    EXPECT_EQ(names(), "a");
    root->SetActive(false);
    EXPECT_EQ(names(), "");
    // `b` is switched on while its parent is still off, so it must not appear until `root` is
    // active again.
    b->SetActive(true);
    root->SetActive(true);
    EXPECT_EQ(names(), "ba");
    Scene::DestroyNow(onB);
    EXPECT_EQ(names(), "a");
    Scene::DestroyNow(root);
    EXPECT_EQ(names(), "");
}

TEST_F(SceneTest, MessagesReachComponentsWithAMatchingMethod) {
    Ref<SceneObject> object = Scene::New("a");
    Ref<Puppet> puppet = object->AddComponent<Puppet>(), twin = object->AddComponent<Puppet>();
    Ref<CallbackLogger> logger = object->AddComponent<CallbackLogger>();
    // Both Puppets receive the message, and each stores the object of `logger`, which is `object`
    // itself.
    EXPECT_TRUE(Message::Send(*object, "SetFriendObject", logger));
    EXPECT_EQ(puppet->friendObject, object);
    EXPECT_EQ(twin->friendObject, object);
    EXPECT_FALSE(Message::Send(*object, "SetFriendObject", puppet)) << "an argument of another class must be refused";
    EXPECT_FALSE(Message::Send(*object, "Dance", logger));

    // Post may be called from another thread and just queues the message. After `join` it has
    // surely been posted, so the empty title shows that it waits for the next frame.
    std::thread([] { Message::Post("a", "SetTitle", "from afar"); }).join();
    EXPECT_EQ(puppet->title, "");
    Loop::RunFrame();
    EXPECT_EQ(puppet->title, "from afar");
}

}  // namespace
}  // namespace brawl::engine::samples
