#pragma once
#include "engine/types/Script.h"

namespace brawl::engine {

/// The game's clock. Each game frame takes 0.02 seconds of unscaled time, independent of the display. The time scale
/// makes game time slower or faster. "Unscaled" time ignores the time scale.
///
/// Both kinds of time count frames instead of reading the system clock, so that a run can be repeated exactly.
///
/// Store times as `double`, because `float` values can no longer distinguish two frames after three days.
class SCRIPT Time {
public:
    static constexpr float kFrame = 0.02f;
    /// The tolerance for rounding errors when times are compared, in seconds.
    static constexpr float kRounding = 1e-4f;

    /// Returns the duration of this frame in game time: 0.02 seconds multiplied by the time scale. During a fixed step,
    /// returns 0.02 seconds.
    SCRIPT static float get_deltaTime();
    SCRIPT static float get_unscaledDeltaTime();
    SCRIPT static float get_fixedDeltaTime();
    /// Returns the game time since the program started. During a fixed step, returns the time of the physics
    /// simulation.
    SCRIPT static double get_time();
    SCRIPT static double get_unscaledTime();
    SCRIPT static double get_fixedTime();
    SCRIPT static double get_timeSinceLevelLoad();
    SCRIPT static int get_frameCount();
    /// Returns whether the sum `counted` has reached `seconds`. Tolerates rounding errors, because ten frames of 0.02
    /// seconds add up to slightly less than 0.2.
    SCRIPT static bool Reached(float counted, float seconds) { return counted + kRounding >= seconds; }
    /// Returns the real time since the first call of this function, which is soon after the program's start. Use it
    /// only for measurements, because it is different in each run.
    SCRIPT static double get_realtimeSinceStartup();

    /// Returns the speed of game time: 1 is normal, and 0 is a pause.
    SCRIPT static float get_timeScale();
    /// Changes the speed of game time. Each owner, such as "game" or "match", has its own factor from 0 to 100. The
    /// time scale is the product of all factors.
    SCRIPT static void SetScale(const char* owner, float factor);

    /// Returns the game time that has passed since the last fixed step.
    static float get_sinceFixedStep();
    /// Returns whether this frame has a fixed step. During slow motion and pauses, some frames have none. Don't apply
    /// forces in such frames, because they would add up until the next step.
    SCRIPT static bool get_frameHasFixedStep();

private:
    friend class Loop;
    friend class Scene;
    static void AdvanceOneFrame();
    /// Starts the next fixed step of this frame. Returns false if this frame has no further steps.
    static bool TryBeginFixedStep();
    static void EndFixedStep();
    static void ResetTimeSinceLevelLoad();
};

}  // namespace brawl::engine
