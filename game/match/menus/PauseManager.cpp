#include "game/match/menus/PauseManager.h"

namespace brawl {

bool PauseManager::isPaused = false;

}  // namespace brawl
