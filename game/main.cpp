#include <sys/resource.h>

#include <algorithm>
#include <cstdio>

#include "engine/console/Log.h"
#include "engine/render/Camera.h"
#include "engine/scene/Application.h"
#include "engine/scene/Scene.h"
#include "game/framework/lua/ScriptRunner.h"

using namespace brawl::engine;

/// Increases the stack size of the program, so that endless recursion in a script reaches the limit of the Lua stack
/// first, and causes a script error instead of a crash.
static void WidenStack() {
    rlimit stack{};
    getrlimit(RLIMIT_STACK, &stack);
    stack.rlim_cur = std::max(stack.rlim_cur, std::min<rlim_t>(stack.rlim_max, 64 << 20));
    setrlimit(RLIMIT_STACK, &stack);
}

/// Loads the scene of the option --scene immediately, because no other scene has to be unloaded before.
static void LoadAlone(const std::string& scene) {
    Scene::LoadAdditive(scene);
    Scene::set_activeScene(scene);
    if (!Camera::get_main())
        Log::Warning(
            "'{}' has no camera, so nothing is seen. Arenas belong into a match: \"next NAME\" in its debugger", scene);
}

int main(int count, char** arguments) {
    WidenStack();
    Options options;
    try {
        options = Options::Parse(count, arguments);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 2;
    }
    if (options.help) {
        std::printf("The game needs no options. For development and tests there are\n%s",
                    Options::GetHelpText().c_str());
        return 0;
    }
    int result = Application::Run(options, [&] {
        if (options.scene.empty())
            Scene::Load("boot");
        else
            LoadAlone(options.scene);
        if (options.run.empty()) return;
        Ref<SceneObject> runner = Scene::New("ScriptRunner");
        Scene::KeepAcrossScenes(runner);
        runner->AddComponent<brawl::ScriptRunner>();
    });
    if (Application::get_wantsRestart()) Application::RestartProcess();
    return result;
}
