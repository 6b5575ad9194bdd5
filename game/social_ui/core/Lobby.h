#pragma once
#include "game/lobby/core/UmboManager.h"

namespace brawl {

/// Whom the panels ask about users, talks and teams.
inline std::shared_ptr<UmboManager> Lobby() { return UmboManager::get_Instance(); }

}  // namespace brawl
