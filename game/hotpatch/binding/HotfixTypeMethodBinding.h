#pragma once
#include <set>
#include <string>

#include "engine/types/Replacement.h"
#include "game/hotpatch/module/PatchModule.h"

namespace brawl::HotPatch {

/// Replaces methods of the game by the functions of a patch module. The annotations in the module say which ones:
/// - `ReplaceType(class)` on a patch class sets the game class whose methods are replaced.
/// - `ReplaceFunction()` on a function replaces the method with the same name. Arguments can set another slot
///   ("__Hotfix_Hit_1"), another class, or both.
/// - `PlatformAttribute(name)` limits a class or function to a platform.
/// - `AutoCallMethod()` on a patch class calls its function `Init` after all methods were replaced, and `Release` when
///   the patch is removed.
///
/// Functions that can't replace a method are skipped, and an error is logged.
class HotfixTypeMethodBinding {
public:
    static void Init(const PatchModule& module);
    static void Release(const PatchModule& module);

private:
    /// The method that a function of the patch replaces. `isMarked` is false if it replaces none.
    struct Target {
        const engine::Type* type = nullptr;
        std::string slot;
        bool isMarked = false;
    };

    static Target GetReplaceFunction(const PatchMethod& method);
    static void ReplaceMethod(const PatchClass& patch, const PatchMethod& method,
                              const engine::Type* defaultTargetClass);
    static void SetReflectFieldValue(const PatchClass& patch, const engine::Type& type,
                                     const engine::Method& replacedMethod);
    static void InvokeCustomAttributeMethod(const PatchModule& module, const std::string& methodName);

    static std::set<const engine::Method*> _AllTypeFields;  // methods that `Init` has replaced
};

}  // namespace brawl::HotPatch
