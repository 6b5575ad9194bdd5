#pragma once
#include <cstdint>
#include <string>

#include "game/Engine.h"

namespace brawl {

/// The player's options, as the game uses them. They are stored as positions in tables of values.
class SCRIPT OptionsHolder : public Component {
public:
    static int masterVolume, SFXVolume, musicVolume;  ///< percent
    static int shake;                                 ///< of the camera, percent
    static int chat;                                  ///< 1 = off
    static int pickup;                                ///< 1 = armed fighters take other weapons by touch
    static int ping;
    SCRIPT static int bots;  ///< most computer fighters of a horde
    static int maps;
    static int weaponsSpawn;  ///< 2 = none
    SCRIPT static int HP;     ///< percent of the normal health
    static int regen;         ///< 1 = on
    static int vSync, showWins, AA;
    static int resolutionIndex;  ///< -1 = never chosen
    static int fullscreen;       ///< 0 = on

    void Start() override;
    /// Reads the stored options.
    static void CheckOptions();
    /// Applies what the display has to know. What the player never chose stays as it is.
    SCRIPT void SetNonStatic();
    /// Whether the option under this key is one of those.
    static bool IsVideo(const std::string& key);
    /// A stored volume in percent. Early versions stored the percentage itself.
    static int GetVolume(const char* key);
    /// The host's options of an online match: four bytes. Throws when there are fewer.
    SCRIPT static void NetworkOptionsChanged(const std::vector<uint8_t>& data);

private:
    static void SetWindow();
};

}  // namespace brawl
