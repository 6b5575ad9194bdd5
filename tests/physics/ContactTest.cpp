#include <stdexcept>

#include "engine/physics/Joint.h"
#include "tests/physics/Arena.h"

namespace brawl::engine {
namespace {

using Moments = std::vector<ComponentCallback>;

class ContactTest : public Arena {
protected:
    static Ref<Witness> Watch(Ref<Component> component) { return component->get_object()->AddComponent<Witness>(); }
    static void RunToRest(Ref<Rigidbody> body) {
        for (int i = 0; i < 500 && !body->get_sleeping(); ++i) Run(1);
        ASSERT_TRUE(body->get_sleeping());
    }
};

TEST_F(ContactTest, BeginsLastsAlsoAsleepAndEnds) {
    Ref<SceneObject> floor = Ground({0, 0, 0}, {1, 1, 10});
    Ref<Rigidbody> box = Box({0, 1.2f, 0});
    Ref<Witness> above = Watch(box), below = floor->AddComponent<Witness>();
    RunToRest(box);
    Run(10);
    ASSERT_EQ(above->Count(ComponentCallback::ContactBegin), 1);
    EXPECT_EQ(above->events.back().moment, ComponentCallback::ContactStay);
    EXPECT_EQ(above->Count(ComponentCallback::ContactStay), below->Count(ComponentCallback::ContactStay));
    size_t told = above->events.size();
    Run(1);
    EXPECT_EQ(above->events.size(), told + 1);

    box->get_object()->set_position({0, 5, 0});
    Run(1);
    EXPECT_EQ(above->Count(ComponentCallback::ContactEnd), 1);
    EXPECT_EQ(below->Count(ComponentCallback::ContactEnd), 1);
}

TEST_F(ContactTest, TellsWhatItWasBeforeTheSolver) {
    Physics::set_gravity({});
    Ref<SceneObject> wall = Ground({0, 0, -2}, {1, 4, 1});
    Ref<Rigidbody> ball = Ball({0, 0.5f, 0});
    ball->set_velocity({0, 0, -30});
    Ref<Witness> flying = Watch(ball), standing = wall->AddComponent<Witness>();
    Run(5);
    ASSERT_FALSE(flying->events.empty());
    ASSERT_FALSE(standing->events.empty());
    const Contact &his = flying->events[0].contact, &its = standing->events[0].contact;
    EXPECT_LT(Distance(his.relativeVelocity, {0, 0, 30}), 1e-3);  // velocity of the wall minus that of the ball
    EXPECT_LT(Distance(its.relativeVelocity, {0, 0, -30}), 1e-3);
    EXPECT_LT(Distance(his.normal, {0, 0, 1}), 1e-3);  // points to the ball, which receives the callback
    EXPECT_LT(Distance(its.normal, {0, 0, -1}), 1e-3);
    EXPECT_LT(Distance(his.point, {0, 0.5f, -1.5f}), 0.05f);
    EXPECT_EQ(his.rigidbody, nullptr);
    EXPECT_EQ(its.rigidbody, ball);
    EXPECT_EQ(its.collider, his.ownCollider);
}

TEST_F(ContactTest, ManyShapesAreOnePairAndTheBodyHears) {
    Ground({0, 0, 0}, {1, 1, 10});
    Ref<SceneObject> object = Put({0, 1, 0}), part = Put({0, 1, 0}, object);
    part->set_eulerAngles({90, 0, 0});  // the capsule lies on its side, so both round ends touch the floor
    part->AddComponent<CapsuleCollider>()->radius = 0.3f;
    Ref<Rigidbody> body = Body(object, 1);
    Ref<Witness> carrier = object->AddComponent<Witness>(), own = part->AddComponent<Witness>();
    Run(50);
    EXPECT_EQ(carrier->Count(ComponentCallback::ContactBegin), 1);
    EXPECT_EQ(own->events.size(), carrier->events.size());
    EXPECT_LE(own->events.size(), 50u);
    EXPECT_EQ(own->events[0].contact.ownCollider, part->GetComponent<Collider>());
}

TEST_F(ContactTest, TheFilterHasThreeAnswers) {
    struct Case {
        const char* name;
        std::function<void(Collider& floor, Collider& box)> prepare;
        bool stops, reports;
    };
    auto group = [](bool floorSolid, bool boxSolid) {
        return [=](Collider& floor, Collider& box) {
            floor.group = box.group = 1;
            floor.solidInGroup = floorSolid;
            box.solidInGroup = boxSolid;
        };
    };
    const Case cases[] = {
        {"usually", [](Collider&, Collider&) {}, true, true},
        {"layers that don't meet",
         [](Collider& floor, Collider& box) {
             floor.get_object()->set_layer(3);
             box.get_object()->set_layer(4);
         },
         false, false},
        {"a layer that meets another", [](Collider& floor, Collider&) { floor.get_object()->set_layer(3); }, true,
         true},
        {"one group", group(true, true), true, true},
        {"one group, the box passes", group(true, false), false, true},
        {"one group, the floor passes", group(false, true), false, true},
        {"one group, the box passes and only the floor reports",
         [&](Collider& floor, Collider& box) { group(true, false)(floor, box), box.reportsInGroup = false; }, false,
         true},
        {"one group, the box passes and nobody reports",
         [&](Collider& floor, Collider& box) {
             group(true, false)(floor, box), floor.reportsInGroup = box.reportsInGroup = false;
         },
         false, false},
        {"two groups",
         [](Collider& floor, Collider& box) { floor.group = 1 + (box.group = 1), box.solidInGroup = false; }, true,
         true},
        {"one group below one root",
         [](Collider& floor, Collider& box) {
             floor.group = box.group = 1;
             box.get_object()->set_parent(floor.get_object());
         },
         false, false},
        {"not solid", [](Collider&, Collider& box) { box.solid = false; }, false, true},
        {"beside it along x",
         [](Collider& floor, Collider&) {
             floor.get_object()->set_position({1.1f, 0, 0});
         },
         false, false},
        {"a little aside",
         [](Collider& floor, Collider&) {
             floor.get_object()->set_position({0.9f, 0, 0});
         },
         true, true},
    };
    Physics::SetLayersMeet(4, 3, false);
    for (const Case& c : cases) {
        // Change the settings while the box touches the floor: first while the box is awake, then while it sleeps.
        for (bool atOnce : {true, false}) {
            Ref<Collider> floor = Ground({0, 0, 0}, {1, 1, 10})->GetComponent<Collider>();
            Ref<Rigidbody> box = Box({0, 1.05f, 0});
            Ref<Witness> witness = Watch(box);
            if (!atOnce) RunToRest(box);
            witness->events.clear();
            c.prepare(*floor, *box->GetComponent<Collider>());
            Run(50);
            EXPECT_EQ(box->get_object()->get_position().y > 0.9f, c.stops) << c.name << (atOnce ? "" : ", later");
            if (atOnce) {
                EXPECT_EQ(witness->Count(ComponentCallback::ContactBegin) > 0, c.reports) << c.name;
            }
            Scene::DestroyNow(box->get_object());
            Scene::DestroyNow(floor->get_object());
        }
    }
    Physics::SetLayersMeet(3, 4, true);
}

TEST_F(ContactTest, SleepersNoticeThatTheirFloorIsGone) {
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
             floor.set_position({0, -0.3f, 0});
         }},
        {"destroyed", [](SceneObject& floor) { Scene::DestroyNow(&floor); }},
        {"deactivated", [](SceneObject& floor) { floor.SetActive(false); }},
        {"switched off", [](SceneObject& floor) { floor.GetComponent<Collider>()->set_enabled(false); }},
        {"shrunk",
         [](SceneObject& floor) {
             floor.set_localScale({1, 0.5f, 1});
         }},
        {"made a volume", [](SceneObject& floor) { floor.GetComponent<Collider>()->isTrigger = true; }},
        {"reshaped",
         [](SceneObject& floor) {
             floor.GetComponent<BoxCollider>()->size.y = 0.4f;
             floor.GetComponent<Collider>()->Reshape();
         }},
    };
    for (const Case& c : cases) {
        Ref<SceneObject> floor = Ground({0, 0, 0}, {1, 1, 10});
        Ref<Rigidbody> box = Box({0, 1.02f, 0});
        RunToRest(box);
        float before = box->get_object()->get_position().y;
        c.remove(*floor);
        Run(20);
        EXPECT_LT(box->get_object()->get_position().y, before - 0.2f) << c.name;
        if (floor) Scene::DestroyNow(floor);
        Scene::DestroyNow(box->get_object());
    }
}

