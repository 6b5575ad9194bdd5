#include "engine/types/Type.h"

#include <gmock/gmock.h>

#include "engine/scene/SceneObject.h"
#include "tests/types/samples/Patient.h"
#include "tests/types/samples/Walker.h"

using namespace brawl;
using namespace brawl::engine;
using namespace brawl::samples;
using testing::ElementsAre;

namespace {

std::vector<std::string> GetNames(const auto& members) {
    std::vector<std::string> names;
    for (const auto& member : members) names.emplace_back(member.name);
    return names;
}

const Field& GetField(const Type& type, std::string_view name) {
    const Field* field = type.FindField(name);
    if (!field) throw std::invalid_argument("no field " + std::string(name));
    return *field;
}

template <class R>
R CallMethod(const Method& method, void* self, std::initializer_list<void*> arguments = {}) {
    alignas(R) std::byte storage[sizeof(R)];
    method.Call(self, arguments.begin(), storage);
    R* returned = reinterpret_cast<R*>(storage);
    R result = std::move(*returned);
    std::destroy_at(returned);
    return result;
}

struct WalkerFields : testing::Test {
    std::unique_ptr<Walker> walker = std::make_unique<Walker>();
    const Type& type = TypeOf<Walker>();

    const Type& GetFieldType(std::string_view name) { return GetField(type, name).type(); }
    void* GetFieldAddress(std::string_view name) { return GetField(type, name).GetAddress(walker.get()); }
};

}  // namespace

TEST(Types, AreFoundByNameAndClass) {
    EXPECT_EQ(Type::Find("samples.Walker"), &TypeOf<Walker>());
    EXPECT_EQ(Type::Find("Walker"), &TypeOf<Walker>());
    EXPECT_EQ(Type::Find("samples.Walker.Foot"), &TypeOf<Walker::Foot>());
    EXPECT_EQ(Type::Find("engine.Vector3"), &TypeOf<Vector3>());
    EXPECT_EQ(Type::Find("System.Int64"), &TypeOf<int64_t>());
    EXPECT_EQ(Type::Find("samples.Leg"), nullptr);
    Runner runner;
    EXPECT_EQ(&runner.get_type(), &TypeOf<Runner>());
    EXPECT_THROW(Type::Of(typeid(std::map<int, int>)), std::invalid_argument);
}

TEST(Types, ContainOrderAndCallbacksOfComponents) {
    auto callbacks = [](const Type& type) {
        std::vector<ComponentCallback> moments;
        for (int i = 0; i <= static_cast<int>(ComponentCallback::ApplicationQuitting); ++i)
            if (type.Overrides(static_cast<ComponentCallback>(i))) moments.push_back(static_cast<ComponentCallback>(i));
        return moments;
    };
    EXPECT_THAT(callbacks(TypeOf<Component>()), ElementsAre());
    EXPECT_THAT(callbacks(TypeOf<Walker>()), ElementsAre(ComponentCallback::Start, ComponentCallback::Update));
    EXPECT_THAT(callbacks(TypeOf<Runner>()),
                ElementsAre(ComponentCallback::Start, ComponentCallback::Update, ComponentCallback::LateUpdate));
    EXPECT_EQ(TypeOf<Runner>().order, -7);
}

TEST_F(WalkerFields, AreListedWithTheirKinds) {
    struct {
        const char* name;
        Kind kind;
    } cases[] = {
        {"awake", Kind::Bool},
        {"smallNumber", Kind::Integer},
        {"preciseNumber", Kind::Float},
        {"title", Kind::String},
        {"gait", Kind::Enum},
        {"step", Kind::Struct},
        {"foot", Kind::Struct},
        {"curve", Kind::Struct},
        {"home", Kind::Reference},
        {"leg", Kind::Reference},
        {"luggage", Kind::SharedPtr},
        {"flags", Kind::List},
        {"plans", Kind::List},
        {"steps", Kind::List},
        {"onStep", Kind::Function},
        {"route", Kind::Function},
        {"listeners", Kind::CallbackList},
        {"notes", Kind::Other},
    };
    for (const auto& [name, kind] : cases) EXPECT_EQ(GetFieldType(name).kind, kind) << name;
    EXPECT_EQ(type.FindField("uncopyable"), nullptr) << "fields that can't be copied must not be listed";
    EXPECT_FALSE(GetField(type, "label").fromTemplate) << "templates must not be able to set private fields";
    EXPECT_EQ(GetField(type, "count").GetAddress(nullptr), &Walker::count);
    EXPECT_THAT(GetNames(TypeOf<Gait>().values), ElementsAre("Stand", "Walk", "Run"));
    EXPECT_EQ(TypeOf<Walker::Side>().values[1].value, -2);
}

