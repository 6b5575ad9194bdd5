#include "engine/store/SafePath.h"

#include <algorithm>
#include <iterator>

namespace brawl::engine {

namespace fs = std::filesystem;

namespace {

/// Returns the absolute path without symbolic links, "..", "." and a slash at the end.
fs::path Resolve(const fs::path& path) {
    fs::path resolved = fs::weakly_canonical(fs::absolute(path));
    return resolved.has_filename() ? resolved : resolved.parent_path();
}

}  // namespace

std::optional<fs::path> ResolveBelow(const fs::path& root, std::string_view path, int levels) {
    if (path.empty() || path.find('\0') != std::string_view::npos) return {};
    try {
        fs::path top = Resolve(root);
        fs::path resolved = Resolve(top / path);
        auto [rest, below] = std::mismatch(top.begin(), top.end(), resolved.begin(), resolved.end());
        if (rest != top.end() || std::distance(below, resolved.end()) < levels) return {};
        return resolved;
    } catch (const fs::filesystem_error&) {
        return {};  // the path is too long, has a loop of links, or contains a folder that can't be read
    }
}

}  // namespace brawl::engine
