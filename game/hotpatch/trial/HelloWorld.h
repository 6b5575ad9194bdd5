#pragma once
#include <fmt/format.h>

#include <string>
#include <vector>

#include "game/Engine.h"
#include "game/hotpatch/binding/Session.h"
#include "game/hotpatch/module/DLog.h"

namespace brawl {

/// Something to patch: methods of every kind whose results one can see, on the screen and in the log. The scene
/// "patched" in samples/ shows it with a module.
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
    std::vector<std::string> onTexts;  // on the screen
};

/// The same for method templates, which ask for their patches by hand.
class TestTemplate : public Component {
public:
    void Start() override;
    void Update() override;

    template <class T>
    void Test(T value) {
        if (HotPatch::Session patch{"TestTemplate", "__Hotfix_Test"}) return patch.Run(this, value);
        HotPatch::DLog::LogFormat("Test:{0} value:{1}",
                                  {std::string(engine::TypeOf<T>().name), fmt::format("{}", value)});
    }
    template <class T>
    T TestResult(T& refValue, out<T> value, out<int> iV) {
        if (HotPatch::Session patch{"TestTemplate", "__Hotfix_TestResult"}) {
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

/// A plain class, of whose methods only patches make something.
class TestReplaceFunction {
public:
    TestReplaceFunction();
    void Test1();
    void Test2();
    void Test3();
    void Test4();
    void Test5();
};

/// A component that gets its behaviour from a patch.
class SaveStateProbe : public Component {
public:
    void Start() override;
    void Update() override;
};

}  // namespace brawl
