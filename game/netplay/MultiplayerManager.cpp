#include "game/netplay/MultiplayerManager.h"

#include <stdexcept>

#include "engine/console/Log.h"
#include "game/fighter/core/Controller.h"
#include "game/netplay/MatchmakingHandler.h"

namespace brawl {

static Ref<MultiplayerManager> instance;

Ref<MultiplayerManager> MultiplayerManager::get_Instance() { return instance; }

void MultiplayerManager::Created() {
    MatchmakingHandler::SetNetworkMatch(false);
    if (instance)
        Scene::Destroy(get_object());
    else
        instance = this;
}

void MultiplayerManager::AddPlayer(Ref<Controller> player) {
    m_Players.at(player->playerID) = player;
    gid_2_player_index_[player->global_id] = player->playerID;
    engine::Log::Info("---AddPlayer globalid = {} index = {}", player->global_id, player->playerID);
}

void MultiplayerManager::RemovePlayer(Ref<Controller> player) {
    if (m_Players.at(player->playerID) != player)
        throw std::invalid_argument("[MultiplayerManager] remove player not the same player.");
    m_Players[player->playerID] = nullptr;
    gid_2_player_index_.erase(player->global_id);
    engine::Log::Info("---RemovePlayer globalid = {} index = {}", player->global_id, player->playerID);
}

Ref<Controller> MultiplayerManager::GetPlayerController(int globalid) {
    auto slot = gid_2_player_index_.find(globalid);
    bool inside =
        slot != gid_2_player_index_.end() && slot->second >= 0 && slot->second < static_cast<int>(m_Players.size());
    return inside ? m_Players[slot->second] : nullptr;
}

std::vector<Ref<Controller>> MultiplayerManager::get_PlayerControllers() { return m_Players; }

}  // namespace brawl
