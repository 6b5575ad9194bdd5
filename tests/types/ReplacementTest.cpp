/*
 * Checks that a replacement set at run time takes over a method, however that method is called. A
 * replacement receives the object, an array with the addresses of the arguments, and the address
 * for the result. Most tests find a method by its slot name, install a replacement for one scope,
 * call the method normally, and look at what the caller gets. Replacements are shared by the whole
 * process, so each test has to remove its own. The classes Patient, Doctor, Nurse and Walker only
 * serve as samples.
 */
#include "engine/types/Replacement.h"

#include <gmock/gmock.h>

#include "tests/types/samples/Patient.h"
#include "tests/types/samples/Walker.h"

using namespace brawl;
using namespace brawl::engine;
using namespace brawl::samples;
using testing::ElementsAre;

namespace {

// An unknown slot throws, so a misspelled name fails the test instead of leading to a null
// pointer.
const Method& GetMethod(const Type& type, std::string_view slot) {
    if (const Method* method = type.FindMethodByPatchName(slot)) return *method;
    throw std::invalid_argument("no slot " + std::string(slot));
}

/// Replaces a method until the end of the scope.
class ScopedReplacement {
public:
    ScopedReplacement(const Type& type, std::string_view slot, Replacement replacement)
        : method(GetMethod(type, slot)) {
        Replacements::Set(method, std::move(replacement));
    }
    // This removes the replacement and doesn't bring back an earlier one, so two of these objects
    // for the same method must not be nested.
    ~ScopedReplacement() { Replacements::Set(method, nullptr); }
    // A copy would remove the replacement as soon as the first of the two objects is destroyed.
    ScopedReplacement(const ScopedReplacement&) = delete;

    const Method& method;
};

// Nothing checks the type, so T must be exactly the type of the value at the address.
template <class T>
T& ValueAt(void* address) {
    return *static_cast<T*>(address);
}

// The result is only memory in which no string exists yet, so the string is constructed there.
// Assigning to it would use an object that was never created.
Replacement CreateReplacementReturning(std::string text) {
    return [text](void*, void**, void* result) { new (result) std::string(text); };
}

const Type& kPatientType = TypeOf<Patient>();

}  // namespace

// If only this test fails, a compiler or linker option prevents the replacement of methods that are called in their own
// file. See docs/replacing-methods.md.
TEST(Replacements, ApplyToPrivateMethodsCalledFromTheSameFile) {
    Patient patient;
    {
        // The test never calls CreateReport itself. DescribeTreatment does, and its own part of
        // the text, "treated", must stay.
        ScopedReplacement createReport(kPatientType, "__Hotfix_CreateReport_0", CreateReplacementReturning("replaced"));
        EXPECT_EQ(patient.DescribeTreatment(), "treated, replaced");
    }
    EXPECT_EQ(patient.DescribeTreatment(), "treated, healthy");
}

TEST(Replacements, ApplyToStaticMethods) {
    ScopedReplacement doubleNumber(kPatientType, "__Hotfix_Double", [](void* self, void** arguments, void* result) {
        // A static method has no object.
        EXPECT_EQ(self, nullptr);
        ValueAt<int>(result) = ValueAt<int>(arguments[0]) * 10;
    });
    // The replacement returns 4 * 10, and the body of DoubleAndAddOne, which isn't replaced, adds
    // 1.
    EXPECT_EQ(Patient::DoubleAndAddOne(4), 41);
}

TEST(Replacements, ApplyToVirtualCalls) {
    Patient patient("Ann");
    Doctor doctor;
    Nurse& nurse = patient;  // the second base class, which has another address than the object
    EXPECT_EQ(nurse.GetCareHours(1), 4);
    {
        ScopedReplacement answerQuestion(kPatientType, "__Hotfix_AnswerQuestion",
                                         CreateReplacementReturning("none of your business"));
        EXPECT_EQ(patient.AnswerDefaultQuestion(), "none of your business")
            << "calls by the base class must run the replacement";
        // Doctor has its own version of the method, which the replacement for Patient must not
        // touch.
        EXPECT_EQ(doctor.AnswerDefaultQuestion(), "doctor: how are you");
    }
    ScopedReplacement getCareHours(kPatientType, "__Hotfix_GetCareHours",
                                   [&](void* self, void** arguments, void* result) {
                                       // The call comes in through the address of the Nurse part,
                                       // but the replacement must receive the address of the whole
                                       // Patient.
                                       EXPECT_EQ(self, &patient);
                                       ValueAt<int>(result) = ValueAt<int>(arguments[0]) + 100;
                                   });
    EXPECT_EQ(nurse.GetCareHours(1), 101) << "calls through the second base class must run the replacement";
    EXPECT_EQ(patient.GetCareHours(1), 101);
    int visitCount = 2, result = 0;
    void* arguments[] = {&visitCount};
    // The method is looked up in the type Nurse and called with the address of that part. It must
    // still reach the replacement for Patient: 2 + 100 = 102.
    TypeOf<Nurse>().FindMethod("GetCareHours")->Call(&nurse, arguments, &result);
    EXPECT_EQ(result, 102) << "calls by name must run the replacement";
}

