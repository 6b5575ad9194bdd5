/*
 * Uses the log message "Start game." as a signal to shut the game down from within the log
 * listener. The first two starts lead to a restart and the third one quits, so the whole run must
 * end with exit code 0 after three starts.
 */
#include <gtest/gtest.h>

#include "engine/console/Log.h"
#include "engine/scene/Application.h"
#include "engine/scene/Scene.h"
#include "game/framework/boot/GameComponent.h"
#include "game/social_ui/api/UmboComponent.h"

using namespace brawl;
using GameRuntime::GameComponentManager;
using GameRuntime::ShutdownType;

// Starts the whole game, and restarts it twice in the same process, each time in the middle of a frame.
TEST(RestartTest, RestartsTheGameInTheSameProcess) {
    int starts = 0;
    engine::Log::AddListener([&](engine::LogLevel, const std::string& text, const std::string&) {
        if (text != "Start game.") return;
        ++starts;
        EXPECT_EQ(Scene::FindAll<Umbo::Ventrel::UmboComponent>().size(), 1u)
            << "there is always exactly one lobby component";
        GameComponentManager::Shutdown(starts < 3 ? ShutdownType::kRestart : ShutdownType::kQuit);
        // The components must be gone as soon as `Shutdown` returns, although the frame is still
        // running.
        EXPECT_EQ(GameComponentManager::GetComponent("BaseComponent"), nullptr);
    });
    engine::Options options;
    options.headless = options.fast = true;
    // Limits the run, so a failed restart shows up as a wrong number of starts.
    options.seconds = 20;
    EXPECT_EQ(engine::Application::Run(options, [] { Scene::Load("boot"); }), 0);
    EXPECT_EQ(starts, 3);
}
