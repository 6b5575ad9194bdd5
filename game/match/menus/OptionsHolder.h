#pragma once
#include <cstdint>
#include <string>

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
    static int resolutionIndex;      ///< position in the list of resolutions; -1 = never chosen, or not supported
    static int appliedResolution;    ///< the resolutionIndex that was applied last; -1 = apply it again
    static int fullscreen;           ///< 0 = full screen, 1 = window

    void Start() override;
    /// Reads the stored options.
    static void CheckOptions();
    /// Applies the options for the window and the win counters. Window options that the player has never changed are
    /// ignored.
    SCRIPT void SetNonStatic();
    /// Returns whether SetNonStatic applies the option with this key.
    static bool IsDisplayOption(const std::string& settingKey);
    /// Returns a stored volume in percent. Early versions stored the percentage itself, which is also supported.
    static int GetVolumePercent(const char* settingKey);
    /// Applies the options that the host of an online match has sent. "data" contains four bytes: maps, health,
    /// regeneration and weapons. Throws std::out_of_range if it is shorter.
    SCRIPT static void NetworkOptionsChanged(const std::vector<uint8_t>& data);

private:
    static void FindChosenResolution(bool isFullscreen);
    static void ApplyWindowOptions();
};

}  // namespace brawl
