#pragma once
#include <map>
#include <string>

namespace brawl {

/// The player's statistics and achievements, kept on this machine: a file "statistics.json" in the player's folder. It
/// answers like a platform's service: first ask for everything, then read and write, then store.
class UserStatistics {
public:
    /// Reads the file; false when that can't be done now.
    static bool RequestCurrentStats();
    static int GetStat(const std::string& name);
    static void SetStat(const std::string& name, int value);
    static bool GetAchievement(const std::string& name);
    static void SetAchievement(const std::string& name);
    /// "name" or "desc", from the content's "match/achievements".
    static std::string GetAchievementDisplayAttribute(const std::string& name, const std::string& attribute);
    /// Writes the file beside the game, as disks may be slow. False while the last writing still goes on: ask again.
    static bool StoreStats();
    static void WaitUntilStored();
};

}  // namespace brawl
