// Compares the engine's main loop with a simple loop of virtual calls. Both update the same 10,000 components.
#include <fmt/format.h>

#include <algorithm>
#include <chrono>
#include <vector>

#include "engine/scene/Loop.h"
#include "engine/scene/Scene.h"
#include "tests/bench/loop/Counter.h"

namespace brawl::bench {

Counter::Counter() {}
void Counter::Update() { ++updateCount; }

}  // namespace brawl::bench

using namespace brawl;
using namespace brawl::engine;

template <class Action>
static double MeasureMicroseconds(const Action& action) {
    auto start = std::chrono::steady_clock::now();
    action();
    return std::chrono::duration<double, std::micro>(std::chrono::steady_clock::now() - start).count();
}

// Takes a copy, because sorting must not change the caller's list. With 1001 values, index 500 is
// the exact middle.
static double GetMedian(std::vector<double> values) {
    std::ranges::sort(values);
    return values[values.size() / 2];
}

int main() {
    std::vector<Component*> components;
    for (int i = 0; i < 10000; ++i) components.push_back(Scene::New("object")->AddComponent<bench::Counter>().get());
    // Runs one frame before the measurement, so that any work for the first frame of the new
    // components isn't counted.
    Loop::RunFrame();

    std::vector<double> loopTimes, simpleTimes;
    // Measures both loops in turns, so that a slow phase of the machine affects both medians
    // alike.
    for (int i = 0; i < 1001; ++i) {
        loopTimes.push_back(MeasureMicroseconds(Loop::RunFrame));
        simpleTimes.push_back(MeasureMicroseconds([&] {
            // Calls through the base class pointer, so that each update costs one virtual call.
            for (Component* component : components) component->Update();
        }));
    }
    fmt::print("10,000 updates: main loop {:.1f} us, simple loop {:.1f} us, ratio {:.2f} (goal: at most 1.5)\n",
               GetMedian(loopTimes), GetMedian(simpleTimes), GetMedian(loopTimes) / GetMedian(simpleTimes));
}
