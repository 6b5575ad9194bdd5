#pragma once

namespace brawl::engine {

/// Takes away what lies above a frequency, 12 decibels an octave, for a stretch of stereo sound. The frequency may move
/// from stretch to stretch without a sound of its own.
class LowPass {
public:
    static constexpr float kOpen = 22000;  ///< takes nothing away

    void Run(float* stereo, int frames, float cutoff, float rate);

private:
    struct Memory {
        float fast = 0, slow = 0;
    };
    Memory sides[2];
    bool running = false;
};

}  // namespace brawl::engine
