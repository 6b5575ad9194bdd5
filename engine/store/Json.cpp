#include "engine/store/Json.h"

#include <nlohmann/json.hpp>

namespace brawl::engine {

nlohmann::json ReadJson(std::string_view text, bool mayHaveComments) {
    return nlohmann::json::parse(text, nullptr, true, mayHaveComments);
}

}  // namespace brawl::engine
