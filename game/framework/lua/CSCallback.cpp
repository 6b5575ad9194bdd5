/*
 * Looks up the Lua table `CSCallback` through the current Lua environment and tests it for
 * functions.
 */
#include "game/framework/lua/CSCallback.h"

#include "game/framework/lua/LuaBehaviour.h"

namespace brawl {

CSCallback CSCallback::Get() { return LuaBehaviour::GetLuaEnv()->GetGlobalTable<CSCallback>("CSCallback"); }

bool CSCallback::HasFunction(const char* function) {
    // `Get` dereferences the environment, so that is tested first. Without `LuaTable::`, this
    // function would call itself.
    return LuaBehaviour::GetLuaEnv() && Get().LuaTable::HasFunction(function);
}

}  // namespace brawl
