/*
 * Puts whole ragdolls under load and checks that the hinges keep them together: at rest, in falls,
 * under a strong pull, under random forces and against each other. The tests advance the scene
 * frame by frame and watch the widest joint gap, because a joint that opens for a moment may have
 * closed again at the end. The last test calls the physics step directly and counts memory
 * allocations instead.
 */
#include "tests/physics/Ragdoll.h"

#include "engine/types/Random.h"
#include "tests/Allocations.h"
#include "tests/physics/PhysicsTest.h"

namespace brawl::engine {
namespace {

class RagdollTest : public PhysicsTest {
protected:
    // Mirroring swaps the limits and their signs: -20 to 50 becomes -50 to 20 if `facing` is -1.
    // `mirrored` is then 1, and otherwise 0, so Lerp() picks one of the two ranges. The joints may
    // exceed them by 4 degrees.
    static void ExpectAnglesWithinLimits(const Ragdoll& ragdoll) {
        for (const auto& [name, joint] : ragdoll.joints) {
            float mirrored = (1 - joint->facing) / 2;
            EXPECT_GT(joint->get_angle(), Lerp(joint->lowerLimit, -joint->upperLimit, mirrored) - 4) << name;
            EXPECT_LT(joint->get_angle(), Lerp(joint->upperLimit, -joint->lowerLimit, mirrored) + 4) << name;
        }
    }
};

TEST_F(RagdollTest, MotorsHoldTheGuardPose) {
    // Without gravity, only the motors decide which pose the ragdoll takes.
    Physics::set_gravity({});
    Ragdoll ragdoll({0, 0, 0});
    for (float facing : {1, -1}) {
        ragdoll.SetFacing(facing);
        RunFrames(200);
        for (const auto& [name, joint] : ragdoll.joints)
            if (joint->maxTorque > 0) {
                EXPECT_NEAR(joint->get_angle(), joint->restAngle * joint->facing, 1) << name;
            }
    }
    EXPECT_LT(ragdoll.get_maxJointGap(), 0.01f);
}

TEST_F(RagdollTest, FallsAndComesToRestInOnePiece) {
    AddStaticBox({0, -0.5f, 0}, {1, 1, 40});
    for (float height : {0.0f, 2.0f, 20.0f}) {
        Ragdoll ragdoll({0, height, 0});
        // Without drag, the bodies hit the ground at the full speed of their fall.
        for (auto& [name, body] : ragdoll.bodies) body->drag = 0;
        ragdoll.bodies["head"]->AddForce({0, 0, -3}, ForceMode::VelocityChange);
        float gap = 0;
        // Checks the gap after each frame, since the impact may widen a joint only briefly.
        for (int i = 0; i < 250; ++i) {
            RunFrames(1);
            gap = std::max(gap, ragdoll.get_maxJointGap());
        }
        EXPECT_LT(gap, 0.05f) << height;
        // Gives the head up to 250 more frames to fall asleep. By then, all other bodies must be
        // asleep too.
        for (int i = 0; i < 250 && !ragdoll.bodies["head"]->get_sleeping(); ++i) RunFrames(1);
        for (const auto& [name, body] : ragdoll.bodies) EXPECT_TRUE(body->get_sleeping()) << name << " " << height;
        EXPECT_LT(ragdoll.bodies["head"]->get_object()->get_position().y, 0.6f) << height;
        for (const auto& [name, body] : ragdoll.bodies) EXPECT_GT(body->get_object()->get_position().y, 0) << name;
        ExpectAnglesWithinLimits(ragdoll);
        Scene::DestroyNow(ragdoll.root);
    }
}

TEST_F(RagdollTest, JointsHoldUnderAStrongPull) {
    Ref<SceneObject> hook = AddObject({0, 5, 0});
    // A kinematic hook stays in its place whatever pulls at it, so the joints have to bear the
    // whole load.
    AddRigidbody(hook, 1)->isKinematic = true;
    Ragdoll ragdoll({0, 3.5f, 0});
    Ref<FixedJoint> grip = hook->AddComponent<FixedJoint>();
    grip->connectedBody = ragdoll.bodies["hand_right"];
    // Lets the ragdoll swing out under its own weight before the pull begins.
    RunFrames(100);
    for (int i = 0; i < 100; ++i) {
        ragdoll.bodies["knee_left"]->AddForce({0, -20000, 0});
        RunFrames(1);
        ASSERT_LT(ragdoll.get_maxJointGap(), 0.1f);
    }
    ExpectAnglesWithinLimits(ragdoll);
}

// Kicks, throws, teleports and turns several ragdolls at random. They must stay in one piece.
TEST_F(RagdollTest, StaysInOnePieceUnderRandomForces) {
    Random::Seed(3);
    AddStaticBox({0, -0.5f, 0}, {1, 1, 20});
    // The walls stand at z = 10 and -10 and are 1 thick, so a body beyond 12 has passed through
    // one.
    AddStaticBox({0, 5, 10}, {1, 12, 1});
    AddStaticBox({0, 5, -10}, {1, 12, 1});
    std::vector<Ragdoll> ragdolls;
    for (int i = 0; i < 4; ++i) ragdolls.emplace_back(Vector3(0, 0.1f, 2.0f * i));
    for (int i = 0; i < 10; ++i) AddBox({0, 3.0f + i, 0}, 50, 0.7f);
    int wide = 0;
    for (int i = 0; i < 1500; ++i) {
        Ragdoll& ragdoll = ragdolls[i % 4];
        // The range must match the number of bodies in a ragdoll, because std::next() doesn't
        // check for the end of the map.
        auto part = std::next(ragdoll.bodies.begin(), Random::RangeInt(0, 14))->second;
        Vector3 way = Vector3(0, Random::Range(-1, 1), Random::Range(-1, 1));
        if (i % 10 == 0) part->AddForce(way * 40, ForceMode::VelocityChange);
        if (i % 7 == 0) part->AddTorque({Random::Range(-5e4f, 5e4f), 0, 0}, ForceMode::Acceleration);
        if (i % 200 == 50) ragdoll.SetFacing(Random::RangeInt(0, 2) ? 1 : -1);
        // Moving the root carries all bodies along at once, so the joints shouldn't be torn by it.
        if (i % 300 == 100) ragdoll.root->set_position({0, Random::Range(0, 3), Random::Range(-5, 5)});
        RunFrames(1);
        for (const Ragdoll& each : ragdolls) {
            // Counts each ragdoll in each frame, 6000 checks in total, of which the test accepts
            // ten with a wide gap.
            wide += each.get_maxJointGap() > 0.1f;
            ASSERT_LT(each.get_maxSpeed(), 300) << i;
        }
    }
    EXPECT_LE(wide, 10);
    for (const Ragdoll& each : ragdolls)
        for (const auto& [name, body] : each.bodies)
            EXPECT_LT(std::abs(body->get_object()->get_position().z), 12) << name;
}

TEST_F(RagdollTest, LimbsReportContactsAndTorsosPushEachOther) {
    Physics::set_gravity({});
    Ragdoll left({0, 0, 3}), right({0, 0, 0});
    Ref<ContactRecorder> limb = right.bodies["knee_left"]->get_object()->AddComponent<ContactRecorder>();
    // Only the left ragdoll moves at first. It needs about 30 of the 100 frames to cover the 3
    // units to the other one.
    for (auto& [name, body] : left.bodies) body->drag = 0, body->AddForce({0, 0, -5}, ForceMode::VelocityChange);
    RunFrames(100);
    EXPECT_GT(limb->CountCallbacks(ComponentCallback::ContactBegin), 0);
    EXPECT_LT(right.bodies["torso"]->get_object()->get_position().z, -0.5f);  // the other torso has pushed it away
}

TEST_F(RagdollTest, PhysicsStepsAllocateNoMemory) {
    // The recorder stores its events in this vector, so the space is reserved now; growing it
    // during the measurement would count as an allocation.
    AddStaticBox({0, -0.5f, 0}, {1, 1, 40})->AddComponent<ContactRecorder>()->events.reserve(100000);
    Ragdoll left({0, 0, 0.3f}), right({0, 0, 0});
    for (int i = 0; i < 20; ++i) AddBox({0, 3.0f + i, 1}, 50, 0.5f);
    auto run = [&](int steps) {
        for (int i = 0; i < steps; ++i) {
            // The push changes its direction after 25 steps, which keeps the ragdolls moving and
            // their contacts changing.
            left.bodies["torso"]->AddForce({0, 3000, i % 50 < 25 ? 3000.0f : -3000.0f});
            Physics::Step();
        }
    };
    // The first run lets buffers grow to the size they need. The second repeats the same pushes
    // and must get by with that memory.
    run(300);
    int64_t before = GetAllocationCount();
    run(300);
    EXPECT_EQ(GetAllocationCount(), before);
}

}  // namespace
}  // namespace brawl::engine
