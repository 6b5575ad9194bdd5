#pragma once
#include <memory>
#include <string>

#include "game/hotpatch/module/HotfixLoader.h"
#include "game/hotpatch/module/PatchModule.h"

namespace brawl::HotPatch {

/// Starts and removes the patch module. There can be only one module at a time.
class HotfixRunner {
public:
    /// Loads a module and replaces the methods that it names. If the module can't be loaded, an error is logged and the
    /// game stays unchanged. In both cases, further calls do nothing until `ReleaseAll` is called.
    static void Init(IHotfixLoad* resLoad = nullptr);
    /// Removes the module and restores all original methods.
    static void ReleaseAll();
    /// Replaces a single method by a Lua function, or restores the original method if `info` is nil. If there is no
    /// method with this slot, an error is logged and the result is false.
    static bool ReplaceField(const engine::Type& type, const std::string& fieldName, engine::LuaFunction info);

    /// Returns the module, even if it couldn't be loaded. Returns null before `Init` and after `ReleaseAll`.
    static PatchModule* get_appdomain();

private:
    static void CallMainClassFunction(const char* functionName);
    static std::shared_ptr<PatchModule> appdomain;
    static engine::LuaTable _hotfixDllRefType;  // the table of the module's main class
};

}  // namespace brawl::HotPatch
