#include "game/framework/debug/FpsCounter.h"

#include "game/framework/boot/Log.h"

namespace brawl::GameRuntime {

FpsCounter::FpsCounter(float updateInterval) { set_UpdateInterval(updateInterval); }

float FpsCounter::get_UpdateInterval() { return update_interval_; }

void FpsCounter::set_UpdateInterval(float to) {
    if (to <= 0) return Log::Error("Update interval is invalid.");
    update_interval_ = to;
    Reset();
}

float FpsCounter::get_CurrentFps() { return current_fps_; }

void FpsCounter::Update(float, float unscaledElapsedSeconds) {
    ++frame_count_;
    accumulator_ += unscaledElapsedSeconds;
    time_left_ -= unscaledElapsedSeconds;
    if (time_left_ > 0) return;
    current_fps_ = accumulator_ > 0 ? static_cast<float>(frame_count_) / accumulator_ : 0;
    frame_count_ = 0;
    accumulator_ = 0;
    time_left_ += update_interval_;
}

void FpsCounter::Reset() {
    current_fps_ = 0;
    frame_count_ = 0;
    accumulator_ = 0;
    time_left_ = 0;
}

}  // namespace brawl::GameRuntime
