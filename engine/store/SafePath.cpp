#include "engine/store/SafePath.h"

#include <algorithm>
#include <iterator>

namespace brawl::engine {

namespace fs = std::filesystem;

namespace {

/// Returns the absolute path without symbolic links, "..", "." and a slash at the end.
fs::path ResolvePath(const fs::path& path) {
    fs::path resolved = fs::weakly_canonical(fs::absolute(path));
    return resolved.has_filename() ? resolved : resolved.parent_path();
}

}  // namespace

std::optional<fs::path> ResolvePathBelow(const fs::path& root, std::string_view path, int minLevels) {
    if (path.empty() || path.find('\0') != std::string_view::npos) return {};
    try {
        fs::path resolvedRoot = ResolvePath(root);
        fs::path resolved = ResolvePath(resolvedRoot / path);
        auto [rootEnd, relativeBegin] =
            std::mismatch(resolvedRoot.begin(), resolvedRoot.end(), resolved.begin(), resolved.end());
        if (rootEnd != resolvedRoot.end() || std::distance(relativeBegin, resolved.end()) < minLevels) return {};
        return resolved;
    } catch (const fs::filesystem_error&) {
        return {};  // the path is too long, has a loop of links, or contains a folder that can't be read
    }
}

}  // namespace brawl::engine
