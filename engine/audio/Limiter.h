#pragma once
#include <array>

namespace brawl::engine {

/// Turns the sound down in time, so that many blows at once stay below full scale without being cut off. It knows the
/// next stretch before it plays this one, and delays the sound by one stretch for that.
class Limiter {
public:
    static constexpr int kStretch = 126;  ///< frames; a game frame holds seven
    static constexpr float kCeiling = 0.95f;

    /// `stereo` holds the next stretch, and the one before, limited, afterwards.
    void Run(float* stereo);

private:
    std::array<float, 2 * kStretch> waiting{};
    float need = 1;  // the gain at which `waiting` just fits
    float gain = 1;  // at its beginning
};

}  // namespace brawl::engine
