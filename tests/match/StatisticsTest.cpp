#include "game/match/statistics/UserStatistics.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "engine/scene/Application.h"

using brawl::UserStatistics;

TEST(UserStatistics, TwoGamesAtOnceKeepWhatEitherAchieved) {
    const std::filesystem::path folder = brawl::engine::Application::get_persistentPath();
    UserStatistics::SetAchievement("Ace");
    UserStatistics::SetStat("STAT_Kills", 3);
    std::filesystem::create_directories(folder);
    std::ofstream(folder / "statistics.json")
        << R"({"achievements": {"Headshot": true}, "statistics": {"STAT_Kills": 7}})";  // by the other one
    ASSERT_TRUE(UserStatistics::StoreStats());
    UserStatistics::WaitUntilStored();
    UserStatistics::RequestCurrentStats();
    EXPECT_TRUE(UserStatistics::GetAchievement("Ace") && UserStatistics::GetAchievement("Headshot"));
    EXPECT_EQ(UserStatistics::GetStat("STAT_Kills"), 7);
}
