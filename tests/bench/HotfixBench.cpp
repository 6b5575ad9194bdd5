// Measures how long a call of a patched method takes. The patch replaces the method with an empty Lua function. For
// comparison, the benchmark also calls this function directly, with as few steps as possible. The shortest times count,
// because they are the least disturbed by other programs.

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <lua.hpp>

#include "engine/script/Lua.h"
#include "engine/script/PatchAccess.h"
#include "game/hotpatch/trial/HelloWorld.h"

using namespace brawl;
using Clock = std::chrono::steady_clock;

template <class Call>
static double MeasureNanoseconds(const Call& call) {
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
    engine::Replacements::Set(
        *type.FindMethodByPatchName("__Hotfix_TestX_2"),
        engine::CreateScriptReplacement(type, *type.FindMethodByPatchName("__Hotfix_TestX_2"), function));
    lua_State* state = function.get_machine()->runningThread;
    function.Push(state);
    constexpr int kFunctionIndex = 500, kObjectIndex = 501;  // registry indices that the engine doesn't use here
    lua_rawseti(state, LUA_REGISTRYINDEX, kFunctionIndex);
    engine::stack::PushObject(state, &hello);
    lua_rawseti(state, LUA_REGISTRYINDEX, kObjectIndex);

    double directTime = 1e9, patchedTime = 1e9;
    for (int round = 0; round < 50; ++round) {
        directTime = std::min(directTime, MeasureNanoseconds([&](int i) {
                                  lua_rawgeti(state, LUA_REGISTRYINDEX, kFunctionIndex);
                                  lua_rawgeti(state, LUA_REGISTRYINDEX, kObjectIndex);
                                  lua_pushinteger(state, i);
                                  lua_pushinteger(state, 2);
                                  lua_pcall(state, 3, 0, 0);
                              }));
        patchedTime = std::min(patchedTime, MeasureNanoseconds([&](int i) { hello.TestX(i, int64_t{2}); }));
    }
    std::printf("direct call %.0f ns, patched method %.0f ns, ratio %.2f\n", directTime, patchedTime,
                patchedTime / directTime);
}
