/*
 * Runs the course of a match on top of two game-wide values, inFight and the manager time of
 * TimeHandler. When a round ends, AllButOnePlayersDied stores lastWinner and calls StartMatch,
 * which counts the win and starts a routine that slows the time to a standstill and hands the next
 * map to the scripts. The time then stays at a standstill until RunFightCountDown sets it back to
 * 1 and sets inFight, which also lets matchTime run. Online, ShowWinnerText sets lastWinner
 * instead. RestartGame stops the routines and resets this state for the home scene.
 */
#include "game/match/flow/GameManager.h"

#include <algorithm>

#include "engine/canvas/Text.h"
#include "engine/console/Log.h"
#include "engine/render/Material.h"
#include "engine/scene/Application.h"
#include "game/arena/triggers/Switches.h"
#include "game/fighter/core/CharacterInformation.h"
#include "game/fighter/core/CharacterStats.h"
#include "game/fighter/core/Controller.h"
#include "game/fighter/opponents/HoardHandler.h"
#include "game/framework/lua/ISceneManager.h"
#include "game/framework/util/TimeHandler.h"
#include "game/framework/util/Utility.h"
#include "game/match/flow/CountDown.h"
#include "game/match/flow/Crown.h"
#include "game/match/flow/Vicotory.h"
#include "game/match/flow/WinCounterUI.h"
#include "game/match/maps/LevelSelection.h"
#include "game/match/maps/MapWrapper.h"
#include "game/match/menus/OptionsHolder.h"
#include "game/match/menus/PauseManager.h"
#include "game/match/statistics/SteamStatsAndAchievements.h"
#include "game/netplay/MatchmakingHandler.h"
#include "game/netplay/MultiplayerManager.h"
#include "game/netplay/wire/Protocol.h"
#include "game/presentation/motion/CodeStateAnimation.h"
#include "game/presentation/sound/AudioManager.h"

