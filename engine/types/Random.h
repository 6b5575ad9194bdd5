#pragma once
#include <cstdint>

#include "engine/types/Vector.h"

namespace brawl::engine {

/// The random number generator for the whole game. With the same seed and the same input, a game always runs in exactly
/// the same way on the same computer.
class SCRIPT Random {
public:
    SCRIPT static void Seed(int seed);
    /// Returns a random integer from `low` to `high - 1`, or `low` if the range is empty.
    SCRIPT static int RangeInt(int low, int high);
    SCRIPT static float Range(float low, float high);
    SCRIPT static Vector3 GetPointInUnitSphere();
    static uint64_t Next();
    /// The internal state of the generator. Code that temporarily uses its own seed must restore this state afterwards,
    /// so that the random numbers of the game don't change.
    static uint64_t get_state();
    static void set_state(uint64_t to);
};

}  // namespace brawl::engine
