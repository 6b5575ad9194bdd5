/*
 * Checks how C++ classes, enums, structs, lists and callbacks behave when Lua scripts use them,
 * and how C++ sees what the scripts have done. Each test starts with its own Lua environment and a
 * scene object "Ann" whose Walker is the Lua global "walker". A test usually changes something on
 * one side of the language border and reads it back on the other. Values must be stored in Lua
 * globals to be seen by later calls, because each script text is compiled as a separate chunk.
 * Several tests destroy an object or close an environment on purpose while the other side still
 * refers to it.
 */
#include <gmock/gmock.h>

#include "Samples.h"
#include "engine/scene/Loop.h"
#include "engine/scene/Scene.h"
#include "engine/script/Lua.h"

using namespace brawl;
using namespace brawl::engine;
using Post::Walker;
using testing::HasSubstr;

namespace {

// The destructor body runs before the members are destroyed, so the scene object is destroyed
// while the Lua environment still exists. The members then go in reverse order, with lua last.
class BindingTest : public testing::Test {
protected:
    BindingTest() {
        object = Scene::New("Ann");
        walker = object->AddComponent<Walker>();
        lua.get_globals().Set("walker", walker);
    }
    ~BindingTest() override {
        // A test may have destroyed the object itself, as EachObjectIsAlwaysTheSameLuaValue does,
        // so the reference is tested first.
        if (object) Scene::DestroyNow(object);
    }
    /// Runs each line as a Lua expression, which must be true.
    void ExpectLuaConditions(const std::string& conditions) {
        std::istringstream lines(conditions);
        for (std::string line; std::getline(lines, line);) {
            // The raw strings passed in begin with a line break, which makes their first line
            // empty. Without this check it would become a bare "return", whose missing result
            // converts to false and fails.
            if (line.find_first_not_of(' ') == std::string::npos) continue;
            try {
                // Each line is a chunk of its own, so an expression can't continue on the next
                // line and sees globals but no locals of earlier scripts. The result is converted
                // to bool, so the position returned by find counts as true.
                EXPECT_TRUE(lua.Load("return " + line).Call<bool>()) << line;
            } catch (const std::exception& error) {
                // A script error is recorded as a failure of this line only, and the remaining
                // lines are still checked.
                ADD_FAILURE() << line << "\n" << error.what();
            }
        }
    }
    // Catches ScriptError only. Another exception type leaves the helper and fails the test. If
    // nothing is thrown, the returned text "no error" makes a failed comparison readable.
    std::string RunAndGetError(const std::string& script) {
        try {
            lua.Run(script);
        } catch (const ScriptError& error) {
            return error.get_text();
        }
        return "no error";
    }