namespace brawl {

using Corvale::ISceneManager;

// The lowest int, so that StartMatch accepts every higher battle count while no change of maps is
// pending.
constexpr int kNoBattle = std::numeric_limits<int>::min();

int GameManager::playersBeingMoved = 0;
bool GameManager::inFight = false;
bool GameManager::stillInMenu = true;
Ref<GameManager> GameManager::instance;

Ref<GameManager> GameManager::get_Instance() { return instance; }
std::vector<Ref<Rigidbody>> GameManager::get_SpawnedWeapons() { return mSpawnedWeapons; }
Ref<Controller> GameManager::get_LastWinner() { return lastWinner; }
void GameManager::set_LastWinner(Ref<Controller> to) { lastWinner = to; }

void GameManager::Created() {
    // Limit the frame rate to 30 while the device runs on its battery.
    engine::Application::set_maxBatteryFrameRate(30);
    // The first scene contains the framework, and the last one contains the match. The scenes between them are the maps
    // and the level editor.
    numberOfMaps = Scene::get_sceneCount() - 2;
    levelSelector = GetComponent<LevelSelection>();
    vicotory = GetComponent<Vicotory>();
    // A second GameManager destroys its own object and returns, so the first one stays the
    // instance.
    if (instance) {
        Scene::Destroy(get_object());
        return;
    }
    instance = this;
    lastMapNumber = std::make_shared<MapWrapper>();
    if (mapAnimation) mapAnimation->state1 = false;
}

void GameManager::Start() {
    // Each of these can be absent from the scene, so check them before use.
    mCountDownHandler = Scene::FindFirst<CountDown>();
    hoardHandler = Scene::FindFirst<HoardHandler>();
    crown = Scene::FindFirst<Crown>();
    if (winText) return;
    if (Ref<WinText> banner = get_object()->get_root()->GetComponentInChildren<WinText>(true))
        winText = banner->GetComponent<engine::Text>();
}

void GameManager::Update() {
    UpdateWeaponDropTimer();
    // Falls back to 0 outside a fight, so every round starts its own wait for the extra opponents.
    matchTime = inFight && !stillInMenu ? matchTime + Time::get_deltaTime() : 0;
    if (!hoardHandler) return;
    constexpr float kSecondsPerOpponent = 10;
    // With secondsBeforeSuddendeath at 25 and three bots, the result is 0 until second 35, 1 from
    // then on, 2 from second 45 and stays at 3 from second 55. The cast drops the fraction.
    hoardHandler->specificNumber = static_cast<int>(Clamp((matchTime - secondsBeforeSuddendeath) / kSecondsPerOpponent,
                                                          0, static_cast<float>(OptionsHolder::bots)));
}

// --- Changing maps

void GameManager::StartMatch(std::shared_ptr<MapWrapper> mapIndex, bool MovePlayers, bool bend, int battle_count) {
    // Checked before anything changes, because the routine reads nextMap->charId only after the
    // slowdown.
    if (!mapIndex) engine::NullReference::Throw(typeid(MapWrapper));
    // Must come before inFight is cleared below, because only a change out of a running fight
    // notifies the listeners.
    if (inFight) OnMatchEnded();
    if (lastWinner) {
        ++lastWinner->GetComponent<CharacterStats>()->wins;
        if (auto counters = Scene::FindFirst<WinCounterUI>()) counters->IncrementWinCounter(lastWinner);
    }
    EnableObjects();
    inFight = false;
    // The limits are public to scripts and can arrive in the wrong order. With the defaults 0 and
    // 5, the first weapon falls after 0 to 4 seconds.
    if (randomWeaponMaxSec < randomWeaponMinSec) std::swap(randomWeaponMinSec, randomWeaponMaxSec);
    randomWeaponCounter = static_cast<float>(Utility::Random::GetRandom(randomWeaponMinSec, randomWeaponMaxSec));
    secondsBeforeSuddendeath = 25;

    // If a change for battle 3 is running, a call with 4 stops and replaces it, while another call
    // with 3 is logged and dropped. If the old routine has ended with an error, its number is
    // still stored, but get_done() lets the same number through.
    if (mStartMapSeqBattleCount < battle_count) {
        mStartMapSeqCo.Stop();
    } else if (mStartMapSeqCo && !mStartMapSeqCo.get_done()) {
        engine::Log::Error("StartMatch Error battleCount:{}, recordCoBattleCount{}, mStartMapSeqCo is not null",
                           battle_count, mStartMapSeqBattleCount);
        return;
    }
    // Stop the routines of the last fight. Otherwise, they would start the next fight too early.
    for (Routine* routine : {&mReadinessRoutine, &mCountDownRoutine}) routine->Stop();
    if (mWaitTextAnimator) mWaitTextAnimator->state1 = false;
    // Stored before the routine starts, because the routine resets it at its end and doesn't wait
    // at all if time already stands still.
    mStartMapSeqBattleCount = battle_count;
    mStartMapSeqCo = StartRoutine(SlowTimeAndChangeMap(mapIndex, MovePlayers, bend, battle_count));
}

/// Slows the game down to a standstill, then lets the scripts load the next map. An error in the scripts ends this
/// routine, so that StartMatch can be called again.
Routine GameManager::SlowTimeAndChangeMap(std::shared_ptr<MapWrapper> nextMap, bool movePlayers, bool isMatchOver,
                                          int battleCount) {
    constexpr float kStandstill = 0.01f;
    while (TimeHandler::get_managerTime() > kStandstill) {
        // Each frame takes away a share of the remaining speed, so the value only approaches 0 and
        // needs the threshold. With a delta of 1/60 second the factor is 0.95, and the loop takes
        // about 90 frames. A frame longer than a third of a second lands on 0 at once.
        TimeHandler::set_managerTime(
            Lerp(TimeHandler::get_managerTime(), 0, std::min(TimeHandler::get_playedDeltaTime() * 3, 1.0f)));
        co_await NextFrame{};
    }
    // Stored before the scripts run, so that an error in them can't prevent it.
    if (auto statistics = SteamStatsAndAchievements::get_Instance()) statistics->CleanUpAndStoreStats();
    ISceneManager::Get().ChangeFightScene(nextMap, movePlayers, isMatchOver, battleCount, nextMap->charId);
    mStartMapSeqBattleCount = kNoBattle;
}

// An object in both lists ends up switched off, because disableOnStart is applied last.
void GameManager::EnableObjects() {
    for (const Ref<SceneObject>& object : enableOnStart)
        if (object) object->SetActive(true);
    for (const Ref<SceneObject>& object : disableOnStart)
        if (object) object->SetActive(false);
}

// Relies on the caller to know that the round is over: it doesn't count the survivors, but takes
// the first valid entry as the winner. If there is none, no map change starts.
void GameManager::AllButOnePlayersDied() {
    auto first = std::find_if(playersAlive.begin(), playersAlive.end(), [](auto& player) { return bool(player); });
    if (first == playersAlive.end()) {
        engine::Log::Warning("all player is died");
        return;
    }
    Ref<Controller> winner = *first;
    mSpawnedWeapons.clear();
    ShowWinnerBanner(winner);
    AudioManager::PlayOneOf(winClips);
    if (stillInMenu) EnableObjects();
    // Must be set before StartMatch, which counts the win for lastWinner.
    lastWinner = winner;
    StartMatch(GetNextLevel(), true, false, 0);
    if (crown) crown->SetNewKing(winner, true);
}

void GameManager::StartToFight() { AllButOnePlayersDied(); }

/// Shows the banner that announces the winner, in the winner's color.
void GameManager::ShowWinnerBanner(const Ref<Controller>& winner) {
    if (!winText) return;
    // Without a material the banner keeps its previous color, and without Vicotory its previous
    // text.
    if (Ref<Material> material = winner->info->GetCharMaterial()) winText->color = material->get_color();
    if (vicotory) winText->set_text(vicotory->GetRandomWinText());
    winText->get_object()->SetActive(true);
}

void GameManager::KillPlayer(Ref<Controller> playerToKill) {
    RemovePlayer(playerToKill);
    Ref<CharacterStats> stats = playerToKill->GetComponent<CharacterStats>();
    // A death without a damager, or with the fighter itself as damager, counts as a suicide. It
    // gives nobody a kill or the crown.
    if (Ref<Controller> killer = playerToKill->damager; killer && killer != playerToKill) {
        Ref<CharacterStats> killersStats = killer->GetComponent<CharacterStats>();
        if (crown && crown->crownBarrer == playerToKill) {
            crown->SetNewKing(killer, false);
            ++killersStats->crownSteals;
        }
        killer->OnKilledEnemy(playerToKill);
        ++killersStats->kills;
        auto statistics = SteamStatsAndAchievements::get_Instance();
        // Kills in the menu count for the fighter's own stats, but not for the statistics.
        if (statistics && !stillInMenu) statistics->CountKill(killer);
    } else {
        ++stats->suicides;
    }
    playerToKill->OnDeath();
    // Counts every death, so a suicide raises both suicides and deaths.
    ++stats->deaths;
}

// --- The opening countdown

void GameManager::StartCountDown(float downtime, std::string tip) {
    constexpr float kMaxSeconds = 60;  // limit for a value that is sent by a server
    // NaN compares as false with both limits, so clamping can't be relied on to remove it. Finite
    // values are limited instead: 90 becomes 60, and -1 becomes 0.
    if (!std::isfinite(downtime)) throw std::invalid_argument("the duration of a countdown must be a finite number");
    if (mWaitTextAnimator) mWaitTextAnimator->state1 = false;
    // A call during a running countdown is ignored, so its duration and tip are lost.
    if (mCountDownRoutine.get_done())
        mCountDownRoutine = StartRoutine(RunFightCountDown(Clamp(downtime, 0, kMaxSeconds), tip));
}

// Game time stands still here, so the wait must use a different clock. If StartMatch stops this
// routine during the wait, inFight stays false and the time stays at 0 until a later countdown.
Routine GameManager::RunFightCountDown(float seconds, std::string tip) {
    TimeHandler::set_managerTime(0);
    if (mCountDownHandler) mCountDownHandler->Countdown(tip);
    co_await TimeHandler::WaitUnpausedSeconds(seconds);
    inFight = true;
    TimeHandler::set_managerTime(1);
}

// Replaces the previous callback. Without a CountDown in the scene, the callback is dropped.
void GameManager::SetFightCountDownCallback(Callback<> cb) {
    if (mCountDownHandler) mCountDownHandler->count_down_callback = cb;
}

// --- Returning home

void GameManager::RestartGame() {
    // Must come first. A countdown or map change that is still running could otherwise set inFight
    // or the manager time again after the reset below.
    StopRoutines();
    // The stopped routines can no longer clear these flags themselves.
    isLoading = needToOpenRankScene = false;
    mStartMapSeqCo = {};
    mStartMapSeqBattleCount = kNoBattle;
    if (MatchmakingHandler::get_IsNetworkMatch() && MatchmakingHandler::get_Instance())
        MatchmakingHandler::get_Instance()->Disconnect(false);
    stillInMenu = true;
    PauseManager::isPaused = inFight = false;
    playersBeingMoved = 0;
    if (crown) crown->HideAll();
    TimeHandler::pauseTime = 1;
    TimeHandler::set_managerTime(1);
    DisableIfPlayed::hasPlayed = true;
    // Comes last, so that the scripts find the state already reset.
    ISceneManager::Get().OnResetGame();
}

std::shared_ptr<MapWrapper> GameManager::GetCurrentMap() { return lastMapNumber; }
// Returns false while there is no current map, for example after RemoveCurrentMap.
bool GameManager::IsInLobby() { return lastMapNumber && lastMapNumber->MapType == 0 && lastMapNumber->mapId == 0; }
std::shared_ptr<MapWrapper> GameManager::GetNextLevel() { return levelSelector->GetNextLevel(); }
std::shared_ptr<MapWrapper> GameManager::GetLevelByBattleCount(int battle_count, bool use_backup_map) {
    return levelSelector->GetLevelByBattleCount(battle_count, use_backup_map);
}

// --- Online

void GameManager::ShowWinnerText(int winner_idx, bool) {
    if (winner_idx != Network::Protocol::kNobody) {
        std::vector<Ref<Controller>> players = MultiplayerManager::get_Instance()->get_PlayerControllers();
        // A slot outside the list clears lastWinner, so that the next StartMatch doesn't count a
        // win for an earlier winner.
        lastWinner = winner_idx >= 0 && winner_idx < static_cast<int>(players.size()) ? players[winner_idx] : nullptr;
        if (lastWinner) {
            if (crown) crown->SetNewKing(lastWinner, true);
            ShowWinnerBanner(lastWinner);
        }
    }
    AudioManager::PlayOneOf(winClips);
}

}  // namespace brawl
