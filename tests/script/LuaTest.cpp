/*
 * Tests the Lua environment itself: running scripts, calling functions of tables, converting
 * values, reporting errors, loading modules and limiting the libraries. Most tests define a global
 * table in a script, fetch it with GetGlobalTable and call its functions by name, with the table
 * passed as self. Tables and functions held in C++ are references into the environment, so some
 * tests check what keeps them alive and what becomes of them when it closes. The last tests check
 * that refused code and endless recursion end in errors.
 */
#include "engine/script/Lua.h"

#include <gmock/gmock.h>

#include <cstdlib>

using namespace brawl::engine;
using testing::HasSubstr;
using testing::Not;

namespace {

// Each test has a new environment, so globals such as T can be reused without effects on other
// tests.
class LuaTest : public testing::Test {
protected:
    // Takes a function instead of a script, because many of the errors arise in calls made from
    // C++. Only ScriptError is caught.
    std::string GetError(const std::function<void()>& call) {
        try {
            call();
        } catch (const ScriptError& error) {
            return error.get_text();
        }
        return "no error";
    }

    Lua lua;
};

// Damage computes 2.5 * 3 + 1 = 8.5. Derived inherits the function through __index but is itself
// passed as self, so its own factor counts: 2.5 * 4 + 1 = 11.
TEST_F(LuaTest, PassesTheTableAsTheFirstArgument) {
    lua.Run("Rules = {factor = 3} function Rules:Damage(id, damage) return damage * self.factor + id end");
    EXPECT_FLOAT_EQ(lua.GetGlobalTable("Rules").Call<float>("Damage", 1, 2.5f), 8.5f);
    lua.Run("Derived = setmetatable({factor = 4}, {__index = Rules})");
    EXPECT_FLOAT_EQ(lua.GetGlobalTable("Derived").Call<float>("Damage", 1, 2.5f), 11);
}

/// A C++ class whose methods call the functions of a Lua table.
class Rules : public LuaTable {
public:
    using LuaTable::LuaTable;
    // The function is looked up by its name at the call, so wrapping a table doesn't check whether
    // it has all functions.
    bool CanHurt() const { return Call<bool>("CanHurt"); }
    float GetDamage(int attacker, float damage) const { return Call<float>("Damage", attacker, damage); }
};

TEST_F(LuaTest, CppClassesCanWrapTables) {
    // MatchRules doesn't exist yet. Fetching it raises no error, and the later call does, which is
    // how the message can name both the table and the function.
    EXPECT_THAT(GetError([&] { lua.GetGlobalTable<Rules>("MatchRules").CanHurt(); }),
                testing::AllOf(HasSubstr("MatchRules"), HasSubstr("CanHurt")));
    // The first parameter takes the table itself. Damage returns the id, so the result shows that
    // -1 arrived in the right position and kept its sign.
    lua.Run("MatchRules = {CanHurt = function() return true end, Damage = function(_, id, damage) return id end}");
    Rules rules = lua.GetGlobalTable<Rules>("MatchRules");
    EXPECT_TRUE(rules.CanHurt());
    EXPECT_EQ(rules.GetDamage(-1, 5), -1);
}

// If the result of a Lua function doesn't have the expected type, it is converted. If this isn't possible, the result
// is empty.
TEST_F(LuaTest, ConvertsResultsOfOtherTypes) {
    // "nothing" returns no value at all, while "none" returns one nil. The \0 is an escape of Lua
    // here, because the raw string passes it on unchanged.
    lua.Run(R"(Answers = {
        nothing = function() end, text = function() return "12.5" end, number = function() return 7 end,
        none = function() return nil end, no = function() return false end, table = function() return {1, 2, "3"} end,
        big = function() return 4000000000 end, zero = function() return "a\0b" end,
        length = function(_, text) return #text end
    })");
    LuaTable answers = lua.GetGlobalTable("Answers");
    EXPECT_EQ(answers.Call<float>("nothing"), 0);
    EXPECT_EQ(answers.Call<bool>("nothing"), false);
    EXPECT_EQ(answers.Call<std::string>("nothing"), "");
    EXPECT_TRUE(answers.Call<std::vector<int>>("nothing").empty());
    EXPECT_EQ(answers.Call<float>("text"), 12.5f);
    EXPECT_EQ(answers.Call<float>("table"), 0);
    EXPECT_EQ(answers.Call<std::string>("number"), "7");
    EXPECT_EQ(answers.Call<bool>("number"), true);
    EXPECT_EQ(answers.Call<bool>("no"), false);
    // An optional result keeps the difference between nil and a number, which a plain int would
    // lose by turning nil into 0.
    EXPECT_EQ(answers.Call<std::optional<int>>("none"), std::nullopt);
    EXPECT_EQ(answers.Call<std::optional<int>>("number"), 7);
    EXPECT_THAT(answers.Call<std::vector<std::string>>("table"), testing::ElementsAre("1", "2", "3"));
    // 4000000000 is above the largest signed 32-bit number, 2147483647, so a conversion by way of
    // int would spoil it.
    EXPECT_EQ(answers.Call<uint32_t>("big"), 4000000000u);
    // The length has to travel with the text in both directions. Code that relied on the
    // terminating zero would return only "a".
    EXPECT_EQ(answers.Call<std::string>("zero"), std::string("a\0b", 3));
    EXPECT_EQ(answers.Call<int>("length", std::string("a\0b", 3)), 3);
    // A number can't become a table, so the result is an empty reference, which converts to false.
    EXPECT_FALSE(answers.Call<LuaTable>("number"));
}

