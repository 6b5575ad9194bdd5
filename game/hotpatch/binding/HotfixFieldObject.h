#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/script/LuaValue.h"
#include "engine/types/Replacement.h"

namespace brawl::HotPatch {

using engine::LuaValue;

/// Gives a patch access to the original code of a method that it has replaced:
///
///     original:Invoke(self, damage / 2)
///
/// During this call, the method isn't replaced, even if other code calls it. If the original code throws an exception,
/// it is logged and the result is nil. If the patch returns this nil, the caller of the method gets the exception.
class HotfixFieldObject {
public:
    static constexpr const char* FullName = "HotPatch.HotfixFieldObject";
    static constexpr const char* HotfixMethodPrefixText = "__Hotfix_";

    /// `type` is the class that declares the method.
    HotfixFieldObject(const engine::Type& type, const engine::Method& method, engine::Replacement replacement,
                      engine::LuaMachine& machine);

    /// Replaces a method by a Lua function. `slot` is the method's name for patches, for example "__Hotfix_Die".
    /// `functionName` is only used in the log. If the slot or the function doesn't exist, an error is logged and the
    /// result is null.
    static std::shared_ptr<HotfixFieldObject> ReplaceMethod(const std::string& typeName, const std::string& slot,
                                                            const std::string& functionName,
                                                            engine::LuaFunction function);

    /// Restores the original method. The next call of `Run` or `Invoke` replaces it again.
    SCRIPT void Release();
    /// Calls a function, and restores the original method during the call.
    SCRIPT LuaValue Run(engine::LuaFunction callback);
    /// Calls the original code of the method. `obj` is nil for a static method.
    SCRIPT LuaValue Invoke(LuaValue obj, LuaValue p1 = {}, LuaValue p2 = {}, LuaValue p3 = {}, LuaValue p4 = {},
                           LuaValue p5 = {}, LuaValue p6 = {}, LuaValue p7 = {}, LuaValue p8 = {}, LuaValue p9 = {},
                           LuaValue p10 = {}, LuaValue p11 = {}, LuaValue p12 = {});

private:
    /// Restores the original method, runs `call`, and replaces the method again. Returns the result of `call`.
    template <class Call>
    LuaValue CallWithOriginalMethod(const Call& call);

    const engine::Type& type;
    const engine::Method& method;  // the replaced method
    engine::Replacement replacement;
    engine::LuaMachine& machine;
};

}  // namespace brawl::HotPatch
