#pragma once

#include <cstddef>

namespace brawl {

/// Measures how much memory the program uses, in addition to the memory that was in use when this object was created.
/// Counts all memory that C++ code allocates, in all threads.
class MemoryMeter {
public:
    MemoryMeter();
    /// Returns the largest number of bytes that were in use at one time.
    size_t GetPeakBytes() const;

private:
    long bytesAtStart;
};

}  // namespace brawl
