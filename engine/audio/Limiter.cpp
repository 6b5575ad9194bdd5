#include "engine/audio/Limiter.h"

#include <algorithm>
#include <cmath>

namespace brawl::engine {

constexpr float kRecovery = 1.015f;  // per stretch: 6 decibels come back in 0.13 s

void Limiter::Run(float* stereo) {
    float peak = 0;
    for (int i = 0; i < 2 * kStretch; ++i) peak = std::max(peak, std::abs(stereo[i]));
    float nextNeed = peak > kCeiling ? kCeiling / peak : 1;

    // Both ends of the way lie within what this stretch allows, so all of it does.
    float next = std::min({gain * kRecovery, need, nextNeed});
    float step = (next - gain) / kStretch;
    for (int i = 0; i < kStretch; ++i, gain += step) {
        for (int side = 0; side < 2; ++side) {
            float& sample = stereo[2 * i + side];
            std::swap(sample, waiting[2 * i + side]);
            sample *= gain;
        }
    }
    gain = next;
    need = nextNeed;
}

}  // namespace brawl::engine
