/*
 * Collects a control's events between two game frames and turns them into one value per frame.
 */
#include "engine/input/ControlState.h"

#include <algorithm>

#include "engine/scene/Time.h"

namespace brawl::engine {

void Control::Set(float newValue) {
    now = newValue;
    lowest = std::min(lowest, newValue);
    highest = std::max(highest, newValue);
}

void Control::UpdateFrameValue() {
    bool wasPressedBriefly = highest >= kHeld && now < kHeld;
    bool wasReleasedBriefly = lowest < kHeld && now >= kHeld;
    before = value;
    // From 0, events 1 and 0 in one frame give highest 1 and now 0, so the value is 1 for one
    // frame.
    if (before < kHeld)
        value = wasPressedBriefly ? highest : now;
    else
        value = wasReleasedBriefly ? lowest : now;
    if (get_wasPressed()) pressedAt = Time::get_unscaledTime();
    lowest = highest = now;
}

void Control::UpdateFrameValue(float newValue) {
    before = value;
    value = newValue;
}

}  // namespace brawl::engine
