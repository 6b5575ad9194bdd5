#pragma once
#include "game/framework/boot/TickSystem.h"

namespace brawl::GameRuntime {

/// Measures time for the tick system in milliseconds. Each frame counts as 20 ms, whatever the speed of the game is.
class Timer : public ITimer {
public:
    Timer();
    void Start();
    void Update();
    uint64_t GetTime() override;
    /// Returns the time between the last two updates, in milliseconds. Repeated updates in the same frame are ignored.
    uint64_t GetElapseTime() override;

private:
    uint64_t last_update_time_ = 0;
    uint64_t elapse_time_ = 0;
};

}  // namespace brawl::GameRuntime
