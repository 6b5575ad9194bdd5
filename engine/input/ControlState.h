#pragma once
#include "engine/types/Script.h"

namespace brawl::engine {

/// How far a key, button, trigger or stick is pushed, from 0 (released) to 1 (fully pushed). Keys and buttons only have
/// these two values. For a fast mouse movement, the value is greater than 1.
class SCRIPT ControlState {
public:
    static constexpr float kHeld = 0.3f;  ///< a trigger or stick counts as held from this value on

    ControlState() = default;
    ControlState(float value, float before) : value(value), before(before) {}

    SCRIPT float get_value() const { return value; }
    SCRIPT bool get_isHeld() const { return value >= kHeld; }
    /// Returns the value in the previous game frame.
    SCRIPT float get_before() const { return before; }
    /// Returns whether the control was pressed in this game frame.
    SCRIPT bool get_wasPressed() const { return value >= kHeld && before < kHeld; }
    /// Returns whether the control was released in this game frame.
    SCRIPT bool get_wasReleased() const { return value < kHeld && before >= kHeld; }
    /// Returns the unscaled time of the last press, or 0 if the control hasn't been pressed yet.
    double get_pressedAt() const { return pressedAt; }

protected:
    float value = 0, before = 0;
    double pressedAt = 0;
};

/// The state of a key, button, trigger or stick direction, which is updated by its events. If it is pressed and
/// released between two game frames, it still counts as held for one frame. If it is released and pressed again, it
/// counts as released for one frame.
class Control : public ControlState {
public:
    void Set(float newValue);
    /// Calculates the control's value for the next game frame from the events since the last one.
    void UpdateFrameValue();
    /// Sets the control's value for the next game frame to "newValue". Used for mouse movements, which aren't pressed
    /// and released.
    void UpdateFrameValue(float newValue);

private:
    float now = 0, lowest = 0, highest = 0;  // current, lowest and highest value since the last frame
};

}  // namespace brawl::engine
