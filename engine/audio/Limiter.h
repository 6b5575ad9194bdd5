#pragma once
#include <array>

namespace brawl::engine {

/// Reduces the volume before loud passages, so that many loud sounds at the same time aren't distorted. To know the
/// next block of sound before it plays the current one, the limiter delays the sound by one block.
class Limiter {
public:
    static constexpr int kBlockFrames = 126;  ///< frames in a block of sound; a game frame contains seven blocks
    static constexpr float kCeiling = 0.95f;

    /// Expects the next block of sound in `stereoSamples`, and replaces it with the previous block, whose volume is
    /// limited.
    void LimitBlock(float* stereoSamples);

private:
    std::array<float, 2 * kBlockFrames> delayedBlock{};
    float maxGain = 1;  // the highest gain at which the delayed block isn't distorted
    float gain = 1;     // the gain at the beginning of the delayed block
};

}  // namespace brawl::engine