// The function returns three values, but the tuple asks for two, so the third is dropped.
TEST_F(LuaTest, ReturnsSeveralResults) {
    lua.Run("T = {Two = function() return 4, 'four', true end}");
    auto [number, text] = lua.GetGlobalTable("T").Call<std::tuple<int, std::string>>("Two");
    EXPECT_EQ(number, 4);
    EXPECT_EQ(text, "four");
}

TEST_F(LuaTest, ErrorsNameTheMissingTableOrFunction) {
    // The lookup can run script code through __index. For "KillChar" it finds nothing, but for
    // "bad" it raises an error itself, which must also arrive as a ScriptError.
    lua.Run("T = setmetatable({}, {__index = function(t, key) if key == 'bad' then error('no luck') end end})");
    EXPECT_EQ(GetError([&] { lua.GetGlobalTable("T").Call("KillChar", 1, 2); }), "no such function KillChar");
    EXPECT_THAT(GetError([&] { lua.GetGlobalTable("T").Call("bad"); }), HasSubstr("no luck"));
    std::string error = GetError([&] { lua.GetGlobalTable("SceneManager").Call("KillChar"); });
    EXPECT_THAT(error, testing::AllOf(HasSubstr("SceneManager"), HasSubstr("KillChar")));
    // None of the failed calls may leave values on the Lua stack, or it would grow with each
    // error.
    EXPECT_EQ(lua_gettop(lua.get_globals().get_machine()->runningThread), 0);
}

TEST_F(LuaTest, ErrorsContainTheMessageAndTheTraceback) {
    lua.Run("function inner() error('broken') end\nfunction outer() inner() end\nT = {Go = function() outer() end}",
            "match/rules");
    try {
        lua.GetGlobalTable("T").Call("Go");
        FAIL();
    } catch (const ScriptError& error) {
        EXPECT_EQ(error.get_text(), "match/rules:1: broken");
        EXPECT_THAT(error.what(), HasSubstr("match/rules:2"));
    }
    // error() without an argument raises nil, which has no text, so a fixed message is used.
    EXPECT_EQ(GetError([&] { lua.Run("error()"); }), "Unknown Lua Error");
    // An error value can be a table, and its __tostring provides the message. Lua adds the
    // position only to texts, so the result is exactly "mine".
    EXPECT_EQ(GetError([&] { lua.Run("error(setmetatable({}, {__tostring = function() return 'mine' end}))"); }),
              "mine");
    EXPECT_THAT(GetError([&] { lua.Run("x ="); }), HasSubstr("chunk:1:"));
}

// A LuaTable refers to the same table, even if the script later assigns another table to the global variable.
TEST_F(LuaTest, StoredTablesStayTheSameWhenAGlobalChanges) {
    lua.Run("T = {Who = function() return 1 end}");
    LuaTable stored = lua.GetGlobalTable("T");
    // After the assignment, only the C++ reference keeps the first table alive. The collection
    // would free it if the reference didn't protect it from the collector.
    lua.Run("T = {Who = function() return 2 end} collectgarbage()");
    EXPECT_EQ(stored.Call<int>("Who"), 1);
    EXPECT_EQ(lua.GetGlobalTable("T").Call<int>("Who"), 2);
}

