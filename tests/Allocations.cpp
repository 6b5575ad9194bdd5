#include "tests/Allocations.h"

#include <cstdlib>
#include <new>

static thread_local int64_t allocations = 0;

int64_t brawl::Allocations() { return allocations; }

// These replace the standard ones everywhere; the other forms call them.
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
