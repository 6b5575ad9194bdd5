/*
 * Measures the processor time and the allocations of game frames, and compares them with one step
 * of a bare world that holds the same bodies. Each LateUpdate ends one measurement and begins the
 * next, and Report prints the averages.
 */
#include "tests/bench/frames/Stopwatch.h"

#include <fmt/format.h>

#include <algorithm>
#include <ctime>
#include <numeric>

#include "tests/Allocations.h"
#include "tests/bench/BareWorld.h"

namespace brawl::bench {
namespace {

double Microseconds() {
    timespec now;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return static_cast<double>(now.tv_sec) * 1e6 + static_cast<double>(now.tv_nsec) * 1e-3;
}

double Mean(const std::vector<double>& values) {
    return std::accumulate(values.begin(), values.end(), 0.0) / static_cast<double>(values.size());
}

}  // namespace

Stopwatch::Stopwatch() {}
Stopwatch::~Stopwatch() {}

void Stopwatch::LateUpdate() {
    // The first call only prepares, because no frame has begun yet.
    if (began > 0) {
        frames.push_back(Microseconds() - began);
        allocations += Allocations() - allocationsBefore;
        double before = Microseconds();
        bare->Step();
        steps.push_back(Microseconds() - before);
    }
    if (!bare || !bare->Fits()) bare = std::make_unique<BareWorld>();
    bare->Match();
    // Both start values are read last, so that the stopwatch's own work doesn't count towards the
    // next frame.
    allocationsBefore = Allocations();
    began = Microseconds();
}

void Stopwatch::Report(const std::string& scene) {
    constexpr double kFrame = 20000;
    // Needs at least two earlier calls of LateUpdate, because the first one stores no frame.
    double frame = Mean(frames), step = Mean(steps);
    fmt::print(
        "{:<36} {:7.0f} us a frame  {:5.0f} times real time  {:5.2f} times the bare solver  {:.1f} allocations\n",
        scene, frame, kFrame / frame, frame / step,
        static_cast<double>(allocations) / static_cast<double>(frames.size()));
    std::fflush(stdout);
}

}  // namespace brawl::bench
