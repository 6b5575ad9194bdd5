#pragma once
#include <cstdint>

#include "engine/types/Vector.h"

namespace brawl::engine {

/// The one random generator. A run with one seed and one input is repeatable on one machine.
class SCRIPT Random {
public:
    SCRIPT static void Seed(int seed);
    /// From `low` up to, not including, `high`.
    SCRIPT static int Whole(int low, int high);
    SCRIPT static float Range(float low, float high);
    SCRIPT static Vector3 InsideUnitSphere();
    static uint64_t Next();
    /// To put back what a draw with a seed of its own changed, so that the run stays repeatable.
    static uint64_t get_state();
    static void set_state(uint64_t to);
};

}  // namespace brawl::engine
