#pragma once
#include <cstdint>
#include <string>

#include "engine/types/Script.h"

namespace brawl {

/// Calls Lua functions at regular intervals.
class SCRIPT LuaTick {
public:
    /// Calls the function `OnTick` of the Lua table "TickSystem" every `interval` milliseconds, with `func_id` as
    /// argument. Returns an id for `UnRegLuaTick`.
    SCRIPT static uint32_t RegLuaTick(uint32_t func_id, uint32_t interval, const std::string& tick_name);
    SCRIPT static void UnRegLuaTick(uint32_t lua_tick_id);
};

}  // namespace brawl
