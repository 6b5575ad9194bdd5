#pragma once

#include <string>
#include <string_view>

#include "game/editor/files/CustomLevel.h"

namespace brawl::LevelEditor {

/// A level as text that a person can read, edit and compare: JSON with one object a line. What has the value of a new
/// record is left out.
std::string LevelToText(const CustomLevel& level);

/// The way back. Throws std::runtime_error that names the place of the mistake, unknown names included.
CustomLevel LevelFromText(std::string_view text);

/// Our own maps are kept as text. Gives the level file to store for a player; what is one already stays as it is.
std::string ToLevelFile(const std::string& textOrFile);

}  // namespace brawl::LevelEditor
