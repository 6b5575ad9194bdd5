// Measures how long calls between C++ and Lua take with the engine's general binding. For comparison, the same calls
// are also made with code that was written by hand for each single function. A ratio of 1.2 means that the binding
// takes 1.2 times as long.
#include <fmt/format.h>

#include <algorithm>
#include <chrono>
#include <functional>
#include <vector>

#include "engine/scene/Scene.h"
#include "engine/script/Lua.h"
#include "tests/script/Samples.h"

using namespace brawl;
using namespace brawl::engine;
using Post::Walker;

namespace {

constexpr int kCalls = 20000;

/// Returns the time for one call. `action` must make `kCalls` calls.
double MeasureNanoseconds(const std::function<void()>& action) {
    auto start = std::chrono::steady_clock::now();
    action();
    return std::chrono::duration<double, std::nano>(std::chrono::steady_clock::now() - start).count() / kCalls;
}

void CompareCallTimes(const char* callDescription, const std::function<void()>& withBinding,
                      const std::function<void()>& byHand) {
    std::vector<double> bindingTimes, handTimes;
    for (int i = 0; i < 301; ++i) {
        bindingTimes.push_back(MeasureNanoseconds(withBinding));
        handTimes.push_back(MeasureNanoseconds(byHand));
    }
    std::ranges::sort(bindingTimes);
    std::ranges::sort(handTimes);
    double bindingMedian = bindingTimes[bindingTimes.size() / 2], handMedian = handTimes[handTimes.size() / 2];
    fmt::print("{:<32} {:6.1f} ns, by hand {:6.1f} ns, ratio {:.2f}\n", callDescription, bindingMedian, handMedian,
               bindingMedian / handMedian);
}

// --- Calls that are written by hand

constexpr int kRulesIndex = 500;  // a registry index that the binding doesn't use here; contains the table "Rules"

int AddTraceback(lua_State* state) {
    luaL_traceback(state, state, lua_tostring(state, 1), 1);
    return 1;
}

/// Calls the Lua function Rules:GetCharAttackDamage. Finds the table "Rules" by its name, or by its registry index,
/// which is faster.
float GetDamageByHand(lua_State* state, bool findTableByName, int attacker, int target, float damage) {
    lua_pushcfunction(state, AddTraceback);
    if (findTableByName)
        lua_getglobal(state, "Rules");
    else
        lua_rawgeti(state, LUA_REGISTRYINDEX, kRulesIndex);
    lua_getfield(state, -1, "GetCharAttackDamage");
    lua_insert(state, -2);
    lua_pushinteger(state, attacker);
    lua_pushinteger(state, target);
    lua_pushnumber(state, damage);
    if (lua_pcall(state, 4, 1, -6)) throw std::runtime_error(lua_tostring(state, -1));
    float result = static_cast<float>(lua_tonumber(state, -1));
    lua_pop(state, 2);
    return result;
}

Walker& GetWalkerArgument(lua_State* state) {
    auto& walker = *static_cast<Ref<Walker>*>(luaL_checkudata(state, 1, "Walker"));
    if (!walker) luaL_error(state, "destroyed");
    return *walker;
}

int CallMultiplyForceByHand(lua_State* state) {
    Walker& walker = GetWalkerArgument(state);
    lua_pushnumber(state, walker.MultiplyForce(static_cast<float>(luaL_checknumber(state, 2)),
                                               static_cast<int>(luaL_checkinteger(state, 3))));
    return 1;
}

int GetSpeedByHand(lua_State* state) {
    lua_pushnumber(state, GetWalkerArgument(state).get_speed());
    return 1;
}

/// Pushes a vector to the Lua stack, as a table with the fields x, y and z.
void PushVectorByHand(lua_State* state, Vector3 vector) {
    lua_createtable(state, 0, 3);
    lua_pushnumber(state, vector.x);
    lua_setfield(state, -2, "x");
    lua_pushnumber(state, vector.y);
    lua_setfield(state, -2, "y");
    lua_pushnumber(state, vector.z);
    lua_setfield(state, -2, "z");
    luaL_getmetatable(state, "Vector3");
    lua_setmetatable(state, -2);
}

int GetPositionByHand(lua_State* state) {
    PushVectorByHand(state, GetWalkerArgument(state).get_object()->get_position());
    return 1;
}

/// Creates the Lua global "walkerByHand", an object with the methods MultiplyForce, GetSpeed and GetPosition.
void RegisterWalkerByHand(lua_State* state, Ref<Walker> walker) {
    new (lua_newuserdata(state, sizeof walker)) Ref<Walker>(walker);
    luaL_newmetatable(state, "Walker");
    lua_newtable(state);
    lua_pushcfunction(state, CallMultiplyForceByHand);
    lua_setfield(state, -2, "MultiplyForce");
    lua_pushcfunction(state, GetSpeedByHand);
    lua_setfield(state, -2, "GetSpeed");
    lua_pushcfunction(state, GetPositionByHand);
    lua_setfield(state, -2, "GetPosition");
    lua_setfield(state, -2, "__index");
    lua_setmetatable(state, -2);
    lua_setglobal(state, "walkerByHand");
    luaL_newmetatable(state, "Vector3");
    lua_pop(state, 1);
}

}  // namespace

