#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <variant>
#include <vector>

namespace brawl {

struct LobbyValue;

/// The arguments of a lobby request by name: {{"Aid", "a1"}, {"Limit", 10}}.
using LobbyArguments = std::vector<std::pair<std::string, LobbyValue>>;

/// One argument; the empty one stands for a missing value.
struct LobbyValue
    : std::variant<std::monostate, std::string, int32_t, int64_t, bool, std::vector<LobbyValue>, LobbyArguments> {
    using variant::variant;
};

using LobbyList = std::vector<LobbyValue>;

}  // namespace brawl
