#pragma once
#include <cstdint>

namespace brawl {

/// Returns how many times this thread has allocated memory with `new`, including calls by libraries.
int64_t GetAllocationCount();

}  // namespace brawl
