#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/script/LuaValue.h"

namespace brawl::HotPatch {

/// What a patch module says about one of its classes or functions: `ReplaceFunction("HealthHandler", "__Hotfix_Die")`.
struct Annotation {
    std::string FullName;  ///< "HotPatch.ReplaceFunction"
    std::vector<std::string> arguments;
};

struct PatchMethod {
    std::string name;
    engine::LuaFunction function;  ///< nil when something else was declared as one
    std::vector<Annotation> annotations;
};

/// A class of the patch module, with its members in the order of their declaration.
struct PatchClass {
    std::string FullName;
    engine::LuaTable table;
    std::vector<Annotation> annotations;
    std::vector<PatchMethod> methods;
    std::vector<std::string> holders;  ///< fields that want the method as it was: "__Hotfix_Die"

    const PatchMethod* Find(const std::string& method) const;
};

}  // namespace brawl::HotPatch
