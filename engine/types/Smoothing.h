#pragma once
#include <algorithm>
#include <cmath>

namespace brawl::engine {

/// One step of a way that begins and ends softly and never swings beyond its end. It is nearly done after twice the
/// smoothing time; keep `velocity` between the steps.
template <class V>
V Smooth(const V& from, const V& to, V& velocity, float smoothTime, float seconds) {
    float rate = 2 / std::max(smoothTime, 0.0001f), left = std::exp(-rate * seconds);
    V away = from - to, way = (velocity + away * rate) * seconds;
    velocity = (velocity - way * rate) * left;
    return to + (away + way) * left;
}

}  // namespace brawl::engine
