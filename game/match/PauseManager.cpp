/*
 * Defines the shared pause flag, which starts out as false.
 */
#include "game/match/PauseManager.h"

namespace brawl {

bool PauseManager::isPaused = false;

}  // namespace brawl
