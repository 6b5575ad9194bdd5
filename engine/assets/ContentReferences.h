#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace brawl::engine {

/// Returns the names of all assets that a content file refers to. These are the values that begin with "asset:" in a
/// JSON file, and the names of templates. Returns each name once. Files of other types contain no references. Throws if
/// a JSON file has a syntax error.
std::vector<std::string> FindReferencedAssets(std::string_view file, std::string_view bytes);

}  // namespace brawl::engine
