#include "tests/fuzz/MemoryMeter.h"

#include <malloc.h>

#include <algorithm>
#include <cstdlib>
#include <new>

namespace {

long inUse = 0;  // may start below zero: what was there before is freed too
long peak = 0;

void Count(size_t size) {
    inUse += long(size);
    peak = std::max(peak, inUse);
}

}  // namespace

#if defined(__has_feature)
#if __has_feature(address_sanitizer)
#define BRAWL_SANITIZER_COUNTS
#endif
#endif
#if defined(__SANITIZE_ADDRESS__)
#define BRAWL_SANITIZER_COUNTS
#endif

#ifdef BRAWL_SANITIZER_COUNTS

// The sanitizer has its own allocator and tells about it; this also counts the memory of C libraries.
extern "C" int __sanitizer_install_malloc_and_free_hooks(void (*)(const volatile void*, size_t),
                                                         void (*)(const volatile void*));
extern "C" size_t __sanitizer_get_allocated_size(const volatile void*);

static const int hooked =
    __sanitizer_install_malloc_and_free_hooks([](const volatile void*, size_t size) { Count(size); },
                                              [](const volatile void* memory) {
                                                  if (memory) inUse -= long(__sanitizer_get_allocated_size(memory));
                                              });

#else

void* operator new(size_t size) {
    void* memory = std::malloc(std::max<size_t>(size, 1));
    if (!memory) throw std::bad_alloc();
    Count(malloc_usable_size(memory));
    return memory;
}

void operator delete(void* memory) noexcept {
    if (!memory) return;
    inUse -= long(malloc_usable_size(memory));
    std::free(memory);
}

void operator delete(void* memory, size_t) noexcept { operator delete(memory); }

#endif

namespace brawl {

MemoryMeter::MemoryMeter() : before(inUse) { peak = inUse; }

size_t MemoryMeter::Peak() const { return peak - before; }

}  // namespace brawl
