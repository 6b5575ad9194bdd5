/*
 * Looks up the table "CSCallback" in LuaBehaviour's Lua environment on each call.
 */
#include "game/framework/CSCallback.h"

#include "game/framework/LuaBehaviour.h"

namespace brawl {

CSCallback CSCallback::Get() { return LuaBehaviour::GetLuaEnv()->Table<CSCallback>("CSCallback"); }

}  // namespace brawl
