/*
 * Checks that ResolvePathBelow returns a path only if it stays below a root folder after links and
 * ".." are resolved. The fixture builds a small tree with ways out of the root, and the tests
 * compare the results with real paths in it.
 */
#include "engine/store/SafePath.h"

#include <gtest/gtest.h>

#include "tests/TemporaryFolder.h"

namespace brawl::engine {
namespace {

namespace fs = std::filesystem;

class SafePathTest : public testing::Test {
protected:
    // "maps-of-others" starts with the same letters as the root "maps", which would fool a plain
    // comparison of prefixes. "way-out" leads from inside the root to its parent, and "link" is a
    // second name of the root.
    SafePathTest() {
        fs::create_directories(base / "maps/castle");
        fs::create_directories(base / "maps-of-others");
        fs::create_directory_symlink(base, base / "maps/way-out");
        fs::create_directory_symlink(base / "maps", base / "link");
    }

    TemporaryFolder base{"safe-path"};
};

TEST_F(SafePathTest, AcceptsOnlyPathsBelowTheRoot) {
    // The explicit length 13 keeps the null character and what follows it in the text.
    struct {
        std::string path;
        std::string expected;  // relative to the root; empty: not allowed
    } cases[] = {
        {"castle", "castle"},
        {"castle/", "castle"},
        {"not/there/yet", "not/there/yet"},
        {"castle/../tower", "tower"},
        {"..name", "..name"},
        {base / "maps/castle", "castle"},
        {base / "link/castle", "castle"},
        {"", ""},
        {".", ""},
        {"/", ""},
        {"castle/..", ""},
        {"..", ""},
        {"../maps", ""},
        {"../maps-of-others", ""},
        {base / "maps-of-others", ""},
        {"new/../../maps-of-others", ""},
        {"way-out/maps-of-others", ""},
        {"/etc/passwd", ""},
        {std::string("castle\0/../..", 13), ""},
        {std::string(5000, 'x'), ""},
    };
    // All three spellings mean the same folder, so the results must be the same real path below
    // "maps".
    for (const fs::path& root : {base / "maps", base / "maps/", base / "link"}) {
        for (const auto& [path, expected] : cases) {
            auto result = ResolvePathBelow(root, path);
            EXPECT_EQ(result.value_or(""), expected.empty() ? fs::path() : base / "maps" / expected) << path;
        }
    }
}

TEST_F(SafePathTest, CanRequireMoreLevelsBelowTheRoot) {
    EXPECT_TRUE(ResolvePathBelow(base, "maps/castle", 2));
    // "maps" is only one level below the root. In the next case, ".." takes "maps/castle" back to
    // that level.
    EXPECT_FALSE(ResolvePathBelow(base, "maps/", 2));
    EXPECT_FALSE(ResolvePathBelow(base, "maps/castle/..", 2));
}

}  // namespace
}  // namespace brawl::engine
