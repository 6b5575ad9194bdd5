// Contains the functions of GameManager that add, remove and revive players.

#include <algorithm>

#include "game/fighter/body/HealthHandler.h"
#include "game/fighter/body/SetMovementAbility.h"
#include "game/fighter/combat/Fighting.h"
#include "game/fighter/core/CharacterActions.h"
#include "game/fighter/core/CharacterInformation.h"
#include "game/fighter/core/Controller.h"
#include "game/framework/lua/ISceneManager.h"
#include "game/match/flow/ControllerHandler.h"
#include "game/match/flow/GameManager.h"
#include "game/match/flow/WinCounterUI.h"
#include "game/netplay/MatchmakingHandler.h"
#include "game/netplay/fighters/NetworkPlayer.h"

namespace brawl {

using Players = std::vector<Ref<Controller>>;

// Rebuilds playersAlive from the players of ControllerHandler and skips empty slots. Without
// newMap nobody is revived, so the list only takes in those who aren't marked dead.
void GameManager::ReviveAllPlayers(bool newMap) {
    playersAlive.clear();
    for (const Ref<Controller>& player : ControllerHandler::get_players()) {
        if (!player) continue;
        // This has to come before the isDead check, because it clears the flag. On a new map every
        // player therefore gets into the list.
        if (newMap) ReviveWithFullHealth(player);
        if (!player->info->isDead) playersAlive.push_back(player);
    }
    if (auto counters = Scene::FindFirst<WinCounterUI>()) counters->RefreshWinTexts();
}

// Resets one fighter but leaves playersAlive alone; ReviveAllPlayers adds the fighter afterwards.
void GameManager::ReviveWithFullHealth(Ref<Controller> player) {
    Ref<HealthHandler> health = player->get_HeaderHandler();
    health->RestoreHealth();
    health->sinceSpawn = 0;
    player->info->isDead = false;
    player->get_object()->SetActive(true);
    player->info->sinceFallen = 2;
    player->CancelActions();
    player->GetComponent<SetMovementAbility>()->Reset();
    player->damager = nullptr;
    // NetworkAllPlayersDiedButOne switches the network players off before the match starts, so
    // they must be switched on again here.
    if (MatchmakingHandler::get_IsNetworkMatch()) player->get_NetworkPlayer()->SetActive(true);
}

// Only enters the player in playersAlive; health and isDead stay as they are. The player must not
// be in the list yet, or GetPlayersAlive counts it twice.
void GameManager::RevivePlayer(Ref<Controller> playerToRevive) {
    // Takes the first null entry before the list grows: reviving C in [A, null, B] gives [A, C,
    // B].
    auto freeEntry = std::find_if(playersAlive.begin(), playersAlive.end(), [](auto& player) { return !player; });
    if (freeEntry == playersAlive.end())
        playersAlive.push_back(playerToRevive);
    else
        *freeEntry = playerToRevive;
    if (auto counters = Scene::FindFirst<WinCounterUI>()) counters->RefreshWinTexts();
    Corvale::ISceneManager::Get().ChangePlayerColor();
}

// Removes every entry of this player, and does nothing if there is none.
void GameManager::RemovePlayer(Ref<Controller> player) { std::erase(playersAlive, player); }
// Null entries count too, so [A, null] gives 2.
int GameManager::GetPlayersAlive() { return static_cast<int>(playersAlive.size()); }

/// Kills all fighters. This doesn't start the next map, because there is no winner.
void GameManager::KillAllPlayers() {
    for (const Ref<Controller>& player : playersAlive) {
        if (!player) continue;
        player->get_HeaderHandler()->health = 0;
        player->info->isDead = true;
    }
    // The list must be empty before AllButOnePlayersDied runs, so that no survivor is left in it.
    playersAlive.clear();
    AllButOnePlayersDied();
}

// Destroys the objects of all players, dead ones included. The result is the number of slots, with
// empty ones counted. The bool isn't read and only selects this overload.
int GameManager::KillAllPlayers(bool) {
    // This is a copy, so the loop and the returned count don't change if the handler's list does.
    Players players = ControllerHandler::get_players();
    for (const Ref<Controller>& player : players)
        if (player) Scene::Destroy(player->get_object());
    playersAlive.clear();
    return static_cast<int>(players.size());
}

// Kills nobody: it replaces playersAlive with those of the given players who have control. The
// parameter is a copy, so a caller can pass playersAlive itself although it is cleared first.
void GameManager::KillAllPlayers(Players playersToCheck) {
    playersAlive.clear();
    for (const Ref<Controller>& player : playersToCheck)
        if (player && player->get_HasControl()) playersAlive.push_back(player);
}

// Hides the fighters without marking them dead or taking them out of playersAlive.
void GameManager::DisableAllPlayers() {
    for (const Ref<Controller>& player : playersAlive)
        if (player) player->get_object()->SetActive(false);
}

void GameManager::DissarmPlayers() {
    // Goes through the list of ControllerHandler instead of playersAlive, so dead players lose
    // their weapons too.
    for (const Ref<Controller>& player : ControllerHandler::get_players()) {
        if (!player) continue;
        player->fighting->Dissarm();
        player->CancelActions();
    }
}

// --- Devices

std::vector<std::shared_ptr<CharacterActions>> GameManager::get_SavedDevicesForNetwork() {
    // The caller gets a copy of the list. Devices that GetNextSavedDeviceForNetwork has returned
    // appear in it as null.
    return mSavedDevicesForNetwork;
}

// Replaces the devices stored before. Their order is that of the given players, and
// GetNextSavedDeviceForNetwork returns them in the same order.
void GameManager::SaveDevicesForNextGame(Players players) {
    mSavedDevicesForNetwork.clear();
    for (const Ref<Controller>& player : players)
        if (player && player->get_HasControl()) mSavedDevicesForNetwork.push_back(player->get_PlayerActions());
}

/// Returns the next device that SaveDevicesForNextGame has stored. If only one device was stored, or if all of them
/// have been returned, the player can use any device.
std::shared_ptr<CharacterActions> GameManager::GetNextSavedDeviceForNetwork() {
    // Returned devices leave a null entry, so the size stays the same. With two devices stored,
    // the calls return the first, the second, and then the default bindings.
    if (mSavedDevicesForNetwork.size() > 1)
        for (std::shared_ptr<CharacterActions>& device : mSavedDevicesForNetwork)
            if (device) return std::exchange(device, nullptr);
    return GetDefaultBindings();
}

std::shared_ptr<CharacterActions> GameManager::GetDefaultBindings() {
    return CharacterActions::CreateWithAnyBindings();
}

}  // namespace brawl
