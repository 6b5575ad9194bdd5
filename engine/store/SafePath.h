#pragma once

#include <filesystem>
#include <optional>
#include <string_view>

namespace brawl::engine {

/// Checks a path from an untrusted source, for example a script, a server or another player. Returns a path that is
/// safe to open, or nothing if the path isn't allowed.
///
/// "path" can be absolute, or relative to "root". After ".", ".." and symbolic links were resolved, it must be at least
/// "minLevels" folders below the root. The root itself is never allowed. The path doesn't have to exist.
std::optional<std::filesystem::path> ResolvePathBelow(const std::filesystem::path& root, std::string_view path,
                                                      int minLevels = 1);

}  // namespace brawl::engine
