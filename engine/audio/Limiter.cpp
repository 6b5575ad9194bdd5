#include "engine/audio/Limiter.h"

#include <algorithm>
#include <cmath>

namespace brawl::engine {

constexpr float kRecovery = 1.015f;  // maximum increase of the gain per block, which is 6 decibels in 0.13 s

void Limiter::Run(float* stereo) {
    float peak = 0;
    for (int i = 0; i < 2 * kStretch; ++i) peak = std::max(peak, std::abs(stereo[i]));
    float nextNeed = peak > kCeiling ? kCeiling / peak : 1;

    // During this block, the gain changes evenly from `gain` to `next`. Both values are low enough for the block, so
    // all values between them are, too.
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
