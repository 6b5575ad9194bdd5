#pragma once
#include "game/framework/boot/TickSystem.h"

namespace brawl::GameRuntime {

/// Calls a Lua function at regular intervals. The number `func_id` tells the scripts which function to call.
class LuaTick : public GameTick {
public:
    explicit LuaTick(uint32_t func_id);
    ~LuaTick() override;
    void OnTick() override;
    /// Returns the id for `DestroyLuaTick`. The first tick of the program has the id 1.
    uint32_t GetLuaTickID() const;
    /// Stops a tick. Does nothing if there is no tick with this id.
    static void DestroyLuaTick(uint32_t lua_tick_id);

private:
    uint32_t func_id_;
    uint32_t lua_tick_id_;
};

}  // namespace brawl::GameRuntime
