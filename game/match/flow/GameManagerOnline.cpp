// Contains the functions of GameManager for online matches. The host requests the next map, and the server makes all
// devices load it. The fight begins when all devices are ready, or after a few seconds.

#include "engine/console/Log.h"
#include "game/fighter/core/Controller.h"
#include "game/framework/util/TimeHandler.h"
#include "game/match/flow/ControllerHandler.h"
#include "game/match/flow/GameManager.h"
#include "game/match/maps/MapWrapper.h"
#include "game/netplay/MultiplayerManager.h"
#include "game/netplay/fighters/NetworkPlayer.h"
#include "game/presentation/motion/CodeStateAnimation.h"

namespace brawl {

void GameManager::ChangeMap(int winner) { MultiplayerManager::get_Instance()->ChangeMap(GetNextLevel(), winner); }

void GameManager::NetworkAllPlayersDiedButOne(std::shared_ptr<MapWrapper> newlevel, int, bool bend, int battle_count) {
    for (const Ref<Controller>& player : MultiplayerManager::get_Instance()->get_PlayerControllers())
        if (player) player->get_NetworkPlayer()->SetActive(false);
    StartMatch(newlevel, true, bend, battle_count);
}

void GameManager::StartFightWhenAllReady() { mReadinessRoutine = StartRoutine(WaitForRemotePlayers()); }

/// Registers the objects on the new map for network messages, notifies the other devices that this one is ready, and
/// waits for them. The scripts have already numbered the objects.
Routine GameManager::WaitForRemotePlayers() {
    Ref<MultiplayerManager> match = MultiplayerManager::get_Instance();
    match->InitDestructibles();
    match->InitMapDataObjects();
    TimeHandler::set_managerTime(0);
    engine::Log::Info("----------------------- gamemanager managertime = 0");
    match->ReadyUp();
    co_await RealSeconds{0.5f};
    match->InitSyncedObjects();
    match->CheckForGroundWeapons();
    co_await StartCountdownAfterSeconds(MultiplayerManager::k_MAX_SECONDS_UNTIL_AUTO_START);
}

/// Starts the countdown after the given time, even if some players aren't ready.
Routine GameManager::StartCountdownAfterSeconds(float seconds) {
    constexpr float kShort = 1;  // don't show "waiting for others" during the first second
    for (float waited = 0; waited < seconds; waited += Time::get_unscaledDeltaTime()) {
        if (mWaitTextAnimator) mWaitTextAnimator->state1 = !inFight && waited >= kShort && mCountDownRoutine.get_done();
        if (inFight) co_return;
        co_await NextFrame{};
    }
    StartCountDown(1, "");
}

}  // namespace brawl