int main() {
    Lua lua;
    LuaTable globals = lua.get_globals();
    lua_State* state = globals.get_machine()->runningThread;
    Ref<Walker> walker = Scene::New("Ann")->AddComponent<Walker>();
    globals.Set("walker", walker);
    globals.Set("calls", kCalls);
    RegisterWalkerByHand(state, walker);

    lua.Run(R"(
        Rules = {}
        function Rules:GetCharAttackDamage(attacker, target, damage) return damage end
        function Method() for i = 1, calls do walker:MultiplyForce(1.5, i) end end
        function MethodByHand() for i = 1, calls do walkerByHand:MultiplyForce(1.5, i) end end
        function Property() local sum = 0 for i = 1, calls do sum = sum + walker.speed end end
        function PropertyByHand() local sum = 0 for i = 1, calls do sum = sum + walkerByHand:GetSpeed() end end
        function Vector() local sum, object = 0, walker.object for i = 1, calls do sum = sum + object.position.y end end
        function VectorByHand() local sum = 0 for i = 1, calls do sum = sum + walkerByHand:GetPosition().y end end)");
    LuaTable rules = lua.GetGlobalTable("Rules");
    rules.Push(state);
    lua_rawseti(state, LUA_REGISTRYINDEX, kRulesIndex);
    float sum = 0;
    CompareCallTimes(
        "C++ calls a Lua function",
        [&] {
            for (int i = 0; i < kCalls; ++i) sum += rules.Call<float>("GetCharAttackDamage", i, 2, 3.5f);
        },
        [&] {
            for (int i = 0; i < kCalls; ++i) sum += GetDamageByHand(state, false, i, 2, 3.5f);
        });
    CompareCallTimes(
        "the same, finds table by name",
        [&] {
            for (int i = 0; i < kCalls; ++i)
                sum += lua.GetGlobalTable("Rules").Call<float>("GetCharAttackDamage", i, 2, 3.5f);
        },
        [&] {
            for (int i = 0; i < kCalls; ++i) sum += GetDamageByHand(state, true, i, 2, 3.5f);
        });
    auto luaFunction = [&](const char* name) { return [function = globals.Get<LuaFunction>(name)] { function(); }; };
    CompareCallTimes("Lua calls a C++ method", luaFunction("Method"), luaFunction("MethodByHand"));
    CompareCallTimes("Lua reads a property", luaFunction("Property"), luaFunction("PropertyByHand"));
    CompareCallTimes("Lua reads a vector", luaFunction("Vector"), luaFunction("VectorByHand"));
    return sum == 0;
}
