#pragma once
#include <fmt/format.h>

#include <string>
#include <vector>

#include "game/Engine.h"
#include "game/framework/util/TemplateReplacement.h"
#include "game/hotpatch/module/DLog.h"

namespace brawl {

/// An example class with many kinds of methods that patches can replace. Shows the results on the screen and in the
/// log. The scene "patched" in samples/ uses this class with a patch module.
class HelloWorld : public Component {
public:
    struct TestNeast1 {
        int value = 0;
    };

    int get_PValueInt();
    float get_PValueFloat();
    void set_PValueFloat(float to);
    void Test();
    int TestReturnInt();
    float TestReturnFloat();
    static void TestXX(int p1, int p2, int p3, int p4, std::string p5, std::string p6, std::string p7, std::string p8,
                       Vector3 p9, Vector2 p10, Vector4 p11);
    static void TestNo();
    static int TestInt();
    void TestFunc();
    void TestField();
    void TestRefParam(int& refValue, out<int> outValue);
    void TestX(std::string name);
    void TestX(int x, int64_t name);
    void TestX(int x, std::string name);
    void TestX();

    void Created() override;
    void Enabled() override;
    void Start() override;
    void Disabled() override;
    void DrawGui() override;
    void Destroyed() override;

private:
    struct TestNeast2 {
        int value = 0;
    };

    int valueInt = 3;
    float valueFloat = 1.79f;
    std::string valueString = "hello world";
    std::vector<std::string> onTexts;  // lines of text that are shown on the screen
};

/// An example for method templates that patches can replace.
class TestTemplate : public Component {
public:
    void Start() override;
    void Update() override;

    template <class T>
    void Test(T value) {
        if (HotPatch::TemplateReplacement patch{"TestTemplate", "__Hotfix_Test"}) return patch.Run(this, value);
        HotPatch::DLog::LogFormat("Test:{0} value:{1}",
                                  {std::string(engine::TypeOf<T>().name), fmt::format("{}", value)});
    }
    template <class T>
    T TestResult(T& refValue, out<T> value, out<int> iV) {
        if (HotPatch::TemplateReplacement patch{"TestTemplate", "__Hotfix_TestResult"}) {
            patch.InTarget(*this);
            patch.InParam(refValue);
            patch.Invoke();
            patch.OutParam(1, refValue);
            patch.OutParam(2, value);
            patch.OutParam(3, iV);
            return patch.GetResult<T>();
        }
        value = T();
        iV = 1000;
        return T();
    }
};

/// An example of a class that isn't a component. Its methods do nothing until a patch replaces them.
class TestReplaceFunction {
public:
    TestReplaceFunction();
    void Test1();
    void Test2();
    void Test3();
    void Test4();
    void Test5();
};

/// An example component that does nothing until a patch replaces its methods.
class SaveStateProbe : public Component {
public:
    void Start() override;
    void Update() override;
};

}  // namespace brawl
