#include "engine/types/Replacement.h"

#include <gmock/gmock.h>

#include "tests/types/samples/Patient.h"
#include "tests/types/samples/Walker.h"

using namespace brawl;
using namespace brawl::engine;
using namespace brawl::samples;
using testing::ElementsAre;

namespace {

const Method& GetMethod(const Type& type, std::string_view name) {
    if (const Method* method = type.FindMethodByPatchName(name)) return *method;
    throw std::invalid_argument("no slot " + std::string(name));
}

/// Replaces a method until the end of the scope.
class ScopedReplacement {
public:
    ScopedReplacement(const Type& type, std::string_view slot, Replacement with) : method(GetMethod(type, slot)) {
        Replacements::Set(method, std::move(with));
    }
    ~ScopedReplacement() { Replacements::Set(method, nullptr); }
    ScopedReplacement(const ScopedReplacement&) = delete;

    const Method& method;
};

template <class T>
T& Get(void* argument) {
    return *static_cast<T*>(argument);
}

Replacement ReturnText(std::string text) {
    return [text](void*, void**, void* result) { new (result) std::string(text); };
}

const Type& kPatient = TypeOf<Patient>();

}  // namespace

// If only this test fails, a compiler or linker option prevents the replacement of methods that are called in their own
// file. See docs/replacing-methods.md.
TEST(Replacements, ApplyToPrivateMethodsCalledFromTheSameFile) {
    Patient patient;
    {
        ScopedReplacement examine(kPatient, "__Hotfix_Examine_0", ReturnText("replaced"));
        EXPECT_EQ(patient.CallExamine(), "treated, replaced");
    }
    EXPECT_EQ(patient.CallExamine(), "treated, examined");
}

TEST(Replacements, ApplyToStaticMethods) {
    ScopedReplacement twice(kPatient, "__Hotfix_Double", [](void* self, void** arguments, void* result) {
        EXPECT_EQ(self, nullptr);
        Get<int>(result) = Get<int>(arguments[0]) * 10;
    });
    EXPECT_EQ(Patient::CallDouble(4), 41);
}

TEST(Replacements, ApplyToVirtualCalls) {
    Patient patient("Ann");
    Doctor doctor;
    Nurse& nurse = patient;  // the second base class, which has another address than the object
    EXPECT_EQ(nurse.Help(1), 4);
    {
        ScopedReplacement ask(kPatient, "__Hotfix_Ask", ReturnText("none of your business"));
        EXPECT_EQ(patient.CallAsk(), "none of your business") << "calls by the base class must run the replacement";
        EXPECT_EQ(doctor.CallAsk(), "doctor: how are you");
    }
    ScopedReplacement help(kPatient, "__Hotfix_Help", [&](void* self, void** arguments, void* result) {
        EXPECT_EQ(self, &patient);
        Get<int>(result) = Get<int>(arguments[0]) + 100;
    });
    EXPECT_EQ(nurse.Help(1), 101) << "calls through the second base class must run the replacement";
    EXPECT_EQ(patient.Help(1), 101);
    int hands = 2, result = 0;
    void* arguments[] = {&hands};
    TypeOf<Nurse>().FindMethod("Help")->Call(&nurse, arguments, &result);
    EXPECT_EQ(result, 102) << "calls by name must run the replacement";
}

TEST(Replacements, ApplyToCallbacksStoredEarlier) {
    Patient patient;
    auto callback = patient.MakeCallback();
    ScopedReplacement examine(kPatient, "__Hotfix_Examine_0", ReturnText("replaced"));
    EXPECT_EQ(callback(), "replaced");
}

TEST(Replacements, ApplyToTheOverloadWithTheirNumber) {
    Patient patient;
    std::vector<std::string> seen;
    auto logCall = [&](std::string text) { return [&seen, text](void*, void**, void*) { seen.push_back(text); }; };
    ScopedReplacement none(kPatient, "__Hotfix_TestX_0", logCall("0")),
        text(kPatient, "__Hotfix_TestX_1", logCall("1")), both(kPatient, "__Hotfix_TestX_3", logCall("3"));
    patient.TestX();
    patient.TestX("a");
    patient.TestX(1, int64_t(2));
    patient.TestX(1, "a");
    EXPECT_THAT(seen, ElementsAre("0", "1", "3"));
    EXPECT_THAT(patient.log, ElementsAre("long 3"));
}

TEST(Replacements, ChangeReferencesAndReceiveResetOutParameters) {
    Patient patient;
    ScopedReplacement test(kPatient, "__Hotfix_TestRefParam", [](void*, void** arguments, void*) {
        EXPECT_EQ(Get<int>(arguments[0]), 5);
        EXPECT_EQ(Get<int>(arguments[1]), 0);
        Get<int>(arguments[0]) = 7;
        Get<int>(arguments[1]) = 8;
    });
    int reference = 5, result = 6;
    patient.TestRefParam(reference, result);
    EXPECT_EQ(reference, 7);
    EXPECT_EQ(result, 8);
}