TEST(Replacements, ApplyToCallbacksStoredEarlier) {
    Patient patient;
    // The callback is created before the replacement exists, so it must not hold on to the
    // original code.
    auto callback = patient.CreateReportCallback();
    ScopedReplacement createReport(kPatientType, "__Hotfix_CreateReport_0", CreateReplacementReturning("replaced"));
    EXPECT_EQ(callback(), "replaced");
}

TEST(Replacements, ApplyToTheOverloadWithTheirNumber) {
    Patient patient;
    std::vector<std::string> seen;
    auto logCall = [&](std::string text) { return [&seen, text](void*, void**, void*) { seen.push_back(text); }; };
    // Number 2 is left out on purpose: the call with an int64_t must run its original body, which
    // writes "long 3" to the log, while the other three calls only reach their replacements.
    ScopedReplacement none(kPatientType, "__Hotfix_TestX_0", logCall("0")),
        text(kPatientType, "__Hotfix_TestX_1", logCall("1")), both(kPatientType, "__Hotfix_TestX_3", logCall("3"));
    patient.TestX();
    patient.TestX("a");
    patient.TestX(1, int64_t(2));
    patient.TestX(1, "a");
    EXPECT_THAT(seen, ElementsAre("0", "1", "3"));
    EXPECT_THAT(patient.log, ElementsAre("long 3"));
}

TEST(Replacements, ChangeReferencesAndReceiveResetOutParameters) {
    Patient patient;
    ScopedReplacement test(kPatientType, "__Hotfix_TestRefParam", [](void*, void** arguments, void*) {
        EXPECT_EQ(ValueAt<int>(arguments[0]), 5);
        // The caller's variable holds 6, but an out parameter is reset to 0 before the replacement
        // sees it.
        EXPECT_EQ(ValueAt<int>(arguments[1]), 0);
        // For reference parameters, the array holds the addresses of the caller's own variables,
        // so these assignments arrive there.
        ValueAt<int>(arguments[0]) = 7;
        ValueAt<int>(arguments[1]) = 8;
    });
    int reference = 5, result = 6;
    patient.TestRefParam(reference, result);
    EXPECT_EQ(reference, 7);
    EXPECT_EQ(result, 8);
}

TEST(Replacements, ReceiveAndReturnAllKindsOfValues) {
    Patient patient("Ann");
    ScopedReplacement scaleVector(kPatientType, "__Hotfix_ScaleVector", [](void*, void** arguments, void* result) {
        new (result) Vector3(ValueAt<Vector3>(arguments[0]).z, ValueAt<float>(arguments[1]), 0);
    });
    // The new vector takes its x from the z of the argument, 3, and its y from the number 4.
    EXPECT_EQ(patient.ScaleVector({1, 2, 3}, 4), Vector3(3, 4, 0));

    ScopedReplacement createReport(kPatientType, "__Hotfix_CreateReport_1", [](void*, void** arguments, void* result) {
        new (result) Report(ValueAt<Report>(arguments[0]));
        // Number 11 becomes 2.5 * 2 = 5, while the copied number 2 keeps its 3. This shows that
        // the whole structure arrives and returns.
        ValueAt<Report>(result).numbers[11] = static_cast<int>(ValueAt<double>(arguments[1]) * 2);
    });
    Report report = patient.CreateReport(Report{{1, 2, 3}}, 2.5);
    EXPECT_EQ(report.numbers[2], 3);
    EXPECT_EQ(report.numbers[11], 5);

    std::string other = "Bob";
    // For a method that returns a reference, the result is the address of the object, not a copy
    // of it.
    ScopedReplacement name(kPatientType, "__Hotfix_get_name",
                           [&](void*, void**, void* result) { ValueAt<void*>(result) = &other; });
    EXPECT_EQ(&patient.get_name(), &other);

    const Method& joinAsText = GetMethod(kPatientType, "__Hotfix_JoinAsText");
    auto call = [&] {
        return patient.JoinAsText("long enough to need memory, ", "b", {1, 2, 3}, 'c', -4, 0.5f, 0.25, 1LL << 40, 9);
    };
    std::string before = call();
    // The end of the text reveals mixed up or shortened arguments: -4 + 1099511627776 + 9 =
    // 1099511627781, followed by 0.5 + 0.25 = 0.750000.
    EXPECT_EQ(before, "long enough to need memory, b3c10995116277810.750000");
    ScopedReplacement same(kPatientType, joinAsText.slot, [&](void* self, void** arguments, void* result) {
        // The original creates the string in the result, so the next line may append to it without
        // constructing one.
        Replacements::CallOriginal(joinAsText, self, arguments, result);
        ValueAt<std::string>(result) += "!";
    });
    EXPECT_EQ(call(), before + "!");

    ScopedReplacement plus(kPatientType, "__Hotfix_op_Addition",
                           [](void*, void**, void* result) { ValueAt<int>(result) = 77; });
    EXPECT_EQ(patient + 1, 77);
}

