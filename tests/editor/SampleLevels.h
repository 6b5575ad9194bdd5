#pragma once

#include "game/editor/files/CustomLevel.h"

namespace brawl::LevelEditor {

// These functions create sample levels for tests. tests/editor/interchange/Exchange.cs is another program that creates
// the same levels. It has written empty.bin, arena.bin and many.bin in tests/editor/levels.
CustomLevel CreateEmptyLevel();
CustomLevel CreateArenaLevel();
CustomLevel CreateLevelWithObjects(int objectCount);

}  // namespace brawl::LevelEditor
