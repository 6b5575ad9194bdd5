#pragma once
#include <cstdint>

namespace brawl::bench {

/// How often the program, its libraries included, has asked `new` for memory.
int64_t Allocations();

}  // namespace brawl::bench
