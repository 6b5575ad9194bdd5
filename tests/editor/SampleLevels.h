#pragma once

#include "game/editor/files/CustomLevel.h"

namespace brawl::LevelEditor {

// Sample levels for tests. tests/editor/interchange/Exchange.cs creates the same levels with another program, which has
// written the files in tests/editor/levels.
CustomLevel CreateEmptyLevel();
CustomLevel CreateArenaLevel();
CustomLevel CreateLevelWithObjects(int count);

}  // namespace brawl::LevelEditor
