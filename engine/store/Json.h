#pragma once
#include <nlohmann/json_fwd.hpp>
#include <string_view>

namespace brawl::engine {

/// Throws when the text is damaged or has hundreds of levels. The one place that reads JSON, because compiling the
/// library's reader takes seconds.
nlohmann::json ReadJson(std::string_view text, bool mayHaveComments = false);

}  // namespace brawl::engine
