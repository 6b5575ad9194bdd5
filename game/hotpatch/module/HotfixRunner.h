#pragma once
#include <memory>
#include <string>

#include "game/hotpatch/module/HotfixLoader.h"
#include "game/hotpatch/module/PatchModule.h"

namespace brawl::HotPatch {

/// Starts the patch module and takes it back, with all that it replaced. There is at most one.
class HotfixRunner {
public:
    /// Does nothing while a module is running. One that can't be loaded leaves the game unpatched.
    static void Init(IHotfixLoad* resLoad = nullptr);
    static void ReleaseAll();
    /// Binds one slot to a function, or clears it; false, with an error in the log, when there is no such slot.
    static bool ReplaceField(const engine::Type& type, const std::string& fieldName, engine::LuaFunction info);

    /// The module; null before `Init` and after `ReleaseAll`.
    static PatchModule* get_appdomain();

private:
    static void CallEntry(const char* method);
    static std::shared_ptr<PatchModule> appdomain;
    static engine::LuaTable _hotfixDllRefType;  // an object of the entry class
};

}  // namespace brawl::HotPatch
