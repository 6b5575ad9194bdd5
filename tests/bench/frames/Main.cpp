// What whole frames of the real game cost: runs a script beside this file, "scenes" unless another one is named.
#include "engine/scene/Application.h"
#include "engine/scene/Scene.h"

using namespace brawl::engine;

int main(int count, char** arguments) {
    Options options;
    options.headless = options.fast = true;
    options.seed = 1;
    options.content = {BENCH_FOLDER "/content"};
    options.run = std::string(BENCH_FOLDER "/") + (count > 1 ? arguments[1] : "scenes") + ".lua";
    return Application::Run(options, [] { Scene::Load("boot"); });
}
