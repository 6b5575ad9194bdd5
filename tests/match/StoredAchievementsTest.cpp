// Tests the achievements "Explorer" and "Conqueror" with stored statistics. achievements.lua tests all others.
#include <nlohmann/json.hpp>

#include "tests/framework/BootTest.h"

using Names = std::vector<std::string>;

class StoredAchievementsTest : public BootTest {
protected:
    /// Stores that the player has finished, and won on, all maps except the given ones. In addition, maps that this
    /// version of the game doesn't contain are stored.
    void StoreMaps(const Names& missingScenes, int unknownMapCount) {
        const Names scenes = nlohmann::json::parse(std::ifstream("content/scenes/index.json"));
        nlohmann::json statistics;
        for (std::string prefix : {"STAT_LevelsCompleted", "STAT_LevelsWon"}) {
            uint32_t marks = 0;  // one bit for each scene
            for (size_t i = 0; i < scenes.size(); ++i)
                if (std::find(missingScenes.begin(), missingScenes.end(), scenes[i]) == missingScenes.end())
                    marks |= 1u << i;
            statistics[prefix + "_1to32"] = static_cast<int>(marks);
            int remaining = unknownMapCount;
            for (const char* group : {"_33to64", "_65to96", "_97to128"}) {
                int count = std::min(remaining, 32);
                statistics[prefix + group] = static_cast<int>((uint64_t{1} << count) - 1);
                remaining -= count;
            }
        }
        WriteFile(playerFolder / "statistics.json",
                  nlohmann::json{{"statistics", statistics}, {"achievements", nlohmann::json::object()}}.dump());
    }

    /// Plays a round on the arena "island" and returns the log. The winner is the player (1) or a bot (2).
    std::string PlayOnIsland(int winner) {
        return RunGameWithScript("local winner = " + std::to_string(winner) + R"(
            local test, players, manager = require "test", require "match/players", game.GameManager.Instance
            manager:StartMatch(require("match/maps").FindArena "island", true, false, 0)
            test.WaitForFight()
            players.DeactivateBots()
            for i, player in ipairs(players.all) do
                if i ~= winner then player.fighter.HeaderHandler:Die(0) end
            end
            while game.GameManager.inFight do waitFrame() end
            quit())");
    }
};

TEST_F(StoredAchievementsTest, AllArenasOr94MapsUnlockExplorerAndConqueror) {
    struct {
        const char* description;
        Names missingScenes;
        int unknownMapCount, winner;
        bool unlocksExplorer, unlocksConqueror;
    } const cases[] = {
        {"the player wins on the last arena", {"arenas/island"}, 0, 1, true, true},
        {"a bot wins on the last arena", {"arenas/island"}, 0, 2, true, false},
        {"the player has already won on all arenas", {}, 0, 2, true, true},
        {"an arena is missing, but other maps are stored", {"arenas/island", "arenas/rooftops"}, 20, 1, false, false},
        {"an arena is missing, but 94 other maps are stored", {"arenas/rooftops"}, 94, 1, true, true},
    };
    for (const auto& round : cases) {
        StoreMaps(round.missingScenes, round.unknownMapCount);
        const std::string log = PlayOnIsland(round.winner);
        EXPECT_EQ(exitCode, 0) << log;
        EXPECT_EQ(log.find("'Explorer' unlocked!") != log.npos, round.unlocksExplorer) << round.description;
        EXPECT_EQ(log.find("'Conqueror' unlocked!") != log.npos, round.unlocksConqueror) << round.description;
    }
}
