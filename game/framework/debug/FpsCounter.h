#pragma once

namespace brawl::GameRuntime {

/// Measures the frames per second of real time. The result is updated after each interval.
class FpsCounter {
public:
    explicit FpsCounter(float updateInterval);

    float get_UpdateInterval();
    void set_UpdateInterval(float to);
    float get_CurrentFps();

    void Update(float elapsedSeconds, float unscaledElapsedSeconds);
    void Reset();

private:
    float update_interval_ = 0;
    float current_fps_ = 0;
    int frame_count_ = 0;
    float accumulator_ = 0;
    float time_left_ = 0;
};

}  // namespace brawl::GameRuntime
