#include "tests/fuzz/HostileInput.h"

#include <cstdio>
#include <cstdlib>

#include "game/editor/files/LevelFile.h"
#include "game/editor/files/MapPackage.h"
#include "tests/fuzz/MemoryMeter.h"

namespace brawl {

namespace {

constexpr size_t kMemoryPerByte = 40;
constexpr size_t kPackageMemory = size_t{64} << 20;
constexpr size_t kSmallChange = 16'384;  // texts of errors and the like

}  // namespace

void Promise(bool kept, const char* what, size_t number) {
    if (kept) return;
    std::fprintf(stderr, "Broken promise: %s (%zu)\n", what, number);
    std::abort();
}

void TryLevel(std::string_view bytes) {
    std::shared_ptr<LevelEditor::CustomLevel> level;
    MemoryMeter memory;
    try {
        level = LevelEditor::ReadLevel(bytes);
    } catch (const LevelEditor::LevelFileError&) {
    }
    size_t used = memory.Peak();
    Promise(used <= bytes.size() * kMemoryPerByte + kSmallChange, "too much memory", used);
    if (level)
        Promise(*LevelEditor::ReadLevel(LevelEditor::WriteLevel(*level)) == *level, "a level changes when saved", 0);
}

void TryPackage(std::string_view bytes) {
    MemoryMeter memory;
    try {
        LevelEditor::UnpackMap(bytes);
    } catch (const std::runtime_error&) {
    }
    Promise(memory.Peak() <= kPackageMemory, "too much memory", memory.Peak());
}

}  // namespace brawl
