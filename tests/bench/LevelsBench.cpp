// Milliseconds for writing and reading a level of so many objects; tests/bench/levels compares them.

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <vector>

#include "game/editor/files/LevelFile.h"
#include "tests/editor/SampleLevels.h"

using namespace brawl::LevelEditor;

namespace {

/// The middle of many runs after a warm-up.
template <class Action>
double Milliseconds(Action action) {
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
    CustomLevel level = ManyObjects(std::atoi(arguments[1]));
    std::string bytes = WriteLevel(level);
    if (*ReadLevel(bytes) != level) return 1;
    size_t total = 0;
    std::printf("write %.4f\n", Milliseconds([&] { total += WriteLevel(level).size(); }));
    std::printf("read %.4f\n", Milliseconds([&] { total += ReadLevel(bytes)->PlacedObjects.size(); }));
    return total == 0;
}
