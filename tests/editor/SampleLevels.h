#pragma once

#include "game/editor/files/CustomLevel.h"

namespace brawl::LevelEditor {

// The same levels that tests/editor/interchange/Exchange.cs builds; levels/ holds them as that program wrote them.
CustomLevel EmptyLevel();
CustomLevel ArenaLevel();
CustomLevel ManyObjects(int count);

}  // namespace brawl::LevelEditor
