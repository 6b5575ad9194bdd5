/*
 * Checks the limits, motors, break forces and lifetime of hinge, fixed and rope joints, and the
 * effect of constant forces. Gravity is off unless a test turns it on, so only the forces that a
 * test applies can move a body. A test places its bodies, ties them with `AddJoint`, writes
 * settings straight into the fields of the joint and runs frames, which apply them. The handle of
 * a joint turns null when the joint breaks or loses one of its bodies, so some loops check it
 * after each frame.
 */
#include "engine/physics/Joint.h"

#include "engine/physics/ConstantForce.h"
#include "tests/physics/PhysicsTest.h"

namespace brawl::engine {
namespace {

class JointTest : public PhysicsTest {
protected:
    // Runs before each test. The TearDown of the base class restores normal gravity.
    JointTest() { Physics::set_gravity({}); }

    // Converts the anchor from world space with the current pose of `body`, so place and turn the
    // body before this call. A null `connectedBody` ties it to the world.
    template <class T>
    static Ref<T> AddJoint(Ref<Rigidbody> body, Ref<Rigidbody> connectedBody, Vector3 anchorInWorld) {
        Ref<T> joint = body->get_object()->AddComponent<T>();
        joint->connectedBody = connectedBody;
        joint->anchor = body->get_object()->InverseTransformPoint(anchorInWorld);
        return joint;
    }
};

TEST_F(JointTest, HingeJointsKeepTheirLimitsAlsoIfMirrored) {
    struct Case {
        float facing, push, expected;
    };
    // The expected angles are 40 * facing + 60 * push, from the middle and half the width of the
    // range -20 to 100. Facing 1 gives -20 to 100, facing -1 mirrors this to -100 to 20, and
    // facing 0 gives -60 to 60.
    for (auto [facing, push, expected] :
         {Case{1, 1, 100}, {1, -1, -20}, {-1, 1, 20}, {-1, -1, -100}, {0, 1, 60}, {0, -1, -60}}) {
        // The upper box is 1000 times heavier, so it hardly moves and the torque turns the lower
        // one.
        Ref<Rigidbody> upper = AddBox({0, 2, 0}, 1000), lower = AddBox({0, 1, 0}, 1, 0.5f);
        Ref<HingeJoint> hinge = AddJoint<HingeJoint>(lower, upper, {0, 1.5f, 0});
        hinge->useLimits = true;
        hinge->lowerLimit = -20;
        hinge->upperLimit = 100;
        hinge->facing = facing;
        for (int i = 0; i < 100; ++i) {
            // Pushes again in each frame, so that the hinge is pressed against its limit until the
            // angle is read.
            lower->AddTorque({push * 5, 0, 0});
            RunFrames(1);
        }
        EXPECT_NEAR(hinge->get_angle(), expected, 1.5f) << facing << " " << push;
        EXPECT_LT(hinge->get_anchorDistance(), 0.01f);
        Scene::DestroyNow(lower->get_object());
        Scene::DestroyNow(upper->get_object());
    }
}

TEST_F(JointTest, InvalidSettingsAreReplacedByTheLastValidOnes) {
    Ref<Rigidbody> upper = AddBox({0, 2, 0}, 1000), lower = AddBox({0, 1, 0}, 1, 0.5f);
    Ref<HingeJoint> hinge = AddJoint<HingeJoint>(lower, upper, {0, 1.5f, 0});
    hinge->useLimits = true;
    hinge->upperLimit = 30;
    // Turns the motor on as well, so that both the limits and the motor are in use while their
    // fields get wrong values.
    hinge->speedPerRadian = hinge->maxTorque = 1;
    RunFrames(1);
    for (float HingeJoint::*field : {&HingeJoint::lowerLimit, &HingeJoint::upperLimit, &HingeJoint::restAngle,
                                     &HingeJoint::speedPerRadian, &HingeJoint::maxTorque, &HingeJoint::facing})
        for (float wrong : {NAN, INFINITY, 1e30f}) {
            float before = hinge.get()->*field;
            hinge.get()->*field = wrong;
            // The frame must put the last valid value back into the field itself. This also holds
            // for 1e30, which is finite but far too large.
            RunFrames(1);
            EXPECT_EQ(hinge.get()->*field, before);
        }
    EXPECT_LT(hinge->get_anchorDistance(), 0.01f);
}

TEST_F(JointTest, MotorsTurnToTheRestAngleWithLimitedTorque) {
    Ref<Rigidbody> upper = AddBox({0, 2, 0}, 1), lower = AddBox({0, 1, 0}, 1, 0.5f);
    upper->isKinematic = true;
    Ref<HingeJoint> hinge =
        AddJoint<HingeJoint>(lower, upper, {0, 1, 0});  // the hinge is in the center of the lower box
    // This is 1 radian in degrees, so the motor starts with 3 * 1 = 3 radians per second. After
    // one frame of 0.02 seconds, 3 * exp(-0.06) = 2.83 is left.
    hinge->restAngle = 57.29578f;
    hinge->speedPerRadian = 3;
    hinge->maxTorque = 50;
    RunFrames(1);
    // The motor turns with 3 radians per second while the angle is 1 radian away from the rest angle. It becomes slower
    // during the frame, because it approaches the rest angle.
    EXPECT_NEAR(lower->get_angularVelocity().x, 3 * std::exp(-3 * 0.02f), 0.02f);
    // After 4 more seconds the remaining error has shrunk by about exp(-12), far below the
    // tolerance.
    RunFrames(200);
    EXPECT_NEAR(hinge->get_angle(), 57.3f, 0.5f);

    hinge->restAngle = 0;  // change the settings while the motor runs
    // With a rest angle of 0 the mirrored side has the same target, so the hinge must return to 0.
    hinge->facing = -1;
    RunFrames(200);
    EXPECT_NEAR(hinge->get_angle(), 0, 0.5f);
    // A motor that has reached its rest angle must not keep the body awake.
    EXPECT_TRUE(lower->get_sleeping());

    // The load is stronger than the motor, so the motor can't hold the hinge.
    hinge->restAngle = 90;
    hinge->maxTorque = 2;
    for (int i = 0; i < 20; ++i) {
        // A load of 2.5 against a motor limit of 2 leaves at least 0.5 to turn the box.
        lower->AddTorque({2.5f, 0, 0});
        RunFrames(1);
    }
    EXPECT_GT(hinge->get_angle(), 1);
}

TEST_F(JointTest, FixedJointsKeepPositionAndAngle) {
    for (float range : {0.0f, 30.0f}) {
        Ref<Rigidbody> hand = AddBox({0, 0, 0}, 14, 0.2f), weapon = AddBox({0, 0, -0.6f}, 15, 0.4f);
        // The weapon is turned before the joint exists. The joint measures its angle from this
        // pose, so the expected angle is just `range`, without the 40 degrees.
        weapon->get_object()->set_eulerAngles({40, 0, 0});
        hand->isKinematic = true;
        Ref<FixedJoint> joint = AddJoint<FixedJoint>(weapon, hand, {0, 0, -0.2f});
        joint->angleRange = range;
        for (int i = 0; i < 100; ++i) {
            // The torque presses the weapon to the end of its range. With a range of 0 it must not
            // turn at all.
            weapon->AddTorque({50, 0, 0});
            RunFrames(1);
        }
        EXPECT_NEAR(joint->get_angle(), range, 0.5f);
        EXPECT_LT(joint->get_anchorDistance(), 0.01f);
        Scene::DestroyNow(hand->get_object());
        Scene::DestroyNow(weapon->get_object());
    }
}

TEST_F(JointTest, JointsBreakAboveTheirBreakForce) {
    Physics::set_gravity({0, -10, 0});
    struct Case {
        float pull;
        bool holds;
    };
    // With the weight of 500, the joint carries 500, 950 or 1050. Only the last is above its break
    // force of 1000.
    for (auto [pull, holds] : {Case{0, true}, {450, true}, {550, false}}) {
        Ref<Rigidbody> weight = AddBox({0, 0, 0}, 50);
        // The joint holds the box in the air. The weight of the box is 500.
        Ref<FixedJoint> joint = AddJoint<FixedJoint>(weight, nullptr, {0, 0, 0});
        joint->breakForce = 1000;
        for (int i = 0; i < 50 && joint; ++i) {
            weight->AddForce({0, -pull, 0});
            RunFrames(1);
            // The frame may have broken the joint, so the handle must be checked again before use.
            if (joint) {
                EXPECT_NEAR(joint->get_force(), 500 + pull, 5);
            }
        }
        EXPECT_EQ(bool(joint), holds) << pull;
        if (joint) {
            // Wakes the box, so that the next step computes the force anew without the pull.
            weight->WakeUp();
            RunFrames(1);
            EXPECT_NEAR(joint->get_force(), 500, 5)
                << "the joint must return the force of the last step, not the maximum";
        }
        // A broken joint must also be gone from the object, not only from this handle.
        EXPECT_EQ(weight->get_object()->GetComponent<Joint>() == nullptr, !holds);
        Scene::DestroyNow(weight->get_object());
    }
}

TEST_F(JointTest, ASuddenPullBreaksAJoint) {
    Ref<Rigidbody> hook = AddBox({0, 0, 0}, 50), object = AddBox({0, 0, -1}, 50);
    Ref<FixedJoint> joint = AddJoint<FixedJoint>(object, hook, {0, 0, -0.5f});
    // The joint has to even out a speed difference of 20 between two masses of 50: 50 * 50 / 100 *
    // 20 = 500. Even spread over a whole frame of 0.02 seconds, that is a force of 25000.
    joint->breakForce = 8000;
    // The joint would have to transfer an impulse of 500 within one solver step. This requires more than its break
    // force.
    object->AddForce({0, 0, -20}, ForceMode::VelocityChange);
    RunFrames(1);
    EXPECT_EQ(joint, nullptr);
}

TEST_F(JointTest, JointsAreDestroyedWithEitherBody) {
    for (bool own : {true, false}) {
        Ref<Rigidbody> a = AddBox({0, 0, 0}), b = AddBox({0, 2, 0});
        Ref<HingeJoint> joint = AddJoint<HingeJoint>(a, b, {0, 1, 0});
        RunFrames(2);
        // `a` carries the joint and `b` is the connected body. Only the body component is
        // destroyed, and the joint must be gone at once, before the next frame.
        Scene::DestroyNow(own ? a : b);
        EXPECT_EQ(joint, nullptr);
        RunFrames(1);
    }
}

TEST_F(JointTest, ConnectedBodiesDoNotCollide) {
    // The boxes are 1 high and only 0.2 apart, so they overlap by 0.8. If they collided, they
    // would push each other away from the joint's offset.
    Ref<Rigidbody> a = AddBox({0, 0, 0}), b = AddBox({0, 0.2f, 0});
    Ref<FixedJoint> joint = AddJoint<FixedJoint>(a, b, {0, 0, 0});
    RunFrames(50);
    EXPECT_NEAR(b->get_object()->get_position().y - a->get_object()->get_position().y, 0.2f, 1e-3);
    Scene::DestroyNow(joint);  // now the boxes must separate, but slowly
    float fastest = 0;
    for (int i = 0; i < 50; ++i) {
        RunFrames(1);
        fastest = std::max(fastest, b->get_velocity().get_magnitude());
    }
    EXPECT_GT(Distance(a->get_object()->get_position(), b->get_object()->get_position()), 0.95f);
    EXPECT_LT(fastest, 2);
}

TEST_F(JointTest, JointsKeepTheirAngleAfterDeactivationAndTeleports) {
    Ref<SceneObject> root = AddObject({});
    Ref<Rigidbody> upper = AddBox({0, 2, 0}), lower = AddBox({0, 1, 0});
    // A common parent lets the test deactivate and move both bodies in one call.
    upper->get_object()->set_parent(root);
    lower->get_object()->set_parent(root);
    Ref<HingeJoint> hinge = AddJoint<HingeJoint>(lower, upper, {0, 1.5f, 0});
    hinge->useLimits = true;
    hinge->upperLimit = 90;
    hinge->restAngle = 60;
    hinge->speedPerRadian = 5;
    hinge->maxTorque = 100;
    RunFrames(100);
    ASSERT_NEAR(hinge->get_angle(), 60, 2);
    root->SetActive(false);
    RunFrames(2);
    // Moves the bodies while they are inactive. The joint must resume at its old angle instead of
    // taking the new poses as its zero.
    root->set_position({0, 5, 30});
    root->SetActive(true);
    RunFrames(50);
    EXPECT_NEAR(hinge->get_angle(), 60, 2);
    EXPECT_LT(hinge->get_anchorDistance(), 0.01f);
    // Turn both bodies by about half a turn, but in opposite directions.
    for (Ref<Rigidbody> body : {upper, lower}) {
        Vector3 middle = upper->get_object()->get_position();
        // 179 and -181 degrees lead to the same orientation, so the true angle of the hinge
        // doesn't change. A joint that added up the turns would be off by 360 degrees and would
        // spin the lower box.
        float degrees = body == upper ? 179 : -181;
        Quaternion turn = Quaternion::AngleAxis(degrees, Vector3::right);
        // Swings the lower box around the upper one, so that the anchors still meet. The upper box
        // was only turned in place, so `middle` is the same in both passes.
        if (body == lower)
            body->get_object()->set_position(middle + turn * (body->get_object()->get_position() - middle));
        body->get_object()->set_rotation(turn * body->get_object()->get_rotation());
    }
    RunFrames(2);
    EXPECT_NEAR(hinge->get_angle(), 60, 3);
    EXPECT_LT(lower->get_angularVelocity().get_magnitude(), 2);
}

TEST_F(JointTest, RopesOnlyPullBeyondTheirLength) {
    Physics::set_gravity({0, -10, 0});
    struct Case {
        float spring, hangsAt;
    };
    // If `spring` is 100, the weight stretches the rope by mass * gravity / spring = 1.
    for (auto [spring, hangsAt] : {Case{0, -2}, {100, -3}}) {
        Ref<Rigidbody> hook = AddBox({0, 0, 0}), weight = AddBox({0, -1, 0}, 10, 0.2f);
        hook->isKinematic = true;
        Ref<RopeJoint> rope = AddJoint<RopeJoint>(weight, hook, {0, -1, 0});
        // The weight starts 1 below the hook, so the rope is slack for the first unit. With a
        // spring of 0 it doesn't stretch, and the weight hangs at -2.
        rope->length = 2;
        rope->spring = spring;
        rope->damper = 20;
        // In 0.2 seconds the weight reaches a speed of 10 * 0.2 = 2 and falls about 0.2, so the
        // rope is still slack.
        RunFrames(10);
        EXPECT_NEAR(weight->get_velocity().y, -2, 0.05f);  // the weight still falls freely
        RunFrames(500);
        EXPECT_NEAR(weight->get_object()->get_position().y, hangsAt, 0.03f);
        Scene::DestroyNow(hook->get_object());
        Scene::DestroyNow(weight->get_object());
    }
}

TEST_F(JointTest, ConstantForceOnlyActsWhileEnabled) {
    Ref<Rigidbody> body = AddBall({0, 0, 0}, 10);
    Ref<ConstantForce> force = body->get_object()->AddComponent<ConstantForce>();
    // The acceleration is 50 / 10 = 5, which gives a speed of 1 after 10 frames of 0.02 seconds.
    // Without the force the body keeps this speed.
    force->force = {0, 50, 0};
    RunFrames(10);
    EXPECT_NEAR(body->get_velocity().y, 1, 0.01f);
    force->set_enabled(false);
    RunFrames(10);
    EXPECT_NEAR(body->get_velocity().y, 1, 0.01f);
}

}  // namespace
}  // namespace brawl::engine
