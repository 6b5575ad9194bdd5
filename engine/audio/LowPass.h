#pragma once

namespace brawl::engine {

/// A low-pass filter for stereo sound. Above the cutoff frequency, the sound gets quieter by 12 decibels per octave.
/// The cutoff frequency can change from block to block without causing noise.
class LowPass {
public:
    static constexpr float kInactiveCutoff = 22000;  ///< a cutoff frequency at which the filter has no effect

    void FilterBlock(float* stereoSamples, int frameCount, float cutoffFrequency, float sampleRate);

private:
    /// The state of the filter for one side: the values of its two integrators.
    struct Memory {
        float fast = 0, slow = 0;
    };
    Memory sides[2];
    bool running = false;
};

}  // namespace brawl::engine