TEST_F(ContactTest, ASleeperIsPushedByAWallThatMovesIntoIt) {
    Ground({0, 0, 0}, {1, 1, 20});
    Ref<SceneObject> wall = Ground({0, 2, 5}, {1, 2, 1});
    Ref<Rigidbody> box = Box({0, 1.02f, 0});
    RunToRest(box);
    wall->set_position({0, 2, 0.8f});
    Run(50);
    EXPECT_LT(box->get_object()->get_position().z, -0.15f);
}

TEST_F(ContactTest, VolumesReportAndLetThrough) {
    Physics::set_gravity({});
    Ref<SceneObject> volume = Ground({0, 0, 0}, {1, 1, 1});
    volume->GetComponent<Collider>()->isTrigger = true;
    Ref<Witness> witness = volume->AddComponent<Witness>();
    Ref<Rigidbody> ball = Ball({0, 0, 2}, 1, 0.25f);
    ball->set_velocity({0, 0, -5});
    Run(50);
    EXPECT_EQ(witness->Count(ComponentCallback::TriggerEnter), 1);
    EXPECT_EQ(witness->Count(ComponentCallback::TriggerExit), 1);
    EXPECT_NEAR(witness->Count(ComponentCallback::TriggerStay), 1.5f / 5 / 0.02f, 2);
    EXPECT_EQ(witness->events[0].contact.collider, ball->GetComponent<Collider>());
    EXPECT_EQ(ball->get_velocity(), Vector3(0, 0, -5));
    EXPECT_EQ(witness->events.size(),
              size_t(witness->Count(ComponentCallback::TriggerEnter) + witness->Count(ComponentCallback::TriggerStay) +
                     witness->Count(ComponentCallback::TriggerExit)));
}

