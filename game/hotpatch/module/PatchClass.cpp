/*
 * Searches the functions in the order of their declaration, so the first duplicate name wins.
 */
#include "game/hotpatch/module/PatchClass.h"

namespace brawl::HotPatch {

const PatchMethod* PatchClass::FindMethod(const std::string& method) const {
    for (const PatchMethod& patchMethod : methods)
        if (patchMethod.name == method) return &patchMethod;
    return nullptr;
}

}  // namespace brawl::HotPatch
