#pragma once
#include <map>
#include <string>

namespace brawl {

/// Stores the player's statistics and achievements in the file "statistics.json" in the player's folder. It is used
/// like a service: request all values first, then read and change them, and store them in the end.
class UserStatistics {
public:
    /// Reads the file. Returns false if that isn't possible now.
    static bool RequestCurrentStats();
    static int GetStat(const std::string& name);
    static void SetStat(const std::string& name, int value);
    static bool GetAchievement(const std::string& name);
    static void SetAchievement(const std::string& name);
    /// Returns the "name" or the description ("desc") of an achievement from content/match/achievements.json.
    static std::string GetAchievementDisplayAttribute(const std::string& name, const std::string& attribute);
    /// Writes the file in the background, because disks can be slow. Returns false while an earlier call is still
    /// writing; then try again later.
    static bool StoreStats();
    static void WaitUntilStored();
};

}  // namespace brawl
