#pragma once
#include "game/framework/boot/TickSystem.h"

namespace brawl::GameRuntime {

/// Counts milliseconds for the tick system. It never runs backwards.
class Timer : public ITimer {
public:
    Timer();
    void Start();
    void Update();
    uint64_t GetTime() override;
    /// Between the last two updates that saw time advance.
    uint64_t GetElapseTime() override;

private:
    uint64_t last_update_time_ = 0;
    uint64_t elapse_time_ = 0;
};

}  // namespace brawl::GameRuntime
