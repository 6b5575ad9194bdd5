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
    /// Until so many real seconds have passed outside of pauses.
    static engine::Until Played(float seconds);

    void Update() override;
};

}  // namespace brawl
