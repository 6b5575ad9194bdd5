#pragma once
#include "game/Engine.h"

namespace brawl {

/// Controls the speed of game time. Both the match and the pause menu can slow it down.
class SCRIPT TimeHandler : public Component {
public:
    SCRIPT static float pauseTime;  ///< speed during a pause, usually 0; 1 = not paused

    /// The speed of the match, for example less than 1 for slow motion.
    SCRIPT static float get_managerTime();
    SCRIPT static void set_managerTime(float to);
    SCRIPT static void CheckSetTime();  ///< applies the two speeds to game time
    /// Returns the real seconds since the last frame, or 0 during a pause. Use this for everything that should keep its
    /// normal speed while the match runs in slow motion.
    SCRIPT static float get_playedDeltaTime();
    /// Waits for the given number of real seconds, not counting pauses. Use this with co_await.
    static engine::Until WaitUnpausedSeconds(float seconds);

    void Update() override;
};

}  // namespace brawl
