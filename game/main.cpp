#include <unistd.h>

#include <cstdio>

#include "engine/console/Log.h"
#include "engine/render/Camera.h"
#include "engine/scene/Application.h"
#include "engine/scene/Scene.h"
#include "game/framework/lua/ScriptRunner.h"

using namespace brawl::engine;

int main(int count, char** arguments) {
    Options options;
    try {
        options = Options::Parse(count, arguments);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 2;
    }
    if (options.help) {
        std::printf("The game needs no options. For development and tests there are\n%s", Options::Help().c_str());
        return 0;
    }
    int result = Application::Run(options, [&] {
        Scene::Load(options.scene.empty() ? "boot" : options.scene);
        if (!options.scene.empty() && !Camera::get_main())
            Log::Warning(
                "'{}' has no camera, so nothing is seen. Arenas belong into a match: \"next NAME\" in its debugger",
                options.scene);
        if (options.run.empty()) return;
        Ref<SceneObject> runner = Scene::New("ScriptRunner");
        Scene::KeepAcrossScenes(runner);
        runner->AddComponent<brawl::ScriptRunner>();
    });
    if (Application::get_startsAgain()) execv("/proc/self/exe", arguments);
    return result;
}
