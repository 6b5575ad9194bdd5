#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace brawl::engine {

/// The names of the assets that a content file mentions: "asset:NAME" anywhere in a JSON file, and the templates it
/// is made from. Each once, in the order of the file. Other files mention none. Throws
/// when the file is no JSON.
std::vector<std::string> ContentReferences(std::string_view file, std::string_view bytes);

}  // namespace brawl::engine