TEST_F(WalkerFields, CanBeSetByName) {
    const Type& flags = GetFieldType("flags");
    flags.resize(GetFieldAddress("flags"), 3);
    flags.EditItem(GetFieldAddress("flags"), 1, [](void* item) { *static_cast<bool*>(item) = true; });
    EXPECT_THAT(walker->flags, ElementsAre(false, true, false));

    const Type& plans = GetFieldType("plans");
    plans.resize(GetFieldAddress("plans"), 2);
    const Type& plan = plans.element();
    plan.resize(plans.at(GetFieldAddress("plans"), 1), 1);
    void* step = plan.at(plans.at(GetFieldAddress("plans"), 1), 0);
    *static_cast<float*>(GetField(plan.element(), "length").GetAddress(step)) = 7;
    EXPECT_EQ(walker->plans.at(1).at(0).length, 7);

    GetFieldType("title").setString(GetFieldAddress("title"), "Sir");
    EXPECT_EQ(walker->title, "Sir");

    std::vector<std::string> all;
    TypeOf<Runner>().ForEachField(nullptr, [&](const Field& field, void*) { all.emplace_back(field.name); });
    EXPECT_THAT(all, testing::Contains("friends"));
}

TEST_F(WalkerFields, AcceptOnlyObjectsOfTheRightClass) {
    Runner runner;
    Component object;
    const Type& helper = GetFieldType("helper");  // an interface, which is the second base of the component
    helper.SetReference(GetFieldAddress("helper"), &runner);
    EXPECT_EQ(walker->helper->GetTotalWeight(1), 2);
    EXPECT_EQ(helper.getReference(GetFieldAddress("helper")), &runner);
    EXPECT_THROW(helper.SetReference(GetFieldAddress("helper"), &object), std::invalid_argument);
    EXPECT_THROW(GetFieldType("home").SetReference(GetFieldAddress("home"), &runner), std::invalid_argument);
    helper.SetReference(GetFieldAddress("helper"), nullptr);
    EXPECT_FALSE(walker->helper);
    {
        Walker other;
        const Type& friends = GetFieldType("friends");
        friends.resize(GetFieldAddress("friends"), 1);
        friends.element().SetReference(friends.at(GetFieldAddress("friends"), 0), &other);
        EXPECT_EQ(walker->friends[0], &other);
    }
    EXPECT_FALSE(walker->friends[0]) << "references to a destroyed object must be null";
}

TEST_F(WalkerFields, HoldSharedObjectsAndFunctions) {
    const Type& luggage = GetFieldType("luggage");
    luggage.setShared(GetFieldAddress("luggage"), std::make_shared<Luggage>());
    EXPECT_EQ(walker->luggage->weight, 20);
    EXPECT_EQ(luggage.getShared(GetFieldAddress("luggage")).get(), walker->luggage.get());

    std::string heard;
    const Type& onStep = GetFieldType("onStep");
    onStep.setFunction(GetFieldAddress("onStep"), [&](void* const* arguments, void*) {
        heard = *static_cast<const std::string*>(arguments[1]) + std::to_string(*static_cast<int*>(arguments[0]));
    });
    walker->onStep(3, "step ");
    EXPECT_EQ(heard, "step 3");
    int number = 5;
    std::string text = "again ";
    void* arguments[] = {&number, &text};
    onStep.callFunction(GetFieldAddress("onStep"), arguments, nullptr);
    EXPECT_EQ(heard, "again 5");

    GetFieldType("route").setFunction(GetFieldAddress("route"), [](void* const* arguments, void* result) {
        new (result) Vector3(*static_cast<float*>(arguments[0]), 0, 1);
    });
    EXPECT_EQ(walker->route(2), Vector3(2, 0, 1));
}

TEST(Types, CopyValues) {
    Step from{.length = 4, .gait = Gait::Run, .sounds = {"tap", "tip"}};
    const Type& type = TypeOf<Step>();
    alignas(Step) std::byte storage[sizeof(Step)];
    type.construct(storage);
    type.assign(storage, &from);
    EXPECT_THAT(reinterpret_cast<Step*>(storage)->sounds, ElementsAre("tap", "tip"));
    type.destruct(storage);
}

