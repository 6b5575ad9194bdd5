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
};

}  // namespace brawl::engine
