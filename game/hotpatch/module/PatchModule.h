#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/script/Lua.h"
#include "game/hotpatch/module/PatchClass.h"

namespace brawl::HotPatch {

/// A script that changes the program while it runs, in an environment of its own. docs/replacing-methods.md shows one.
class PatchModule {
public:
    PatchModule();
    ~PatchModule();

    /// Checks the signature and runs the text. Throws when it isn't signed, no module, or fails.
    void Load(const std::string& bytes);
    const std::vector<PatchClass>& get_classes() const { return classes; }
    const PatchClass* Find(const std::string& fullName) const;
    engine::Lua& get_lua() { return *lua; }

private:
    std::unique_ptr<engine::Lua> lua;
    std::vector<PatchClass> classes;
};

}  // namespace brawl::HotPatch
