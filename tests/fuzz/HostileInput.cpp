/*
 * Feeds untrusted level files and map packages to their parsers and aborts the process when a
 * limit or rule is broken. The parsers' expected exceptions are swallowed, because rejecting bad
 * input is correct; other exception types escape to the caller.
 */
#include "tests/fuzz/HostileInput.h"

#include <cstdio>
#include <cstdlib>

#include "game/editor/files/LevelFile.h"
#include "game/editor/files/MapPackage.h"
#include "tests/fuzz/MemoryMeter.h"

namespace brawl {

namespace {

// The limit grows with the file: 1000 bytes may use 1000 * 40 + 16,384 = 56,384 bytes.
constexpr size_t kMaxMemoryPerByte = 40;
constexpr size_t kMaxPackageMemory = size_t{64} << 20;
constexpr size_t kErrorMemory = 16'384;  // for error messages, even if the file is empty

}  // namespace

void AbortUnless(bool condition, const char* problem, size_t number) {
    if (condition) return;
    std::fprintf(stderr, "Fuzz test failed: %s (%zu)\n", problem, number);
    std::abort();
}

void TestLevelFile(std::string_view fileContent) {
    std::shared_ptr<LevelEditor::CustomLevel> level;
    MemoryMeter memory;
    try {
        level = LevelEditor::ReadLevel(fileContent);
    } catch (const LevelEditor::LevelFileError&) {
    }
    // Read the peak before the round trip below, whose allocations must not count towards the
    // limit.
    size_t usedBytes = memory.GetPeakBytes();
    AbortUnless(usedBytes <= fileContent.size() * kMaxMemoryPerByte + kErrorMemory,
                "reading the level used too much memory", usedBytes);
    // A rejected file leaves the pointer null, so there is nothing to compare.
    if (level)
        AbortUnless(*LevelEditor::ReadLevel(LevelEditor::WriteLevel(*level)) == *level,
                    "the level has changed after it was saved and read again", 0);
}

void TestMapPackage(std::string_view fileContent) {
    MemoryMeter memory;
    try {
        LevelEditor::UnpackMap(fileContent);
    } catch (const std::runtime_error&) {
    }
    AbortUnless(memory.GetPeakBytes() <= kMaxPackageMemory, "unpacking the map used too much memory",
                memory.GetPeakBytes());
}

}  // namespace brawl
