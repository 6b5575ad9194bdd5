#include "engine/types/Curve.h"

#include <algorithm>
#include <cmath>

namespace brawl::engine {

/// Returns the slope of the straight line from key `i` to the next key.
static float GetSlope(const std::vector<Curve::Key>& keys, size_t i) {
    float time = keys[i + 1].time - keys[i].time;
    return time > 0 ? (keys[i + 1].value - keys[i].value) / time : 0;
}

Curve::Curve(std::vector<Key> curveKeys) : keys(std::move(curveKeys)) {
    std::stable_sort(keys.begin(), keys.end(), [](const Key& a, const Key& b) { return a.time < b.time; });
    for (size_t i = 0; i + 1 < keys.size(); ++i) keys[i].outSlope = keys[i + 1].inSlope = GetSlope(keys, i);
}

Curve Curve::CreateSmooth(std::vector<Key> curveKeys) {
    Curve curve(std::move(curveKeys));
    if (curve.keys.empty()) return curve;
    Key &first = curve.keys.front(), &last = curve.keys.back();
    // Beyond its ends, a loop continues with the opposite end, and any other curve in a straight line.
    const bool isLoop = first.value == last.value;
    first.inSlope = isLoop ? last.inSlope : first.outSlope;
    last.outSlope = isLoop ? first.outSlope : last.inSlope;
    for (Key& key : curve.keys) {
        float before = key.inSlope, after = key.outSlope;
        bool isLevel = before * after <= 0;  // the curve has a maximum or minimum at this key
        key.inSlope = key.outSlope = isLevel ? 0 : 2 * before * after / (before + after);
    }
    return curve;
}

float Curve::Evaluate(float time) const {
    if (keys.empty() || std::isnan(time)) return 0;
    if (time <= keys.front().time) return keys.front().value;
    if (time >= keys.back().time) return keys.back().value;
    auto next = std::upper_bound(keys.begin(), keys.end(), time, [](float t, const Key& k) { return t < k.time; });
    const Key &a = *(next - 1), &b = *next;
    float length = b.time - a.time, t = (time - a.time) / length, t2 = t * t, t3 = t2 * t;
    return (2 * t3 - 3 * t2 + 1) * a.value + (t3 - 2 * t2 + t) * length * a.outSlope + (3 * t2 - 2 * t3) * b.value +
           (t3 - t2) * length * b.inSlope;
}

}  // namespace brawl::engine
