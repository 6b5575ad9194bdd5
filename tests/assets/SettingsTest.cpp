#include "engine/store/Settings.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

using brawl::engine::Settings;

TEST(SettingsTest, KeepWhatWasSavedAndSurviveDamage) {
    auto folder = std::filesystem::temp_directory_path() / ("settings-" + std::to_string(getpid()));
    std::filesystem::remove_all(folder);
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
    std::filesystem::remove_all(folder);
}
