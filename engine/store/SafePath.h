#pragma once

#include <filesystem>
#include <optional>
#include <string_view>

namespace brawl::engine {

/// Turns a path that came from outside (a script, a server, a file, another player) into one that is safe to open.
///
/// `path` is taken relative to `root`, or as it is when it is absolute. The result is the path with "..", "." and
/// links resolved, and only given when it lies at least `levels` folders below the root; the root itself is never
/// accepted. Nothing of the path needs to exist.
std::optional<std::filesystem::path> ResolveBelow(const std::filesystem::path& root, std::string_view path,
                                                  int levels = 1);

}  // namespace brawl::engine
