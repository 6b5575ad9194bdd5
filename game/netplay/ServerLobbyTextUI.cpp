/*
 * Finds the text renderer once on creation, then picks the wording by lobby type whenever the
 * component is enabled.
 */
#include "game/netplay/ServerLobbyTextUI.h"

#include "engine/render/TextRenderer.h"
#include "game/netplay/MatchmakingHandler.h"

namespace brawl {

void ServerLobbyTextUI::Created() { m_Text = GetComponent<engine::TextRenderer>(); }

void ServerLobbyTextUI::Enabled() {
    bool isPublic = MatchmakingHandler::get_LobbyType() == ELobbyType::Public;
    m_Text->text = isPublic ? "WAITING FOR PLAYERS" : "INVITE YOUR FRIENDS THROUGH STEAM";
}

}  // namespace brawl
