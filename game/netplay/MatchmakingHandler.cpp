/*
 * Keeps the process-wide flag that tells whether the match is online, and answers questions about
 * the lobby with fixed values that mean "no lobby", so callers need no special case for it.
 */
#include "game/netplay/MatchmakingHandler.h"

#include "engine/console/Log.h"

namespace brawl {

bool MatchmakingHandler::HasSuccededJoining = false;
static bool isNetworkMatch = false, runningOnSockets = false;
Ref<MatchmakingHandler> MatchmakingHandler::instance;

bool MatchmakingHandler::get_IsNetworkMatch() { return isNetworkMatch; }
void MatchmakingHandler::SetNetworkMatch(bool v) { isNetworkMatch = v; }
bool MatchmakingHandler::get_HasTriedJoiningOnline() { return false; }
ELobbyType MatchmakingHandler::get_LobbyType() { return ELobbyType::Private; }
Ref<MatchmakingHandler> MatchmakingHandler::get_Instance() { return instance; }
bool MatchmakingHandler::get_RunningOnSockets() { return runningOnSockets; }

// The first component becomes the shared instance. A later one destroys itself and returns before
// it can overwrite runningOnSockets, so the setting of the first one stays in force.
void MatchmakingHandler::Created() {
    if (instance) {
        Scene::Destroy(this);
        return;
    }
    instance = this;
    runningOnSockets = mRunningOnSockets;
}

bool MatchmakingHandler::get_IsInsideLobby() { return false; }

// Logs an error on each call. To find out who hosts a match, use MultiplayerManager::get_IsServer.
bool MatchmakingHandler::get_IsHost() {
    engine::Log::Error("You should not call IsHost before is inside lobby!");
    return false;
}

uint64_t MatchmakingHandler::get_CurrentLobby() { return 0; }
uint64_t MatchmakingHandler::get_LobbyOwner() { return 0; }
bool MatchmakingHandler::Disconnect(bool) { return false; }

std::string BrawlweaveConstants::get_LOBBY_TYPE_KEY() { return "LobbyType"; }
std::string BrawlweaveConstants::get_VERSION_KEY() { return "Version"; }
std::string BrawlweaveConstants::get_VERSION_VALUE() { return "1.3"; }

}  // namespace brawl
