#include "game/match/statistics/UserStatistics.h"

#include <gtest/gtest.h>

#include "tests/TemporaryFolder.h"

namespace brawl {

TEST(UserStatistics, MergesTheProgressOfTwoInstances) {
    const TemporaryFolder folder("statistics");
    setenv("XDG_DATA_HOME", folder.c_str(), 1);  // so that the test doesn't change the user's own statistics
    UserStatistics::SetAchievement("Ace");
    UserStatistics::SetStat("STAT_Kills", 3);
    UserStatistics::SetStat("STAT_LevelsWon0", 0b101);
    WriteFile(folder / "brawlweave/statistics.json",  // simulates a second instance of the game
              R"({"achievements": {"Headshot": true}, "statistics": {"STAT_Kills": 7, "STAT_LevelsWon0": 2}})");
    ASSERT_TRUE(UserStatistics::StoreStats());
    UserStatistics::WaitUntilStored();
    UserStatistics::RequestCurrentStats();
    EXPECT_TRUE(UserStatistics::GetAchievement("Ace") && UserStatistics::GetAchievement("Headshot"));
    EXPECT_EQ(UserStatistics::GetStat("STAT_Kills"), 7);
    EXPECT_EQ(UserStatistics::GetStat("STAT_LevelsWon0"), 0b111);  // one bit per map
}

}  // namespace brawl
