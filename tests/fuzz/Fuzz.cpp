#include <cstddef>
#include <cstdint>

#include "tests/fuzz/HostileInput.h"

// The fuzzer calls this function for each input. CMakeLists.txt defines FUZZ_TEST as the name of a function in
// HostileInput.h.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    brawl::FUZZ_TEST({reinterpret_cast<const char*>(data), size});
    return 0;
}
