#pragma once

namespace brawl {

/// The web page of the game that other players are playing. The setting "GamePage" contains its address. If the setting
/// is empty, they play this game, and can be joined in a match.
class GamePage {
public:
    /// Asks the player whether to leave the game, then opens the page. If the setting is empty, opens the menu for
    /// joining a match instead.
    static void OpenAfterConfirmation();
};

}  // namespace brawl
