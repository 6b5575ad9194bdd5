#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/script/Lua.h"
#include "game/hotpatch/module/PatchClass.h"

namespace brawl::HotPatch {

/// A patch: a Lua script that replaces methods of the game while it runs. It has its own Lua environment.
/// docs/replacing-methods.md contains an example.
class PatchModule {
public:
    PatchModule();
    ~PatchModule();

    /// Checks the signature and runs the script. Throws an exception if the signature is wrong, if the file isn't a
    /// patch module, or if the script fails.
    void Load(const std::string& bytes);
    const std::vector<PatchClass>& get_classes() const { return classes; }
    const PatchClass* FindClass(const std::string& fullName) const;
    engine::Lua& get_lua() { return *lua; }

private:
    std::unique_ptr<engine::Lua> lua;
    std::vector<PatchClass> classes;
};

}  // namespace brawl::HotPatch
