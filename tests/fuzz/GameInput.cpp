#include "tests/fuzz/GameInput.h"

#include <csignal>
#include <cstdlib>
#include <semaphore>
#include <thread>

#include "engine/scene/Application.h"
#include "engine/scene/Routines.h"
#include "engine/scene/Scene.h"
#include "game/framework/lua/ScriptRunner.h"

extern "C" int LLVMFuzzerRunDriver(int* count, char*** arguments, int (*testInput)(const uint8_t* data, size_t size));

namespace brawl {

namespace {

// The fuzzer runs in its own thread. It passes each input to the game's thread, and waits until the game has processed
// the input.
std::binary_semaphore inputIsReady(0), inputWasPlayed(0);
FuzzInput currentInput;

int PassInputToGame(const uint8_t* data, size_t size) {
    currentInput.assign(data, data + size);
    inputIsReady.release();
    inputWasPlayed.acquire();
    return 0;
}

Routine PlayAllInputs(float setupSeconds, Routine (*playInput)(const FuzzInput&)) {
    co_await Seconds{setupSeconds};
    while (true) {
        inputIsReady.acquire();
        co_await playInput(currentInput);
        inputWasPlayed.release();
    }
}

}  // namespace

int RunGameFuzzer(int argumentCount, char** arguments, const std::string& setupScript, float setupSeconds,
                  Routine (*playInput)(const FuzzInput&)) {
    engine::Options options;
    options.headless = options.fast = true;
    options.seed = 1;
    options.content = {"content"};
    options.run = setupScript;
    std::thread fuzzer;
    return engine::Application::Run(options, [&] {
        Scene::Load("boot");
        Ref<SceneObject> runner = Scene::New("ScriptRunner");
        Scene::KeepAcrossScenes(runner);
        engine::Routines::Start(PlayAllInputs(setupSeconds, playInput), runner->AddComponent<ScriptRunner>());
        fuzzer = std::thread([&] {
            // Remove the game's signal handlers, because the fuzzer only sets its own if there are no others.
            for (int signal : {SIGINT, SIGTERM}) std::signal(signal, SIG_DFL);
            // End the process without calling destructors, because the game's thread may still be using the objects.
            std::atexit([] { std::_Exit(0); });
            LLVMFuzzerRunDriver(&argumentCount, &arguments, PassInputToGame);
        });
    });
}

}  // namespace brawl
