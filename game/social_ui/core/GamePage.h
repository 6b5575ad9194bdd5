#pragma once

namespace brawl {

/// The game's page in the web: the player's setting "GamePage". There is none unless it is set.
class GamePage {
public:
    /// Whether to leave the game for it.
    static void Ask();
};

}  // namespace brawl
