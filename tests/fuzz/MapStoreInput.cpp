#include "servers/maps/MapStore.h"
#include "tests/Folder.h"
#include "tests/fuzz/HostileInput.h"
#include "tests/fuzz/WebInput.h"

namespace brawl {

/// One request to a store that has one map.
void TryMapStore(std::string_view bytes) {
    static const Folder folder("fuzz_maps");
    static MapStore store(folder, 0);
    store.lastId = 1;
    store.totalSize = 0;
    Write(store.PackagePath("1"), "the map");
    Write(store.OwnerPath("1"), "");
    WebAsker::Ask(*store.localListener->server, bytes, {});
    for (const auto& file : std::filesystem::directory_iterator(folder))
        Promise(file.path().extension() == ".zip" || file.path().extension() == ".owner" ||
                    file.path().filename() == ".lock",
                "it writes something else", 0);
}

}  // namespace brawl
