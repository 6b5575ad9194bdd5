#include "tests/bench/frames/FrameTimer.h"

#include <fmt/format.h>

#include <algorithm>
#include <ctime>
#include <numeric>

#include "tests/Allocations.h"
#include "tests/bench/Box2DWorldCopy.h"

namespace brawl::bench {
namespace {

/// Returns the processor time that this thread has used so far.
double GetMicroseconds() {
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) * 1e6 + static_cast<double>(time.tv_nsec) * 1e-3;
}

double GetAverage(const std::vector<double>& values) {
    return std::accumulate(values.begin(), values.end(), 0.0) / static_cast<double>(values.size());
}

}  // namespace

FrameTimer::FrameTimer() {}
FrameTimer::~FrameTimer() {}

// Stores how long the last frame took, and starts the measurement of the next frame.
void FrameTimer::LateUpdate() {
    if (frameStart > 0) {
        frameTimes.push_back(GetMicroseconds() - frameStart);
        allocations += GetAllocationCount() - allocationsAtStart;
        double stepStart = GetMicroseconds();
        worldCopy->Step();
        box2DTimes.push_back(GetMicroseconds() - stepStart);
    }
    if (!worldCopy || !worldCopy->HasSameObjectsAsOriginal()) worldCopy = std::make_unique<Box2DWorldCopy>();
    worldCopy->CopyPositionsAndVelocities();
    allocationsAtStart = GetAllocationCount();
    frameStart = GetMicroseconds();
}

void FrameTimer::PrintResult(const std::string& sceneDescription) {
    constexpr double kRealFrameTime = 20000;  // microseconds
    double frameTime = GetAverage(frameTimes);
    // tests/bench/patchable reads this line. Its columns are separated by two spaces.
    fmt::print("{:<36} {:7.0f} us per frame  {:5.0f} times real time  {:5.2f} times Box2D alone  {:.1f} allocations\n",
               sceneDescription, frameTime, kRealFrameTime / frameTime, frameTime / GetAverage(box2DTimes),
               static_cast<double>(allocations) / static_cast<double>(frameTimes.size()));
    std::fflush(stdout);
}

}  // namespace brawl::bench
