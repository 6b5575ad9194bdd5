#pragma once

namespace brawl {

/// The game that others play: its page in the web, the player's setting "GamePage". Unless that is set, they play this
/// very game, and the way to them is a match.
class GamePage {
public:
    /// Goes there. Who would leave the game for it is asked first.
    static void Ask();
};

}  // namespace brawl
