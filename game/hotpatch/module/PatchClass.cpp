#include "game/hotpatch/module/PatchClass.h"

namespace brawl::HotPatch {

const PatchMethod* PatchClass::Find(const std::string& method) const {
    for (const PatchMethod& known : methods)
        if (known.name == method) return &known;
    return nullptr;
}

}  // namespace brawl::HotPatch
