#pragma once
#include <map>
#include <string>

namespace brawl {

/// Stores the player's statistics and achievements in the file "statistics.json" in the player's folder. Call
/// RequestCurrentStats first to load all values. After changing values, call StoreStats to save them.
class UserStatistics {
public:
    /// Reads the file. Always returns true.
    static bool RequestCurrentStats();
    static int GetStat(const std::string& name);
    static void SetStat(const std::string& name, int value);
    static bool GetAchievement(const std::string& name);
    static void SetAchievement(const std::string& name);
    /// Returns the "name" or the description ("desc") of an achievement from content/match/achievements.json.
    static std::string GetAchievementDisplayAttribute(const std::string& name, const std::string& attribute);
    /// Starts to write the file in the background. Returns false if an earlier call is still writing. In this case, try
    /// again later.
    static bool StoreStats();
    static void WaitUntilStored();
};

}  // namespace brawl
