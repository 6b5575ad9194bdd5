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

// Fills a HealthHandler from a template, calls it from a script, replaces one of its methods, and lists it in the
// console.
TEST(ComponentTest, WorksWithTemplatesScriptsAndReplacements) {
    const fs::path script = fs::temp_directory_path() / ("component-" + std::to_string(getpid()) + ".lua");
    std::ofstream(script) << R"(
        local test = require "test"
        test.Arena()
        test.Case("a component", function()
            local one = test.Fighter(0, 0)
            wait(1)
            local handler = one:GetComponent(game.HealthHandler)
            local function Loss(...)
                local before = handler.health
                handler:TakeDamage(...)
                return before - handler.health
            end
            test.Equal(#handler.deathClips, 2, "sounds from its template")
            test.Near(Loss(10, nil, "Other", false), 10, 0.01, "a blow of this game")
            test.Near(Loss(10, 99, one.global_id, true), 10, 0.01, "a blow of another one")
            print "replace"
            test.Near(Loss(10, nil, "Other", false), 20, 0.01, "with a method replaced")
            print "restore"
            test.Near(Loss(10, nil, "Other", false), 10, 0.01, "as written again")
            print "list"
            test.Remove(one)
            print "list"
            local ok, problem = pcall(handler.DiedWithinSeconds, handler, 1)
            test.True(not ok and tostring(problem):find("HealthHandler was destroyed"), tostring(problem))
        end)
        quit(test.Result())
    )";

    const engine::Type& type = engine::TypeOf<HealthHandler>();
    const engine::Method* scale = type.FindReplaceableMethod("__Hotfix_ScaleByToughness");
    ASSERT_TRUE(scale);
    std::vector<size_t> living;
    engine::Log::Listen([&](engine::LogLevel, const std::string& text, const std::string&) {
        if (text == "replace") {
            engine::Replacements::Set(*scale, [&](void* self, void** arguments, void* result) {
                engine::Replacements::CallOriginal(*scale, self, arguments, result);
                *static_cast<float*>(result) *= 2;
            });
        } else if (text == "restore") {
            engine::Replacements::Set(*scale, nullptr);
        } else if (text == "list") {
            GameRuntime::MemoryInfoWindow window(type);
            window.TakeSample();
            living.push_back(window.get_Samples().size());
        }
    });
    engine::Options options;
    options.headless = options.fast = true;
    options.run = script;
    EXPECT_EQ(engine::Application::Run(options, [] { Scene::Load("boot"); }), 0);
    ASSERT_EQ(living.size(), 2U);
    EXPECT_EQ(living[0], living[1] + 1) << "templates hold some as well, but only one was destroyed";
    fs::remove(script);
}
