#pragma once

namespace brawl {

/// Opens the game that the other users of the lobby are playing. If it is another game, the setting "GamePage" contains
/// the address of its web page. If the setting is empty, it is this game, and the player can join a match.
class GamePage {
public:
    /// Asks the player whether to leave this game, then opens the web page. If the setting is empty, opens the menu for
    /// joining a match instead.
    static void OpenAfterConfirmation();
};

}  // namespace brawl
