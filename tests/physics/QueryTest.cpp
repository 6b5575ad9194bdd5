/*
 * Checks ray casts, circle casts, overlap queries and collider bounds against values worked out by
 * hand or found by many small queries. Each test builds a scene with the fixture's helpers and
 * queries it without running a frame, so the queries must see the objects exactly as the setters
 * left them. Shapes turn around the x axis in the y-z plane and have a thickness along x. The
 * random tests set a fixed seed first, so a failure can be repeated.
 */
#include "engine/types/Random.h"
#include "tests/physics/PhysicsTest.h"

namespace brawl::engine {
namespace {

// The camera looks along +x, so a ray to the right of the screen runs towards -z and hits faces
// whose normal is +z.
const Vector3 kRight(0, 0, -1), kIntoScreen(1, 0, 0);

class QueryTest : public PhysicsTest {
protected:
    QueryTest() { Physics::set_gravity({}); }
};

// The first box spans z from -4 to -6, so a ray from the origin meets it after 4. The slope behind
// it is turned by 45 degrees and shows a corner at z = -20 + sqrt(2).
TEST_F(QueryTest, RaysAndCirclesHitTheSurfaceOfColliders) {
    Ref<SceneObject> box = AddStaticBox({0, 0, -5}, {1, 2, 2});
    Ref<SceneObject> slope = AddStaticBox({0, 0, -20}, {1, 2, 2});
    slope->set_eulerAngles({45, 0, 0});
    Ref<SceneObject> bar = AddObject({0, 10, -5});
    Ref<CapsuleCollider> capsule = bar->AddComponent<CapsuleCollider>();
    capsule->radius = 0.5f;
    // The half length doesn't include the round ends: the top is at 10 + 1 + 0.5 = 11.5, which a
    // ray from y = 20 reaches after 8.5.
    capsule->halfLength = 1;

    struct Case {
        const char* name;
        Vector3 from, direction;
        float radius, distance;  // -1: hits nothing
        Vector3 normal;
    };
    // A cast that starts inside the box or on its surface skips that box and finds the slope. From
    // z = -5 and y = 0.1, the tilted face is 15 - sqrt(2) + 0.1 away.
    const float corner = std::sqrt(2.0f), half = std::sqrt(0.5f);
    // In the corner case, the circle's center passes 0.1 above the corner. With a radius of 0.3,
    // they touch when the center is still sqrt(0.09 - 0.01) in front of it, and the normal points
    // from the corner to the center. The first case has a direction of length 7 to show that the
    // distance doesn't depend on that length.
    const Case cases[] = {
        {"a face", {}, kRight * 7, 0, 4, {0, 0, 1}},
        {"a face, with a circle", {}, kRight, 0.3f, 3.7f, {0, 0, 1}},
        {"above the box", {0, 1.5f, 0}, kRight, 0, -1, {}},
        {"the circle touches a corner",
         {0, 1.1f, 0},
         kRight,
         0.3f,
         4 - std::sqrt(0.08f),
         {0, 1 / 3.0f, std::sqrt(8) / 3}},
        {"backwards", {}, kRight * -1, 0, -1, {}},
        {"from the inside", {0, 0.1f, -5}, kRight, 0, 15.1f - corner, {0, half, half}},
        {"from its surface", {0, 0.1f, -4}, kRight, 0, 16.1f - corner, {0, half, half}},
        {"a side of the capsule", {0, 10.5f, 0}, kRight, 0, 4.5f, {0, 0, 1}},
        {"the capsule's top", {0, 20, -5}, {0, -1, 0}, 0, 8.5f, {0, 1, 0}},
        {"between the objects", {0, 5, 0}, kRight, 0, -1, {}},
        {"beside the objects along the x axis", {1.1f, 0, 0}, kRight, 0, -1, {}},
    };
    for (const Case& c : cases) {
        Hit hit;
        bool found = Physics::CircleCast(c.from, c.radius, c.direction, hit);
        EXPECT_EQ(found, c.distance >= 0) << c.name;
        if (!found) continue;
        EXPECT_NEAR(hit.distance, c.distance, 1e-3) << c.name;
        // This is the center of the circle at the moment of contact, so the hit point must be one
        // radius away from it. For a ray, both are the same point.
        Vector3 middle = c.from + c.direction.get_normalized() * c.distance;
        EXPECT_NEAR(Distance(middle, hit.point), c.radius, 1e-3) << c.name;
        EXPECT_LT(Distance(hit.normal, c.normal), 0.01f) << c.name;
    }
    Hit hit;
    // The near face is 4 away, so these two limits lie just before and just behind it.
    EXPECT_FALSE(Physics::Raycast({}, kRight, hit, 3.9f));
    EXPECT_TRUE(Physics::Raycast({}, kRight, hit, 4.1f));
    // The box and the slope behind it are both hit; the capsule at y = 10 is not.
    EXPECT_EQ(Physics::RaycastAll({}, kRight).size(), 2u);
}

// Compares circle casts with many overlap queries along the same path.
TEST_F(QueryTest, CircleCastsFindTheSameAsManyOverlapQueries) {
    Random::Seed(5);
    for (int i = 0; i < 30; ++i) {
        Ref<SceneObject> object = AddObject({0, Random::Range(-5, 5), Random::Range(-5, 5)});
        object->set_eulerAngles({Random::Range(0, 360), 0, 0});
        if (i % 3 == 0)
            object->AddComponent<BoxCollider>()->size = {1, Random::Range(0.2f, 2), Random::Range(0.2f, 2)};
        else if (i % 3 == 1)
            object->AddComponent<CapsuleCollider>()->radius = Random::Range(0.1f, 0.5f);
        else
            object->AddComponent<PolygonCollider>()->points = {{0, 0, 0}, {0, 1, 0}, {0, 0.2f, 1}};
    }
    // Counts the casts that hit something, so that the test can't pass with rays that all miss.
    int hits = 0;
    for (int i = 0; i < 300; ++i) {
        Vector3 from(0, Random::Range(-8, 8), 8), to(0, Random::Range(-8, 8), -8);
        float radius = i % 2 ? 0.3f : 0.01f, length = Distance(from, to), step = 0.01f, expected = -1;
        Vector3 direction = (to - from).get_normalized();
        // Walks along the path in steps of 0.01 and stops at the first place where the circle
        // overlaps a collider; -1 remains if there is none.
        for (float at = 0; at < length && expected < 0; at += step)
            if (!Physics::OverlapCircle(from + direction * at, radius).empty()) expected = at;
        Hit hit;
        bool found = Physics::CircleCast(from, radius, direction, hit, length);
        hits += found;
        // The circle cast must find every collider that the overlap queries have found. The overlap queries may miss a
        // collider that the circle touches only briefly.
        if (expected >= 0) {
            ASSERT_TRUE(found) << i;
            // The first overlapping sample can't lie before the true contact, so the cast must
            // report the same distance or a shorter one.
            EXPECT_LE(hit.distance, expected + 1e-3f) << i;
        }
        if (!found) continue;
        // At the reported distance, a slightly larger circle must touch something, while one step
        // earlier the circle must still be free. Together they rule out hits that come too late or
        // too early.
        EXPECT_FALSE(Physics::OverlapCircle(from + direction * hit.distance, radius + 1e-3f).empty()) << i;
        EXPECT_TRUE(Physics::OverlapCircle(from + direction * (hit.distance - step), radius).empty()) << i;
    }
    EXPECT_GT(hits, 100);
}

TEST_F(QueryTest, QueriesSeeChangesOfTheCurrentFrame) {
    Ref<SceneObject> box = AddStaticBox({0, 0, -5}, {1, 1, 1});
    Ref<Rigidbody> ball = AddBall({0, 3, -5});
    Hit hit;
    // This query comes before the changes, so the later ones must notice that the box is no longer
    // as it was here.
    EXPECT_TRUE(Physics::Raycast({}, kRight, hit));
    box->set_localScale({1, 1, 4});
    EXPECT_TRUE(Physics::Raycast({}, kRight, hit));
    // The box is now 4 long, so its face is at z = -5 + 2 = -3.
    EXPECT_NEAR(hit.distance, 3, 1e-4);
    box->set_localScale({1, 1, -2});  // a mirrored box
    EXPECT_TRUE(Physics::Raycast({}, kRight, hit));
    // A scale of -2 must act like a size of 2, which puts the face at z = -4.
    EXPECT_NEAR(hit.distance, 4, 1e-4);
    box->set_position({0, 9, 0});
    ball->get_object()->set_position({0, 0, -7});
    EXPECT_TRUE(Physics::Raycast({}, kRight, hit));
    EXPECT_EQ(hit.rigidbody, ball);
    ball->get_object()->SetActive(false);
    EXPECT_FALSE(Physics::Raycast({}, kRight, hit));
}

TEST_F(QueryTest, QueriesIgnoreOtherLayersAndTriggers) {
    Ref<SceneObject> box = AddStaticBox({0, 0, -5}, {1, 1, 1});
    box->set_layer(9);
    Hit hit;
    // The last argument is a bit mask of layers: bit 9 alone finds the box, and all bits except 9
    // miss it.
    EXPECT_TRUE(Physics::Raycast({}, kRight, hit, 10, 1 << 9));
    EXPECT_FALSE(Physics::Raycast({}, kRight, hit, 10, ~(1 << 9)));
    box->GetComponent<Collider>()->isTrigger = true;
    EXPECT_FALSE(Physics::Raycast({}, kRight, hit));
    EXPECT_TRUE(Physics::OverlapCircle({0, 0, -5}, 1).empty());
}

TEST_F(QueryTest, RaysIntoTheScreenFindTheNearestColliderFirst) {
    // The far box covers z from -1 to 1, the near one from -0.2 to 1.8. The far one is added
    // first, so the order of creation can't give the right answer by chance.
    Ref<SceneObject> far = AddStaticBox({2, 0, 0}, {1, 2, 2}), near = AddStaticBox({0, 0, 0.8f}, {1, 2, 2});
    Hit hit;
    ASSERT_TRUE(Physics::Raycast({-5, 0, 0}, kIntoScreen, hit));
    EXPECT_EQ(hit.collider->get_object(), near);
    EXPECT_NEAR(hit.distance, 4.5f, 1e-4);
    EXPECT_EQ(Physics::RaycastAll({-5, 0, 0}, kIntoScreen).size(), 2u);
    // At z = -0.5 the ray passes beside the near box, and at z = -1.1 beside both.
    ASSERT_TRUE(Physics::Raycast({-5, 0, -0.5f}, kIntoScreen, hit));
    EXPECT_EQ(hit.collider->get_object(), far);
    EXPECT_FALSE(Physics::Raycast({-5, 0, -1.1f}, kIntoScreen, hit));
    // The second argument holds half sizes. This box covers z from -1.7 to -0.7 and x up to 15, so
    // it reaches only the far box.
    EXPECT_EQ(Physics::OverlapBox({-5, 0, -1.2f}, {20, 0.5f, 0.5f}).size(), 1u);
}

TEST_F(QueryTest, OverlapBoxFindsBoxesWithTheSameCenter) {
    Random::Seed(1);
    Ref<SceneObject> object = AddObject({0, 0, 0});
    object->AddComponent<BoxCollider>()->size = {1, 1.1f, 1.1f};
    for (int i = 0; i < 1000; ++i) {
        Vector3 center(0, Random::Range(-10, 10), Random::Range(-18, 18));
        object->set_position(center);
        // The query's half size of 0.53 is less than the collider's 0.55, so the query lies
        // completely inside and no edges cross. It must still be found at each random position.
        EXPECT_EQ(Physics::OverlapBox(center, {0.5f, 0.53f, 0.53f}).size(), 1u) << center.y << " " << center.z;
    }
}

TEST_F(QueryTest, OverlapQueriesFindEachColliderOnce) {
    Ref<SceneObject> ground = AddStaticBox({0, -1, 0}, {1, 1, 10});
    Ref<SceneObject> object = AddObject({0, 0, -1});
    object->AddComponent<CapsuleCollider>()->halfLength = 1;
    Ref<Rigidbody> body = AddRigidbody(object, 1);
    std::vector<Hit> hits = Physics::OverlapBox({0, 0.2f, 0}, {0.5f, 0.3f, 0.6f});
    // The query must only find the capsule, whose surface is 0.5 away from the center. The ground is 0.4 below the box.
    ASSERT_EQ(hits.size(), 1u);
    EXPECT_EQ(hits[0].rigidbody, body);
    EXPECT_LT(Distance(hits[0].point, {0, 0.2f, -0.5f}), 1e-3);
    EXPECT_LT(Distance(hits[0].normal, {0, 0, 1}), 1e-3);
    EXPECT_EQ(Physics::OverlapBox({0, 0.2f, 0}, {0.5f, 0.8f, 0.3f}).size(), 1u);  // only the ground
    // Turned by 90 degrees, the half sizes swap: the box now ends at y = -0.4, above the ground at
    // -0.5, and reaches only 0.3 towards the capsule.
    EXPECT_EQ(Physics::OverlapBox({0, 0.2f, 0}, {0.5f, 0.3f, 0.6f}, 90).size(), 0u);
    // The center is 0.7 above the ground and 0.5 from the capsule, so a radius of 0.8 reaches both
    // and 0.45 neither.
    EXPECT_EQ(Physics::OverlapCircle({0, 0.2f, 0}, 0.8f).size(), 2u);
    EXPECT_EQ(Physics::OverlapCircle({0, 0.2f, 0}, 0.45f).size(), 0u);
}

TEST_F(QueryTest, BoundsContainTheRotatedAndScaledShape) {
    Ref<SceneObject> box = AddStaticBox({0.5f, 1, 2}, {1, 2, 4});
    box->set_eulerAngles({90, 0, 0});
    box->set_localScale({3, 1, -1});
    box->SetActive(false);
    Bounds bounds = box->GetComponent<Collider>()->get_bounds();
    EXPECT_LT(Distance(bounds.center, {0.5f, 1, 2}), 1e-4);
    // Scaling gives 3 x 2 x 4, and the quarter turn around x then swaps the last two. The object
    // is inactive, so the bounds can't depend on it taking part in the simulation.
    EXPECT_LT(Distance(bounds.size, {3, 4, 2}), 1e-4);
}

}  // namespace
}  // namespace brawl::engine
