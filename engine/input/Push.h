#pragma once
#include "engine/types/Script.h"

namespace brawl::engine {

/// How far something is pushed: 0 at rest, 1 fully. Keys and buttons know only the two ends.
class SCRIPT Push {
public:
    static constexpr float kHeld = 0.3f;  ///< from here on a trigger or stick counts as held

    Push() = default;
    Push(float value, float before) : value(value), before(before) {}

    SCRIPT float get_value() const { return value; }
    SCRIPT bool get_isHeld() const { return value >= kHeld; }
    /// One game frame ago.
    SCRIPT float get_before() const { return before; }
    /// In this game frame.
    SCRIPT bool get_wasPressed() const { return value >= kHeld && before < kHeld; }
    SCRIPT bool get_wasReleased() const { return value < kHeld && before >= kHeld; }

protected:
    float value = 0, before = 0;
};

/// One key, button, trigger or stick direction. A press that begins and ends between two game frames is still held for
/// one frame, and a release in between still shows as one.
class Control : public Push {
public:
    void Set(float to);
    void NextFrame();
    /// For movements, which have an amount in each frame and no state.
    void NextFrame(float amount);

private:
    float now = 0, lowest = 0, highest = 0;  // since the last frame
};

}  // namespace brawl::engine
