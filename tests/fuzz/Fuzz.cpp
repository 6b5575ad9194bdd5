#include <cstddef>
#include <cstdint>

#include "tests/fuzz/HostileInput.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    brawl::TRY({reinterpret_cast<const char*>(data), size});
    return 0;
}
