/*
 * Sends the player to the lobby's game, either through a script callback for a match in this game
 * or through a web page after a question.
 */
#include "game/social_ui/core/GamePage.h"

#include "engine/device/Device.h"
#include "engine/store/Settings.h"
#include "game/framework/lua/CSCallback.h"
#include "game/lobby/UmboText.h"
#include "game/social_ui/core/PanelText.h"
#include "game/social_ui/core/UmboUIManager.h"

namespace brawl {

void GamePage::OpenAfterConfirmation() {
    std::string page = engine::Settings::GetString("GamePage");
    if (page.empty()) return CSCallback::CallIfDefined("OnMatchRequested", false);  // not for a team
    std::string question = UmboUIManager::GetTextFormatByKey(PanelText::LeaveGameToEnter,
                                                             {UmboUIManager::GetTextFormatByKey(UmboText::GameTitle)});
    // The callback keeps its own copy of the address, because it can run after this method has
    // returned.
    UmboUIManager::get_Instance()->ShowGameTips(
        question, [page] { engine::Device::OpenWebPage(page); }, nullptr);
}

}  // namespace brawl
