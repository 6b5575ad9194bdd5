#pragma once
#include <cstdint>

namespace brawl {

/// How often this thread, libraries included, has asked `new` for memory.
int64_t Allocations();

}  // namespace brawl
