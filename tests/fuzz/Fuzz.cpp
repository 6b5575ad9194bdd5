#include <cstddef>
#include <cstdint>

#include "tests/fuzz/HostileInput.h"

// Called by the fuzzer for each input. FUZZ_TEST is the name of a function in HostileInput.h; see CMakeLists.txt.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    brawl::FUZZ_TEST({reinterpret_cast<const char*>(data), size});
    return 0;
}
