#include <gtest/gtest.h>

#include <filesystem>

#include "game/editor/files/LevelFile.h"
#include "tests/fuzz/HostileInput.h"

namespace brawl {
namespace {

/// Calls `testFile` with the content of each file in this folder of the corpus. `testFile` aborts the program if a file
/// does harm, so that the test fails.
void TestAllFiles(const char* folder, void (*testFile)(std::string_view fileContent)) {
    int count = 0;
    for (const auto& file : std::filesystem::directory_iterator(std::string(TEST_DATA_DIR) + "/corpus/" + folder)) {
        SCOPED_TRACE(file.path());
        testFile(LevelEditor::ReadFile(file.path()));
        count++;
    }
    EXPECT_GT(count, 0);
}

TEST(CorpusTest, InvalidLevelsDoNoHarm) { TestAllFiles("levels", TestLevelFile); }
TEST(CorpusTest, InvalidPackagesDoNoHarm) { TestAllFiles("packages", TestMapPackage); }

}  // namespace
}  // namespace brawl
