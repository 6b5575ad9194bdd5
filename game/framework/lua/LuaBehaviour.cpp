#include "game/framework/lua/LuaBehaviour.h"

#include "game/framework/boot/GameEntry.h"
#include "game/framework/lua/LuaComponent.h"

namespace brawl {

static Ref<engine::Lua> ownEnvironment;

Ref<engine::Lua> LuaBehaviour::GetLuaEnv() { return GameEntry::Lua ? GameEntry::Lua->GetLuaEnv() : ownEnvironment; }
void LuaBehaviour::SetLuaEnv(Ref<engine::Lua> to) { ownEnvironment = to; }

}  // namespace brawl
