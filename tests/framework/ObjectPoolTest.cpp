/*
 * Checks when an object pool releases its objects: above its capacity, after their expiry time, or
 * on request, but not while somebody uses them. Each test object records its name when it is
 * destroyed, so the order of releases can be read from one list. Time only passes through the
 * numbers given to `Update`.
 */
#include "game/framework/boot/ObjectPool.h"

#include <gmock/gmock.h>

using namespace brawl;
using testing::ElementsAre;

namespace {

// Objects that are still pooled add their names when the fixture is destroyed, so the fixture's
// constructor clears the list for the next test.
std::vector<std::string> releasedNames;

class TestObject : public PooledObject {
public:
    using PooledObject::PooledObject;
    ~TestObject() override { releasedNames.push_back(get_Name()); }
};

struct ObjectPoolTest : testing::Test {
    ObjectPoolTest() { releasedNames.clear(); }
    void RegisterObject(const char* name, bool isInUse) { pool.Register(std::make_shared<TestObject>(name), isInUse); }

    ObjectPool pool{"things", false};
};

}  // namespace

TEST_F(ObjectPoolTest, ReleasesTheOldestObjectsAboveTheCapacity) {
    for (const char* name : {"a", "b", "c"}) RegisterObject(name, false);
    // Using "a" once more makes it the newest. The oldest is now "b", which has to go when the
    // capacity drops to 2.
    pool.ReturnToPool(*pool.Spawn("a"));
    pool.set_Capacity(2);
    EXPECT_THAT(releasedNames, ElementsAre("b"));

    auto a = pool.Spawn("a"), c = pool.Spawn("c");
    EXPECT_EQ(pool.Spawn("a"), nullptr);  // already in use
    pool.set_Capacity(0);
    EXPECT_EQ(pool.get_Count(), 2);  // objects in use aren't released
    pool.ReturnToPool(*a);
    EXPECT_EQ(pool.get_Count(), 1);
}

TEST_F(ObjectPoolTest, ReleasesExpiredObjectsAtIntervals) {
    pool.AutoReleaseInterval = 10;
    pool.set_ExpireTime(15);
    RegisterObject("old", false);
    RegisterObject("used", true);
    pool.Update(9);
    RegisterObject("new", false);
    // The time is now 19. "old" has been unused for 19 seconds and "new" for only 10, with an
    // expiry time of 15. "used" is in use and doesn't expire.
    pool.Update(10);
    EXPECT_THAT(releasedNames, ElementsAre("old"));
    pool.Update(9.5f);
    EXPECT_THAT(releasedNames, ElementsAre("old"));  // "new" has expired, too, but the interval hasn't passed
    pool.Update(1);
    EXPECT_THAT(releasedNames, ElementsAre("old", "new"));
}

TEST_F(ObjectPoolTest, KeepsASharedObjectUntilItsLastUserReturnsIt) {
    ObjectPool shared("shared", true);
    // Registering the object as used counts as its first user, and `Spawn` adds a second. A third
    // return must therefore fail.
    shared.Register(std::make_shared<TestObject>("a"), true);
    auto a = shared.Spawn("a");
    shared.ReturnToPool(*a);
    shared.ReleaseAllUnused();
    EXPECT_EQ(shared.get_Count(), 1);
    shared.ReturnToPool(*a);
    EXPECT_ANY_THROW(shared.ReturnToPool(*a));
    shared.ReleaseAllUnused();
    EXPECT_EQ(shared.get_Count(), 0);
}
