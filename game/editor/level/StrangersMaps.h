#pragma once
#include "game/Engine.h"
#include "game/editor/files/CustomLevel.h"

namespace brawl::LevelEditor {

// Maps come from strangers, who may have written them by hand. What would stop the game is left out, and the log tells
// of it.

/// Without what lies or travels farther away than anybody gets, and what is more than an editor places. Empty when
/// there is nothing of that kind.
std::shared_ptr<CustomLevel> LeaveOutOddities(const CustomLevel& level);
/// Takes away what lies in heaps, and loose things that are too many.
void ThinOut(CustomLevel& level);
/// Things may be missing here that the builder has.
void TellWhatIsUnknown(const CustomLevel& level);

}  // namespace brawl::LevelEditor
