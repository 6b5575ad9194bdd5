/*
 * Runs the engine in the test's own process and lets a generated Lua script drive it. The script
 * prints command words, a log listener on the C++ side carries them out, and the script then
 * measures the effect on a fighter's health. Failures inside the script arrive as the exit code of
 * the run, while the numbers of components are collected by the listener and compared at the end.
 */
#include <gmock/gmock.h>
#include <unistd.h>

#include <fstream>

#include "engine/console/Log.h"
#include "engine/scene/Application.h"
#include "engine/scene/Scene.h"
#include "engine/types/Replacement.h"
#include "game/fighter/body/HealthHandler.h"
#include "game/framework/debug/MemoryInfoWindow.h"

using namespace brawl;
namespace fs = std::filesystem;

// Checks that a component of the game works with the engine: a template sets the fields of a HealthHandler, a script
// calls its methods, a patch replaces one of them, and the console lists the component.
TEST(ComponentTest, WorksWithTemplatesScriptsAndReplacements) {
    // The process ID keeps test programs that run at the same time from overwriting each other's
    // script.
    const fs::path script = fs::temp_directory_path() / ("component-" + std::to_string(getpid()) + ".lua");
    // GetLostHealth returns the health before a hit minus the health after it, so each check
    // stands alone although the health keeps falling. The first "list" is printed while the
    // fighter exists and the second after its removal.
    std::ofstream(script) << R"(
        local test = require "test"
        test.CreateEmptyArena()
        test.RunCase("a component works with templates, scripts and replaced methods", function()
            local fighter = test.CreateFighter(0, 0)
            wait(1)
            local handler = fighter:GetComponent(game.HealthHandler)
            local function GetLostHealth(...)
                local oldHealth = handler.health
                handler:TakeDamage(...)
                return oldHealth - handler.health
            end
            test.Equal(#handler.deathClips, 2, "number of sounds that the template contains")
            test.Near(GetLostHealth(10, nil, "Other", false), 10, 0.01, "damage of a local hit")
            test.Near(GetLostHealth(10, 99, fighter.global_id, true), 10, 0.01, "damage of a hit from another device")
            print "replace"
            test.Near(GetLostHealth(10, nil, "Other", false), 20, 0.01, "damage while a method is replaced")
            print "restore"
            test.Near(GetLostHealth(10, nil, "Other", false), 10, 0.01, "damage after restoring the method")
            print "list"
            test.RemoveFighter(fighter)
            print "list"
            local succeeded, message = pcall(handler.DiedWithinSeconds, handler, 1)
            test.True(not succeeded, "using a destroyed component raises an error")
            test.True(tostring(message):find("HealthHandler was destroyed"), "the error names the component")
        end)
        quit(test.GetExitCode())
    )";

    const engine::Type& type = engine::TypeOf<HealthHandler>();
    const engine::Method* scaleDamage = type.FindMethodByPatchName("__Hotfix_ScaleByToughness");
    // The listener below dereferences this pointer, so the test must end here if the method isn't
    // found.
    ASSERT_TRUE(scaleDamage);
    // The script prints commands, and this listener executes them. The command "list" stores the number of existing
    // HealthHandlers.
    std::vector<size_t> handlerCounts;
    // The script depends on the listener being finished when print returns, because its next line
    // already measures the damage.
    engine::Log::AddListener([&](engine::LogLevel, const std::string& text, const std::string&) {
        if (text == "replace") {
            engine::Replacements::Set(*scaleDamage, [&](void* self, void** arguments, void* result) {
                // The original method writes its result first, and the next line doubles it. A hit
                // of 10 therefore costs 20 health until "restore" removes the replacement.
                engine::Replacements::CallOriginal(*scaleDamage, self, arguments, result);
                *static_cast<float*>(result) *= 2;
            });
        } else if (text == "restore") {
            engine::Replacements::Set(*scaleDamage, nullptr);
        } else if (text == "list") {
            // The window is limited to one type, and its sample has one entry for each
            // HealthHandler, so the size of the list is their number.
            GameRuntime::MemoryInfoWindow window(type);
            window.TakeSample();
            handlerCounts.push_back(window.get_Samples().size());
        }
    });
    engine::Options options;
    options.headless = options.fast = true;
    options.run = script;
    // Run returns the number that the script passes to quit, and 0 means that its test case
    // succeeded.
    EXPECT_EQ(engine::Application::Run(options, [] { Scene::Load("boot"); }), 0);
    ASSERT_EQ(handlerCounts.size(), 2U);
    // Only the difference counts, so the test doesn't depend on how many other HealthHandlers the
    // scene contains.
    EXPECT_EQ(handlerCounts[0], handlerCounts[1] + 1)
        << "the console must list one component less after its destruction";
    fs::remove(script);
}
