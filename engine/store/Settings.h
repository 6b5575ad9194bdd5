#pragma once
#include <string>
#include <string_view>

#include "engine/types/Script.h"

namespace brawl::engine {

/// What the player has chosen, kept from one run to the next: whole numbers, numbers and texts by key. A value of
/// another kind than the one asked for reads as the default.
/// Changes reach the disk with `Save`, which the program also calls when it ends.
class SCRIPT Settings {
public:
    SCRIPT static int GetInt(std::string_view key, int otherwise = 0);
    SCRIPT static float GetFloat(std::string_view key, float otherwise = 0);
    SCRIPT static std::string GetString(std::string_view key, std::string otherwise = {});
    SCRIPT static void SetInt(std::string_view key, int value);
    SCRIPT static void SetFloat(std::string_view key, float value);
    SCRIPT static void SetString(std::string_view key, std::string value);

    SCRIPT static bool HasKey(std::string_view key);
    SCRIPT static void DeleteKey(std::string_view key);
    SCRIPT static void DeleteAll();
    /// The file on the disk holds all changes afterwards, or is as it was. A failure is logged.
    SCRIPT static void Save();
    /// The name of a copy beside the file, kept when somebody had written into it what can't be read; empty: none.
    SCRIPT static std::string get_damaged();

    /// The folder that holds "settings.json"; values come from there from now on.
    static void Open(const std::string& folder);
};

}  // namespace brawl::engine
