#include "engine/store/Settings.h"

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include "engine/assets/ContentSource.h"
#include "tests/TemporaryFolder.h"

using brawl::TemporaryFolder;
using brawl::engine::Settings;

TEST(SettingsTest, SeveralGamesCanSaveAtTheSameTime) {
    const TemporaryFolder folder("settings-together");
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

TEST(SettingsTest, RestoresSavedValues) {
    const TemporaryFolder folder("settings");
    Settings::Open(folder);
    Settings::SetInt("SFX", 100);
    Settings::SetFloat("zoom", 0.1f);
    Settings::SetString("name", "Zoë \xff");  // names may contain invalid UTF-8
    Settings::Save();
    Settings::SetInt("SFX", 0);

    Settings::Open(folder);
    EXPECT_EQ(Settings::GetInt("SFX", 1), 100);
    EXPECT_EQ(Settings::GetFloat("zoom"), 0.1f);
    EXPECT_TRUE(Settings::GetString("name").starts_with("Zoë"));
    EXPECT_EQ(Settings::GetInt("name", 7), 7);
    Settings::DeleteKey("SFX");
    EXPECT_FALSE(Settings::HasKey("SFX"));
}

// The settings file contains the secret of the player's account. The documentation tells players to add lines to this
// file, so mistakes in it must not lose other settings.
TEST(SettingsTest, MistakesInTheFileLoseNoOtherSettings) {
    const std::string line = R"("UpdateServer": "https://example.org/a\"b,{c}")";
    const struct {
        std::string text;
        bool isReadable;  // whether the setting "UpdateServer" can be read
    } cases[] = {
        // `line` was added at the end, with a comma.
        {"{\n \"Secret\": \"mine\",\n \"SFX\": -1\n " + line + ",\n}\n", true},
        {"{" + line + "\n \"Secret\": \"mine\", , \"SFX\": -1\n", true},
        {"{\n \"Secret\": \"mine\",\n \"SFX\": -1\n}\n" + line, true},
        {"{\r\n \"Secret\": \"mine\" " + line + " \"SFX\" : -1,\r\n}\r\n", true},
        {"{\n \"UpdateServer: \"here\",\n \"Secret\": \"mine\",\n \"SFX\": -1\n}\n", false},
        {"{\n UpdateServer = here\n \"Secret\": \"mine\",\n \"SFX\": -1\n}\n", false},
    };
    const TemporaryFolder folder("settings-by-hand");
    const auto file = folder / "settings.json";
    int damaged = 0;
    for (const auto& [text, isReadable] : cases) {
        std::ofstream(file) << text;
        Settings::Open(folder);
        EXPECT_EQ(Settings::GetString("Secret"), "mine") << text;
        EXPECT_EQ(Settings::GetInt("SFX"), -1) << text;
        EXPECT_EQ(Settings::GetString("UpdateServer"), isReadable ? "https://example.org/a\"b,{c}" : "") << text;
        // If a setting can't be read, the game keeps a copy of the damaged file. Each copy gets another name.
        const std::string copy = isReadable ? "" : damaged++ == 0 ? "settings.json.damaged" : "settings.json.damaged2";
        EXPECT_EQ(Settings::get_damagedCopyName(), copy) << text;
        if (!isReadable) {
            EXPECT_EQ(brawl::engine::ReadFile(folder / copy), text);
        }
    }

    // If the file is damaged while the game runs, the next save must write all settings again.
    for (const char* text : {"{\"Secret\": \"mine\",", "", "oh"}) {
        std::ofstream(file) << text;
        Settings::SetInt("SFX", Settings::GetInt("SFX") + 1);
        Settings::Save();
        const int now = Settings::GetInt("SFX");
        Settings::Open(folder);
        EXPECT_EQ(Settings::GetString("Secret"), "mine") << text;
        EXPECT_EQ(Settings::GetInt("SFX"), now) << text;
    }
}
