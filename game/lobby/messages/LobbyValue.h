#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <variant>
#include <vector>

namespace brawl {

struct LobbyValue;

/// The arguments of a lobby request, each with its name, for example {{"Aid", "a1"}, {"Limit", 10}}.
using LobbyArguments = std::vector<std::pair<std::string, LobbyValue>>;

/// The value of an argument. std::monostate means that the value is missing.
struct LobbyValue
    : std::variant<std::monostate, std::string, int32_t, int64_t, bool, std::vector<LobbyValue>, LobbyArguments> {
    using variant::variant;
};

using LobbyList = std::vector<LobbyValue>;

}  // namespace brawl
