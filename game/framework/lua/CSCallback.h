#pragma once
#include "engine/script/LuaValue.h"
#include "game/framework/util/TemplateReplacement.h"

namespace brawl {

/// The Lua table "CSCallback" with functions that the game calls by name. Don't store the result of `Get`, because
/// scripts may replace the table.
class CSCallback : public engine::LuaTable {
public:
    using engine::LuaTable::LuaTable;
    static CSCallback Get();
    /// Returns whether the table contains this function. Returns false if the scene runs without scripts.
    static bool HasFunction(const char* function);

    /// Calls a function of the table. If the function doesn't exist, nothing happens, and the result is a default
    /// value.
    template <class Result = void, class... Arguments>
    static Result CallIfDefined(const char* function, const Arguments&... arguments) {
        if (HotPatch::TemplateReplacement patch{"CSCallback", "__Hotfix_CallIfDefined"})
            return patch.Run<Result>(function, arguments...);
        if (!HasFunction(function)) return Result();
        return Get().CallWithoutSelf<Result>(function, arguments...);
    }
};

}  // namespace brawl
