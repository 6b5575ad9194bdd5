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

constexpr size_t kMaxLevelFileBytes = size_t{4} << 20;
constexpr size_t kMaxLevelRecords = 10'000;  // maximum number of records in each list of a level

/// Converts a level to the bytes of a level file. The file has a published binary format, so other programs can read
/// it.
std::string WriteLevel(const CustomLevel& level);

/// Reads a level from the bytes of a level file. The file can come from an unknown player, so it may be damaged or
/// harmful:
/// - Throws LevelFileError if the bytes aren't a valid level file.
/// - Leaves out records with infinite or invalid numbers, and records whose name leads to another folder. Adds a
///   message about each of them to `warnings`.
/// - Returns null if the file is valid but contains no level.
std::shared_ptr<CustomLevel> ReadLevel(std::string_view bytes, std::vector<std::string>* warnings = nullptr);

/// Writes a level to a file. If this fails, throws an exception and keeps the old file.
void SaveLevelFile(const std::filesystem::path& path, const CustomLevel& level);
std::shared_ptr<CustomLevel> LoadLevelFile(const std::filesystem::path& path,
                                           std::vector<std::string>* warnings = nullptr);

/// Returns the content of a file. Throws if the file can't be read or has more than `maxBytes` bytes.
std::string ReadFile(const std::filesystem::path& path, size_t maxBytes = kMaxLevelFileBytes);

}  // namespace brawl::LevelEditor
