/*
 * Produces all random numbers from one shared 64-bit state, which each call of `Next` advances, so
 * the order of calls determines the results.
 */
#include "engine/types/Random.h"

namespace brawl::engine {

static uint64_t state = 0x9e3779b97f4a7c15;

void Random::Seed(int seed) { state = static_cast<uint64_t>(static_cast<int64_t>(seed)); }

uint64_t Random::get_state() { return state; }
void Random::set_state(uint64_t to) { state = to; }

uint64_t Random::Next() {  // the SplitMix64 algorithm, which works well with every seed
    uint64_t z = state += 0x9e3779b97f4a7c15;
    z = (z ^ (z >> 30)) * 0xbf58476d1ce4e5b9;
    z = (z ^ (z >> 27)) * 0x94d049bb133111eb;
    return z ^ (z >> 31);
}

int Random::RangeInt(int low, int high) {
    if (high <= low) return low;
    // Subtracts in 64 bits, because `high - low` can overflow an int. For 3 and 7, the remainder
    // is 0 to 3 and the result 3 to 6.
    uint64_t span = static_cast<uint64_t>(static_cast<int64_t>(high) - low);
    return static_cast<int>(low + static_cast<int64_t>(Next() % span));
}

float Random::Range(float low, float high) {
    // Keeps 24 bits, which a float holds exactly; `high` itself is possible.
    return low + (high - low) * static_cast<float>(Next() >> 40) / static_cast<float>((1 << 24) - 1);
}

Vector3 Random::GetPointInUnitSphere() {
    for (;;) {
        Vector3 point(Range(-1, 1), Range(-1, 1), Range(-1, 1));
        if (point.get_sqrMagnitude() <= 1) return point;
    }
}

}  // namespace brawl::engine
