#pragma once
#include <string>
#include <string_view>

#include "engine/types/Script.h"

namespace brawl::engine {

/// Stores the player's settings between runs of the game: integers, numbers and texts, each with a key. If a value has
/// another type than the one that is requested, returns the default value.
/// Call `Save` to write changes to the disk. The game also does this when it ends.
class SCRIPT Settings {
public:
    SCRIPT static int GetInt(std::string_view key, int defaultValue = 0);
    SCRIPT static float GetFloat(std::string_view key, float defaultValue = 0);
    SCRIPT static std::string GetString(std::string_view key, std::string defaultValue = {});
    SCRIPT static void SetInt(std::string_view key, int value);
    SCRIPT static void SetFloat(std::string_view key, float value);
    SCRIPT static void SetString(std::string_view key, std::string value);

    SCRIPT static bool HasKey(std::string_view key);
    SCRIPT static void DeleteKey(std::string_view key);
    SCRIPT static void DeleteAll();
    /// Returns whether a list in the settings contains this name. UpdateList creates and changes such lists.
    SCRIPT static bool IsInList(std::string_view key, std::string_view name);
    /// Adds a name to a list in the settings, or removes it. All other names in the list stay.
    SCRIPT static void UpdateList(std::string_view key, std::string_view name, bool isInList);
    /// Writes all changes to the file. If this fails, logs an error and leaves the file as it was.
    SCRIPT static void Save();
    /// Returns the name of a copy that was kept because the settings file contained mistakes, or an empty text if there
    /// is none.
    SCRIPT static std::string get_damagedCopyName();

    /// Loads the settings from "settings.json" in this folder. They will also be saved there.
    static void Open(const std::string& folder);
};

}  // namespace brawl::engine
