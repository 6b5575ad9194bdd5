#pragma once
#include <map>

#include "game/Engine.h"
#include "game/framework/util/MemoryBucket.h"

namespace brawl {

class Controller;

/// In the order in which the table of achievements is walked.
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
    Grinmoth,  ///< all the others
    MAX
};

struct AchievementData {
    std::string m_strName;
    std::string m_strDescription;
    bool m_bAchieved = false;
};

/// Groups of 32 built-in maps, each a bit of one number.
enum class ELevelGroup { _1to32, _33to64, _65to96, _97to128, _129to160, MAX };

/// What the service tells. Only notices of this game, number 0, count.
struct UserStatsReceived_t {
    uint64_t m_nGameID = 0;
    int m_eResult = 1;  ///< 1 = fine
};
using UserStatsStored_t = UserStatsReceived_t;
struct UserAchievementStored_t {
    uint64_t m_nGameID = 0;
    std::string m_rgchAchievementName;
    uint32_t m_nCurProgress = 0, m_nMaxProgress = 0;
};

/// Keeps which maps the player has finished and won, counts kills, and unlocks achievements. What the computer's
/// fighters do is no merit of the player.
class SCRIPT SteamStatsAndAchievements : public Component {
public:
    static constexpr const char *STAT_KILLS_KEY = "STAT_Kills", *STAT_SNIPERKILLS_KEY = "STAT_SniperKills",
                                *STAT_LEVELSCOMPLETED = "STAT_LevelsCompleted", *STAT_LEVELSWON = "STAT_LevelsWon";

    SCRIPT static Ref<SteamStatsAndAchievements> get_Instance();
    static MemoryBucket PersistentMemory;  ///< the values by their names

    void Created() override;
    void Start() override;
    void Update() override;
    void Destroyed() override;

    /// Notes the map that was just played.
    void OnMatchEnded();
    void OnDisabled();
    void CleanUpAndStoreStats();
    /// Then the scripts show it to the player ("OnAchievementUnlocked").
    SCRIPT void UnlockAchievement(EAchievement achievement);
    void CountKill(Ref<Controller> killer);
    /// By a person here, which the scripts know.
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
    void Store();
    void CountUp(const char* statistic);

    std::map<EAchievement, AchievementData> mAchievements;
    MemoryBucket TransientMemory;
    uint64_t m_GameID = 0;
    bool m_bRequestedStats = false;
    bool m_bStatsValid = false;  // they have come
    bool m_bStoreStats = false;  // they should go
};

}  // namespace brawl
