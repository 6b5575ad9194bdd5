// Measures whole frames of the real game: frames_bench [SCRIPT]. Runs a script from this folder; the default is
// "scenes".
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
