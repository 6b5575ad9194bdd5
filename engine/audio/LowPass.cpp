#include "engine/audio/LowPass.h"

#include <algorithm>
#include <cmath>

namespace brawl::engine {

void LowPass::FilterBlock(float* stereoSamples, int frameCount, float cutoffFrequency, float sampleRate) {
    if (cutoffFrequency >= 20000) {  // higher frequencies are inaudible
        running = false;
        return;
    }
    if (!running) {  // start with the value of the first sample to avoid a click
        for (int side = 0; side < 2; ++side) sides[side] = {0, stereoSamples[side]};
        running = true;
    }
    // This is a state-variable filter with trapezoidal integration, which stays stable while the cutoff frequency
    // changes.
    float g = std::tan(3.14159265f * std::max(cutoffFrequency, 10.0f) / sampleRate);
    float a1 = 1 / (1 + g * (g + 1.41421356f)), a2 = g * a1, a3 = g * a2;
    for (int side = 0; side < 2; ++side) {
        Memory m = sides[side];
        for (float* sample = stereoSamples + side; sample < stereoSamples + 2 * frameCount; sample += 2) {
            float rest = *sample - m.slow;
            float band = a1 * m.fast + a2 * rest;
            float low = m.slow + a2 * m.fast + a3 * rest;
            m.fast = 2 * band - m.fast;
            m.slow = 2 * low - m.slow;
            *sample = low;
        }
        if (std::abs(m.fast) + std::abs(m.slow) < 1e-12f) m = {};  // even smaller numbers would be slow
        sides[side] = m;
    }
}

}  // namespace brawl::engine