TEST(Replacements, ReceiveValuesThatCannotBeCopied) {
    Walker walker;
    int weight = 0;
    ScopedReplacement takeLuggage(TypeOf<Walker>(), "__Hotfix_TakeLuggage", [&](void*, void** arguments, void*) {
        // The argument is read in place, because a unique_ptr can't be copied.
        weight = ValueAt<std::unique_ptr<Luggage>>(arguments[0])->weight;
    });
    walker.TakeLuggage(std::make_unique<Luggage>(), nullptr, nullptr);
    EXPECT_EQ(weight, 20);
    // The original body didn't run, so the walker has not taken the luggage.
    EXPECT_FALSE(walker.luggage);
}

TEST(Replacements, RunAfterTheBodyOfConstructors) {
    std::vector<std::string> seen;
    // Unlike other replacements, this one doesn't prevent the original code: the members already
    // exist and can be changed here.
    ScopedReplacement constructor(kPatientType, "_c__Hotfix_ctor_1", [&](void* self, void** arguments, void*) {
        auto& patient = ValueAt<Patient>(self);
        seen.push_back(ValueAt<std::string>(arguments[0]) + std::to_string(patient.log.size()));
        patient.name += " the second";
    });
    EXPECT_EQ(Patient("Ann").name, "Ann the second");
    EXPECT_EQ(Patient("Bob", true).name, "Bob the second");
    // This uses another constructor, which the replacement doesn't concern.
    EXPECT_EQ(Patient().name, "nobody");
    // The digit is the size of the log when the replacement ran. For "Ann", the body had already
    // added an entry.
    EXPECT_THAT(seen, ElementsAre("Ann1", "Bob0"));

    // Compilers may emit separate code for constructing a whole object and a base class part. If
    // only the first were redirected, the name would stay "Cid".
    struct Child : Patient {  // calls the constructor through its second linker symbol
        Child() : Patient("Cid") {}
    };
    EXPECT_EQ(Child().name, "Cid the second");
}

TEST(Replacements, ForwardExceptions) {
    Patient patient;
    EXPECT_THROW(patient.ThrowError(3), std::runtime_error);
    ScopedReplacement throwError(kPatientType, "__Hotfix_ThrowError",
                                 [](void*, void** arguments, void*) { throw ValueAt<int>(arguments[0]); });
    // EXPECT_THROW only checks the type. The value shows that the exception of the replacement
    // arrives unchanged.
    try {
        patient.ThrowError(7);
        FAIL();
    } catch (int code) {
        EXPECT_EQ(code, 7);
    }
}

TEST(Replacements, CanReplaceThemselvesWhileRunning) {
    Patient patient;
    const Method& createReport = GetMethod(kPatientType, "__Hotfix_CreateReport_0");
    std::string kept = "a text that is destroyed with its function";
    // The function removes itself first and then still reads its captured text. It must therefore
    // stay alive until it returns, even though it is no longer registered.
    Replacements::Set(createReport, [kept, &createReport](void*, void**, void* result) {
        Replacements::Set(createReport, nullptr);
        new (result) std::string(kept);
    });
    EXPECT_EQ(patient.DescribeTreatment(), "treated, " + kept);
    // The second call must already run the original again.
    EXPECT_EQ(patient.DescribeTreatment(), "treated, healthy");
    EXPECT_FALSE(Replacements::Get(createReport));
}

TEST(Replacements, RequireASlot) {
    // This method is in the type table, but has no slot. Setting a replacement must fail loudly
    // instead of having no effect.
    const Method& magnitude = *TypeOf<Vector3>().FindMethod("get_magnitude");
    EXPECT_THROW(Replacements::Set(magnitude, CreateReplacementReturning("")), std::invalid_argument);
}
