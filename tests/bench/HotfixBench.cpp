// What a call costs that goes through a patch: a method with two numbers whose replacement does nothing, against the
// least that C++ needs to call the same function with the same three values, which both lie in the registry. The two
// take turns, and the least disturbed rounds count.

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <lua.hpp>

#include "engine/script/Bridge.h"
#include "engine/script/Lua.h"
#include "game/hotpatch/trial/HelloWorld.h"

using namespace brawl;
using Clock = std::chrono::steady_clock;

template <class Call>
static double Nanoseconds(const Call& call) {
    constexpr int kCalls = 200'000;
    Clock::time_point start = Clock::now();
    for (int i = 0; i < kCalls; ++i) call(i);
    return std::chrono::duration<double, std::nano>(Clock::now() - start).count() / kCalls;
}

int main() {
    engine::Lua lua;
    auto function = lua.Load("return function(self, a, b) end").Call<engine::LuaFunction>();
    HelloWorld hello;
    const engine::Type& type = engine::TypeOf<HelloWorld>();
    engine::Replacements::Set(*type.FindReplaceableMethod("__Hotfix_TestX_2"),
                              engine::MakeReplacement(type, *type.FindReplaceableMethod("__Hotfix_TestX_2"), function));
    lua_State* state = function.get_machine()->running;
    function.Push(state);
    constexpr int callee = 500, target = 501;  // places that the engine doesn't reach here
    lua_rawseti(state, LUA_REGISTRYINDEX, callee);
    engine::stack::PushObject(state, &hello);
    lua_rawseti(state, LUA_REGISTRYINDEX, target);

    double bare = 1e9, patched = 1e9;
    for (int round = 0; round < 50; ++round) {
        bare = std::min(bare, Nanoseconds([&](int i) {
                            lua_rawgeti(state, LUA_REGISTRYINDEX, callee);
                            lua_rawgeti(state, LUA_REGISTRYINDEX, target);
                            lua_pushinteger(state, i);
                            lua_pushinteger(state, 2);
                            lua_pcall(state, 3, 0, 0);
                        }));
        patched = std::min(patched, Nanoseconds([&](int i) { hello.TestX(i, int64_t{2}); }));
    }
    std::printf("bare call %.0f ns, through a patch %.0f ns, %.2f times as much\n", bare, patched, patched / bare);
}