TEST(Replacements, ReceiveAndReturnAllKindsOfValues) {
    Patient patient("Ann");
    ScopedReplacement move(kPatient, "__Hotfix_Move", [](void*, void** arguments, void* result) {
        new (result) Vector3(Get<Vector3>(arguments[0]).z, Get<float>(arguments[1]), 0);
    });
    EXPECT_EQ(patient.Move({1, 2, 3}, 4), Vector3(3, 4, 0));

    ScopedReplacement examine(kPatient, "__Hotfix_Examine_1", [](void*, void** arguments, void* result) {
        new (result) Report(Get<Report>(arguments[0]));
        Get<Report>(result).numbers[11] = static_cast<int>(Get<double>(arguments[1]) * 2);
    });
    Report report = patient.Examine(Report{{1, 2, 3}}, 2.5);
    EXPECT_EQ(report.numbers[2], 3);
    EXPECT_EQ(report.numbers[11], 5);

    std::string other = "Bob";
    ScopedReplacement name(kPatient, "__Hotfix_get_name",
                           [&](void*, void**, void* result) { Get<void*>(result) = &other; });
    EXPECT_EQ(&patient.get_name(), &other);

    const Method& join = GetMethod(kPatient, "__Hotfix_Join");
    auto call = [&] {
        return patient.Join("long enough to need memory, ", "b", {1, 2, 3}, 'c', -4, 0.5f, 0.25, 1LL << 40, 9);
    };
    std::string before = call();
    EXPECT_EQ(before, "long enough to need memory, b3c10995116277810.750000");
    ScopedReplacement same(kPatient, join.slot, [&](void* self, void** arguments, void* result) {
        Replacements::CallOriginal(join, self, arguments, result);
        Get<std::string>(result) += "!";
    });
    EXPECT_EQ(call(), before + "!");

    ScopedReplacement plus(kPatient, "__Hotfix_op_Addition",
                           [](void*, void**, void* result) { Get<int>(result) = 77; });
    EXPECT_EQ(patient + 1, 77);
}

TEST(Replacements, ReceiveValuesThatCannotBeCopied) {
    Walker walker;
    int weight = 0;
    ScopedReplacement meet(TypeOf<Walker>(), "__Hotfix_Meet", [&](void*, void** arguments, void*) {
        weight = Get<std::unique_ptr<Luggage>>(arguments[0])->weight;
    });
    walker.Meet(std::make_unique<Luggage>(), nullptr, nullptr);
    EXPECT_EQ(weight, 20);
    EXPECT_FALSE(walker.luggage);
}

TEST(Replacements, RunAfterTheBodyOfConstructors) {
    std::vector<std::string> seen;
    ScopedReplacement made(kPatient, "_c__Hotfix_ctor_1", [&](void* self, void** arguments, void*) {
        auto& patient = Get<Patient>(self);
        seen.push_back(Get<std::string>(arguments[0]) + std::to_string(patient.log.size()));
        patient.name += " the second";
    });
    EXPECT_EQ(Patient("Ann").name, "Ann the second");
    EXPECT_EQ(Patient("Bob", true).name, "Bob the second");
    EXPECT_EQ(Patient().name, "nobody");
    EXPECT_THAT(seen, ElementsAre("Ann1", "Bob0"));

    struct Child : Patient {  // calls the constructor through its second linker symbol
        Child() : Patient("Cid") {}
    };
    EXPECT_EQ(Child().name, "Cid the second");
}

TEST(Replacements, ForwardExceptions) {
    Patient patient;
    EXPECT_THROW(patient.ThrowError(3), std::runtime_error);
    ScopedReplacement fail(kPatient, "__Hotfix_ThrowError",
                           [](void*, void** arguments, void*) { throw Get<int>(arguments[0]); });
    try {
        patient.ThrowError(7);
        FAIL();
    } catch (int code) {
        EXPECT_EQ(code, 7);
    }
}

TEST(Replacements, CanReplaceThemselvesWhileRunning) {
    Patient patient;
    const Method& examine = GetMethod(kPatient, "__Hotfix_Examine_0");
    std::string kept = "a text that is destroyed with its function";
    Replacements::Set(examine, [kept, &examine](void*, void**, void* result) {
        Replacements::Set(examine, nullptr);
        new (result) std::string(kept);
    });
    EXPECT_EQ(patient.CallExamine(), "treated, " + kept);
    EXPECT_EQ(patient.CallExamine(), "treated, examined");
    EXPECT_FALSE(Replacements::Get(examine));
}

TEST(Replacements, RequireASlot) {
    const Method& magnitude = *TypeOf<Vector3>().FindMethod("get_magnitude");
    EXPECT_THROW(Replacements::Set(magnitude, ReturnText("")), std::invalid_argument);
}
