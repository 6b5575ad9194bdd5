#pragma once
#include "game/framework/boot/TickSystem.h"

namespace brawl::GameRuntime {

/// Calls a Lua function at regular intervals, until `DestroyLuaTick` is called. The number `func_id` tells the scripts
/// which function to call.
class LuaTick : public GameTick {
public:
    explicit LuaTick(uint32_t func_id);
    ~LuaTick() override;
    void OnTick() override;
    /// Returns the id of this object for `DestroyLuaTick`. The ids begin with 1.
    uint32_t GetLuaTickID() const;
    /// Ends the regular calls of the object with this id. Does nothing if there is no such object.
    static void DestroyLuaTick(uint32_t lua_tick_id);

private:
    uint32_t func_id_;
    uint32_t lua_tick_id_;
};

}  // namespace brawl::GameRuntime
