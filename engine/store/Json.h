#pragma once
#include <exception>
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <string_view>

namespace brawl::engine {

/// Parses a JSON text. Throws if the text is invalid or has more than 500 nested levels. All code should use this
/// function, because compiling the parser of the JSON library takes seconds.
nlohmann::json ReadJson(std::string_view text, bool mayHaveComments = false);

/// Returns the text of an exception. If the exception comes from the JSON library, for example because a value is
/// missing or has the wrong type, translates the text for people who write JSON files.
std::string DescribeJsonError(const std::exception& error);

}  // namespace brawl::engine
