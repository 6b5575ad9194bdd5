#pragma once
#include <cstdint>

#include "engine/types/Vector.h"

namespace brawl::engine {

/// The random number generator of the whole game. With the same seed and the same input, a run can be repeated exactly
/// on the same machine.
class SCRIPT Random {
public:
    SCRIPT static void Seed(int seed);
    /// Returns a random integer from `low` up to `high - 1`, or `low` if the range is empty.
    SCRIPT static int RangeInt(int low, int high);
    SCRIPT static float Range(float low, float high);
    SCRIPT static Vector3 InsideUnitSphere();
    static uint64_t Next();
    /// The generator's state. Code that draws numbers with its own seed restores the state afterwards, so that the run
    /// stays repeatable.
    static uint64_t get_state();
    static void set_state(uint64_t to);
};

}  // namespace brawl::engine
