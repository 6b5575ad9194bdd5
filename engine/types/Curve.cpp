#include "engine/types/Curve.h"

#include <algorithm>
#include <cmath>

namespace brawl::engine {

Curve::Curve(std::vector<Key> given) : keys(std::move(given)) {
    std::stable_sort(keys.begin(), keys.end(), [](const Key& a, const Key& b) { return a.time < b.time; });
    auto rise = [&](size_t i) {
        float time = keys[i + 1].time - keys[i].time;
        return time > 0 ? (keys[i + 1].value - keys[i].value) / time : 0;
    };
    for (size_t i = 0; i < keys.size(); ++i) {
        float slope = 0;
        if (i > 0 && i + 1 < keys.size()) {
            float before = rise(i - 1), after = rise(i);
            if (before * after > 0) slope = 2 * before * after / (before + after);  // level at a summit
        } else if (keys.size() > 1) {
            slope = rise(i == 0 ? 0 : i - 1);
        }
        keys[i].inSlope = keys[i].outSlope = slope;
    }
}

Curve Curve::WithSlopes(std::vector<Key> given) {
    Curve curve;
    curve.keys = std::move(given);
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
