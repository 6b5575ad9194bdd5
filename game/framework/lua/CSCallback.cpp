#include "game/framework/lua/CSCallback.h"

#include "game/framework/lua/LuaBehaviour.h"

namespace brawl {

CSCallback CSCallback::Get() { return LuaBehaviour::GetLuaEnv()->Table<CSCallback>("CSCallback"); }

bool CSCallback::IsThere(const char* function) { return LuaBehaviour::GetLuaEnv() && Get().Has(function); }

}  // namespace brawl
