#pragma once
#include <cstdint>
#include <string>

#include "engine/render/Window.h"
#include "game/Engine.h"

namespace brawl {

/// Contains the current values of the player's options. In the settings, most options are stored as positions in tables
/// of values.
class SCRIPT OptionsHolder : public Component {
public:
    static int masterVolume, SFXVolume, musicVolume;  ///< in percent
    static int shake;                                 ///< strength of the camera shake in percent
    static int chat;                                  ///< 1 = off
    static int pickup;               ///< 1 = a fighter exchanges its weapon for each other one that it touches
    static int ping;                 ///< has no effect
    SCRIPT static int bots;          ///< maximum number of extra computer-controlled fighters in a long fight
    static int maps;                 ///< has no effect
    static int weaponsSpawn;         ///< 2 = no weapons fall
    SCRIPT static int HP;            ///< health of all fighters in percent
    static int regen;                ///< 1 = fighters regenerate
    static int vSync, showWins, AA;  ///< "AA" has no effect
    static int resolutionIndex;      ///< last chosen position in the list of resolutions; -1 = never chosen
    static int fullscreen;           ///< 0 = full screen, 1 = window

    void Start() override;
    /// Reads the stored options.
    static void CheckOptions();
    /// Applies the options for vertical synchronization and the win counters. The first call also applies those for the
    /// window.
    SCRIPT void SetNonStatic();
    /// Stores the size that the player has chosen for full screen or the window, whichever is active, and applies it.
    static void ChooseResolution(engine::Window::Size size);
    /// Switches to full screen or to a window, with the size that the player has chosen for this mode. Ignores a size
    /// that the display doesn't support.
    static void ApplyWindowMode(bool isFullscreen);
    /// Returns whether SetNonStatic applies the option with this key.
    static bool IsDisplayOption(const std::string& settingKey);
    /// Returns a stored volume in percent. Early versions stored the percentage itself, which is also supported.
    static int GetVolumePercent(const char* settingKey);
    /// Applies the options that the host of an online match has sent. "data" contains four bytes: maps, health,
    /// regeneration and weapons. Throws std::out_of_range if it is shorter.
    SCRIPT static void NetworkOptionsChanged(const std::vector<uint8_t>& data);
};

}  // namespace brawl
