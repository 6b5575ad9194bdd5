#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/script/LuaValue.h"
#include "engine/types/Replacement.h"

namespace brawl::HotPatch {

using engine::LuaValue;

/// A patched method as it was, for its replacement to call:
///
///     original:Invoke(self, damage / 2)
///
/// Meanwhile the method is not patched, whoever calls it. What it raises is logged and gives nil.
class HotfixFieldObject {
public:
    static constexpr const char* FullName = "HotPatch.HotfixFieldObject";
    static constexpr const char* HotfixMethodPrefixText = "__Hotfix_";

    /// `type` declares the method.
    HotfixFieldObject(const engine::Type& type, const engine::Method& method, engine::Replacement bridge,
                      engine::LuaMachine& machine);

    /// Binds a slot by hand: `function`, called `name` in the patch, takes the method's place. Empty, with an error in
    /// the log, when there is no such slot or no function.
    static std::shared_ptr<HotfixFieldObject> Bind(const std::string& type, const std::string& slot,
                                                   const std::string& name, engine::LuaFunction function);

    /// The method is no longer patched, until `Run` or `Invoke` are used again.
    SCRIPT void Release();
    /// Runs a function while the method is as it was.
    SCRIPT LuaValue Run(engine::LuaFunction callback);
    /// `obj` is nil for a static method.
    SCRIPT LuaValue Invoke(LuaValue obj, LuaValue p1 = {}, LuaValue p2 = {}, LuaValue p3 = {}, LuaValue p4 = {},
                           LuaValue p5 = {}, LuaValue p6 = {}, LuaValue p7 = {}, LuaValue p8 = {}, LuaValue p9 = {},
                           LuaValue p10 = {});

private:
    template <class Call>
    LuaValue Unpatched(const Call& call);

    const engine::Type& type;
    const engine::Method& method;  // and its slot
    engine::Replacement bridge;
    engine::LuaMachine& machine;
};

}  // namespace brawl::HotPatch
