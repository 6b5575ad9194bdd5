#include <sys/resource.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>

#include "engine/assets/Assets.h"
#include "engine/console/Log.h"
#include "engine/render/Camera.h"
#include "engine/render/Texture.h"
#include "engine/render/Window.h"
#include "engine/scene/Application.h"
#include "engine/scene/Scene.h"
#include "game/framework/lua/ScriptRunner.h"

using namespace brawl::engine;

/// Increases the stack size of the program, so that endless recursion in a script reaches the limit of the Lua stack
/// first, and causes a script error instead of a crash.
static void IncreaseStackSize() {
    rlimit stack{};
    getrlimit(RLIMIT_STACK, &stack);
    stack.rlim_cur = std::max(stack.rlim_cur, std::min<rlim_t>(stack.rlim_max, 128 << 20));
    setrlimit(RLIMIT_STACK, &stack);
}

/// Loads the scene of the option --scene immediately, because no other scene has to be unloaded before.
static void LoadOnlyScene(const std::string& scene) {
    Scene::LoadAdditionalScene(scene);
    Scene::set_activeScene(scene);
    if (!Camera::get_main())
        Log::Warning(
            "The scene \"{}\" has no camera, so the window stays empty. To play an arena, start without --scene, "
            "and type \"next NAME\" in the debugger",
            scene);
}

int main(int count, char** arguments) {
    IncreaseStackSize();
    // Let gRPC find the lobby in the same way as the rest of the game finds computers. By default, it only asks name
    // servers, which don't know names such as "annas-pc.local".
    setenv("GRPC_DNS_RESOLVER", "native", false);
    Options options;
    try {
        options = Options::Parse(count, arguments);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 2;
    }
    if (options.help) {
        std::printf("Usage: ./play [OPTION...]\nPlayers need no options. These are for development and tests:\n%s",
                    Options::GetHelpText().c_str());
        return 0;
    }
    int result = Application::Run(options, [&] {
        if (!options.headless && Assets::Has("menus/window_icon"))
            Window::set_icon(Assets::Load<Texture>("menus/window_icon")->get_picture());
        if (options.scene.empty())
            Scene::Load("boot");
        else
            LoadOnlyScene(options.scene);
        if (options.run.empty()) return;
        Ref<SceneObject> runner = Scene::New("ScriptRunner");
        Scene::KeepAcrossScenes(runner);
        runner->AddComponent<brawl::ScriptRunner>();
    });
    if (Application::get_wantsRestart()) Application::RestartProcess();
    return result;
}
