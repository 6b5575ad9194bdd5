/*
 * Connects script functions to the tick system: the tick object is shared with that system, while
 * the script holds just a numeric id to remove it later.
 */
#include "game/framework/boot/LuaTick.h"

#include "game/framework/boot/GameRuntimeLuaTick.h"

namespace brawl {

uint32_t LuaTick::RegLuaTick(uint32_t func_id, uint32_t interval, const std::string& tick_name) {
    auto tick = std::make_shared<GameRuntime::LuaTick>(func_id);
    GameModuleManager::GetModule<ITickSystem>().AddTick(tick, interval, tick_name);
    return tick->GetLuaTickID();
}

void LuaTick::UnRegLuaTick(uint32_t lua_tick_id) { GameRuntime::LuaTick::DestroyLuaTick(lua_tick_id); }

}  // namespace brawl
