#pragma once
#include <set>
#include <string>

#include "engine/types/Replacement.h"
#include "game/hotpatch/module/PatchModule.h"

namespace brawl::HotPatch {

/// Connects the functions of a patch module with the methods that they replace, as their annotations say:
/// - `ReplaceType(class)` on a patch class names the class that it patches;
/// - `ReplaceFunction()` on a function replaces the method of the same name; it may name a slot ("__Hotfix_Hit_1"),
///   another class, or both;
/// - `PlatformAttribute(name)` on either leaves it out on other platforms;
/// - `AutoCallMethod()` on a patch class has its `Init` called after the binding, and its `Release` at the end.
/// What can't be bound is logged and left out.
class HotfixTypeMethodBinding {
public:
    static void Init(const PatchModule& module);
    static void Release(const PatchModule& module);

private:
    /// Which method a function replaces. Empty when it replaces none.
    struct Target {
        const engine::Type* type = nullptr;
        std::string slot;
        bool isMarked = false;
    };

    static Target GetReplaceFunction(const PatchMethod& method);
    static void Bind(const PatchClass& patch, const PatchMethod& method, const engine::Type* usual);
    static void SetReflectFieldValue(const PatchClass& patch, const engine::Type& type, const engine::Method& slot,
                                     const engine::Replacement& bridge);
    static void InvokeCustomAttributeMethod(const PatchModule& module, const std::string& method);

    static std::set<const engine::Method*> _AllTypeFields;  // whose slots are filled
};

}  // namespace brawl::HotPatch