TEST_F(LuaTest, DestroyedReferencesFreeTheirRegistryIndex) {
    lua.Run("T = {Echo = function(self, x) return x end} T.me = T");
    // The length of the registry table grows when references are stored in it and not released.
    auto registry = [&] { return lua_objlen(lua.get_globals().get_machine()->runningThread, LUA_REGISTRYINDEX); };
    // One call of the same kind runs before the size is taken, so that entries made on first use
    // don't count as a leak.
    lua.GetGlobalTable("T").Call<LuaTable>("Echo", lua.NewTable());
    size_t before = registry();
    // Each round creates a copy of the table reference and a result, and both end with the round.
    // If just one index per round stayed in use, the registry would have about 100 entries more at
    // the end.
    for (int i = 0; i < 100; ++i) {
        LuaTable copy = lua.GetGlobalTable("T").Get<LuaTable>("me");
        copy.Call<LuaValue>("Echo", copy);
    }
    EXPECT_EQ(registry(), before);
}

// The references are declared outside of the block, so they outlive the environment that they
// refer to.
TEST_F(LuaTest, ReferencesAreNilAfterTheEnvironmentWasClosed) {
    LuaTable table;
    LuaFunction function;
    {
        Lua other;
        other.Run("T = {} function F() end");
        table = other.GetGlobalTable("T");
        function = other.get_globals().Get<LuaFunction>("F");
        EXPECT_TRUE(function);
    }
    // Copying and destroying such a reference must also work, although there is no registry left
    // to use.
    LuaFunction copy = function;
    EXPECT_FALSE(copy);
    // A call raises an error instead of entering the closed state, while asking for the size just
    // gives 0.
    EXPECT_THROW(function(), ScriptError);
    EXPECT_THROW(table.Call("Any"), ScriptError);
    EXPECT_EQ(table.get_count(), 0);
}

// Two objects run the same compiled script with separate variables.
TEST_F(LuaTest, ScriptsRunInTheirOwnEnvironment) {
    // Reading an unknown variable falls back to the shared globals, but writing stays in the own
    // table. The first run thus takes start = 10 and stores count = 11 in first, and the second
    // run makes it 12.
    LuaTable first = lua.CreateScriptGlobals(), second = lua.CreateScriptGlobals();
    std::string script = "count = (count or start) + 1 function Count() return count end";
    lua.Run("start = 10");
    LuaFunction chunk = lua.Load(script, "object", first);
    chunk();
    chunk();
    // The chunk now runs with the second table, where count is still missing, so it begins again
    // with 10 + 1 = 11. The Count function in first was created earlier and keeps its environment,
    // so it still returns 12.
    lua.get_globals().Get<LuaFunction>("setfenv")(chunk, second);
    chunk();
    EXPECT_EQ(first.Get<LuaFunction>("Count").Call<int>(), 12);
    EXPECT_EQ(second.Get<int>("count"), 11);
    EXPECT_FALSE(lua.get_globals().Get("count"));
}

// The loaders are asked in the order in which they were added, and nullopt passes the name on to
// the next one.
TEST_F(LuaTest, FindsModulesThroughLoaders) {
    std::vector<std::string> requestedModules;
    lua.AddModuleLoader([&](const std::string& name) -> std::optional<std::string> {
        requestedModules.push_back(name);
        return std::nullopt;
    });
    lua.AddModuleLoader([](const std::string& name) -> std::optional<std::string> {
        // A module gets its name as the argument of its chunk, which "..." reads.
        if (name == "ui/menu") return "local M = {name = ...} return M";
        if (name == "broken") return "return +";
        return std::nullopt;
    });
    lua.Run("Menu = require 'ui/menu' assert(Menu == require('ui/menu')) assert(Menu.name == 'ui/menu')");
    // The first loader was asked once for two calls of require, because the second call returns
    // the stored module. This check must stay before the next two scripts, whose names also reach
    // that loader.
    EXPECT_THAT(requestedModules, testing::ElementsAre("ui/menu"));
    EXPECT_THAT(GetError([&] { lua.Run("require 'other'"); }), HasSubstr("other"));
    // The name of the module serves as its chunk name, so a syntax error shows which module it is
    // in.
    EXPECT_THAT(GetError([&] { lua.Run("require 'broken'"); }), HasSubstr("broken:1:"));
}

