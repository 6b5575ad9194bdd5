#include "game/match/flow/ControllerHandler.h"

#include "game/fighter/core/Controller.h"
#include "game/netplay/MultiplayerManager.h"

namespace brawl {

static Ref<ControllerHandler> instance;

Ref<ControllerHandler> ControllerHandler::get_Instance() { return instance; }
void ControllerHandler::Created() { instance = this; }

std::vector<Ref<Controller>> ControllerHandler::get_players() {
    if (instance && instance->testPlayer) return {instance->testPlayer};
    Ref<MultiplayerManager> manager = MultiplayerManager::get_Instance();
    return manager ? manager->get_PlayerControllers() : std::vector<Ref<Controller>>();
}

}  // namespace brawl
