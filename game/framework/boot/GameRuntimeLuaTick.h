#pragma once
#include "game/framework/boot/TickSystem.h"

namespace brawl::GameRuntime {

/// A tick that calls a function of the scripts, which know it by a number of their own.
class LuaTick : public GameTick {
public:
    explicit LuaTick(uint32_t func_id);
    ~LuaTick() override;
    void OnTick() override;
    /// From 1 on, in the order of creation.
    uint32_t GetLuaTickID() const;
    /// An unknown id does nothing.
    static void DestroyLuaTick(uint32_t lua_tick_id);

private:
    uint32_t func_id_;
    uint32_t lua_tick_id_;
};

}  // namespace brawl::GameRuntime
