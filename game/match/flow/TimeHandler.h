#pragma once
#include "game/Engine.h"

namespace brawl {

/// How fast game time runs, by the match's wish and the pause's.
class SCRIPT TimeHandler : public Component {
public:
    SCRIPT static float pauseTime;  ///< 1 = no pause

    SCRIPT static float get_managerTime();
    SCRIPT static void set_managerTime(float to);
    SCRIPT static void CheckSetTime();
    /// Real seconds of this frame, and none in a pause: for what goes on while the game's own time is slowed.
    SCRIPT static float get_playedDeltaTime();
    /// Until so many of them have passed.
    static engine::Until Played(float seconds);

    void Update() override;
};

}  // namespace brawl
