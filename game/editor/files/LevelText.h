#pragma once

#include <string>
#include <string_view>

#include "game/editor/files/CustomLevel.h"

namespace brawl::LevelEditor {

/// Converts a level to JSON text with one line for each object, which is easy to read, edit and compare. Leaves out the
/// objects' fields that have default values.
std::string LevelToText(const CustomLevel& level);

/// Converts JSON text to a level. Throws an exception derived from std::exception for syntax errors, wrong values and
/// unknown names. The message says where the mistake is.
CustomLevel LevelFromText(std::string_view text);

/// Returns the bytes of a level file. The parameter is either the JSON text of a level, which is converted, or a level
/// file, which is returned unchanged.
std::string ConvertToLevelFile(const std::string& textOrFile);

}  // namespace brawl::LevelEditor
