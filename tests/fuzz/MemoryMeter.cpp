#include "tests/fuzz/MemoryMeter.h"

#include <malloc.h>

#include <algorithm>
#include <cstdlib>
#include <new>

namespace {

// The number of bytes that are in use. It can become negative, because the program also releases memory that was
// allocated before the counting began.
long usedBytes = 0;
long peakBytes = 0;

void CountAllocation(size_t size) {
    usedBytes += long(size);
    peakBytes = std::max(peakBytes, usedBytes);
}

}  // namespace

#if defined(__has_feature)
#if __has_feature(address_sanitizer)
#define BRAWL_HAS_ADDRESS_SANITIZER
#endif
#endif
#if defined(__SANITIZE_ADDRESS__)
#define BRAWL_HAS_ADDRESS_SANITIZER
#endif

#ifdef BRAWL_HAS_ADDRESS_SANITIZER

// The address sanitizer has its own allocator, which can call hooks for each allocation. The hooks also count the
// memory of C libraries.
extern "C" int __sanitizer_install_malloc_and_free_hooks(void (*)(const volatile void*, size_t),
                                                         void (*)(const volatile void*));
extern "C" size_t __sanitizer_get_allocated_size(const volatile void*);

static const int areHooksInstalled =
    __sanitizer_install_malloc_and_free_hooks([](const volatile void*, size_t size) { CountAllocation(size); },
                                              [](const volatile void* memory) {
                                                  if (memory) usedBytes -= long(__sanitizer_get_allocated_size(memory));
                                              });

#else

void* operator new(size_t size) {
    void* memory = std::malloc(std::max<size_t>(size, 1));
    if (!memory) throw std::bad_alloc();
    CountAllocation(malloc_usable_size(memory));
    return memory;
}

void operator delete(void* memory) noexcept {
    if (!memory) return;
    usedBytes -= long(malloc_usable_size(memory));
    std::free(memory);
}

void operator delete(void* memory, size_t) noexcept { operator delete(memory); }

#endif

namespace brawl {

MemoryMeter::MemoryMeter() : bytesAtStart(usedBytes) { peakBytes = usedBytes; }

size_t MemoryMeter::GetPeakBytes() const { return peakBytes - bytesAtStart; }

}  // namespace brawl
