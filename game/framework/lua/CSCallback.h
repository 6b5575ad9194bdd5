#pragma once
#include "engine/script/LuaValue.h"
#include "game/hotpatch/binding/Session.h"

namespace brawl {

/// The scripts' table of plain functions that the game calls by name. Looked up afresh each time, so that scripts may
/// replace it.
class CSCallback : public engine::LuaTable {
public:
    using engine::LuaTable::LuaTable;
    static CSCallback Get();
    /// False too in a scene that runs without scripts.
    static bool IsThere(const char* function);

    /// Nothing happens when there is no such function.
    template <class Result = void, class... Arguments>
    static Result CallIfThere(const char* function, const Arguments&... arguments) {
        if (HotPatch::Session patch{"CSCallback", "__Hotfix_CallIfThere"})
            return patch.Run<Result>(function, arguments...);
        if (!IsThere(function)) return Result();
        return Get().CallPlain<Result>(function, arguments...);
    }
};

}  // namespace brawl
