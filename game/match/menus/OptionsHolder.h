#pragma once
#include <cstdint>
#include <string>

#include "game/Engine.h"

namespace brawl {

/// The player's options, as the game uses them. The settings store them as positions in tables of values.
class SCRIPT OptionsHolder : public Component {
public:
    static int masterVolume, SFXVolume, musicVolume;  ///< in percent
    static int shake;                                 ///< strength of the camera shake in percent
    static int chat;                                  ///< 1 = off
    static int pickup;  ///< 1 = fighters with a weapon exchange it for others that they touch
    static int ping;
    SCRIPT static int bots;  ///< maximum number of fighters in the horde
    static int maps;
    static int weaponsSpawn;  ///< 2 = no weapons fall
    SCRIPT static int HP;     ///< health of all fighters in percent
    static int regen;         ///< 1 = fighters regenerate
    static int vSync, showWins, AA;
    static int resolutionIndex;  ///< -1 = never chosen
    static int fullscreen;       ///< 0 = full screen, 1 = window

    void Start() override;
    /// Reads the stored options.
    static void CheckOptions();
    /// Applies the options that affect the display, except those that the player has never changed.
    SCRIPT void SetNonStatic();
    /// Returns whether SetNonStatic is responsible for the option with this key.
    static bool IsDisplayOption(const std::string& key);
    /// Returns a stored volume in percent. Also understands the format of early versions, which stored the percentage
    /// itself.
    static int GetVolume(const char* key);
    /// Uses the host's options in an online match. They consist of four bytes: maps, health, regeneration and weapons.
    /// Throws std::out_of_range if there are fewer.
    SCRIPT static void NetworkOptionsChanged(const std::vector<uint8_t>& data);

private:
    static void ApplyWindowOptions();
};

}  // namespace brawl
