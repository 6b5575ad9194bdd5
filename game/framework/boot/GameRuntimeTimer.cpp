/*
 * Turns the engine's frame counter into a millisecond clock, so skipped updates still count:
 * updates at frames 3 and 5 read 60 and 100, which gives an elapsed time of 40.
 */
#include "game/framework/boot/GameRuntimeTimer.h"

#include "game/Engine.h"

namespace brawl::GameRuntime {

Timer::Timer() = default;

void Timer::Start() {
    last_update_time_ = GetTime();
    elapse_time_ = 0;
}

void Timer::Update() {
    uint64_t now = GetTime();
    if (now <= last_update_time_) return;
    elapse_time_ = now - last_update_time_;
    last_update_time_ = now;
}

uint64_t Timer::GetTime() { return static_cast<uint64_t>(Time::get_frameCount()) * 20; }
uint64_t Timer::GetElapseTime() { return elapse_time_; }

}  // namespace brawl::GameRuntime
