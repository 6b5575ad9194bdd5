#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/script/LuaValue.h"

namespace brawl::HotPatch {

/// An annotation of a class or function, for example `ReplaceFunction("HealthHandler", "__Hotfix_Die")`.
struct Annotation {
    std::string FullName;  ///< for example "HotPatch.ReplaceFunction"
    std::vector<std::string> arguments;
};

struct PatchMethod {
    std::string name;
    engine::LuaFunction function;  ///< nil if the annotated value isn't a function
    std::vector<Annotation> annotations;
};

/// A class that a patch module declares, with its functions in the order of their declaration.
struct PatchClass {
    std::string FullName;
    engine::LuaTable table;
    std::vector<Annotation> annotations;
    std::vector<PatchMethod> methods;
    /// Slots whose original methods the patch wants to call, for example "__Hotfix_Die".
    std::vector<std::string> holders;

    const PatchMethod* FindMethod(const std::string& method) const;
};

}  // namespace brawl::HotPatch
