/*
 * Decides which fighters count as the current players: the test fighter in the level editor, or
 * else those of the MultiplayerManager. The first component created becomes the shared instance,
 * and a later one destroys its own object.
 */
#include "game/match/flow/ControllerHandler.h"

#include "game/editor/creator/WorkshopStateHandler.h"
#include "game/fighter/core/Controller.h"
#include "game/match/flow/WinCounterUI.h"
#include "game/netplay/MultiplayerManager.h"

namespace brawl {

Ref<ControllerHandler> ControllerHandler::instance;

Ref<ControllerHandler> ControllerHandler::get_Instance() { return instance; }

void ControllerHandler::Created() {
    if (instance)
        Scene::Destroy(get_object());
    else
        instance = this;
}

void ControllerHandler::Start() { win_counter_ui_ = Scene::FindFirst<WinCounterUI>(); }

std::vector<Ref<Controller>> ControllerHandler::get_players() {
    bool isPlayTesting = LevelEditor::WorkshopStateHandler::get_IsPlayTestingMode() && instance;
    // SetTestPlayer(nullptr) leaves a list with one empty entry, so the first entry is checked
    // too; then the manager's list is used.
    if (isPlayTesting && !instance->m_testPlayers.empty() && instance->m_testPlayers[0]) return instance->m_testPlayers;
    Ref<MultiplayerManager> manager = MultiplayerManager::get_Instance();
    return manager ? manager->get_PlayerControllers() : std::vector<Ref<Controller>>();
}

void ControllerHandler::OnPlayerRemoved() {
    // The counter is looked up in Start, so earlier calls do nothing.
    if (win_counter_ui_) win_counter_ui_->RefreshWinTexts();
}

void ControllerHandler::SetTestPlayer(Ref<Controller> player) { m_testPlayers = {player}; }

}  // namespace brawl