TEST(Methods, AreCalledByName) {
    Runner runner;  // called through the description of its base class
    const Type& type = TypeOf<Walker>();
    float seconds = 2, result = 0;
    const Method& getWalkedDistance = *type.FindMethod("GetWalkedDistance");
    EXPECT_THAT(GetNames(getWalkedDistance.parameters), ElementsAre("seconds", "speed", "side", "start"));
    EXPECT_EQ(getWalkedDistance.parameters[0].makeDefault, nullptr);
    float speed;
    Walker::Side side;
    Vector3 start(1, 1, 1);
    getWalkedDistance.parameters[1].makeDefault(&speed);
    getWalkedDistance.parameters[2].makeDefault(&side);
    getWalkedDistance.parameters[3].makeDefault(&start);
    void* arguments[] = {&seconds, &speed, &side, &start};
    getWalkedDistance.Call(&runner, arguments, &result);
    EXPECT_EQ(result, -14);

    std::string label = "long enough to need memory of its own";
    void* text[] = {&label};
    type.FindMethod("set_label")->Call(&runner, text, nullptr);
    EXPECT_EQ(CallMethod<std::string>(*type.FindMethod("get_label"), &runner),
              "<long enough to need memory of its own>");

    Walker::Foot foot;
    TypeOf<Walker::Foot>().FindMethod("Foot")->parameters[1].makeDefault(&foot.toeCount);
    EXPECT_EQ(foot.toeCount, 5);

    const Method& plans = *type.FindMethod("get_plans");
    const void* address = nullptr;
    EXPECT_TRUE(plans.resultIsReference);
    plans.Call(&runner, nullptr, &address);
    EXPECT_EQ(address, &runner.plans);
}

TEST(Methods, AcceptOutParametersListsAndCallbacks) {
    Walker walker, guest;
    const Method& measureVector = *TypeOf<Walker>().FindMethod("MeasureVector");
    EXPECT_TRUE(measureVector.parameters[1].isOut && !measureVector.parameters[1].isReference);
    EXPECT_TRUE(measureVector.parameters[2].isReference && !measureVector.parameters[2].isOut);
    Vector3 at(3, 4, 0);
    float length = 0;
    int calls = 1;
    void* arguments[] = {&at, &length, &calls};
    measureVector.Call(&walker, arguments, nullptr);
    EXPECT_EQ(length, 5);
    EXPECT_EQ(calls, 2);

    int count = 0;
    std::vector<Ref<Walker>> guests{&guest};
    Callback<int> then([&](int number) { count = number; });
    auto all =
        CallMethod<std::vector<Ref<Walker>>>(*TypeOf<Walker>().FindMethod("AppendSelf"), &walker, {&guests, &then});
    EXPECT_THAT(all, ElementsAre(Ref<Walker>(&guest), Ref<Walker>(&walker)));
    EXPECT_EQ(count, 1);
}

TEST(Methods, HaveSlotsAndOverloadNumbers) {
    struct {
        const char* slot;
        const char* signature;
    } cases[] = {
        {"__Hotfix_TestX_0", "System.Void()"},
        {"__Hotfix_TestX_1", "System.Void(System.String)"},
        {"__Hotfix_TestX_2", "System.Void(System.Int32,System.Int64)"},
        {"__Hotfix_TestX_3", "System.Void(System.Int32,System.String)"},
        {"__Hotfix_TestRefParam", "System.Void(System.Int32&,System.Int32&)"},
        {"__Hotfix_get_name", "System.String&()"},
        {"__Hotfix_DescribeTreatment", "System.String()"},
        {"_c__Hotfix_ctor_0", "System.Void()"},
        {"_c__Hotfix_ctor_1", "System.Void(System.String,System.Boolean)"},
    };
    const Type& type = TypeOf<Patient>();
    for (const auto& [slot, signature] : cases) {
        const Method* method = type.FindMethodByPatchName(slot);
        ASSERT_NE(method, nullptr) << slot;
        EXPECT_EQ(method->signature, signature);
    }
    EXPECT_EQ(type.FindMethodByPatchName("__Hotfix_AnswerDefaultQuestion"), nullptr)
        << "methods of the base class must not be found";
    EXPECT_EQ(type.FindMethodByPatchName(""), nullptr);
    for (const Method& method : TypeOf<Walker>().methods) EXPECT_FALSE(method.isConstructor && !method.slot.empty());
    for (const Method& method : TypeOf<Vector3>().methods) EXPECT_EQ(method.slot, "");
}
