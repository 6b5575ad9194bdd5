#pragma once
#include "engine/types/Script.h"

namespace brawl::engine {

/// The game's clock. There are always 50 frames per second, independent of the display. Game time also depends on the
/// time scale. "Unscaled" time doesn't, but also counts whole frames, so that a run can be repeated exactly.
class SCRIPT Time {
public:
    static constexpr float kFrame = 0.02f;
    /// Larger than the rounding errors of sums, and much smaller than a frame.
    static constexpr float kRounding = 1e-4f;

    /// The duration of this frame in game time: 0.02 seconds multiplied by the time scale. During a fixed step, the
    /// duration of that step.
    SCRIPT static float get_deltaTime();
    SCRIPT static float get_unscaledDeltaTime();
    SCRIPT static float get_fixedDeltaTime();
    /// Game time since the program started. During a fixed step, the time of the physics simulation.
    SCRIPT static float get_time();
    SCRIPT static float get_unscaledTime();
    SCRIPT static float get_fixedTime();
    SCRIPT static float get_timeSinceLevelLoad();
    SCRIPT static int get_frameCount();
    /// Returns whether `counted`, a sum of frame durations, has reached `seconds`. Tolerates rounding errors: ten
    /// frames of 0.02 seconds add up to slightly less than 0.2.
    SCRIPT static bool Reached(float counted, float seconds) { return counted + kRounding >= seconds; }
    /// Returns the real time since the program started. Use it only for measurements, because it differs from run to
    /// run.
    SCRIPT static double get_realtimeSinceStartup();

    /// The product of all factors that were passed to `SetScale`.
    SCRIPT static float get_timeScale();
    /// Sets the time scale factor of one owner, such as "game" or "match". It must be between 0 and 100.
    SCRIPT static void SetScale(const char* owner, float factor);

    // The same times in double precision, for code that waits. Single precision would become inaccurate by whole frames
    // after a few hours.
    static double get_preciseTime();
    static double get_preciseUnscaledTime();
    /// The game time that has passed since the last fixed step.
    static float get_sinceFixedStep();
    /// Returns false in frames without a fixed step, which occur during slow motion and pauses. Forces that are applied
    /// in such frames would add up until the next step.
    SCRIPT static bool get_frameHasFixedStep();

private:
    friend class Loop;
    friend class Scene;
    static void BeginFrame();
    /// Starts the next fixed step of this frame. Returns false if there is none left.
    static bool BeginFixedStep();
    static void EndFixedStep();
    static void ResetLevelTime();
};

}  // namespace brawl::engine
