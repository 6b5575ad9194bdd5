// What the main loop costs beside a plain loop of virtual calls: both update the same 10,000 components, in turns.
#include <fmt/format.h>

#include <algorithm>
#include <chrono>
#include <vector>

#include "engine/scene/Loop.h"
#include "engine/scene/Scene.h"
#include "tests/bench/loop/Counter.h"

namespace brawl::bench {

Counter::Counter() {}
void Counter::Update() { ++frames; }

}  // namespace brawl::bench

using namespace brawl;
using namespace brawl::engine;

template <class Action>
static double Microseconds(const Action& action) {
    auto start = std::chrono::steady_clock::now();
    action();
    return std::chrono::duration<double, std::micro>(std::chrono::steady_clock::now() - start).count();
}

static double Middle(std::vector<double> values) {
    std::ranges::sort(values);
    return values[values.size() / 2];
}

int main() {
    std::vector<Component*> components;
    for (int i = 0; i < 10000; ++i) components.push_back(Scene::New("thing")->AddComponent<bench::Counter>().get());
    Loop::RunFrame();

    std::vector<double> loop, plain;
    for (int i = 0; i < 1001; ++i) {
        loop.push_back(Microseconds(Loop::RunFrame));
        plain.push_back(Microseconds([&] {
            for (Component* component : components) component->Update();
        }));
    }
    fmt::print("10,000 updates: loop {:.1f} us, plain virtual calls {:.1f} us, ratio {:.2f} (aim: at most 1.5)\n",
               Middle(loop), Middle(plain), Middle(loop) / Middle(plain));
}