TEST_F(ContactTest, WhoIsToldMayDoAnything) {
    Ground({0, 0, 0}, {1, 1, 10});
    Ref<Rigidbody> first = Box({0, 0.95f, 0}), second = Box({0, 0.95f, 2}), third = Box({0, 0.95f, 4});
    Watch(first)->then = [&](ComponentCallback, const Contact&) { throw std::runtime_error("one fails"); };
    Ref<Witness> other = Watch(first);
    Watch(second)->then = [&](ComponentCallback, const Contact&) {
        Scene::DestroyNow(second->get_object());
        Box({0, 3, 2});
    };
    Watch(second);  // destroyed before its callback runs
    Watch(third)->then = [&](ComponentCallback moment, const Contact&) {
        if (moment == ComponentCallback::ContactBegin) third->get_object()->AddComponent<FixedJoint>();
    };
    Run(3);
    EXPECT_GE(other->events.size(), 2u);
    EXPECT_EQ(second, nullptr);
    EXPECT_EQ(third->get_object()->GetComponent<Joint>()->get_gap(), 0);
}

TEST_F(ContactTest, WhoStartsInsideComesOutWithoutSpeed) {
    Ground({0, 0, 0}, {1, 2, 10});
    Ref<Rigidbody> box = Box({0, 1.2f, 0});  // starts 0.3 below the surface
    float fastest = 0;
    for (int i = 0; i < 50; ++i) {
        Run(1);
        fastest = std::max(fastest, box->get_velocity().get_magnitude());
    }
    EXPECT_NEAR(box->get_object()->get_position().y, 1.5f, 0.03f);
    EXPECT_LT(fastest, 0.3f);
}

// A fist is moved by code. It reports what it touches, but pushes nothing.
TEST_F(ContactTest, AHitBoxReportsWithoutShoving) {
    Physics::set_gravity({});
    Ref<Rigidbody> fist = Box({0, 0, 3}, 1, 0.5f), crate = Box({0, 0, 0});
    fist->isKinematic = true;
    fist->GetComponent<Collider>()->solid = false;
    Ref<Witness> hit = Watch(fist);
    for (int i = 0; i < 40; ++i) {
        fist->get_object()->set_position(fist->get_object()->get_position() - Vector3(0, 0, 0.16f));
        Run(1);
    }
    ASSERT_EQ(hit->Count(ComponentCallback::ContactBegin), 1);
    EXPECT_TRUE(hit->events[0].contact.hasPoint);
    EXPECT_EQ(hit->events[0].contact.rigidbody, crate);
    EXPECT_EQ(hit->Count(ComponentCallback::ContactEnd), 1);
    EXPECT_EQ(crate->get_velocity(), Vector3());
}

TEST_F(ContactTest, CollidersGoWithTheNearestBodyAbove) {
    Physics::set_gravity({});
    Ref<Rigidbody> first = Ball({0, 0, 0}), second = Ball({0, 0, -5});
    Ref<SceneObject> part = Ground({0, 2, 0}, {1, 1, 1});
    Ref<Collider> collider = part->GetComponent<Collider>();
    auto ownerAfter = [&](const std::function<void()>& change) {
        change();
        Run(1);
        Hit hit;
        Physics::Raycast(part->get_position() + Vector3(0, 2, 0), {0, -1, 0}, hit);
        EXPECT_EQ(hit.collider, collider);
        return hit.rigidbody;
    };
    EXPECT_EQ(ownerAfter([] {}), nullptr);
    EXPECT_EQ(ownerAfter([&] { part->set_parent(first->get_object()); }), first);
    EXPECT_EQ(ownerAfter([&] { part->set_parent(second->get_object()); }), second);
    EXPECT_EQ(ownerAfter([&] { Scene::DestroyNow(second); }), nullptr);
    Ref<Rigidbody> own;
    EXPECT_EQ(ownerAfter([&] { own = Body(part, 1); }), own);
}

TEST_F(ContactTest, FastThingsDontJumpOverOthers) {
    Physics::set_gravity({});
    for (float speed : {40.0f, 100.0f, 400.0f}) {
        for (bool loose : {false, true}) {
            Ref<SceneObject> plank = Ground({0, 0, -5}, {1, 4, 0.1f});
            if (loose) Body(plank, 1000);
            Ref<Rigidbody> ball = Ball({0, 0, 0}, 1, 0.1f);
            ball->set_velocity({0, 0, -speed});
            Run(20);
            EXPECT_GT(ball->get_object()->get_position().z, plank->get_position().z)
                << speed << (loose ? " at a loose plank" : " at a wall");
            Scene::DestroyNow(plank);
            Scene::DestroyNow(ball->get_object());
        }
    }
}

}  // namespace
}  // namespace brawl::engine
