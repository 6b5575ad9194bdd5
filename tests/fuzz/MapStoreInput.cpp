/*
 * Sends a request to a map store that lives as long as the process, then checks which kinds of
 * files are in its folder.
 */
#include "servers/maps/MapStore.h"
#include "tests/TemporaryFolder.h"
#include "tests/fuzz/FakeHttpConnection.h"
#include "tests/fuzz/HostileInput.h"

namespace brawl {

/// Sends one HTTP request to a map server that contains one map.
void TestMapStore(std::string_view httpRequest) {
    static const TemporaryFolder folder("fuzz_maps");
    static MapStore store(folder, 0);
    // The store and its folder are shared by all inputs, so the counters and map 1 are restored
    // before each request.
    store.lastId = 1;
    store.totalSize = 0;
    WriteFile(store.PackagePath("1"), "the map");
    WriteFile(store.OwnerFilePath("1"), "");
    HttpServerAccess::AnswerRequest(*store.localListener->server, httpRequest, {});
    for (const auto& file : std::filesystem::directory_iterator(folder))
        AbortUnless(file.path().extension() == ".zip" || file.path().extension() == ".owner" ||
                        file.path().filename() == ".lock",
                    "the map server has written an unexpected file", 0);
}

}  // namespace brawl
