// Measures how many milliseconds it takes to write and read a level: levels_bench OBJECT_COUNT. Used by
// tests/bench/levels.

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <vector>

#include "game/editor/files/LevelFile.h"
#include "tests/editor/SampleLevels.h"

using namespace brawl::LevelEditor;

namespace {

/// Calls `action` 50 times to fill the caches. Then returns the median time of 101 further calls.
template <class Action>
double MeasureMilliseconds(Action action) {
    for (int i = 0; i < 50; i++) action();
    std::vector<double> times;
    for (int i = 0; i < 101; i++) {
        auto start = std::chrono::steady_clock::now();
        action();
        times.push_back(std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
    }
    std::ranges::sort(times);
    return times[times.size() / 2];
}

}  // namespace

int main(int, char** arguments) {
    CustomLevel level = CreateLevelWithObjects(std::atoi(arguments[1]));
    std::string bytes = WriteLevel(level);
    if (*ReadLevel(bytes) != level) return 1;
    size_t total = 0;
    std::printf("write %.4f\n", MeasureMilliseconds([&] { total += WriteLevel(level).size(); }));
    std::printf("read %.4f\n", MeasureMilliseconds([&] { total += ReadLevel(bytes)->PlacedObjects.size(); }));
    return total == 0;
}
