#include "engine/physics/Joint.h"

#include "engine/physics/ConstantForce.h"
#include "tests/physics/Arena.h"

namespace brawl::engine {
namespace {

class JointTest : public Arena {
protected:
    JointTest() { Physics::set_gravity({}); }

    template <class T>
    static Ref<T> Join(Ref<Rigidbody> body, Ref<Rigidbody> to, Vector3 worldPoint) {
        Ref<T> joint = body->get_object()->AddComponent<T>();
        joint->connectedBody = to;
        joint->anchor = body->get_object()->InverseTransformPoint(worldPoint);
        return joint;
    }
};

TEST_F(JointTest, HingeKeepsItsLimitsAndMirrorsThem) {
    struct Case {
        float facing, push, expected;
    };
    for (auto [facing, push, expected] :
         {Case{1, 1, 100}, {1, -1, -20}, {-1, 1, 20}, {-1, -1, -100}, {0, 1, 60}, {0, -1, -60}}) {
        Ref<Rigidbody> upper = Box({0, 2, 0}, 1000), lower = Box({0, 1, 0}, 1, 0.5f);
        Ref<HingeJoint> hinge = Join<HingeJoint>(lower, upper, {0, 1.5f, 0});
        hinge->useLimits = true;
        hinge->lowerLimit = -20;
        hinge->upperLimit = 100;
        hinge->facing = facing;
        for (int i = 0; i < 100; ++i) {
            lower->AddTorque({push * 5, 0, 0});
            Run(1);
        }
        EXPECT_NEAR(hinge->get_angle(), expected, 1.5f) << facing << " " << push;
        EXPECT_LT(hinge->get_gap(), 0.01f);
        Scene::DestroyNow(lower->get_object());
        Scene::DestroyNow(upper->get_object());
    }
}

TEST_F(JointTest, PutsBackWhatIsNoNumber) {
    Ref<Rigidbody> upper = Box({0, 2, 0}, 1000), lower = Box({0, 1, 0}, 1, 0.5f);
    Ref<HingeJoint> hinge = Join<HingeJoint>(lower, upper, {0, 1.5f, 0});
    hinge->useLimits = true;
    hinge->upperLimit = 30;
    hinge->speedPerRadian = hinge->maxTorque = 1;
    Run(1);
    for (float HingeJoint::*field : {&HingeJoint::lowerLimit, &HingeJoint::upperLimit, &HingeJoint::restAngle,
                                     &HingeJoint::speedPerRadian, &HingeJoint::maxTorque, &HingeJoint::facing})
        for (float wrong : {NAN, INFINITY, 1e30f}) {
            float before = hinge.get()->*field;
            hinge.get()->*field = wrong;
            Run(1);
            EXPECT_EQ(hinge.get()->*field, before);
        }
    EXPECT_LT(hinge->get_gap(), 0.01f);
}

TEST_F(JointTest, DriveGoesToItsRestAngleNoStrongerThanAllowed) {
    Ref<Rigidbody> upper = Box({0, 2, 0}, 1), lower = Box({0, 1, 0}, 1, 0.5f);
    upper->isKinematic = true;
    Ref<HingeJoint> hinge = Join<HingeJoint>(lower, upper, {0, 1, 0});  // the hinge is in the center of the lower box
    hinge->restAngle = 57.29578f;
    hinge->speedPerRadian = 3;
    hinge->maxTorque = 50;
    Run(1);
    // The speed is 3 at a distance of 1 radian, and decreases during the step.
    EXPECT_NEAR(lower->get_angularVelocity().x, 3 * std::exp(-3 * 0.02f), 0.02f);
    Run(200);
    EXPECT_NEAR(hinge->get_angle(), 57.3f, 0.5f);

    hinge->restAngle = 0;  // change the settings while the motor runs
    hinge->facing = -1;
    Run(200);
    EXPECT_NEAR(hinge->get_angle(), 0, 0.5f);
    EXPECT_TRUE(lower->get_sleeping());

    // The load is stronger than the motor, so the hinge gives way.
    hinge->restAngle = 90;
    hinge->maxTorque = 2;
    for (int i = 0; i < 20; ++i) {
        lower->AddTorque({2.5f, 0, 0});
        Run(1);
    }
    EXPECT_GT(hinge->get_angle(), 1);
}

TEST_F(JointTest, FixedJointHoldsPlaceAndAngle) {
    for (float range : {0.0f, 30.0f}) {
        Ref<Rigidbody> hand = Box({0, 0, 0}, 14, 0.2f), weapon = Box({0, 0, -0.6f}, 15, 0.4f);
        weapon->get_object()->set_eulerAngles({40, 0, 0});
        hand->isKinematic = true;
        Ref<FixedJoint> joint = Join<FixedJoint>(weapon, hand, {0, 0, -0.2f});
        joint->angleRange = range;
        for (int i = 0; i < 100; ++i) {
            weapon->AddTorque({50, 0, 0});
            Run(1);
        }
        EXPECT_NEAR(joint->get_angle(), range, 0.5f);
        EXPECT_LT(joint->get_gap(), 0.01f);
        Scene::DestroyNow(hand->get_object());
        Scene::DestroyNow(weapon->get_object());
    }
}

TEST_F(JointTest, BreaksAboveItsForceAndReadsAsNone) {
    Physics::set_gravity({0, -10, 0});
    struct Case {
        float pull;
        bool holds;
    };
    for (auto [pull, holds] : {Case{0, true}, {450, true}, {550, false}}) {
        Ref<Rigidbody> weight = Box({0, 0, 0}, 50);
        // The box hangs in the air with a weight of 500.
        Ref<FixedJoint> joint = Join<FixedJoint>(weight, nullptr, {0, 0, 0});
        joint->breakForce = 1000;
        for (int i = 0; i < 50 && joint; ++i) {
            weight->AddForce({0, -pull, 0});
            Run(1);
            if (joint) {
                EXPECT_NEAR(joint->get_force(), 500 + pull, 5);
            }
        }
        EXPECT_EQ(bool(joint), holds) << pull;
        if (joint) {
            weight->WakeUp();
            Run(1);
            EXPECT_NEAR(joint->get_force(), 500, 5) << "the last step counts, not the hardest one";
        }
        EXPECT_EQ(weight->get_object()->GetComponent<Joint>() == nullptr, !holds);
        Scene::DestroyNow(weight->get_object());
    }
}

TEST_F(JointTest, AJerkBreaksWhatTheWeightDoesNot) {
    Ref<Rigidbody> hook = Box({0, 0, 0}, 50), thing = Box({0, 0, -1}, 50);
    Ref<FixedJoint> joint = Join<FixedJoint>(thing, hook, {0, 0, -0.5f});
    joint->breakForce = 8000;
    // The joint must transfer an impulse of 500 in the first solver step.
    thing->AddForce({0, 0, -20}, ForceMode::VelocityChange);
    Run(1);
    EXPECT_EQ(joint, nullptr);
}

TEST_F(JointTest, GoesWithEitherBody) {
    for (bool own : {true, false}) {
        Ref<Rigidbody> a = Box({0, 0, 0}), b = Box({0, 2, 0});
        Ref<HingeJoint> joint = Join<HingeJoint>(a, b, {0, 1, 0});
        Run(2);
        Scene::DestroyNow(own ? a : b);
        EXPECT_EQ(joint, nullptr);
        Run(1);
    }
}

TEST_F(JointTest, JoinedBodiesDontCollide) {
    Ref<Rigidbody> a = Box({0, 0, 0}), b = Box({0, 0.2f, 0});
    Ref<FixedJoint> joint = Join<FixedJoint>(a, b, {0, 0, 0});
    Run(50);
    EXPECT_NEAR(b->get_object()->get_position().y - a->get_object()->get_position().y, 0.2f, 1e-3);
    Scene::DestroyNow(joint);  // now the boxes must separate, but slowly
    float fastest = 0;
    for (int i = 0; i < 50; ++i) {
        Run(1);
        fastest = std::max(fastest, b->get_velocity().get_magnitude());
    }
    EXPECT_GT(Distance(a->get_object()->get_position(), b->get_object()->get_position()), 0.95f);
    EXPECT_LT(fastest, 2);
}

TEST_F(JointTest, KeepsItsPoseWhileInactiveAndAfterATeleport) {
    Ref<SceneObject> root = Put({});
    Ref<Rigidbody> upper = Box({0, 2, 0}), lower = Box({0, 1, 0});
    upper->get_object()->set_parent(root);
    lower->get_object()->set_parent(root);
    Ref<HingeJoint> hinge = Join<HingeJoint>(lower, upper, {0, 1.5f, 0});
    hinge->useLimits = true;
    hinge->upperLimit = 90;
    hinge->restAngle = 60;
    hinge->speedPerRadian = 5;
    hinge->maxTorque = 100;
    Run(100);
    ASSERT_NEAR(hinge->get_angle(), 60, 2);
    root->SetActive(false);
    Run(2);
    root->set_position({0, 5, 30});
    root->SetActive(true);
    Run(50);
    EXPECT_NEAR(hinge->get_angle(), 60, 2);
    EXPECT_LT(hinge->get_gap(), 0.01f);
    // Turn both bodies by almost half a turn, but in opposite directions.
    for (Ref<Rigidbody> body : {upper, lower}) {
        Vector3 middle = upper->get_object()->get_position();
        float degrees = body == upper ? 179 : -181;
        Quaternion turn = Quaternion::AngleAxis(degrees, Vector3::right);
        if (body == lower)
            body->get_object()->set_position(middle + turn * (body->get_object()->get_position() - middle));
        body->get_object()->set_rotation(turn * body->get_object()->get_rotation());
    }
    Run(2);
    EXPECT_NEAR(hinge->get_angle(), 60, 3);
    EXPECT_LT(lower->get_angularVelocity().get_magnitude(), 2);
}

TEST_F(JointTest, RopeIsFreeUpToItsLength) {
    Physics::set_gravity({0, -10, 0});
    struct Case {
        float spring, hangsAt;
    };
    // The spring is stretched by mass * gravity / spring = 1.
    for (auto [spring, hangsAt] : {Case{0, -2}, {100, -3}}) {
        Ref<Rigidbody> hook = Box({0, 0, 0}), weight = Box({0, -1, 0}, 10, 0.2f);
        hook->isKinematic = true;
        Ref<RopeJoint> rope = Join<RopeJoint>(weight, hook, {0, -1, 0});
        rope->length = 2;
        rope->spring = spring;
        rope->damper = 20;
        Run(10);
        EXPECT_NEAR(weight->get_velocity().y, -2, 0.05f);  // the weight still falls freely
        Run(500);
        EXPECT_NEAR(weight->get_object()->get_position().y, hangsAt, 0.03f);
        Scene::DestroyNow(hook->get_object());
        Scene::DestroyNow(weight->get_object());
    }
}

TEST_F(JointTest, ConstantForcePushesWhileEnabled) {
    Ref<Rigidbody> body = Ball({0, 0, 0}, 10);
    Ref<ConstantForce> force = body->get_object()->AddComponent<ConstantForce>();
    force->force = {0, 50, 0};
    Run(10);
    EXPECT_NEAR(body->get_velocity().y, 1, 0.01f);
    force->set_enabled(false);
    Run(10);
    EXPECT_NEAR(body->get_velocity().y, 1, 0.01f);
}

}  // namespace
}  // namespace brawl::engine
