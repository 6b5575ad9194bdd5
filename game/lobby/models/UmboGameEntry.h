#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/types/Script.h"

namespace common {
class Game;
}

namespace brawl::Umbo {

/// A game that a user plays.
class SCRIPT GameEntry {
public:
    explicit GameEntry(const common::Game& game);

    SCRIPT std::string gameId;
    SCRIPT std::string name;
    SCRIPT std::string icon;
    SCRIPT bool isPlaying = false;
    SCRIPT int64_t playTime = 0;      ///< total time in seconds
    SCRIPT int64_t lastPlayDate = 0;  ///< milliseconds since 1970
    SCRIPT std::string teamId;
    SCRIPT std::vector<std::string> teamMembers;

    SCRIPT int32_t GetPlayHours() const;
    /// Returns the total play time, for example "59m" or "1h".
    SCRIPT std::string GetPlayTimeContent() const;
    SCRIPT std::string GetLastPlayTimeContent() const;
};

}  // namespace brawl::Umbo