    Lua lua;
    Ref<SceneObject> object;
    Ref<Walker> walker;
};

// Members are written by a script and checked in C++, then read again by Lua. The enum accepts its
// name as text, but reading it gives a value equal to game.Gait.Run. Setting walker.name changes
// the name of the scene object.
TEST_F(BindingTest, ReadsAndWritesMembers) {
    lua.Run(R"(
        walker.steps = 5
        walker.luck = 200
        walker.title = "Dr"
        walker.speed = 2.5
        walker.gait = "Run"
        walker.tired = true
        walker.object.position = engine.Vector3(0, 4, 2)
        walker.name = "Bea")");
    EXPECT_EQ(walker->steps, 5);
    EXPECT_EQ(walker->luck, 200);
    EXPECT_EQ(walker->title, "Dr");
    // 2.5 has an exact binary form, so comparing the float with == is reliable here. A value such
    // as 0.1 would differ between Lua's double and the float.
    EXPECT_EQ(walker->get_speed(), 2.5f);
    EXPECT_EQ(walker->gait, Gait::Run);
    EXPECT_TRUE(walker->tired);
    EXPECT_EQ(object->get_position(), Vector3(0, 4, 2));
    ExpectLuaConditions(R"(
        walker.steps == 5 and walker.luck == 200 and walker.speed == 2.5 and walker.tired == true
        walker.gait == game.Gait.Run and game.Gait.Run == 5 and game.Gait("Walk") == 4
        walker.object.name == "Bea" and tostring(walker):find("Bea")
        walker.object.position.y == 4)");
}

// Move is chosen by the type of its argument and also by the number of arguments: 3 gives "steps",
// while 3 and true give "fast". A nil in the middle of the arguments keeps the default, so
// Greet("Bob", nil, 2) still says "Hello", but twice. For Sum, nil and false are different: nil
// gives 0 as an empty list does, and false gives -1.
TEST_F(BindingTest, ChoosesOverloads) {
    ExpectLuaConditions(R"(
        walker:Move(3) == "steps"
        walker:Move("home") == "to home"
        walker:Move(engine.Vector3(0, 7, 0)) == "up 7"
        walker:Move(walker) == "towards Ann"
        walker:Move(3, true) == "fast"
        walker:Greet("Bob") == "Hello Bob."
        walker:Greet("Bob", nil, 2) == "Hello Bob.Hello Bob."
        walker:Greet("Bob", "Hi") == "Hi Bob."
        select("#", walker:MeasureStepLength(2)) == 3 and select(2, walker:MeasureStepLength(2)) == 6 and select(3, walker:MeasureStepLength(2)) == "feet"
        walker:DoubleNumber(21) == 42
        walker:MultiplyForce(1.5, 4) == 6
        walker:Sum({1, 2, 3}) == 6 and walker:Sum({}) == 0 and walker:Sum(nil) == 0 and walker:Sum(false) == -1
        game.Post.Walker.AddOne(4) == 5 and walker:AddOne(4) == 5
        engine.Time.frameCount >= 0)");
}

// Each script is a single line that must fail, and the expected text is only a part of the
// message. Arguments are counted without the object before the colon, so 'far' is argument 1. With
// a dot instead of a colon, the first argument takes the place of the object, which leads to the
// "before the colon" and "needs a ..." messages.
TEST_F(BindingTest, ErrorsContainTheMemberAndTheLine) {
    struct {
        const char *script, *expected;
    } cases[] = {{"walker:MultiplyForce('far', 1)", "argument 1 (force) must be a number, not a string"},
                 {"walker:MultiplyForce(1)", "takes 2 arguments, not 1"},
                 {"walker:Greet()", "takes 1 to 3 arguments, not 0"},
                 {"walker.MultiplyForce(1, 2)", "before the colon"},
                 {"walker.steps = {}", "Post.Walker.steps must be a number"},
                 {"walker.gait = 'Fly'", "Gait"},
                 {"return walker.nothing", "no member \"nothing\""},
                 {"walker.nothing = 1", "no member \"nothing\""},
                 {"walker:NotForScripts()", "no member \"NotForScripts\""},
                 {"return walker.secret", "no member \"secret\" for scripts, because it isn't marked SCRIPT"},
                 {"return game.Post.Walker.steps", "\"steps\" needs an object of the class Post.Walker"},
                 {"game.Post.Walker.speed = 1", "\"speed\" needs an object of the class Post.Walker"},
                 {"game.Post.Walker.Greet()", "\"Greet\" needs an object of the class Post.Walker"},
                 {"return game.Nothing", "no class \"Nothing\""},
                 {"return game.Rigidbody", "no class \"Rigidbody\" for scripts; use engine.Rigidbody"},
                 {"return engine.Parcel", "no class \"engine.Parcel\" for scripts; use game.Parcel"},
                 {"return engine.KeyLabel", "no class \"engine.KeyLabel\" for scripts, because it isn't marked SCRIPT"},
                 {"walker:GetComponent('Walkr')", "no class \"Walkr\" for scripts; did you mean \"Walker\"?"},
                 {"walker.speed = {}", "Post.Walker.speed must be a number, not a table"},
                 {"walker.object.position = 5", "engine.SceneObject.position must be an engine.Vector3, not a number"},
                 {"walker.object.position = {0, 5, 0}", "engine.SceneObject.position must be an engine.Vector3"},
                 {"walker.object.childCount = 1", "engine.SceneObject.childCount is read-only"},
                 {"walker.partner = game.Parcel('x')", "must be a Post.Walker"},
                 {"walker:Move(nil, nil)", "invalid arguments to Post.Walker.Move!"},
                 {"walker.listeners.Add(5, print)", "needs a list"},
                 {"walker.listeners.Add(walker, print)", "needs a list"},
                 {"walker.MultiplyForce(engine.Vector3(), 1, 2)", "before the colon"},
                 {"walker.MultiplyForce(game.Parcel('x'), 1, 2)", "needs a Post.Walker, not a Parcel"}};
    for (auto [script, expected] : cases) {
        std::string error = RunAndGetError(script);
        EXPECT_THAT(error, HasSubstr(expected)) << script;
        EXPECT_THAT(error, testing::StartsWith("chunk:1:")) << script;
    }
}

// Lua compares objects by identity, and so do table keys. Reading walker.partner must therefore
// give the very value that was used as the key in names, or the lookup would find nothing.
TEST_F(BindingTest, EachObjectIsAlwaysTheSameLuaValue) {
    walker->marks = {5};
    lua.Run("names = {[walker] = 'w'} walker.partner = walker game.Post.Walker.instance = walker held = walker.marks");
    ExpectLuaConditions(R"(
        walker.partner == walker and names[walker.partner] == "w"
        game.Post.Walker.instance == walker and walker.instance == walker
        walker.object:GetComponent(game.Post.Walker) == walker
        walker.object:GetComponent("Post.Walker") == walker and walker:GetComponent("engine.Component") == walker
        walker.object:GetComponentInChildren(game.Post.Walker, true) == walker
        #walker.object:GetComponentsInChildren(game.Post.Walker) == 1)");
    Ref<SceneObject> second = Scene::New("Bob");
    lua.get_globals().Set("other", second->AddComponent<Walker>());
    // The Lua globals walker and held outlive the object from here on. Using a member must now
    // raise an error instead of reaching the destroyed C++ object.
    Scene::DestroyNow(object);
    EXPECT_THAT(RunAndGetError("return walker.steps"), HasSubstr("this Post.Walker was destroyed"));
    EXPECT_THAT(RunAndGetError("walker:MultiplyForce(1, 2)"), HasSubstr("this Post.Walker was destroyed"));
    EXPECT_THAT(RunAndGetError("return #held"), HasSubstr("was destroyed"));
    // C++ gets an empty list from the same value whose length raises an error in Lua.
    EXPECT_THAT(lua.get_globals().Get<std::vector<int>>("held"), testing::IsEmpty());
    // A few uses remain possible after the destruction: tostring, IsNull and passing the walker as
    // an argument. Move then answers "nowhere" instead of "towards Ann". The instance that
    // referred to the destroyed walker reads as nil.
    ExpectLuaConditions(R"(
        tostring(walker):find("destroyed")
        other:Move(walker) == "nowhere"
        engine.Object.IsNull(walker) and engine.Object.IsNull(nil) and not engine.Object.IsNull(other)
        game.Post.Walker.instance == nil)");
    // The fixture knows only its own object, so the test has to remove the second one itself.
    Scene::DestroyNow(second);
}

// A list read by a script is no copy: writing to marks changes the C++ vector. It goes from {5, 6}
// to {50, 6, 7}, and the sum is 1 * 50 + 2 * 6 + 3 * 7 = 83. The write to walker.trail comes after
// the sum and lands in the same vector, which gives {50, 60, 7}. The changed stop is assigned back
// to its place in the list.
TEST_F(BindingTest, ScriptsCanChangeCppLists) {
    walker->marks = {5, 6};
    lua.Run(R"(
        marks = walker.marks
        marks[1] = 50
        marks[#marks + 1] = 7
        sum = 0
        for i, mark in ipairs(marks) do sum = sum + i * mark end
        walker.trail[2] = 60
        walker.stops = {{name = "a", place = {x = 1}}, {name = "b"}}
        local stop = walker.stops[2]
        stop.place = engine.Vector3(9, 0, 0)
        walker.stops[2] = stop)");
    EXPECT_THAT(walker->marks, testing::ElementsAre(50, 60, 7));
    ASSERT_EQ(walker->stops.size(), 2u);
    EXPECT_EQ(walker->stops[1].place.x, 9);
    // Reading outside of the list, at 0 or 4, gives nil without an error. A stop without a place
    // is described with x = 0, as in "c@0 ".
    ExpectLuaConditions(R"(
        sum == 50 + 12 + 21
        #marks == 3 and marks[4] == nil and marks[0] == nil
        walker:DescribeRoute(walker.stops) == "a@1 b@9 "
        walker:DescribeRoute({{name = "c"}}) == "c@0 ")");
    // Assigning nil to the last element shortens the list, here from 3 elements to 2.
    lua.Run("marks[#marks] = nil");
    EXPECT_EQ(walker->marks.size(), 2u);
    EXPECT_THAT(RunAndGetError("marks[1] = 'x'"), HasSubstr("each element of the list must be a number"));
    // With 2 elements, index 3 would append, as marks[#marks + 1] did above. Index 9 would leave a
    // gap and is refused.
    EXPECT_THAT(RunAndGetError("marks[9] = 1"), HasSubstr("no element 9"));
    EXPECT_THAT(RunAndGetError("walker.stops = {{name = {}}}"), HasSubstr("Stop.name must be a text"));
    EXPECT_THAT(RunAndGetError("walker.marks = {1, 2, 'x'}"), HasSubstr("marks must be a list"));
    // The refused assignments must leave the old lists whole. The table {1, 2, 'x'} fails at its
    // third element, but its first two must not have been stored.
    EXPECT_EQ(walker->marks.size(), 2u);
    EXPECT_EQ(walker->stops.size(), 2u);
}

// The vector (1, 2, 2) has the squared length 1 + 4 + 4 = 9 and so the length 3, which allows
// exact comparisons. The normalized x and the rotation are compared with a tolerance, because
// their results are rounded. Turning the z axis by 90 degrees around y gives the x axis.
TEST_F(BindingTest, StructsAreTables) {
    lua.Run(R"(
        v = engine.Vector3(1, 2, 2)
        stop = game.Stop()
        stop.name, stop.place = "x", v
        stop:Rename("y"))");
    ExpectLuaConditions(R"(
        v + v == v * 2 and 2 * v - v == v and -v == v / -1 and v ~= engine.Vector3()
        v.magnitude == 3 and v.sqrMagnitude == 9 and math.abs(v.normalized.x - 1 / 3) < 1e-6
        engine.Vector3.up == engine.Vector3(0, 1, 0)
        (engine.Quaternion.AngleAxis(90, engine.Vector3(0, 1, 0)) * engine.Vector3(0, 0, 1) - engine.Vector3(1, 0, 0)).magnitude < 1e-6
        stop.name == "y" and stop.height == 2 and stop.sign == nil
        game.Stop{name = "z"}.name == "z"
        tostring(v) == 'engine.Vector3(1, 2, 2)')");
    EXPECT_THAT(RunAndGetError("v.q = 1"), HasSubstr("no member \"q\""));
    EXPECT_EQ(lua.get_globals().Get<Vector3>("v"), Vector3(1, 2, 2));
}

// Lua and C++ hold the same parcel together, so it must exist until both have let go of it.
TEST_F(BindingTest, SharedObjectsExistAsLongAsTheyAreReferenced) {
    lua.Run("parcel = game.Parcel('books', 3) weight = walker:TakeParcel(parcel)");
    ExpectLuaConditions(R"(
        weight == 3 and walker.parcel == parcel and parcel:Describe() == "a parcel with books"
        walker:TakeParcel(nil) == -1 and walker.parcel == nil)");
    // After "parcel = nil" and the collection, walker.parcel is what keeps the parcel alive. Lua
    // finalizes an object in one collection and frees its memory in a later one, so the collector
    // is called twice.
    lua.Run("parcel.weight = 8 walker.parcel = parcel parcel = nil collectgarbage() collectgarbage()");
    EXPECT_EQ(walker->parcel->weight, 8);
    // The member now holds a Letter, and the script can read its pages through the same
    // walker.parcel.
    walker->parcel = std::make_shared<Letter>("hi");
    ExpectLuaConditions("walker.parcel:Describe() == 'a letter: hi' and walker.parcel.pages == 2");
    lua.Run("walker.parcel = nil collectgarbage() collectgarbage()");
    // The count belongs to the class and not to this test, so a parcel left over from an earlier
    // test in the same process would also be noticed.
    EXPECT_EQ(Parcel::aliveCount, 0);
}

// Lua functions are stored in C++ members, called from C++, and also called by Lua through the
// same members.
TEST_F(BindingTest, FunctionsCanBePassedInBothDirections) {
    lua.Run(R"(
        steps = 0
        walker.onStep = function(now) steps = now end
        walker.calculateScore = function(points, place) return points * place.y end
        walker.weigh = function(luggage) return luggage.weight end
        walker:Move(4)
        received = ""
        function onEvent(text) received = received .. text end
        walker.listeners:Add(onEvent)
        walker.listeners:Add(function(text) received = received .. "!" end)
        walker:StoreFunction(function(number) return number + 1 end, {}))");
    EXPECT_EQ(walker->calculateScore(3, Vector3(0, 5, 0)), 15);
    // The suitcase is a temporary object that ends with this statement, so the script reads its
    // weight during the call and doesn't keep it.
    EXPECT_EQ(walker->weigh(Suitcase()), 20);
    walker->listeners("a");
    // Remove needs the same function value that was added, so onEvent is a global. The first event
    // adds "a" and "!", the second only "!", which gives "a!!".
    lua.Run("walker.listeners:Remove(onEvent)");
    walker->listeners("b");
    ExpectLuaConditions(R"(
        steps == 4
        received == "a!!"
        walker.calculateScore(2, engine.Vector3(0, 4, 0)) == 8
        walker:CallStoredFunction(8) == 9)");
    // Assigning nil empties the C++ callback, so C++ code can test it before a call.
    lua.Run("walker.onStep = nil");
    EXPECT_FALSE(walker->onStep);
}

// The listener is called once from C++ and once from Lua. The third Invoke comes after its
// removal, so the count stays at 2.
TEST_F(BindingTest, ScriptsCanListenToEventLists) {
    lua.Run(R"(
        received = 0
        function onEvent() received = received + 1 end
        walker.onArrival:AddListener(onEvent))");
    walker->onArrival.Invoke();
    lua.Run("walker.onArrival:Invoke()");
    lua.Run("walker.onArrival:RemoveListener(onEvent)");
    walker->onArrival.Invoke();
    ExpectLuaConditions("received == 2");
}

// A callback does nothing after the owner of its script was destroyed, or after its Lua environment was closed.
TEST_F(BindingTest, CallbacksStopWhenTheirOwnerIsDestroyed) {
    Ref<SceneObject> owner = Scene::New("Owner");
    lua.Run("count = 0");
    // The script runs with its own globals, so it needs _G.count to reach the counter that the
    // test reads at the end. A plain count would be stored in the table of this script.
    lua.Run(R"(
        walker.onStep = function() _G.count = _G.count + 1 end
        walker.calculateScore = function() return 1 end)",
            "object", lua.CreateScriptGlobals(owner));
    walker->Move(1);
    EXPECT_EQ(walker->calculateScore(1, {}), 1);
    // The callbacks stay assigned to the walker, but their owner is gone. Move must no longer
    // raise count, and calculateScore returns the default 0 instead of 1.
    Scene::DestroyNow(owner);
    walker->Move(1);
    EXPECT_EQ(walker->calculateScore(1, {}), 0);
    ExpectLuaConditions("count == 1");

    auto other = std::make_unique<Lua>();
    other->get_globals().Set("walker", walker);
    other->Run("walker.onStep = function() end walker.calculateScore = function() return 1 end");
    // The walker outlives this environment and still holds functions from it, so the calls below
    // must not enter the closed Lua state.
    other.reset();
    walker->Move(1);
    EXPECT_EQ(walker->calculateScore(1, {}), 0);
}

// Go lets the exception pass, while Again catches it with pcall and raises the caught value again.
// In both cases C++ must receive a RefusalError with its code and not a ScriptError that contains
// only text.
TEST_F(BindingTest, CppExceptionsPassThroughScriptsUnchanged) {
    lua.Run(R"(
        T = {Go = function(self, code) walker:ThrowRefusalError(code) end,
             Catch = function() local ok, problem = pcall(walker.ThrowRefusalError, walker, 4) return tostring(problem) end,
             Again = function() local ok, problem = pcall(walker.ThrowRefusalError, walker, 5) error(problem) end})");
    for (const char* function : {"Go", "Again"}) {
        try {
            lua.GetGlobalTable("T").Call(function, 5);
            // Reached only if the call returns without an exception.
            FAIL();
        } catch (const RefusalError& refused) {
            EXPECT_EQ(refused.code, 5);
        }
    }
    // A script that keeps the error sees it as a value, which tostring turns into the text of the
    // exception.
    EXPECT_EQ(lua.GetGlobalTable("T").Call<std::string>("Catch"), "refused");
    // An error in a Lua function passes through the C++ method and the script that have called the function.
    lua.Run("walker:StoreFunction(function() error('deep') end, {})");
    EXPECT_THAT(RunAndGetError("walker:CallStoredFunction(1)"), HasSubstr("deep"));
}

// Each round goes from Lua to CallStoredFunction and back into Lua, so it uses the C++ stack too.
// The recursion must end with a script error before that stack is full.
TEST_F(BindingTest, EndlessRecursionBetweenScriptAndCppIsAnError) {
    lua.Run(
        "depth = 0 walker:StoreFunction(function(number) depth = depth + 1 return walker:CallStoredFunction(number) "
        "end, {})");
    EXPECT_THAT(RunAndGetError("walker:CallStoredFunction(1)"), HasSubstr("without end"));
    // Only a lower bound, so that the limit can change: ordinary nesting of 50 levels must remain
    // possible.
    EXPECT_GT(lua.get_globals().Get<int>("depth"), 50);
    // The environment must still work after the error.
    EXPECT_EQ(lua.Load("return 1").Call<int>(), 1);
}

// A coroutine calls a C++ method, which calls a Lua function.
TEST_F(BindingTest, CoroutinesCanCallCppAndBack) {
    // The first work() stores 1 * 2 = 2 and yields. The main script then makes its own call, 3 * 2
    // = 6, before the second work() stores 2 * 2 = 4. The calls alternate between two Lua stacks,
    // and each must find its arguments on the one that is running. The yield stands between the
    // C++ calls, not inside of one.
    lua.Run(R"(
        walker:StoreFunction(function(number) return number * 2 end, {})
        results = {}
        local work = coroutine.wrap(function()
            results[1] = walker:CallStoredFunction(1)
            coroutine.yield()
            results[2] = walker:CallStoredFunction(2)
        end)
        work() results[3] = walker:CallStoredFunction(3) work())");
    ExpectLuaConditions("results[1] == 2 and results[2] == 4 and results[3] == 6");
}

}  // namespace
