#pragma once

#include <cstddef>

namespace brawl {

/// The most memory that was in use at one time since it was made, beyond what was in use then. Counts C++ allocations
/// of the whole program.
class MemoryMeter {
public:
    MemoryMeter();
    size_t Peak() const;

private:
    long before;
};

}  // namespace brawl
