#pragma once
#include <cstdint>
#include <string>

#include "engine/types/Script.h"

namespace brawl {

/// Lets scripts be called again and again.
class SCRIPT LuaTick {
public:
    /// Every `interval` milliseconds, the scripts' "TickSystem" gets `func_id`. Returns the tick's own id.
    SCRIPT static uint32_t RegLuaTick(uint32_t func_id, uint32_t interval, const std::string& tick_name);
    SCRIPT static void UnRegLuaTick(uint32_t lua_tick_id);
};

}  // namespace brawl
