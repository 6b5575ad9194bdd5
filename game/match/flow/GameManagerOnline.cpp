// How rounds follow each other in an online match: the host asks for the next map, everybody goes there when the relay
// says so, and the fight begins when all have arrived.

#include "engine/console/Log.h"
#include "game/fighter/core/Controller.h"
#include "game/match/flow/ControllerHandler.h"
#include "game/match/flow/GameManager.h"
#include "game/match/flow/TimeHandler.h"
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

void GameManager::ArriveOnline() { mOpening = StartRoutine(WaitForOthers()); }

/// Things of the map get their numbers here, where it stands on all devices at the same place.
Routine GameManager::WaitForOthers() {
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

/// Nobody waits for ever for somebody who doesn't arrive.
Routine GameManager::StartCountdownAfterSeconds(float seconds) {
    constexpr float kShort = 1;  // such a wait needs no explanation
    for (float waited = 0; waited < seconds; waited += Time::get_unscaledDeltaTime()) {
        if (mWaitTextAnimator) mWaitTextAnimator->state1 = !inFight && waited >= kShort && mCountDown.get_done();
        if (inFight) co_return;
        co_await NextFrame{};
    }
    StartCountDown(1, "");
}

}  // namespace brawl
