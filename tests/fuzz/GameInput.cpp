#include "tests/fuzz/GameInput.h"

#include <csignal>
#include <cstdlib>
#include <semaphore>
#include <thread>

#include "engine/scene/Application.h"
#include "engine/scene/Routines.h"
#include "engine/scene/Scene.h"
#include "game/framework/lua/ScriptRunner.h"

extern "C" int LLVMFuzzerRunDriver(int* count, char*** arguments, int (*attempt)(const uint8_t* data, size_t size));

namespace brawl {

namespace {

// The fuzzer has a thread of its own, and waits while the game plays what it thought of.
std::binary_semaphore given(0), played(0);
Thought thought;

int Give(const uint8_t* data, size_t size) {
    thought.assign(data, data + size);
    given.release();
    played.acquire();
    return 0;
}

Routine PlayAll(float seconds, Routine (*play)(const Thought&)) {
    co_await Seconds{seconds};
    while (true) {
        given.acquire();
        co_await play(thought);
        played.release();
    }
}

}  // namespace

int FuzzGame(int count, char** arguments, const std::string& script, float seconds, Routine (*play)(const Thought&)) {
    engine::Options options;
    options.headless = options.fast = true;
    options.seed = 1;
    options.content = {"content"};
    options.run = script;
    std::thread fuzzer;
    return engine::Application::Run(options, [&] {
        Scene::Load("boot");
        Ref<SceneObject> runner = Scene::New("ScriptRunner");
        Scene::KeepAcrossScenes(runner);
        engine::Routines::Start(PlayAll(seconds, play), runner->AddComponent<ScriptRunner>());
        fuzzer = std::thread([&] {
            for (int signal : {SIGINT, SIGTERM}) std::signal(signal, SIG_DFL);  // a game that ends is a find
            // The game is in the middle of a frame
            std::atexit([] { std::_Exit(0); });
            LLVMFuzzerRunDriver(&count, &arguments, Give);
        });
    });
}

}  // namespace brawl
