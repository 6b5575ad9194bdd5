/*
 * Checks which contact and trigger callbacks the engine sends, what they carry, and how bodies
 * rest on, hit or pass through colliders. A test builds a small scene with the fixture's helpers,
 * attaches recorders, runs frames and compares the recorded events, positions or velocities.
 * Several tests let a body fall asleep first, because a later change to its surroundings must
 * still reach it. Tests with a table of cases build new objects for each case and destroy them
 * afterwards, so that one case can't disturb the next.
 */
#include <stdexcept>

#include "engine/physics/Joint.h"
#include "tests/physics/PhysicsTest.h"

namespace brawl::engine {
namespace {

class ContactTest : public PhysicsTest {
protected:
    // Puts the recorder on the object that owns the component. Repeated calls add further
    // recorders to the same object, which CallbacksMayThrowAndDestroyObjects relies on.
    static Ref<ContactRecorder> AddContactRecorder(Ref<Component> component) {
        return component->get_object()->AddComponent<ContactRecorder>();
    }
    // Gives up after 500 frames, which are 10 seconds at 0.02 seconds per frame. A failed ASSERT
    // leaves only this helper, and the calling test goes on.
    static void RunUntilAsleep(Ref<Rigidbody> body) {
        for (int i = 0; i < 500 && !body->get_sleeping(); ++i) RunFrames(1);
        ASSERT_TRUE(body->get_sleeping());
    }
};

TEST_F(ContactTest, ReportsBeginStayAndEndAlsoForSleepingBodies) {
    Ref<SceneObject> floor = AddStaticBox({0, 0, 0}, {1, 1, 10});
    // The box rests at a height of 1: half the floor (0.5) plus half the box (0.5). It starts 0.2
    // above that, so the contact begins during the run and not at creation.
    Ref<Rigidbody> box = AddBox({0, 1.2f, 0});
    Ref<ContactRecorder> above = AddContactRecorder(box), below = floor->AddComponent<ContactRecorder>();
    RunUntilAsleep(box);
    // Ten more frames with a sleeping box must not start a second contact. The last event must
    // still be a ContactStay.
    RunFrames(10);
    ASSERT_EQ(above->CountCallbacks(ComponentCallback::ContactBegin), 1);
    EXPECT_EQ(above->events.back().callback, ComponentCallback::ContactStay);
    EXPECT_EQ(above->CountCallbacks(ComponentCallback::ContactStay),
              below->CountCallbacks(ComponentCallback::ContactStay));
    // One more frame must add exactly one event to the recorder, although the box sleeps.
    size_t eventCount = above->events.size();
    RunFrames(1);
    EXPECT_EQ(above->events.size(), eventCount + 1);

    // The jump lifts the box clear of the floor without any force. Both sides must still get their
    // ContactEnd.
    box->get_object()->set_position({0, 5, 0});
    RunFrames(1);
    EXPECT_EQ(above->CountCallbacks(ComponentCallback::ContactEnd), 1);
    EXPECT_EQ(below->CountCallbacks(ComponentCallback::ContactEnd), 1);
}

TEST_F(ContactTest, ReportsTheVelocityBeforeTheCollision) {
    Physics::set_gravity({});
    Ref<SceneObject> wall = AddStaticBox({0, 0, -2}, {1, 4, 1});
    Ref<Rigidbody> ball = AddBall({0, 0.5f, 0});
    // At 0.02 seconds per frame the ball moves 0.6 per frame. Its surface is 1 away from the
    // wall's face at z = -1.5, so it hits in the second frame, well within the five that run.
    ball->set_velocity({0, 0, -30});
    Ref<ContactRecorder> flying = AddContactRecorder(ball), standing = wall->AddComponent<ContactRecorder>();
    RunFrames(5);
    ASSERT_FALSE(flying->events.empty());
    ASSERT_FALSE(standing->events.empty());
    // These references point into the event vectors, so no frame may run after this line: a new
    // event could move the storage.
    const Contact &ballContact = flying->events[0].contact, &wallContact = standing->events[0].contact;
    EXPECT_LT(Distance(ballContact.relativeVelocity, {0, 0, 30}), 1e-3);  // velocity of the wall minus that of the ball
    EXPECT_LT(Distance(wallContact.relativeVelocity, {0, 0, -30}), 1e-3);
    EXPECT_LT(Distance(ballContact.normal, {0, 0, 1}), 1e-3);  // points to the ball, which receives the callback
    EXPECT_LT(Distance(wallContact.normal, {0, 0, -1}), 1e-3);
    EXPECT_LT(Distance(ballContact.point, {0, 0.5f, -1.5f}), 0.05f);
    // The contact describes the other side. The wall has no body, so the ball sees null, while the
    // wall sees the ball's body and collider.
    EXPECT_EQ(ballContact.rigidbody, nullptr);
    EXPECT_EQ(wallContact.rigidbody, ball);
    EXPECT_EQ(wallContact.collider, ballContact.ownCollider);
}

TEST_F(ContactTest, ReportsEachPairOfCollidersOnceToColliderAndBody) {
    AddStaticBox({0, 0, 0}, {1, 1, 10});
    Ref<SceneObject> object = AddObject({0, 1, 0}), part = AddObject({0, 1, 0}, object);
    part->set_eulerAngles({90, 0, 0});  // the capsule lies on its side, so both round ends touch the floor
    part->AddComponent<CapsuleCollider>()->radius = 0.3f;
    Ref<Rigidbody> body = AddRigidbody(object, 1);
    // One recorder sits on the object with the body, the other on the child with the collider.
    // Both must receive the same number of events.
    Ref<ContactRecorder> carrier = object->AddComponent<ContactRecorder>(), own = part->AddComponent<ContactRecorder>();
    RunFrames(50);
    EXPECT_EQ(carrier->CountCallbacks(ComponentCallback::ContactBegin), 1);
    EXPECT_EQ(own->events.size(), carrier->events.size());
    // The capsule touches the floor at two points, but 50 frames may bring at most 50 events. A
    // callback for each point would exceed that.
    EXPECT_LE(own->events.size(), 50u);
    EXPECT_EQ(own->events[0].contact.ownCollider, part->GetComponent<Collider>());
}

TEST_F(ContactTest, SettingsDecideWhetherCollidersCollideAndReport) {
    struct Case {
        const char* name;
        std::function<void(Collider& floor, Collider& box)> prepare;
        // `stops` means that the floor still carries the box. `reports` means that the recorder on
        // the box gets a ContactBegin. The two are independent: a box can fall through the floor
        // and still report it.
        bool stops, reports;
    };
    // Returns a `prepare` function that puts both colliders into group 1 and sets for each whether
    // it is solid within that group.
    auto group = [](bool floorSolid, bool boxSolid) {
        return [=](Collider& floor, Collider& box) {
            floor.group = box.group = 1;
            floor.solidInGroup = floorSolid;
            box.solidInGroup = boxSolid;
        };
    };
    // The cases fix these rules: within a group, one collider that isn't solid is enough to let
    // the box through. Reports stop only if both colliders turn them off. Group settings don't
    // matter between different groups. A shared root within a group turns off both collision and
    // reports.
    const Case cases[] = {
        {"default settings", [](Collider&, Collider&) {}, true, true},
        {"layers that don't collide",
         [](Collider& floor, Collider& box) {
             // Layers 3 and 4 ignore each other only because the test disables this pair before it
             // runs the cases.
             floor.get_object()->set_layer(3);
             box.get_object()->set_layer(4);
         },
         false, false},
        {"layers that collide", [](Collider& floor, Collider&) { floor.get_object()->set_layer(3); }, true, true},
        {"same group", group(true, true), true, true},
        {"same group, the box isn't solid", group(true, false), false, true},
        {"same group, the floor isn't solid", group(false, true), false, true},
        {"same group, the box isn't solid, only the floor reports contacts",
         [&](Collider& floor, Collider& box) { group(true, false)(floor, box), box.reportsInGroup = false; }, false,
         true},
        {"same group, the box isn't solid, neither reports contacts",
         [&](Collider& floor, Collider& box) {
             group(true, false)(floor, box), floor.reportsInGroup = box.reportsInGroup = false;
         },
         false, false},
        {"different groups",
         [](Collider& floor, Collider& box) { floor.group = 1 + (box.group = 1), box.solidInGroup = false; }, true,
         true},
        {"same group and same root object",
         [](Collider& floor, Collider& box) {
             floor.group = box.group = 1;
             // This makes the floor the root object of the box, so both colliders now share one
             // root.
             box.get_object()->set_parent(floor.get_object());
         },
         false, false},
        {"not solid", [](Collider&, Collider& box) { box.solid = false; }, false, true},
        {"no overlap along the x axis",
         [](Collider& floor, Collider&) {
             // Floor and box are both 1 wide along x. A shift of 1.1 leaves a gap of 0.1, while
             // the 0.9 of the next case leaves an overlap of 0.1.
             floor.get_object()->set_position({1.1f, 0, 0});
         },
         false, false},
        {"a small overlap along the x axis",
         [](Collider& floor, Collider&) {
             floor.get_object()->set_position({0.9f, 0, 0});
         },
         true, true},
    };
    // The order of the two layers doesn't matter: the pair is disabled as (4, 3) and enabled again
    // as (3, 4). TearDown doesn't reset it, so the test has to.
    Physics::SetLayersCollide(4, 3, false);
    for (const Case& c : cases) {
        // Change the settings just before the box touches the floor, and again while it sleeps on the floor.
        for (bool atOnce : {true, false}) {
            Ref<Collider> floor = AddStaticBox({0, 0, 0}, {1, 1, 10})->GetComponent<Collider>();
            // Starts 0.05 above its resting height, so that `prepare` runs before the first touch
            // if `atOnce` is set.
            Ref<Rigidbody> box = AddBox({0, 1.05f, 0});
            Ref<ContactRecorder> witness = AddContactRecorder(box);
            if (!atOnce) RunUntilAsleep(box);
            // Drops the events from before the change. Otherwise the first landing would count as
            // a report.
            witness->events.clear();
            c.prepare(*floor, *box->GetComponent<Collider>());
            RunFrames(50);
            // A box that is held stays near 1. Without support it falls almost 5 units in these 50
            // frames, so 0.9 separates the two outcomes clearly.
            EXPECT_EQ(box->get_object()->get_position().y > 0.9f, c.stops)
                << c.name << (atOnce ? "" : ", while the box sleeps");
            // A sleeping box began its contact before the events were cleared, so a missing
            // ContactBegin would prove nothing in that pass.
            if (atOnce) {
                EXPECT_EQ(witness->CountCallbacks(ComponentCallback::ContactBegin) > 0, c.reports) << c.name;
            }
            // The box goes first, because in one case it is a child of the floor.
            Scene::DestroyNow(box->get_object());
            Scene::DestroyNow(floor->get_object());
        }
    }
    Physics::SetLayersCollide(3, 4, true);
}

TEST_F(ContactTest, SleepingBodiesFallWhenTheirFloorIsRemoved) {
    struct Case {
        const char* name;
        std::function<void(SceneObject& floor)> remove;
    };
    const Case cases[] = {
        {"moved",
         [](SceneObject& floor) {
             floor.set_position({0, -5, 0});
         }},
        {"moved a little",
         [](SceneObject& floor) {
             // The box must sink by more than 0.2. Here the surface drops by 0.3. In the shrunk
             // case it drops from 0.5 to 0.25, and in the reshaped case from 0.5 to 0.2.
             floor.set_position({0, -0.3f, 0});
         }},
        {"destroyed", [](SceneObject& floor) { Scene::DestroyNow(&floor); }},
        {"deactivated", [](SceneObject& floor) { floor.SetActive(false); }},
        {"with a disabled collider", [](SceneObject& floor) { floor.GetComponent<Collider>()->set_enabled(false); }},
        {"shrunk",
         [](SceneObject& floor) {
             floor.set_localScale({1, 0.5f, 1});
         }},
        {"changed to a trigger", [](SceneObject& floor) { floor.GetComponent<Collider>()->isTrigger = true; }},
        {"reshaped",
         [](SceneObject& floor) {
             floor.GetComponent<BoxCollider>()->size.y = 0.4f;
             // The new size is written straight into the field, and this call then passes it on to
             // the engine.
             floor.GetComponent<Collider>()->ApplyShapeChange();
         }},
    };
    for (const Case& c : cases) {
        Ref<SceneObject> floor = AddStaticBox({0, 0, 0}, {1, 1, 10});
        Ref<Rigidbody> box = AddBox({0, 1.02f, 0});
        RunUntilAsleep(box);
        float before = box->get_object()->get_position().y;
        c.remove(*floor);
        RunFrames(20);
        EXPECT_LT(box->get_object()->get_position().y, before - 0.2f) << c.name;
        // The handle is already null in the case that destroyed the floor.
        if (floor) Scene::DestroyNow(floor);
        Scene::DestroyNow(box->get_object());
    }
}

TEST_F(ContactTest, AMovingWallPushesASleepingBody) {
    AddStaticBox({0, 0, 0}, {1, 1, 20});
    Ref<SceneObject> wall = AddStaticBox({0, 2, 5}, {1, 2, 1});
    Ref<Rigidbody> box = AddBox({0, 1.02f, 0});
    RunUntilAsleep(box);
    // The wall jumps to z = 0.3 to 1.3 and overlaps the box, which ends at 0.5, by 0.2. The box
    // must therefore wake up and move to about -0.2.
    wall->set_position({0, 2, 0.8f});
    RunFrames(50);
    EXPECT_LT(box->get_object()->get_position().z, -0.15f);
}

TEST_F(ContactTest, TriggersReportBodiesAndLetThemThrough) {
    Physics::set_gravity({});
    Ref<SceneObject> volume = AddStaticBox({0, 0, 0}, {1, 1, 1});
    volume->GetComponent<Collider>()->isTrigger = true;
    Ref<ContactRecorder> witness = volume->AddComponent<ContactRecorder>();
    Ref<Rigidbody> ball = AddBall({0, 0, 2}, 1, 0.25f);
    ball->set_velocity({0, 0, -5});
    RunFrames(50);
    EXPECT_EQ(witness->CountCallbacks(ComponentCallback::TriggerEnter), 1);
    EXPECT_EQ(witness->CountCallbacks(ComponentCallback::TriggerExit), 1);
    // The ball touches the volume over a path of 1 + 2 * 0.25 = 1.5. At speed 5 and 0.02 seconds
    // per frame that takes 15 frames. The tolerance of 2 covers the first and the last frame.
    EXPECT_NEAR(witness->CountCallbacks(ComponentCallback::TriggerStay), 1.5f / 5 / 0.02f, 2);
    EXPECT_EQ(witness->events[0].contact.collider, ball->GetComponent<Collider>());
    // The comparison is exact: without gravity, any impulse from the trigger would show.
    EXPECT_EQ(ball->get_velocity(), Vector3(0, 0, -5));
    // The three trigger counts must add up to all events, so the volume got no contact callbacks.
    EXPECT_EQ(witness->events.size(), size_t(witness->CountCallbacks(ComponentCallback::TriggerEnter) +
                                             witness->CountCallbacks(ComponentCallback::TriggerStay) +
                                             witness->CountCallbacks(ComponentCallback::TriggerExit)));
}

TEST_F(ContactTest, CallbacksMayThrowAndDestroyObjects) {
    AddStaticBox({0, 0, 0}, {1, 1, 10});
    // The boxes start 0.05 inside the floor, so contacts exist from the first frame.
    Ref<Rigidbody> first = AddBox({0, 0.95f, 0}), second = AddBox({0, 0.95f, 2}), third = AddBox({0, 0.95f, 4});
    // The exception must not keep the second recorder on this object, or those on the other boxes,
    // from being called.
    AddContactRecorder(first)->onContact = [&](ComponentCallback, const Contact&) {
        throw std::runtime_error("a callback fails");
    };
    Ref<ContactRecorder> other = AddContactRecorder(first);
    AddContactRecorder(second)->onContact = [&](ComponentCallback, const Contact&) {
        // Destroys the object whose callback is running, then adds a new body to the scene during
        // the same dispatch.
        Scene::DestroyNow(second->get_object());
        AddBox({0, 3, 2});
    };
    AddContactRecorder(second);  // destroyed before its callback runs
    AddContactRecorder(third)->onContact = [&](ComponentCallback callback, const Contact&) {
        // Only ContactBegin adds a joint. Otherwise each ContactStay would add another one.
        if (callback == ComponentCallback::ContactBegin) third->get_object()->AddComponent<FixedJoint>();
    };
    RunFrames(3);
    EXPECT_GE(other->events.size(), 2u);
    EXPECT_EQ(second, nullptr);
    EXPECT_EQ(third->get_object()->GetComponent<Joint>()->get_anchorDistance(), 0);
}

TEST_F(ContactTest, ABodyInsideTheGroundIsPushedOutSlowly) {
    AddStaticBox({0, 0, 0}, {1, 2, 10});
    Ref<Rigidbody> box = AddBox({0, 1.2f, 0});  // starts 0.3 below the surface
    float fastest = 0;
    for (int i = 0; i < 50; ++i) {
        RunFrames(1);
        // Keeps the peak of all frames, because a short launch out of the ground could be over by
        // the last one.
        fastest = std::max(fastest, box->get_velocity().get_magnitude());
    }
    EXPECT_NEAR(box->get_object()->get_position().y, 1.5f, 0.03f);
    EXPECT_LT(fastest, 0.3f);
}

// Code moves the fist of a fighter. The fist must report contacts, but push no objects.
TEST_F(ContactTest, ABodyThatIsNotSolidReportsContactsButPushesNothing) {
    Physics::set_gravity({});
    Ref<Rigidbody> fist = AddBox({0, 0, 3}, 1, 0.5f), crate = AddBox({0, 0, 0});
    // A kinematic body ignores forces, so only the loop below moves the fist.
    fist->isKinematic = true;
    fist->GetComponent<Collider>()->solid = false;
    Ref<ContactRecorder> hit = AddContactRecorder(fist);
    for (int i = 0; i < 40; ++i) {
        // 40 steps of 0.16 carry the fist from z = 3 to -3.4, right through the crate, so that the
        // contact both begins and ends.
        fist->get_object()->set_position(fist->get_object()->get_position() - Vector3(0, 0, 0.16f));
        RunFrames(1);
    }
    ASSERT_EQ(hit->CountCallbacks(ComponentCallback::ContactBegin), 1);
    EXPECT_TRUE(hit->events[0].contact.hasPoint);
    EXPECT_EQ(hit->events[0].contact.rigidbody, crate);
    EXPECT_EQ(hit->CountCallbacks(ComponentCallback::ContactEnd), 1);
    EXPECT_EQ(crate->get_velocity(), Vector3());
}

TEST_F(ContactTest, CollidersBelongToTheNearestParentWithARigidbody) {
    Physics::set_gravity({});
    Ref<Rigidbody> first = AddBall({0, 0, 0}), second = AddBall({0, 0, -5});
    Ref<SceneObject> part = AddStaticBox({0, 2, 0}, {1, 1, 1});
    Ref<Collider> collider = part->GetComponent<Collider>();
    // Applies a change, runs a frame so that it takes effect, and casts a ray down onto the part
    // from 2 above its center. The body in the hit shows which one owns the collider now.
    auto ownerAfter = [&](const std::function<void()>& change) {
        change();
        RunFrames(1);
        Hit hit;
        Physics::Raycast(part->get_position() + Vector3(0, 2, 0), {0, -1, 0}, hit);
        EXPECT_EQ(hit.collider, collider);
        return hit.rigidbody;
    };
    EXPECT_EQ(ownerAfter([] {}), nullptr);
    EXPECT_EQ(ownerAfter([&] { part->set_parent(first->get_object()); }), first);
    EXPECT_EQ(ownerAfter([&] { part->set_parent(second->get_object()); }), second);
    // This destroys only the body component. The part keeps its parent, but no parent has a body
    // any more, so the collider becomes static.
    EXPECT_EQ(ownerAfter([&] { Scene::DestroyNow(second); }), nullptr);
    Ref<Rigidbody> own;
    // A body on the part itself takes precedence over its parents. EXPECT_EQ takes `own` by
    // reference, so it compares the value that the lambda has just set.
    EXPECT_EQ(ownerAfter([&] { own = AddRigidbody(part, 1); }), own);
}

TEST_F(ContactTest, FastBodiesDoNotPassThroughThinObjects) {
    Physics::set_gravity({});
    // At 0.02 seconds per frame these speeds mean steps of 0.8, 2 and 8. Ball and plank together
    // span only 0.3, so a test for overlap at the end of each step could miss the plank.
    for (float speed : {40.0f, 100.0f, 400.0f}) {
        for (bool loose : {false, true}) {
            Ref<SceneObject> plank = AddStaticBox({0, 0, -5}, {1, 4, 0.1f});
            // With a body the plank can move, but at 1000 times the mass of the ball it hardly
            // does. The check below uses its current position anyway.
            if (loose) AddRigidbody(plank, 1000);
            Ref<Rigidbody> ball = AddBall({0, 0, 0}, 1, 0.1f);
            ball->set_velocity({0, 0, -speed});
            RunFrames(20);
            EXPECT_GT(ball->get_object()->get_position().z, plank->get_position().z)
                << speed << (loose ? " at a plank with a body" : " at a wall");
            Scene::DestroyNow(plank);
            Scene::DestroyNow(ball->get_object());
        }
    }
}

}  // namespace
}  // namespace brawl::engine
