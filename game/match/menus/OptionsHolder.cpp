#include "game/match/menus/OptionsHolder.h"

#include <algorithm>
#include <span>
#include <stdexcept>
#include <utility>

#include "engine/console/Log.h"
#include "engine/render/Window.h"
#include "engine/store/Settings.h"
#include "game/framework/boot/GameEntry.h"
#include "game/match/flow/WinCounterUI.h"
#include "game/netplay/MatchmakingHandler.h"
#include "game/presentation/sound/AudioManager.h"

namespace brawl {

using engine::Settings, engine::Window;

// Default values, used until the stored options have been read. HP must not be 0, because damage is divided by it.
int OptionsHolder::masterVolume = 100, OptionsHolder::SFXVolume = 100, OptionsHolder::musicVolume = 100;
int OptionsHolder::shake = 100, OptionsHolder::HP = 100, OptionsHolder::bots = 2;
int OptionsHolder::resolutionIndex = -1;
int OptionsHolder::chat, OptionsHolder::pickup, OptionsHolder::ping, OptionsHolder::maps, OptionsHolder::weaponsSpawn,
    OptionsHolder::regen, OptionsHolder::vSync, OptionsHolder::showWins, OptionsHolder::AA, OptionsHolder::fullscreen;

static bool hostDecides = false;

// The values of the options, in the order of the options menu. The settings contain positions in these tables.
constexpr int kVolumes[] = {100, 0, 10, 20, 30, 40, 50, 60, 70, 80, 90};
constexpr int kBots[] = {2, 3, 4, 5, 6, 7, 8, 9, 10, 0, 1};
constexpr int kHealth[] = {100, 200, 300, 1, 25, 50, 75};

/// Sets "value" to the table entry at this position. Does nothing if the position is outside the table.
static void SetFromTable(int position, std::span<const int> table, int& value) {
    if (position >= 0 && position < static_cast<int>(table.size())) value = table[position];
}

int OptionsHolder::GetVolumePercent(const char* settingKey) {
    int stored = Settings::GetInt(settingKey), percent = 100;
    if (stored > 10) return std::min(stored, 100);
    SetFromTable(stored, kVolumes, percent);
    return percent;
}

void OptionsHolder::Start() {
    CheckOptions();
    SetNonStatic();
    if (GameEntry::audioManager) GameEntry::audioManager->SetMixers();
}

void OptionsHolder::CheckOptions() {
    auto stored = [](const char* key) { return Settings::GetInt(key, 0); };
    masterVolume = GetVolumePercent("Master");
    SFXVolume = GetVolumePercent("SFX");
    SetFromTable(stored("Shake"), kVolumes, shake);
    musicVolume = GetVolumePercent("Music");
    SetFromTable(stored("Bots"), kBots, bots);
    pickup = stored("Auto Pickup");
    chat = stored("Chat");
    ping = stored("Ping");
    if (stored("Maps") != 0) Settings::SetInt("HasChangedLevelPref", 1);
    AA = stored("AA");
    vSync = stored("Vsync");
    showWins = stored("Show Wins");
    resolutionIndex = Settings::GetInt("Resolution", -1);
    fullscreen = stored("Fullscreen");
    hostDecides &= MatchmakingHandler::get_IsNetworkMatch();
    if (hostDecides) return;
    maps = stored("Maps");
    weaponsSpawn = stored("weaponSpawns");
    SetFromTable(stored("HP"), kHealth, HP);
    regen = stored("Regen");
}

bool OptionsHolder::IsDisplayOption(const std::string& settingKey) {
    return settingKey == "Vsync" || settingKey == "Show Wins";
}

void OptionsHolder::SetNonStatic() {
    if (Settings::HasKey("Vsync")) Window::set_verticalSync(vSync != 0);
    if (Ref<WinCounterUI> counter = Scene::FindFirst<WinCounterUI>())
        counter->ToggleWinCounterVisibility(showWins == 1);
    // Each match scene calls this function. Apply the mode of the window only once, because the player may have resized
    // the window since.
    static bool hasAppliedWindowMode = false;
    if (std::exchange(hasAppliedWindowMode, true)) return;
    ApplyWindowMode(Settings::HasKey("Fullscreen") ? fullscreen == 0 : Window::get_fullscreen());
    // Early versions only stored the position of the chosen resolution in the list of the display.
    const std::vector<Window::Size> sizes = Window::get_resolutions();
    if (!Settings::HasKey("ResolutionWidth") && !Settings::HasKey("FullscreenWidth") && resolutionIndex >= 0 &&
        resolutionIndex < std::ssize(sizes))
        ChooseResolution(sizes[resolutionIndex]);
}

/// Returns the settings that contain the chosen width and height. Full screen has its own resolution. Otherwise, a
/// small window would change the resolution of the monitor.
static std::pair<const char*, const char*> GetResolutionKeys(bool isFullscreen) {
    return isFullscreen ? std::pair("FullscreenWidth", "FullscreenHeight")
                        : std::pair("ResolutionWidth", "ResolutionHeight");
}

void OptionsHolder::ChooseResolution(Window::Size size) {
    const bool isFullscreen = Window::get_fullscreen();
    const auto [widthKey, heightKey] = GetResolutionKeys(isFullscreen);
    Settings::SetInt(widthKey, size.width);
    Settings::SetInt(heightKey, size.height);
    ApplyWindowMode(isFullscreen);
}

void OptionsHolder::ApplyWindowMode(bool isFullscreen) {
    static bool hasPreviousSize = false;  // false if the game has started in full screen
    const bool restoresPreviousSize = hasPreviousSize && Window::get_fullscreen() && !isFullscreen;
    hasPreviousSize |= !isFullscreen;
    const auto [widthKey, heightKey] = GetResolutionKeys(isFullscreen);
    const Window::Size chosen{Settings::GetInt(widthKey), Settings::GetInt(heightKey)};
    if (restoresPreviousSize || !std::ranges::count(Window::get_resolutions(), chosen))
        return Window::set_fullscreen(isFullscreen);
    Window::SetResolution(chosen.width, chosen.height, isFullscreen);
}

void OptionsHolder::NetworkOptionsChanged(const std::vector<uint8_t>& data) {
    if (data.size() < 4) throw std::out_of_range("the host must send 4 options, not " + std::to_string(data.size()));
    hostDecides = true;  // until the match ends
    maps = data[0];
    HP = data[1];  // a number that isn't a position in the table is the percentage itself
    SetFromTable(data[1], kHealth, HP);
    regen = data[2];
    weaponsSpawn = data[3];
    engine::Log::Info("Network Options Changed!");
    engine::Log::Info("HP: {}", HP);
    engine::Log::Info("regen: {}", regen);
    engine::Log::Info("Weapons spawns: {}", weaponsSpawn);
}

}  // namespace brawl
