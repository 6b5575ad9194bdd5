#pragma once
#include "game/lobby/core/UmboManager.h"

namespace brawl {

/// Returns the lobby client, which stores users, conversations and teams.
inline std::shared_ptr<UmboManager> Lobby() { return UmboManager::get_Instance(); }

}  // namespace brawl
