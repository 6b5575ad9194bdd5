/*
 * Checks how single rigidbodies react to forces, torques, drag, kinematic moves and invalid input.
 * The fixture turns gravity off, so a body moves only as a test tells it to, and results can be
 * compared with simple formulas; tests about falling turn gravity on again. Impulses and velocity
 * changes can be read back at once, while forces and accelerations need a frame of 0.02 seconds.
 * Loops that reuse a place destroy their body at the end, so that it can't touch the next one.
 */
#include <cmath>

#include "tests/physics/PhysicsTest.h"

namespace brawl::engine {
namespace {

using testing::FloatNear;

constexpr float kStep = 0.002f;  // length of a solver step in seconds; a frame has ten steps
const Vector3 kRight(0, 0, -1);  // the direction to the right of the screen

class RigidbodyTest : public PhysicsTest {
protected:
    RigidbodyTest() { Physics::set_gravity({}); }
};

TEST_F(RigidbodyTest, DragSlowsFallingBodies) {
    Physics::set_gravity({0, -9.81f, 0});
    for (float drag : {0.0f, 0.3f, 6.3f, 80.0f, 999.0f}) {
        Ref<Rigidbody> body = AddBall({0, 100, 0});
        body->drag = drag;
        // 50 frames of ten steps each, the same 500 steps that the loop below computes.
        RunFrames(50);
        double speed = 0, height = 100;
        for (int i = 0; i < 500; ++i) {
            // Repeats the order in which a step works: gravity first, then drag, then the move
            // with the new speed. A drag of 80 keeps 1 - 80 * 0.002 = 0.84 of the speed per step.
            // For 999 the factor would be negative, so it's cut off at 0 and the body doesn't fall
            // at all.
            speed = (speed - 9.81 * kStep) * std::max(0.0f, 1 - drag * kStep);
            height += speed * kStep;
        }
        // The fixed part of the tolerance is needed for the largest drag, where the expected speed
        // is 0.
        EXPECT_NEAR(body->get_velocity().y, speed, 1e-3 * std::abs(speed) + 1e-4) << "drag " << drag;
        EXPECT_NEAR(body->get_object()->get_position().y, height, 0.01) << "drag " << drag;
        Scene::DestroyNow(body->get_object());
    }
}

TEST_F(RigidbodyTest, ForceModesDifferInTimeAndMass) {
    struct Case {
        ForceMode mode;
        float initialSpeed, finalSpeed;  // speed of a body with a mass of 4 after a force of 8
    };
    // `Force` and `Acceleration` act over one frame of 0.02 seconds, the other two at once;
    // `Force` and `Impulse` are divided by the mass. This gives 0.04, 0.16, 2 and 8.
    for (auto [mode, initialSpeed, finalSpeed] : {Case{ForceMode::Force, 0, 8 * 0.02f / 4},
                                                  {ForceMode::Acceleration, 0, 8 * 0.02f},
                                                  {ForceMode::Impulse, 2, 2},
                                                  {ForceMode::VelocityChange, 8, 8}}) {
        Ref<Rigidbody> body = AddBall({0, 0, 0}, 4);
        // Two pushes of 3 and 5 must add up to 8; the second must not replace the first.
        body->AddForce(kRight * 3, mode);
        body->AddForce(kRight * 5, mode);
        EXPECT_FLOAT_EQ(-body->get_velocity().z, initialSpeed) << int(mode);
        RunFrames(1);
        EXPECT_NEAR(-body->get_velocity().z, finalSpeed, 1e-5) << int(mode);
        RunFrames(1);  // the force only acts for one step
        EXPECT_NEAR(-body->get_velocity().z, finalSpeed, 1e-5) << int(mode);
        Scene::DestroyNow(body->get_object());
    }
}

TEST_F(RigidbodyTest, TorqueFollowsTheRightHandRule) {
    Ref<Rigidbody> body = AddBall({0, 0, 0}, 2, 1);  // moment of inertia of a disc: mass * radius² / 2 = 1
    // The quarter turn below needs about 79 radians per second, far above the default limit of 7.
    body->maxAngularVelocity = 100;
    body->AddTorque({3, 0, 0}, ForceMode::Impulse);
    EXPECT_FLOAT_EQ(body->get_angularVelocity().x, 3);
    // A force of 2 at a distance of 1 adds an angular impulse of 2, so the spin grows from 3 to 5.
    // The same force moves the mass of 2 with a speed of 1.
    body->AddForceAtPosition({0, 2, 0}, {0, 0, -1}, ForceMode::Impulse);  // lifts the right side of the disc
    EXPECT_FLOAT_EQ(body->get_angularVelocity().x, 5);
    EXPECT_FLOAT_EQ(body->get_velocity().y, 1);
    // Stops the spin, so that the next line alone decides the angle: 90 degrees within one frame.
    body->AddTorque({-5, 0, 0}, ForceMode::VelocityChange);
    body->AddTorque({90 / kDegrees / 0.02f, 0, 0}, ForceMode::VelocityChange);
    RunFrames(1);
    Vector3 up = body->get_object()->get_up();
    EXPECT_NEAR(up.z, 1, 1e-3);  // a quarter turn around the x axis turns the up axis to +z
}

TEST_F(RigidbodyTest, TorqueCannotExceedTheMaximumAngularVelocity) {
    Ref<Rigidbody> body = AddBall({0, 0, 0});
    // Without a limit, this would give 1e5 * 0.02 = 2000 radians per second.
    body->AddTorque({1e5f, 0, 0}, ForceMode::Acceleration);
    RunFrames(1);
    EXPECT_FLOAT_EQ(body->get_angularVelocity().x, 7);
    // For a turn around the x axis, the quaternion holds the sine of half the angle in x and the
    // cosine in w.
    float turned = 2 * std::atan2(body->get_object()->get_rotation().x, body->get_object()->get_rotation().w);
    EXPECT_NEAR(turned, 7 * 0.02f, 1e-4);  // the speed was never higher during the step
    // Setting the velocity directly is limited as well, and the limit keeps the sign.
    body->set_angularVelocity({-50, 0, 0});
    RunFrames(1);
    EXPECT_FLOAT_EQ(body->get_angularVelocity().x, -7);
    body->maxAngularVelocity = 1000;
    body->set_angularVelocity({50, 0, 0});
    RunFrames(1);
    EXPECT_FLOAT_EQ(body->get_angularVelocity().x, 50);
}

TEST_F(RigidbodyTest, ChangingTheMassAndBackRestoresTheInertia) {
    Ref<Rigidbody> body = AddBox({0, 0, 0}, 18);
    // Clears the spin first, so each call measures only what the torque does to the current
    // inertia.
    auto spinOf = [&](float torque) {
        body->set_angularVelocity({});
        body->AddTorque({torque, 0, 0});
        RunFrames(1);
        return body->get_angularVelocity().x;
    };
    float before = spinOf(100);
    body->mass *= 10;
    EXPECT_NEAR(spinOf(100), before / 10, 1e-6);
    body->mass /= 10;
    // The comparison is exact on purpose: the inertia must come from the mass itself and not
    // collect rounding errors with each change.
    EXPECT_EQ(spinOf(100), before);
}

TEST_F(RigidbodyTest, TheInertiaDependsOnTheCenterOfMass) {
    // The center of mass must count both for a new body and for one that has already been through
    // a frame.
    for (int framesBefore : {0, 1}) {
        Ref<Rigidbody> body = AddBall({0, 0, 0}, 1, 1);  // moment of inertia around the middle: 1 / 2
        RunFrames(framesBefore);
        body->set_centerOfMass({0, 2, 0});
        body->AddTorque({9, 0, 0}, ForceMode::Impulse);
        // Moving the center by 2 adds mass * 2² to the inertia, so the spin is 9 / 4.5 = 2.
        EXPECT_FLOAT_EQ(body->get_angularVelocity().x, 9 / (0.5f + 2 * 2)) << framesBefore;
        Scene::DestroyNow(body->get_object());
    }
}

TEST_F(RigidbodyTest, BodiesWithoutMassFall) {
    Physics::set_gravity({0, -9.81f, 0});
    Ref<Rigidbody> body = AddBall({0, 0, 0}, 1, 1);
    body->mass = 0;
    RunFrames(50);
    // Dividing by a mass of 0 would give no usable number, and the comparison would then fail too.
    EXPECT_LT(body->get_object()->get_position().y, -1);
}

TEST_F(RigidbodyTest, ExplosionForceDecreasesWithDistance) {
    struct Case {
        const char* name;
        float push, radius, upwards;
        Vector3 at, expected;
    };
    // The force falls evenly to zero at the radius: at 2 of 4, half of 10 remains. A radius of 0
    // turns this off. `upwards` lowers the point from which the body is pushed, so 2 at a distance
    // of 2 tilts the push by 45 degrees, but the strength still follows the real distance. In the
    // center there is no direction, so the push goes up with full force.
    const Case cases[] = {
        {"half way", 10, 4, 0, {0, 0, -2}, {0, 0, -5}},
        {"outside", 10, 4, 0, {0, 0, -4.1f}, {}},
        {"the same everywhere", 10, 0, 0, {0, 0, -400}, {0, 0, -10}},
        {"a negative force pulls", -10, 4, 0, {0, 0, -2}, {0, 0, 5}},
        {"upwards", 10, 4, 2, {0, 0, -2}, {0, 5 * std::sqrt(0.5f), -5 * std::sqrt(0.5f)}},
        {"in the center", 10, 4, 0, {}, {0, 10, 0}},
    };
    for (const Case& c : cases) {
        Ref<Rigidbody> body = AddBall(c.at);
        body->AddExplosionForce(c.push, {}, c.radius, c.upwards, ForceMode::VelocityChange);
        EXPECT_LT(Distance(body->get_velocity(), c.expected), 1e-4) << c.name;
        Scene::DestroyNow(body->get_object());
    }
}

TEST_F(RigidbodyTest, ABodyMovesWithItsObjectAndKeepsItsVelocity) {
    Ref<SceneObject> root = AddObject({});
    Ref<Rigidbody> body = AddBall({0, 1, 0});
    body->get_object()->set_parent(root);
    body->set_velocity({0, 5, 0});
    body->set_angularVelocity({1, 0, 0});
    RunFrames(1);
    // Moves the body only through its parent. The engine must take over the new place without
    // reading the jump as a velocity.
    root->set_position({0.5f, 100, 7});
    RunFrames(1);
    // The body rises by 5 * 0.02 = 0.1 per frame: 1.1 before the jump, 101.1 after it and 101.2
    // after the second frame.
    EXPECT_LT(Distance(body->get_object()->get_position(), {0.5f, 101.2f, 7}), 1e-4);
    EXPECT_EQ(body->get_velocity(), Vector3(0, 5, 0));
    EXPECT_EQ(body->get_angularVelocity(), Vector3(1, 0, 0));
}

TEST_F(RigidbodyTest, ABodyMovesIndependentlyOfItsParent) {
    Ref<Rigidbody> upper = AddBall({0, 0, 0}), lower = AddBall({0, 3, 0});
    // The parent moves away and spins at the same time. If the child followed it, the child would
    // miss its own straight path to z = 10.
    lower->get_object()->set_parent(upper->get_object());
    upper->set_velocity({0, 0, -10});
    lower->set_velocity({0, 0, 10});
    upper->set_angularVelocity({5, 0, 0});
    RunFrames(50);
    EXPECT_LT(Distance(upper->get_object()->get_position(), {0, 0, -10}), 1e-3);
    EXPECT_LT(Distance(lower->get_object()->get_position(), {0, 3, 10}), 1e-3);
}

TEST_F(RigidbodyTest, KinematicBodiesPushOthersButAreNotPushed) {
    Ref<Rigidbody> ram = AddBox({0, 0, 0}), crate = AddBox({0, 0, -1.2f}, 50);
    ram->isKinematic = true;
    // A kinematic body ignores forces, so the ram must not have moved at all after these frames.
    ram->AddForce(kRight * 100, ForceMode::VelocityChange);
    RunFrames(5);
    EXPECT_EQ(ram->get_object()->get_position(), Vector3());
    for (int i = 1; i <= 10; ++i) {
        // 0.1 per frame is a speed of 5. The ram must pass this speed on to the crate, although
        // the crate is 50 times as heavy, and not just shift it.
        ram->MoveTo(kRight * (0.1f * i));
        RunFrames(1);
    }
    EXPECT_EQ(ram->get_object()->get_position(), kRight * 1);
    EXPECT_GT(Dot(crate->get_velocity(), kRight), 4);
    EXPECT_GT(Dot(crate->get_object()->get_position(), kRight), 1.99f);
    // Turn off `isKinematic` and push the body in the same frame.
    ram->isKinematic = false;
    // The push must not be lost, although the solver hasn't yet seen that the body is no longer
    // kinematic.
    ram->AddForce({0, 3, 0}, ForceMode::VelocityChange);
    RunFrames(1);
    EXPECT_FLOAT_EQ(ram->get_velocity().y, 3);
}

TEST_F(RigidbodyTest, RotatingKinematicBodiesPushOthers) {
    Ref<Rigidbody> paddle = AddBox({0, 0, 0}, 1, 2), ball = AddBall({0, 1.2f, -0.9f}, 1, 0.1f);
    paddle->isKinematic = true;
    RunFrames(1);
    for (int i = 1; i <= 36; ++i) {  // continue beyond half a turn
        paddle->RotateTo(Quaternion::Euler({10.0f * i, 0, 0}));
        RunFrames(1);
        // Compares directions and not quaternions, because q and -q stand for the same rotation
        // and the sign may change on the way around.
        EXPECT_LT(Angle(paddle->get_object()->get_rotation() * Vector3::up,
                        Quaternion::Euler({10.0f * i, 0, 0}) * Vector3::up),
                  0.1f)
            << i;
    }
    EXPECT_GT(ball->get_velocity().get_magnitude(), 3);  // the paddle has hit the ball
    // The turn comes from RotateTo() alone, so no spin may remain that would go on after it.
    EXPECT_EQ(paddle->get_angularVelocity(), Vector3());

    // This rotation leaves the y-z plane in which the bodies move, but a kinematic body must take
    // it on nevertheless.
    Quaternion tilted = Quaternion::Euler({0, 30, 0});
    paddle->RotateTo(tilted);
    RunFrames(2);
    EXPECT_LT(Angle(paddle->get_object()->get_forward(), tilted * Vector3::forward), 0.1f);
    EXPECT_THROW(paddle->RotateTo({NAN, 0, 0, 1}), std::invalid_argument);
}

TEST_F(RigidbodyTest, InvalidNumbersAreRejected) {
    Ref<Rigidbody> body = AddBall({0, 1, 0});
    EXPECT_THROW(body->AddForce({0, NAN, 0}), std::invalid_argument);
    EXPECT_THROW(body->set_velocity({0, 0, INFINITY}), std::invalid_argument);
    // 1e30 is a finite number, so checking for NaN and infinity alone is not enough.
    EXPECT_THROW(body->set_velocity({0, 0, 1e30f}), std::invalid_argument);
    // Unlike the calls above, the setters of an object don't throw. The next frame puts the body
    // back to its last valid position.
    body->get_object()->set_position({0, NAN, 0});
    RunFrames(1);
    EXPECT_EQ(body->get_object()->get_position(), Vector3(0, 1, 0));

    Ref<SceneObject> ground = AddStaticBox({0, -1, 0}, {1, 1, 10});
    RunFrames(1);
    ground->set_localScale({1, NAN, 1});
    body->get_object()->set_localScale({1, 1, INFINITY});
    RunFrames(1);
    // The length of 10 becomes 3e38, just below the largest float. Each number is still finite,
    // but calculating with them overflows.
    ground->set_localScale({1, 3e37f, 3e37f});
    // Gravity starts only now, so the ball is still above the ground while the scales are invalid.
    Physics::set_gravity({0, -9.81f, 0});
    RunFrames(100);
    // The ball must lie on the ground, because the ground has kept its last valid size.
    EXPECT_NEAR(body->get_object()->get_position().y, 0, 0.03f);
}

// The engine must check the shapes and positions of these objects. Otherwise, the solver would end the program.
TEST_F(RigidbodyTest, ThinShapesAndDistantPositionsDoNoHarm) {
    Physics::set_gravity({0, -9.81f, 0});
    std::vector<Ref<Rigidbody>> thin;
    for (int turn = 0; turn < 360; ++turn) {  // all corners are in a line, except for rounding errors
        // The distance between the objects is so large that they don't touch each other.
        Ref<SceneObject> flat = AddObject({2.0f * static_cast<float>(turn), 50, 0});
        flat->AddComponent<PolygonCollider>()->points = {{0, 0, 1}, {0, 1, 0.7f}, {0, 1, -0.7f}, {0, 0, -1}};
        // The scale of 0 presses all four corners onto one line, which is also stretched to a
        // length of 200. Each angle of the loop then rounds them differently.
        flat->set_localScale({1, 0, 100});
        flat->set_eulerAngles({static_cast<float>(turn), 0, 0});
        thin.push_back(AddRigidbody(flat, 1));
    }
    // This object is never in a valid place, so unlike `a` and `b` it has no earlier position to
    // fall back to.
    Ref<SceneObject> nowhere = AddObject({0, INFINITY, 0});
    nowhere->AddComponent<PolygonCollider>();
    Ref<Rigidbody> a = AddBox({0, 1, 0}), b = AddBox({0, 1, 0.5f});
    // 3e38 still fits into a float, but adding to it or squaring it soon doesn't.
    for (const Ref<Rigidbody>& body : {a, b}) body->get_object()->set_position({0, 3e38f, 0});
    RunFrames(5);
    EXPECT_LT(a->get_object()->get_position().y, 2);  // the body keeps its last valid position
    for (const Ref<Rigidbody>& body : thin)
        EXPECT_LT(body->get_object()->get_position().y, 50) << "thin bodies must fall";
}

TEST_F(RigidbodyTest, ForcesOnAnInactiveOrDestroyedBodyDoNothing) {
    Ref<Rigidbody> body = AddBall({0, 1, 0});
    body->get_object()->SetActive(false);
    // Forces on an inactive body must be dropped and not saved up, or the body would start to move
    // once it's active again.
    body->AddForce({0, 5, 0}, ForceMode::VelocityChange);
    body->AddTorque({5, 0, 0});
    body->get_object()->SetActive(true);
    RunFrames(1);
    EXPECT_EQ(body->get_velocity(), Vector3());
    Scene::DestroyNow(body->get_object());
    // There is nothing left to compare here: the test passes if the call returns.
    AddForce(body, {0, 5, 0});
}

}  // namespace
}  // namespace brawl::engine
