#pragma once
#include <map>

#include "game/Engine.h"
#include "game/framework/util/MemoryBucket.h"

namespace brawl {

class Controller;

/// The achievements, in the same order as their names in kAchievements.
enum class SCRIPT EAchievement {
    Ace,
    RoyalAce,
    Explorer,
    Conqueror,
    Blackhole,
    DoubleKill,
    TripleKill,
    KillingSpree,
    Rampage,
    Dominating,
    Unstoppable,
    Genocide,
    Godlike,
    WickedStick,
    Snake,
    Crocwrangler,
    Ricochet,
    Riposte,
    YourKungFuIsStrong,
    Lightsaber,
    Headshot,
    WhiteDeath,
    Bounce,
    Walkover,
    IceAge,
    BlinkDagger,
    APoultryMeal,
    Grinmoth,  ///< for unlocking all others
    MAX
};

struct AchievementData {
    std::string m_strName;
    std::string m_strDescription;
    bool m_bAchieved = false;
};

/// Groups of 32 built-in maps. The statistics store one number for each group, with one bit for each map.
enum class ELevelGroup { _1to32, _33to64, _65to96, _97to128, _129to160, MAX };

/// An answer from the statistics service. Answers for other games (m_nGameID isn't 0) are ignored.
struct UserStatsReceived_t {
    uint64_t m_nGameID = 0;
    int m_eResult = 1;  ///< 1 = success
};
using UserStatsStored_t = UserStatsReceived_t;
struct UserAchievementStored_t {
    uint64_t m_nGameID = 0;
    std::string m_rgchAchievementName;
    uint32_t m_nCurProgress = 0, m_nMaxProgress = 0;
};

/// Stores which maps the player has completed and won, counts kills, and unlocks achievements. Only wins and kills of
/// people on this device count.
class SCRIPT SteamStatsAndAchievements : public Component {
public:
    static constexpr const char *STAT_KILLS_KEY = "STAT_Kills", *STAT_SNIPERKILLS_KEY = "STAT_SniperKills",
                                *STAT_LEVELSCOMPLETED = "STAT_LevelsCompleted", *STAT_LEVELSWON = "STAT_LevelsWon";

    SCRIPT static Ref<SteamStatsAndAchievements> get_Instance();
    static MemoryBucket PersistentMemory;  ///< the stored statistics by name

    void Created() override;
    void Start() override;
    void Update() override;
    void Destroyed() override;

    /// Marks the current map as completed. If a player on this device has won, the map is also marked as won. Then
    /// unlocks the achievements for completing and winning all arenas.
    void OnMatchEnded();
    void OnDisabled();
    void CleanUpAndStoreStats();
    /// Unlocks an achievement and calls "OnAchievementUnlocked" in the scripts, which shows it to the player.
    SCRIPT void UnlockAchievement(EAchievement achievement);
    void CountKill(Ref<Controller> killer);
    /// Counts a kill with the sniper rifle. The scripts call this for players on this device.
    SCRIPT void CountSniperKill();

    void OnUserStatsReceived(const UserStatsReceived_t& notice);
    void OnUserStatsStored(const UserStatsStored_t& notice);
    void OnAchievementStored(const UserAchievementStored_t& notice);

    void OnKillsChanged(const std::string& key, int value);
    void OnSniperKillsChanged(const std::string& key, int value);

    void SetLevelFlag(const std::string& statPrefix, ELevelGroup levelGroup, int bit);
    int GetLevelFlagCount(const std::string& statPrefix);
    int CountNumberOfSetBitsInInteger(uint32_t i);

private:
    bool AreEnoughLevelsMarked(const std::string& statPrefix);
    void StoreChangedStatistics();
    void IncrementStatistic(const char* statisticName);

    static Ref<SteamStatsAndAchievements> instance;
    std::map<EAchievement, AchievementData> mAchievements;
    MemoryBucket TransientMemory;
    uint64_t m_GameID = 0;
    bool m_bRequestedStats = false;
    bool m_bStatsValid = false;  // the statistics have been loaded
    bool m_bStoreStats = false;  // the statistics have changed and must be stored
};

}  // namespace brawl
