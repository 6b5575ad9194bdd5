#pragma once
#include <algorithm>
#include <cmath>

namespace brawl::engine {

/// Moves a value smoothly towards a target without oscillating, and returns the new value. Call this function once per
/// step, and keep `velocity` between the calls. After twice `smoothTime`, the value has covered about 90 % of the
/// distance.
template <class V>
V SmoothDamp(const V& from, const V& to, V& velocity, float smoothTime, float seconds) {
    float rate = 2 / std::max(smoothTime, 0.0001f), decay = std::exp(-rate * seconds);
    V offset = from - to, change = (velocity + offset * rate) * seconds;
    velocity = (velocity - change * rate) * decay;
    return to + (offset + change) * decay;
}

}  // namespace brawl::engine
