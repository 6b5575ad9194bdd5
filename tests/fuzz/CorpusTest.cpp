#include <gtest/gtest.h>

#include <filesystem>

#include "game/editor/files/LevelFile.h"
#include "tests/fuzz/HostileInput.h"

namespace brawl {
namespace {

// The broken promises end the program, and with it the test.
void Replay(const char* folder, void (*attempt)(std::string_view)) {
    int count = 0;
    for (const auto& file : std::filesystem::directory_iterator(std::string(TEST_DATA_DIR) + "/corpus/" + folder)) {
        SCOPED_TRACE(file.path());
        attempt(LevelEditor::ReadFile(file.path()));
        count++;
    }
    EXPECT_GT(count, 0);
}

TEST(CorpusTest, Levels) { Replay("levels", TryLevel); }
TEST(CorpusTest, Packages) { Replay("packages", TryPackage); }

}  // namespace
}  // namespace brawl
