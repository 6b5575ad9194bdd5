/*
 * Keeps the player's map marks and kill counters in PersistentMemory and unlocks achievements from
 * them. Update requests the statistics until this succeeds; OnUserStatsReceived then fills the
 * achievement table and the bucket, and nothing is stored before that. A changed kill counter
 * reaches its achievement check through the handlers that Start registers, while map marks are
 * checked in OnMatchEnded. Changing a value doesn't store it: StoreChangedStatistics writes the
 * numbers once m_bStoreStats is set, by an unlocked achievement, CleanUpAndStoreStats or
 * Destroyed.
 */
#include "game/match/statistics/SteamStatsAndAchievements.h"

#include <bit>

#include "engine/console/Log.h"
#include "game/fighter/core/Controller.h"
#include "game/framework/lua/CSCallback.h"
#include "game/match/flow/GameManager.h"
#include "game/match/maps/MapSelectionHandler.h"
#include "game/match/maps/MapWrapper.h"
#include "game/match/maps/SingleMapUI.h"
#include "game/match/statistics/UserStatistics.h"

namespace brawl {

using engine::Log;

// Results in the answers of the statistics service.
constexpr int kSuccess = 1, kSomeInvalid = 8;
constexpr int kMaxLevelsWithoutAchievement = 93, kMaxKillsWithoutAchievement = 98,
              kMaxSniperKillsWithoutAchievement = 76;  // one more than this unlocks an achievement
constexpr int kMapsPerGroup = 32;
// Endings of the statistics' names, indexed by ELevelGroup. They count from 1 but the ids from 0,
// so "_1to32" holds the maps 0 to 31.
constexpr const char* kGroups[] = {"_1to32", "_33to64", "_65to96", "_97to128", "_129to160"};
constexpr const char* kAchievements[] = {
    "Ace",          "RoyalAce",     "Explorer",   "Conqueror",   "Blackhole",          "DoubleKill",   "TripleKill",
    "KillingSpree", "Rampage",      "Dominating", "Unstoppable", "Genocide",           "Godlike",      "WickedStick",
    "Snake",        "Crocwrangler", "Ricochet",   "Riposte",     "YourKungFuIsStrong", "Lightsaber",   "Headshot",
    "WhiteDeath",   "Bounce",       "Walkover",   "IceAge",      "BlinkDagger",        "APoultryMeal", "Grinmoth"};

static const char* GetAchievementName(EAchievement achievement) { return kAchievements[static_cast<int>(achievement)]; }

// Lists two counters and 5 * 2 groups of map marks, 12 names in all. Loading and storing both use
// this list, so a statistic missing here would be neither loaded nor stored.
static std::vector<std::string> GetStatisticNames() {
    std::vector<std::string> names = {SteamStatsAndAchievements::STAT_KILLS_KEY,
                                      SteamStatsAndAchievements::STAT_SNIPERKILLS_KEY};
    for (const char* group : kGroups)
        for (std::string prefix :
             {SteamStatsAndAchievements::STAT_LEVELSCOMPLETED, SteamStatsAndAchievements::STAT_LEVELSWON})
            names.push_back(prefix + group);
    return names;
}

MemoryBucket SteamStatsAndAchievements::PersistentMemory;
Ref<SteamStatsAndAchievements> SteamStatsAndAchievements::instance;

Ref<SteamStatsAndAchievements> SteamStatsAndAchievements::get_Instance() { return instance; }

void SteamStatsAndAchievements::Created() {
    if (!instance) {
        instance = this;
        return;
    }
    set_enabled(false);  // because this component is only destroyed at the end of the frame
    Scene::Destroy(this);
}

void SteamStatsAndAchievements::Start() {
    if (Ref<GameManager> manager = GameManager::get_Instance())
        manager->OnMatchEnded.Add({this, "OnMatchEnded", [this] { OnMatchEnded(); }});
    PersistentMemory.ClearEventBindings();  // remove the handlers of the last match
    // The handlers hold a reference instead of a plain pointer and test it, because the static
    // bucket can outlast the component.
    Ref<SteamStatsAndAchievements> self = this;
    PersistentMemory.OnValueChanged<int>(STAT_KILLS_KEY, [self](const std::string& key, int value) {
        if (self) self->OnKillsChanged(key, value);
    });
    PersistentMemory.OnValueChanged<int>(STAT_SNIPERKILLS_KEY, [self](const std::string& key, int value) {
        if (self) self->OnSniperKillsChanged(key, value);
    });
}

void SteamStatsAndAchievements::OnDisabled() {
    // The empty function can't be matched with the one added in Start, so owner and name identify
    // the handler and must be the same in both places.
    if (Ref<GameManager> manager = GameManager::get_Instance())
        manager->OnMatchEnded.Remove({this, "OnMatchEnded", [] {}});
}

void SteamStatsAndAchievements::Update() {
    if (!m_bRequestedStats) {
        m_bRequestedStats = UserStatistics::RequestCurrentStats();
        // The answer is produced here in the same frame. If the request fails, the next frame
        // tries again.
        if (m_bRequestedStats) OnUserStatsReceived({m_GameID, kSuccess});
    }
    StoreChangedStatistics();
}

void SteamStatsAndAchievements::StoreChangedStatistics() {
    // Before loading, missing values would be read as 0 and would overwrite the stored numbers.
    if (!m_bStatsValid || !m_bStoreStats) return;
    for (const std::string& name : GetStatisticNames())
        UserStatistics::SetStat(name, PersistentMemory.Copy<int>(name).GetValue(0));
    // If storing fails, the flag stays set and the next Update tries again.
    m_bStoreStats = !UserStatistics::StoreStats();
}

/// Stores the statistics one last time, because the program may be about to end. This also saves the kills of a round
/// that the player leaves early.
void SteamStatsAndAchievements::Destroyed() {
    UserStatistics::WaitUntilStored();
    // Set by hand, because counting a kill or marking a map doesn't set it.
    m_bStoreStats = true;
    StoreChangedStatistics();
    UserStatistics::WaitUntilStored();
}

static bool IsLocalPlayer(const Ref<Controller>& fighter) {
    return fighter && fighter->get_HasControl() && fighter->get_PlayerActions();
}

// --- Maps

static bool IsLevelMarked(const std::string& statPrefix, int mapId) {
    // Five groups of 32 bits hold the ids 0 to 159; other ids count as unmarked.
    if (mapId < 0 || mapId >= kMapsPerGroup * static_cast<int>(ELevelGroup::MAX)) return false;
    std::string name = statPrefix + kGroups[mapId / kMapsPerGroup];
    // Map 37 is in group 37 / 32 = 1 at bit 37 % 32 = 5. The shift is done before the &, and a
    // negative number, which has bit 31 set, still gives the right bit.
    return SteamStatsAndAchievements::PersistentMemory.Copy<int>(name).GetValue(0) >> (mapId % kMapsPerGroup) & 1;
}

void SteamStatsAndAchievements::OnMatchEnded() {
    Ref<GameManager> manager = GameManager::get_Instance();
    std::shared_ptr<MapWrapper> map = manager->GetCurrentMap();
    // Negative ids must be gone before the division, because % would give a negative bit.
    if (!map || map->MapType != 0 || map->mapId < 0) return;
    int group = map->mapId / kMapsPerGroup, bit = map->mapId % kMapsPerGroup;
    if (group >= static_cast<int>(ELevelGroup::MAX)) return;
    SetLevelFlag(STAT_LEVELSCOMPLETED, static_cast<ELevelGroup>(group), bit);
    // The first fighter still alive is taken as the winner. If nobody is left, the map is only
    // completed.
    if (!manager->playersAlive.empty() && IsLocalPlayer(manager->playersAlive[0]))
        SetLevelFlag(STAT_LEVELSWON, static_cast<ELevelGroup>(group), bit);
    // Check both achievements after every round, because the stored statistics may already be sufficient.
    if (AreEnoughLevelsMarked(STAT_LEVELSCOMPLETED)) UnlockAchievement(EAchievement::Explorer);
    if (AreEnoughLevelsMarked(STAT_LEVELSWON)) UnlockAchievement(EAchievement::Conqueror);
}

/// Returns whether all built-in arenas are marked, or 94 maps. The marks are compared with the list of arenas, because
/// maps that no longer exist may be marked, too.
bool SteamStatsAndAchievements::AreEnoughLevelsMarked(const std::string& statPrefix) {
    if (GetLevelFlagCount(statPrefix) > kMaxLevelsWithoutAchievement) return true;
    bool hasArenas = false;
    for (const auto& world : MapSelectionHandler::get_Instance()->get_Categories())
        for (const auto& arena : world->CategoryMaps) {
            // MapIndex must be the text of a number, or stoi throws. One unmarked arena is enough
            // to end the search.
            if (!IsLevelMarked(statPrefix, std::stoi(arena->MapIndex))) return false;
            hasArenas = true;
        }
    // With an empty list of arenas the loops find nothing unmarked, which must not count as
    // success.
    return hasArenas;
}

void SteamStatsAndAchievements::SetLevelFlag(const std::string& statPrefix, ELevelGroup levelGroup, int bit) {
    std::string name = statPrefix + kGroups[static_cast<int>(levelGroup)];
    uint32_t value = PersistentMemory.Copy<int>(name).GetValue(0);
    // Bit 5 turns the value 3 into 3 | 32 = 35, and marking a map twice changes nothing. With bit
    // 31 the stored int becomes negative, but its bits stay the same.
    PersistentMemory.Put(name, static_cast<int>(value | 1u << (bit % kMapsPerGroup)));
}

int SteamStatsAndAchievements::GetLevelFlagCount(const std::string& statPrefix) {
    int count = 0;
    for (const char* group : kGroups)
        count += CountNumberOfSetBitsInInteger(PersistentMemory.Copy<int>(statPrefix + group).GetValue(0));
    return count;
}

int SteamStatsAndAchievements::CountNumberOfSetBitsInInteger(uint32_t i) { return std::popcount(i); }

// --- Achievements

void SteamStatsAndAchievements::CleanUpAndStoreStats() {
    TransientMemory.ClearMemory();
    m_bStoreStats = true;
}

/// Unlocks an achievement. If the achievements haven't been loaded yet, this only writes a warning to the log. An
/// exception would interrupt the change to the next map.
void SteamStatsAndAchievements::UnlockAchievement(EAchievement achievement) {
    if (achievement >= EAchievement::MAX) throw std::invalid_argument("there is no achievement MAX");
    auto entry = mAchievements.find(achievement);
    if (entry == mAchievements.end()) {
        Log::Warning("Can't unlock the achievement {}, because the achievements haven't been loaded yet",
                     GetAchievementName(achievement));
        return;
    }
    // Sets the mark and returns the old one, so a repeated unlock ends here, before the service
    // and the scripts are called again.
    if (std::exchange(entry->second.m_bAchieved, true)) {
        Log::Info("ACHIEVEMENT :: Already achieved");
        return;
    }
    UserStatistics::SetAchievement(GetAchievementName(achievement));
    m_bStoreStats = true;
    OnAchievementStored({m_GameID, GetAchievementName(achievement)});
    CSCallback::CallIfDefined("OnAchievementUnlocked", entry->second.m_strName, entry->second.m_strDescription);
    // Ends the call for Grinmoth itself, whose mark has just been set. For the others, the last
    // missing one leads to a single further call.
    if (mAchievements[EAchievement::Grinmoth].m_bAchieved) return;
    for (const auto& [other, data] : mAchievements)
        if (other != EAchievement::Grinmoth && !data.m_bAchieved) return;
    UnlockAchievement(EAchievement::Grinmoth);
}

void SteamStatsAndAchievements::CountKill(Ref<Controller> killer) {
    if (IsLocalPlayer(killer)) IncrementStatistic(STAT_KILLS_KEY);
}

void SteamStatsAndAchievements::CountSniperKill() { IncrementStatistic(STAT_SNIPERKILLS_KEY); }

void SteamStatsAndAchievements::IncrementStatistic(const char* statisticName) {
    PersistentMemory.Put(statisticName, PersistentMemory.Copy<int>(statisticName).GetValue(0) + 1);
}

void SteamStatsAndAchievements::OnKillsChanged(const std::string&, int value) {
    // The 99th kill unlocks this. Later kills pass the test, too, and end at the mark in
    // UnlockAchievement.
    if (value > kMaxKillsWithoutAchievement) UnlockAchievement(EAchievement::APoultryMeal);
}

void SteamStatsAndAchievements::OnSniperKillsChanged(const std::string&, int value) {
    if (value > kMaxSniperKillsWithoutAchievement) UnlockAchievement(EAchievement::WhiteDeath);
}

// --- Answers from the statistics service

void SteamStatsAndAchievements::OnUserStatsReceived(const UserStatsReceived_t& notice) {
    if (notice.m_nGameID != m_GameID) return;
    if (notice.m_eResult != kSuccess) {
        Log::Info("RequestStats - failed, {}", notice.m_eResult);
        return;
    }
    m_bStatsValid = true;
    mAchievements.clear();
    for (int i = 0; i < static_cast<int>(EAchievement::MAX); ++i) {
        std::string name = kAchievements[i];
        mAchievements[static_cast<EAchievement>(i)] = {UserStatistics::GetAchievementDisplayAttribute(name, "name"),
                                                       UserStatistics::GetAchievementDisplayAttribute(name, "desc"),
                                                       UserStatistics::GetAchievement(name)};
    }
    // This comes after the achievement table is filled, because a loaded counter above its limit
    // can lead to UnlockAchievement, which needs the entries.
    for (const std::string& name : GetStatisticNames()) PersistentMemory.Put(name, UserStatistics::GetStat(name));
}

void SteamStatsAndAchievements::OnUserStatsStored(const UserStatsStored_t& notice) {
    if (notice.m_nGameID != m_GameID) return;
    if (notice.m_eResult == kSuccess) {
        Log::Info("StoreStats - success");
    } else if (notice.m_eResult == kSomeInvalid) {
        Log::Info("StoreStats - some failed to validate");
        // Loads the service's numbers again, which replace the ones in PersistentMemory, rejected
        // values included.
        OnUserStatsReceived({m_GameID, kSuccess});
    } else {
        Log::Info("StoreStats - failed, {}", notice.m_eResult);
    }
}

void SteamStatsAndAchievements::OnAchievementStored(const UserAchievementStored_t& notice) {
    if (notice.m_nGameID != m_GameID) return;
    // A maximum of 0 stands for a complete unlock. UnlockAchievement sends this form, leaving both
    // progress numbers at 0.
    if (notice.m_nMaxProgress == 0)
        Log::Info("Achievement '{}' unlocked!", notice.m_rgchAchievementName);
    else
        Log::Info("Achievement '{}' progress callback, ({},{})", notice.m_rgchAchievementName, notice.m_nCurProgress,
                  notice.m_nMaxProgress);
}

}  // namespace brawl
