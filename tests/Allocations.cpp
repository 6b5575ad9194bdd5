#include "tests/Allocations.h"

#include <cstdlib>
#include <new>

static thread_local int64_t allocations = 0;

int64_t brawl::GetAllocationCount() { return allocations; }

// The following functions replace the standard ones in the whole program, so that allocations are counted. The other
// forms of `new` and `delete` call these functions, except for the forms for over-aligned types.
void* operator new(size_t size) {
    ++allocations;
    if (void* memory = std::malloc(size ? size : 1)) return memory;
    throw std::bad_alloc();
}
void* operator new(size_t size, const std::nothrow_t&) noexcept {
    ++allocations;
    return std::malloc(size ? size : 1);
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, size_t) noexcept { std::free(memory); }
