/*
 * Gives patches simple methods to replace and makes it visible which version ran. The engine's
 * callbacks call the other methods, whose results go either to the log or to onTexts, which
 * DrawGui shows as lines in a window. Created starts the patch system before it calls the sample
 * methods, and Destroyed releases the patches.
 */
#include "game/hotpatch/trial/HelloWorld.h"

#include <fmt/format.h>
#include <imgui.h>

#include "engine/console/Log.h"
#include "game/hotpatch/module/HotfixRunner.h"

namespace brawl {

int HelloWorld::get_PValueInt() { return valueInt; }
float HelloWorld::get_PValueFloat() { return valueFloat; }
void HelloWorld::set_PValueFloat(float to) { valueFloat = to; }
void HelloWorld::Test() { onTexts.push_back(valueString); }
int HelloWorld::TestReturnInt() { return valueInt; }
float HelloWorld::TestReturnFloat() { return valueFloat; }
void HelloWorld::TestXX(int, int, int, int, std::string, std::string, std::string, std::string, Vector3, Vector2,
                        Vector4) {}
void HelloWorld::TestNo() {}
int HelloWorld::TestInt() { return 0; }
void HelloWorld::TestFunc() { engine::Log::Info("TestFunc"); }
void HelloWorld::TestField() { engine::Log::Info("TestField"); }

// Overwrites both arguments without reading them. Unpatched, Created therefore logs "ref value:100
// out value:200", although both variables start at 0.
void HelloWorld::TestRefParam(int& refValue, out<int> outValue) {
    refValue = 100;
    outValue = 200;
}

void HelloWorld::TestX(std::string name) { onTexts.push_back(fmt::format("TestX(string:{})", name)); }
void HelloWorld::TestX(int x, int64_t name) { onTexts.push_back(fmt::format("TestX(int:{},long:{})", x, name)); }
void HelloWorld::TestX(int x, std::string name) { onTexts.push_back(fmt::format("TestX(int:{},string:{})", x, name)); }
void HelloWorld::TestX() { onTexts.push_back("TestX()"); }

void HelloWorld::Created() {
    HotPatch::HotfixRunner::Init();  // does nothing if a module is already running
    engine::Log::Info("GetValue:{}", get_PValueInt());
    int refValue = 0, outValue = 0;
    TestRefParam(refValue, outValue);
    engine::Log::Info("ref value:{} out value:{}", refValue, outValue);
    TestFunc();
    TestXX(1, 2, 3, 4, "5", "6", "7", "8", {1, 2, 3}, {4, 5}, {7, 8, 9, 10});
}

// Lines are added and not removed, so a component that is enabled twice shows this line twice.
void HelloWorld::Enabled() { onTexts.push_back("HelloWorld Enabled"); }

void HelloWorld::Start() {
    onTexts.push_back("HelloWorld Start");
    TestX("Start");
    // The types of the arguments select the overload: this call adds "TestX(int:1,long:1111)", and
    // the next one, with a text, adds "TestX(int:2,string:1111)".
    TestX(1, int64_t{1111});
    TestX(2, "1111");
    TestX();
}

void HelloWorld::Disabled() { onTexts.push_back("HelloWorld Disabled"); }

void HelloWorld::DrawGui() {
    ImGui::Begin("HelloWorld", nullptr, ImGuiWindowFlags_AlwaysAutoResize);
    ImGui::TextUnformatted("==================================");
    for (const std::string& text : onTexts) ImGui::TextUnformatted(text.c_str());
    ImGui::End();
}

// ReleaseAll takes no owner, so it isn't limited to the patches of this class.
void HelloWorld::Destroyed() { HotPatch::HotfixRunner::ReleaseAll(); }

void TestTemplate::Start() {
    // The explicit std::string makes T a string. A bare literal would make T a const char*, which
    // is another instance of the template.
    Test(std::string("test template"));
    std::string refValue, value;
    int iV = 0;
    // Without a patch, TestResult returns an empty string and sets iV to 1000, so an empty text is
    // logged.
    engine::Log::Info("{}", TestResult(refValue, value, iV));
}

void TestTemplate::Update() {}

TestReplaceFunction::TestReplaceFunction() {}
void TestReplaceFunction::Test1() {}
void TestReplaceFunction::Test2() {}
void TestReplaceFunction::Test3() {}
void TestReplaceFunction::Test4() {}
void TestReplaceFunction::Test5() {}

void SaveStateProbe::Start() {}
void SaveStateProbe::Update() {}

}  // namespace brawl
