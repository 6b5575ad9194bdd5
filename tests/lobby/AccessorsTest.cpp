#include <gtest/gtest.h>

#include "common/common.pb.h"
#include "tests/lobby/Replacements.h"

// Replacements.cpp replaces a getter and a string setter of common::Team. All other functions of the class must use the
// replacements.
TEST(LobbyAccessors, AllFunctionsUseReplacedAccessors) {
    common::Team team;
    team.set_teamid("own");
    team.set_gameid("game");
    const std::string before = team.SerializeAsString();
    EXPECT_EQ(team.teamid() + team.gameid(), "owngame");

    replaceTeamAccessors = true;
    EXPECT_EQ(team.teamid(), "replaced");
    common::Team written;
    ASSERT_TRUE(written.ParseFromString(team.SerializeAsString()));
    common::Team merged;
    merged.MergeFrom(team);
    team.set_gameid("other");
    replaceTeamAccessors = false;

    EXPECT_EQ(team.gameid(), "<other>");
    EXPECT_EQ(written.teamid(), "replaced") << "serializing must call the replaced getter";
    EXPECT_EQ(written.gameid(), "<game>") << "parsing must call the replaced setter";
    EXPECT_EQ(merged.teamid() + merged.gameid(), "replaced<game>");
    team.set_gameid("game");
    EXPECT_EQ(team.SerializeAsString(), before);
}