// Lua computes with floating point here, but whole numbers must not become "1001.0". Only n / 2 =
// 500.5 has a decimal point.
TEST_F(LuaTest, IntegersBecomeTextWithoutADecimalPoint) {
    lua.Run("T = {Level = function(self, n) return {n, n + 1, n / 2} end}");
    EXPECT_THAT(lua.GetGlobalTable("T").Call<std::vector<std::string>>("Level", 1001),
                testing::ElementsAre("1001", "1002", "500.5"));
}

TEST_F(LuaTest, ScriptsCannotUseFilesOrNativeCode) {
    // Each expression must give nil or false. Many of them look for the same things by other
    // routes: through package.loaded, the metatable of strings or the environment of a built-in
    // function. Removing only the global name would therefore not satisfy the list.
    for (const char* expression : {"io",
                                   "ffi",
                                   "jit",
                                   "newproxy",
                                   "dofile",
                                   "loadfile",
                                   "os.execute",
                                   "os.remove",
                                   "os.getenv",
                                   "os.exit",
                                   "os.rename",
                                   "os.tmpname",
                                   "package.loadlib",
                                   "package.searchpath",
                                   "string.dump",
                                   "('').dump",
                                   "debug.getregistry",
                                   "debug.getupvalue",
                                   "debug.sethook",
                                   "debug.setmetatable",
                                   "package.loaded.ffi",
                                   "package.preload.ffi",
                                   "package.loaded.io",
                                   "package.loaded.jit",
                                   "package.loaded['jit.util']",
                                   "package.loaded._G.io",
                                   "getmetatable(engine.Scene)",
                                   "getfenv(require).loadlib",
                                   "getfenv(print).io"})
        EXPECT_FALSE(lua.Load(std::string("return ") + expression).Call<LuaValue>().As<bool>()) << expression;
    // require is a separate route: it must not find these modules even though their globals are
    // missing.
    for (const char* module : {"ffi", "io", "jit", "jit.util", "jit.opt", "jit.bc", "package.loadlib", "socket"})
        EXPECT_THROW(lua.Run(std::string("require '") + module + "'"), ScriptError) << module;
    // The useful parts of the same libraries must remain, so the tables os and debug can't simply
    // be removed.
    for (const char* library : {"os.time", "os.clock", "os.date", "debug.traceback", "bit.band", "math.sin", "setfenv"})
        EXPECT_TRUE(lua.Load(std::string("return ") + library).Call<LuaValue>()) << library;
}

TEST_F(LuaTest, RefusesByteCode) {
    // The byte code has to come from a plain Lua state, because string.dump is missing in the
    // environment under test.
    lua_State* other = luaL_newstate();
    luaL_openlibs(other);
    ASSERT_EQ(luaL_dostring(other, "return string.dump(function() return 1 end)"), 0);
    size_t length;
    const char* text = lua_tolstring(other, -1, &length);
    // Byte code can contain zeros, so it is copied with its length. The copy is needed because
    // lua_close frees the original text.
    std::string code(text, length);
    lua_close(other);
    EXPECT_THROW(lua.Run(code), ScriptError);
    lua.get_globals().Set("code", code);
    // Unlike Run, loadstring and load report a refusal by returning nil, also if binary mode "b"
    // is requested. The version with a function delivers the code in its first piece and then nil
    // as the end. It clears the global code, so it has to be the last check that uses it.
    lua.Run(R"(
        assert(not loadstring(code))
        assert(not load(code))
        assert(not load(code, "x", "b"))
        assert(not load(function() local c = code code = nil return c end))
        assert(loadstring("return 5")() == 5)
        assert(load("return x", "x", "t", {x = 6})() == 6))");
}

TEST_F(LuaTest, EndlessRecursionIsAnError) {
    // The addition makes this an ordinary call that needs a stack frame each time. "return f()"
    // would be a tail call, which uses no more stack and would run forever.
    lua.Run("function f() return 1 + f() end");
    EXPECT_THAT(GetError([&] { lua.Run("f()"); }), HasSubstr("stack overflow"));
    lua.Run("T = {}");
    // The overflow must leave the environment usable for further scripts.
    EXPECT_EQ(lua.Load("return 1").Call<int>(), 1);
}

}  // namespace
