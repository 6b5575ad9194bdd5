#include "engine/store/Settings.h"

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include "tests/Folder.h"

using brawl::Folder;
using brawl::engine::Settings;

TEST(SettingsTest, GamesThatEndTogetherLoseNothing) {
    const Folder folder("settings-together");
    Settings::Open(folder);
    Settings::SetInt("old", 1);
    Settings::SetInt("gone", 1);
    Settings::Save();
    std::vector<pid_t> games;
    for (int game = 0; game < 8; ++game) {
        games.push_back(fork());
        if (games.back() != 0) continue;
        Settings::SetInt("game " + std::to_string(game), game);
        if (game == 3) Settings::DeleteKey("gone");
        Settings::Save();
        _exit(0);
    }
    for (pid_t game : games) waitpid(game, nullptr, 0);

    Settings::Open(folder);
    for (int game = 0; game < 8; ++game) EXPECT_EQ(Settings::GetInt("game " + std::to_string(game), -1), game);
    EXPECT_EQ(Settings::GetInt("old"), 1);
    EXPECT_FALSE(Settings::HasKey("gone"));
}

TEST(SettingsTest, KeepWhatWasSavedAndSurviveDamage) {
    const Folder folder("settings");
    Settings::Open(folder);
    Settings::SetInt("SFX", 100);
    Settings::SetFloat("zoom", 0.1f);
    Settings::SetString("name", "Zoë \xff");  // not all names are valid UTF-8
    Settings::Save();
    Settings::SetInt("SFX", 0);

    Settings::Open(folder);
    EXPECT_EQ(Settings::GetInt("SFX", 1), 100);
    EXPECT_EQ(Settings::GetFloat("zoom"), 0.1f);
    EXPECT_TRUE(Settings::GetString("name").starts_with("Zoë"));
    EXPECT_EQ(Settings::GetInt("name", 7), 7);
    Settings::DeleteKey("SFX");
    EXPECT_FALSE(Settings::HasKey("SFX"));

    std::ofstream(folder / "settings.json") << "{\"SFX\": 1";
    Settings::Open(folder);
    EXPECT_EQ(Settings::GetInt("SFX", 3), 3);
    EXPECT_TRUE(std::filesystem::exists(folder / "settings.json.damaged"));
}
