#include "engine/store/SafePath.h"

#include <algorithm>
#include <iterator>

namespace brawl::engine {

namespace fs = std::filesystem;

namespace {

/// Without links, "..", "." and a trailing separator.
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
        return {};  // too long, a loop of links, a folder that may not be read
    }
}

}  // namespace brawl::engine
