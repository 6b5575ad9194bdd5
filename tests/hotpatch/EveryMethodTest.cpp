#include "engine/types/Type.h"
#include "tests/framework/BootTest.h"

using brawl::engine::Method;
using brawl::engine::Type;
using testing::HasSubstr;
using testing::Not;

namespace {

/// Returns a patch that replaces every method of the game by a function that calls the original method. A few methods
/// can't be replaced, which causes an expected error.
std::string CreatePatchOfEveryMethod() {
    std::string patch = "-- HotfixDll 1\nengine.Log.ExpectError \"can't be replaced\"\n";
    for (const Type* type : Type::All()) {
        patch +=
            "do local P = class('" + std::string(type->name) + "', ReplaceType '" + std::string(type->name) + "')\n";
        for (const Method& method : type->methods) {
            const std::string slot(method.slot);
            if (slot.empty() || method.isConstructor) continue;
            const char* target = method.isStatic ? "" : "self, ";
            patch += "P:holder '" + slot + "' P:method(ReplaceFunction '" + slot + "') P['my" + slot +
                     "'] = function(" + target + "...) return P['" + slot + "']:Invoke(" +
                     (method.isStatic ? "nil, " : target) + "...) end\n";
        }
        patch += "end\n";
    }
    return patch;
}

}  // namespace

// Runs the same fight with and without the patch. If a single call behaved differently, the fighters would end up at
// other positions.
TEST_F(BootTest, AFightDoesNotChangeIfEveryMethodIsReplacedByItself) {
    const std::string fight = R"(
        wait(10)
        for _, fighter in ipairs(engine.Scene.FindAll(game.Controller)) do
            print("fighter", fighter.Torso.position, fighter.HeaderHandler.health)
        end
        quit(7))";
    std::string log;
    auto runFight = [&](const std::string& options) {
        log = RunGameWithScript(fight, " --seed 3" + options);
        std::string found;
        EXPECT_EQ(exitCode, 7) << log.substr(log.size() - std::min<size_t>(log.size(), 4000));
        for (size_t at = 0; (at = log.find("fighter\t", at)) != std::string::npos; ++at)
            found += log.substr(at, log.find('\n', at) - at) + "\n";
        return found;
    };
    fs::create_directories(testFolder / "content");
    const std::string resultsWithoutPatch = runFight(" --content " + (testFolder / "content").string());
    WriteFile(testFolder / "content/hotfix/echo.lua", CreatePatchOfEveryMethod());
    WriteFile(testFolder / "content/hotfix/start.json",
              R"({"objects": [{"components": [{"type": "RuntimeLoad", "m_hotfixDll": "asset:hotfix/echo"}]}]})");
    EXPECT_EQ(runFight(" --content " + (testFolder / "content").string()), resultsWithoutPatch);
    EXPECT_NE(resultsWithoutPatch, "");
    EXPECT_THAT(log, HasSubstr("replace source field=Standing.__Hotfix_Stand!"));
    EXPECT_THAT(log, Not(HasSubstr("exception")));
}
