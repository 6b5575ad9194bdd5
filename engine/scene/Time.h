#pragma once
#include "engine/types/Script.h"

namespace brawl::engine {

/// The game's clock: fifty frames a second, whatever the display does. Game time runs at the time scale; real-time
/// values count whole frames as well, so that a run can be repeated.
class SCRIPT Time {
public:
    static constexpr float kFrame = 0.02f;
    static constexpr float kRounding = 1e-4f;  ///< far more than sums go astray, far less than a frame

    /// Game seconds of this frame: 0.02 times the scale. Inside a fixed step: its length.
    SCRIPT static float get_deltaTime();
    SCRIPT static float get_unscaledDeltaTime();
    SCRIPT static float get_fixedDeltaTime();
    /// Game seconds since the start. Inside a fixed step: the physics' clock.
    SCRIPT static float get_time();
    SCRIPT static float get_unscaledTime();
    SCRIPT static float get_fixedTime();
    SCRIPT static float get_timeSinceLevelLoad();
    SCRIPT static int get_frameCount();
    /// Whether seconds that were added up frame by frame have come to so many. Ten frames of 0.02 are a hair less than
    /// 0.2, and a bare comparison would turn "five times a second" into four.
    SCRIPT static bool Reached(float counted, float seconds) { return counted + kRounding >= seconds; }
    /// Seconds of the machine's monotonic clock since the start, for measuring only.
    SCRIPT static double get_realtimeSinceStartup();

    /// The product of all factors that `SetScale` was given.
    SCRIPT static float get_timeScale();
    /// Each owner ("game", "match") has one factor, from 0 to 100.
    SCRIPT static void SetScale(const char* owner, float factor);

    // The clocks for who waits: single precision would lose frames after some hours.
    static double get_preciseTime();
    static double get_preciseUnscaledTime();
    /// Game time that no fixed step has used yet.
    static float get_sinceFixedStep();
    /// A frame that runs no fixed step (slow motion, pause): pushes made now would add up.
    SCRIPT static bool get_frameHasFixedStep();

private:
    friend class Loop;
    friend class Scene;
    static void BeginFrame();
    /// False when this frame has no further one.
    static bool BeginFixedStep();
    static void EndFixedStep();
    static void LevelLoaded();
};

}  // namespace brawl::engine
