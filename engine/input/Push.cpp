/*
 * Records the extremes reached between two frames, from which `NextFrame` shows a crossing of
 * `kHeld` that was already undone.
 */
#include "engine/input/Push.h"

#include <algorithm>

namespace brawl::engine {

void Control::Set(float to) {
    now = to;
    lowest = std::min(lowest, to);
    highest = std::max(highest, to);
}

void Control::NextFrame() {
    bool tapped = highest >= kHeld && now < kHeld;
    bool letGo = lowest < kHeld && now >= kHeld;
    before = value;
    // From rest, 0, 1, 0 within one frame gives the value 1, and the next frame gives 0.
    if (before < kHeld)
        value = tapped ? highest : now;
    else
        value = letGo ? lowest : now;
    lowest = highest = now;
}

void Control::NextFrame(float amount) {
    before = value;
    value = amount;
}

}  // namespace brawl::engine
