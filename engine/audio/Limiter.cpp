#include "engine/audio/Limiter.h"

#include <algorithm>
#include <cmath>

namespace brawl::engine {

constexpr float kMaxGainIncrease = 1.015f;  // maximum increase of the gain per block, which is 6 decibels in 0.13 s

void Limiter::LimitBlock(float* stereoSamples) {
    float peak = 0;
    for (int i = 0; i < 2 * kBlockFrames; ++i) peak = std::max(peak, std::abs(stereoSamples[i]));
    float nextMaxGain = peak > kCeiling ? kCeiling / peak : 1;

    // During this block, the gain changes evenly from `gain` to `nextGain`. Both values are low enough for the block,
    // so all values between them are, too.
    float nextGain = std::min({gain * kMaxGainIncrease, maxGain, nextMaxGain});
    float gainStep = (nextGain - gain) / kBlockFrames;
    for (int i = 0; i < kBlockFrames; ++i, gain += gainStep) {
        for (int side = 0; side < 2; ++side) {
            float& sample = stereoSamples[2 * i + side];
            std::swap(sample, delayedBlock[2 * i + side]);
            sample *= gain;
        }
    }
    gain = nextGain;
    maxGain = nextMaxGain;
}

}  // namespace brawl::engine
