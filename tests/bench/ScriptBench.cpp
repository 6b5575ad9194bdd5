// What calls between the program and its scripts cost beside code written by hand for one function, in turns, in one
// run: "script 1.2" means that the binding takes 1.2 times as long.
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

double Nanoseconds(const std::function<void()>& action) {
    auto start = std::chrono::steady_clock::now();
    action();
    return std::chrono::duration<double, std::nano>(std::chrono::steady_clock::now() - start).count() / kCalls;
}

void Compare(const char* name, const std::function<void()>& bound, const std::function<void()>& byHand) {
    std::vector<double> one, other;
    for (int i = 0; i < 301; ++i) {
        one.push_back(Nanoseconds(bound));
        other.push_back(Nanoseconds(byHand));
    }
    std::ranges::sort(one);
    std::ranges::sort(other);
    double middle = one[one.size() / 2], handMiddle = other[other.size() / 2];
    fmt::print("{:<32} {:6.1f} ns, by hand {:6.1f} ns, ratio {:.2f}\n", name, middle, handMiddle, middle / handMiddle);
}

// --- By hand

constexpr int kRules = 500;  // a place in the registry that the binding doesn't reach here

int Traceback(lua_State* state) {
    luaL_traceback(state, state, lua_tostring(state, 1), 1);
    return 1;
}

float DamageByHand(lua_State* state, bool byName, int attacker, int target, float damage) {
    lua_pushcfunction(state, Traceback);
    if (byName)
        lua_getglobal(state, "Rules");
    else
        lua_rawgeti(state, LUA_REGISTRYINDEX, kRules);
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

Walker& WalkerAt(lua_State* state) {
    auto& walker = *static_cast<Ref<Walker>*>(luaL_checkudata(state, 1, "Walker"));
    if (!walker) luaL_error(state, "destroyed");
    return *walker;
}

int PushByHand(lua_State* state) {
    Walker& walker = WalkerAt(state);
    lua_pushnumber(state, walker.Push(static_cast<float>(luaL_checknumber(state, 2)),
                                      static_cast<int>(luaL_checkinteger(state, 3))));
    return 1;
}

int SpeedByHand(lua_State* state) {
    lua_pushnumber(state, WalkerAt(state).get_speed());
    return 1;
}

// A vector as a table of its fields, as scripts like to see it.
void PushByHand(lua_State* state, Vector3 vector) {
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

int PositionByHand(lua_State* state) {
    PushByHand(state, WalkerAt(state).get_object()->get_position());
    return 1;
}

void RegisterByHand(lua_State* state, Ref<Walker> walker) {
    new (lua_newuserdata(state, sizeof walker)) Ref<Walker>(walker);
    luaL_newmetatable(state, "Walker");
    lua_newtable(state);
    lua_pushcfunction(state, PushByHand);
    lua_setfield(state, -2, "Push");
    lua_pushcfunction(state, SpeedByHand);
    lua_setfield(state, -2, "GetSpeed");
    lua_pushcfunction(state, PositionByHand);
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
    lua_State* state = globals.get_machine()->running;
    Ref<Walker> walker = Scene::New("Ann")->AddComponent<Walker>();
    globals.Set("walker", walker);
    globals.Set("calls", kCalls);
    RegisterByHand(state, walker);

    lua.Run(R"(
        Rules = {}
        function Rules:GetCharAttackDamage(attacker, target, damage) return damage end
        function Method() for i = 1, calls do walker:Push(1.5, i) end end
        function MethodByHand() for i = 1, calls do walkerByHand:Push(1.5, i) end end
        function Property() local sum = 0 for i = 1, calls do sum = sum + walker.speed end end
        function PropertyByHand() local sum = 0 for i = 1, calls do sum = sum + walkerByHand:GetSpeed() end end
        function Vector() local sum, object = 0, walker.object for i = 1, calls do sum = sum + object.position.y end end
        function VectorByHand() local sum = 0 for i = 1, calls do sum = sum + walkerByHand:GetPosition().y end end)");
    LuaTable rules = lua.Table("Rules");
    rules.Push(state);
    lua_rawseti(state, LUA_REGISTRYINDEX, kRules);
    float sum = 0;
    Compare(
        "program calls script",
        [&] {
            for (int i = 0; i < kCalls; ++i) sum += rules.Call<float>("GetCharAttackDamage", i, 2, 3.5f);
        },
        [&] {
            for (int i = 0; i < kCalls; ++i) sum += DamageByHand(state, false, i, 2, 3.5f);
        });
    Compare(
        "the same, table by name",
        [&] {
            for (int i = 0; i < kCalls; ++i) sum += lua.Table("Rules").Call<float>("GetCharAttackDamage", i, 2, 3.5f);
        },
        [&] {
            for (int i = 0; i < kCalls; ++i) sum += DamageByHand(state, true, i, 2, 3.5f);
        });
    auto script = [&](const char* name) { return [function = globals.Get<LuaFunction>(name)] { function(); }; };
    Compare("script calls program", script("Method"), script("MethodByHand"));
    Compare("script reads property", script("Property"), script("PropertyByHand"));
    Compare("script reads vector", script("Vector"), script("VectorByHand"));
    return sum == 0;
}
