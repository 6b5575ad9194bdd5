#pragma once
#include "game/Engine.h"
#include "game/editor/files/CustomLevel.h"

namespace brawl::LevelEditor {

// Checks for maps of unknown players, who may have edited them with other programs. The first two functions remove
// objects that would slow down or stop the game.

/// Returns a copy of the level without objects that are too far away, too large or too fast, and without those that
/// exceed the maximum number of objects. Returns null if there are no such objects.
std::shared_ptr<CustomLevel> CopyWithoutInvalidObjects(const CustomLevel& level);
/// Removes objects if there are too many in one place, or too many movable ones in the whole level. Returns the number
/// of removed objects.
size_t LimitCrowdedObjects(CustomLevel& level);
/// Logs the names of objects that the catalogue doesn't contain, for example because a mod isn't installed.
void LogUnknownObjects(const CustomLevel& level);

}  // namespace brawl::LevelEditor
