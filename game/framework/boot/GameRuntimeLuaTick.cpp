/*
 * Lets scripts own ticks through plain numbers. Each LuaTick enters itself in a static map under a
 * new id, and its destructor removes it, so the raw pointers don't outlive their objects.
 */
#include "game/framework/boot/GameRuntimeLuaTick.h"

#include <map>

#include "game/framework/lua/LuaServiceInterfaces.h"

namespace brawl::GameRuntime {

static uint32_t s_next_lua_tick_id_ = 0;
static std::map<uint32_t, LuaTick*> s_tick_dict_;

LuaTick::LuaTick(uint32_t func_id) : func_id_(func_id), lua_tick_id_(++s_next_lua_tick_id_) {
    s_tick_dict_[lua_tick_id_] = this;
}

LuaTick::~LuaTick() { s_tick_dict_.erase(lua_tick_id_); }

// Passes the function's number, not the tick's id, because several ticks can call the same
// function.
void LuaTick::OnTick() { ILuaTickManager::Get().OnTick(func_id_); }
uint32_t LuaTick::GetLuaTickID() const { return lua_tick_id_; }

void LuaTick::DestroyLuaTick(uint32_t lua_tick_id) {
    auto found = s_tick_dict_.find(lua_tick_id);
    if (found == s_tick_dict_.end()) return;
    found->second->Kill();
    s_tick_dict_.erase(found);
}

}  // namespace brawl::GameRuntime
