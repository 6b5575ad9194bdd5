#include <cstdio>

#include "engine/scene/Application.h"
#include "engine/scene/Scene.h"

using namespace brawl::engine;

int main(int count, char** arguments) {
    Options options;
    try {
        options = Options::Parse(count, arguments);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 2;
    }
    return Application::Run(options, [&] { Scene::Load(options.scene.empty() ? "boot" : options.scene); });
}
