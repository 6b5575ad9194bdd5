#pragma once
#include <nlohmann/json_fwd.hpp>
#include <string_view>

namespace brawl::engine {

/// Parses a JSON text. Throws if the text is invalid or has more than 500 nested levels. All code should use this
/// function, because compiling the parser of the JSON library takes seconds.
nlohmann::json ReadJson(std::string_view text, bool mayHaveComments = false);

}  // namespace brawl::engine
