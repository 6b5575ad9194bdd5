#pragma once

#include <cstddef>
#include <filesystem>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "game/editor/files/CustomLevel.h"
#include "game/editor/files/ObjectGraph.h"

namespace brawl::LevelEditor {

constexpr size_t kLargestLevelFile = size_t{4} << 20;
constexpr size_t kMostLevelRecords = 10'000;  // in each list

/// Writes a level in the published binary serialisation format, so that other programs can read it.
std::string WriteLevel(const CustomLevel& level);

/// Reads such a file. It may come from anybody: anything that isn't a level throws LevelFileError, and records that
/// could do harm (numbers that are none, names that lead out of the content folder) are left out, with a line each in
/// `remarks`. Null when the file says that there is no level.
std::shared_ptr<CustomLevel> ReadLevel(std::string_view bytes, std::vector<std::string>* remarks = nullptr);

/// Replaces the file as a whole: after a failure, which throws, the old one is still there.
void SaveLevelFile(const std::filesystem::path& path, const CustomLevel& level);
std::shared_ptr<CustomLevel> LoadLevelFile(const std::filesystem::path& path,
                                           std::vector<std::string>* remarks = nullptr);

/// The bytes of a file of at most `largest` bytes; throws otherwise.
std::string ReadFile(const std::filesystem::path& path, size_t largest = kLargestLevelFile);

}  // namespace brawl::LevelEditor
