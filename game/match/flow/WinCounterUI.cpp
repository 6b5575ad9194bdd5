/*
 * Shows the win count of each player slot. The numbers are read from CharacterStats on every
 * refresh and aren't stored here, so wins must be updated before RefreshWinTexts runs. Nothing is
 * refreshed while the counter is disabled.
 */
#include "game/match/flow/WinCounterUI.h"

#include "engine/canvas/Text.h"
#include "engine/store/Settings.h"
#include "game/fighter/core/CharacterStats.h"
#include "game/fighter/core/Controller.h"
#include "game/match/flow/ControllerHandler.h"

namespace brawl {

void WinCounterUI::Start() {
    ToggleWinCounterVisibility(engine::Settings::GetInt("Show Wins") == 1);
    // The two lists may differ in length; texts without a color keep their own.
    for (size_t i = 0; i < std::min(mPlayerWinTexts.size(), mPlayerColors.size()); ++i)
        mPlayerWinTexts[i]->color = mPlayerColors[i];
}

void WinCounterUI::ToggleWinCounterVisibility(bool isVisible) {
    isEnabled = isVisible;
    if (isVisible) return RefreshWinTexts();
    for (const Ref<engine::Text>& text : mPlayerWinTexts) text->get_object()->SetActive(false);
}

// The winner isn't needed, because the refresh reads the wins of all players.
void WinCounterUI::IncrementWinCounter(Ref<Controller>) { RefreshWinTexts(); }

void WinCounterUI::RefreshWinTexts() {
    if (!ControllerHandler::get_Instance() || !isEnabled) return;
    std::vector<Ref<Controller>> players = ControllerHandler::get_players();
    for (size_t i = 0; i < mPlayerWinTexts.size(); ++i) {
        // With four texts and two players, the last two texts are hidden. An empty slot hides its
        // text as well.
        bool isPlaying = i < players.size() && players[i];
        mPlayerWinTexts[i]->get_object()->SetActive(isPlaying);
        if (isPlaying) mPlayerWinTexts[i]->set_text(std::to_string(players[i]->GetComponent<CharacterStats>()->wins));
    }
}

}  // namespace brawl
