/*
 * Sets up a Lua environment, loads scripts into it and connects them with the program. The
 * constructor fills fixed registry places, opens the libraries and runs the prelude, which
 * receives a table of C++ functions. The table that the prelude returns then serves to start and
 * continue routines and to create script globals. Calls from C++ use the running thread noted in
 * the LuaMachine, which EnterCoroutine and LeaveCoroutine keep up to date. The machine is separate
 * from the Lua object, because it may have to stay open until a running script has returned.
 */
#include "engine/script/Lua.h"

#include "engine/assets/ContentSource.h"
#include "engine/console/Log.h"
#include "engine/scene/Application.h"
#include "engine/scene/Time.h"
#include "engine/script/Classes.h"
#include "engine/script/Prelude.h"

namespace brawl::engine {

// Compiles Lua source code and pushes the resulting function. Refuses bytecode, because manipulated bytecode could
// crash the program.
static void LoadText(lua_State* state, std::string_view script, const std::string& name) {
    // The "@" tells Lua that the name is a file name, so messages begin with it, and "t" accepts
    // source text only. After a failure the message is on top, so gettop - 1 is the height before
    // loading.
    if (luaL_loadbufferx(state, script.data(), script.size(), ("@" + name).c_str(), "t"))
        ThrowLuaError(state, lua_gettop(state) - 1);
}

// --- C++ functions that the Lua code in Prelude.cpp calls

static int WriteToLog(lua_State* state) {
    Log::Write(LogLevel::Info, lua_tostring(state, 1));
    return 0;
}

static int GetTimes(lua_State* state) {
    lua_pushnumber(state, Time::get_time());
    lua_pushnumber(state, Time::get_unscaledTime());
    lua_pushnumber(state, Time::get_frameCount());
    return 3;
}

static int Quit(lua_State* state) {
    Application::Quit(static_cast<int>(lua_tointeger(state, 1)));
    return 0;
}

static int NotifyScriptFinished(lua_State*) {
    Application::OnCommandLineScriptFinished();
    return 0;
}

// Logs the error and the traceback of a failed routine. If the third argument is true, the routine was started by
// `Lua::RunFile`, and the program ends.
static int ReportRoutineError(lua_State* state) {
    Log::Write(LogLevel::Exception, GetErrorText(state, 1), lua_tostring(state, 2));
    if (lua_toboolean(state, 3)) Application::Quit(1);
    return 0;
}

// Called before a script resumes a coroutine. Stores the coroutine, because C++ must call scripts on the stack of the
// running coroutine.
static int EnterCoroutine(lua_State* state) {
    LuaMachine& machine = LuaMachine::Of(state);
    constexpr int kReservedCalls = 10;  // call levels that are reserved for reporting the error
    if (machine.callDepth >= LuaMachine::kMaxCallDepth - kReservedCalls)
        return luaL_error(state, "endless recursion: a coroutine starts another one without end");
    // Raised only after the check, so a refused start leaves the depth unchanged. LeaveCoroutine
    // lowers it again.
    ++machine.callDepth;
    if (lua_State* thread = lua_tothread(state, 1)) machine.runningThread = thread;
    return 0;
}

// Called after a coroutine has paused or ended. The arguments are the results of the coroutine. Returns them unchanged.
static int LeaveCoroutine(lua_State* state) {
    LuaMachine& machine = LuaMachine::Of(state);
    --machine.callDepth;
    // `state` is the coroutine that called this function, which is the one that resumed the other.
    // If the main thread resumes A and A resumes B, then A becomes the running thread again when B
    // pauses.
    machine.runningThread = state;
    return lua_gettop(state);
}

// Follows the rules for the searchers of `require`: a function means that the module was found,
// and a text is added to the error message if no searcher finds it. The first loader that returns
// a script wins.
static int FindModule(lua_State* state) {
    return ConvertExceptionsToLuaErrors(state, [&] {
        auto& loaders = LuaMachine::Of(state).loaders;
        std::string name = luaL_checkstring(state, 1);
        for (size_t i = 0; i < loaders.size(); ++i) {
            std::optional<std::string> script = loaders[i](name);
            if (!script) continue;
            LoadText(state, *script, name);
            return 1;
        }
        // For example, require("ui.menu") gets the hint to write "ui/menu".
        const char* hint = name.find('.') != std::string::npos ? "; write \"/\" instead of \".\" between folders" : "";
        lua_pushfstring(state, "\n\tno script \"%s\"%s", name.c_str(), hint);
        return 1;
    });
}

// --- Creating and using a Lua environment

static void OpenLibraries(lua_State* state) {
    // The file library `io` and LuaJIT's `ffi` are not among the libraries opened here.
    const luaL_Reg libraries[] = {{"", luaopen_base},       {"package", luaopen_package}, {"table", luaopen_table},
                                  {"os", luaopen_os},       {"string", luaopen_string},   {"math", luaopen_math},
                                  {"debug", luaopen_debug}, {"bit", luaopen_bit},         {"jit", luaopen_jit}};
    for (const luaL_Reg& library : libraries) {
        // Lua requires that these functions are called through Lua with the library's name as the
        // argument, not directly from C++.
        lua_pushcfunction(state, library.func);
        lua_pushstring(state, library.name);
        lua_call(state, 1, 0);
    }
}

Lua::Lua() : machine(new LuaMachine), state(luaL_newstate()) {
    machine->runningThread = machine->mainThread = state;
    machine->environment = this;
    // Registry places for LuaValues are numbered after the fixed ones, so the first value gets
    // kLastSlot + 1 and can't overwrite the machine or the prelude.
    machine->lastSlot = kLastSlot;
    lua_pushlightuserdata(state, machine);
    lua_rawseti(state, LUA_REGISTRYINDEX, kMachine);
    lua_pushcfunction(state, StoreTraceback);
    lua_rawseti(state, LUA_REGISTRYINDEX, kMessageHandler);
    OpenLibraries(state);

    // The compiled prelude stays on the stack while the table of functions is built above it. The
    // table is then its only argument, and its only result goes to kPrelude.
    LoadText(state, kPreludeScript, "prelude");
    lua_newtable(state);
    const luaL_Reg functions[] = {
        {"log", WriteToLog},
        {"clock", GetTimes},
        {"quit", Quit},
        {"finish", NotifyScriptFinished},
        {"report", ReportRoutineError},
        {"enter", EnterCoroutine},
        {"leave", LeaveCoroutine},
        {},
    };
    luaL_register(state, nullptr, functions);
    lua_pushcfunction(state, FindModule);
    lua_setfield(state, -2, "findModule");
    lua_call(state, 1, 1);
    lua_rawseti(state, LUA_REGISTRYINDEX, kPrelude);
    AddClassGlobals(state);
}

Lua::~Lua() {
    machine->loaders.clear();
    // A depth above 0 means that a script of this environment is still running and has led to this
    // destructor. Closing the state now would free the stack it runs on, so the outermost
    // RecursionGuard closes it later.
    if (machine->callDepth == 0) machine->Close();
}

void LuaMachine::Close() {
    // Must be cleared before lua_close, which runs finalizers that may destroy LuaValues.
    // LuaValue::Release sees the null and no longer touches the registry. Values that exist after
    // closing rely on this too.
    runningThread = nullptr;
    lua_close(mainThread);
    Release();
}

void Lua::AddModuleLoader(Loader loader) { machine->loaders.push_back(std::move(loader)); }

LuaFunction Lua::Load(std::string_view script, const std::string& name, const LuaTable& environment) {
    stack::StackGuard keep(machine->runningThread);
    LoadText(keep.state, script, name);
    if (environment) {
        environment.Push(keep.state);
        // Removes the environment from the stack again, so the function is on top for Pop.
        lua_setfenv(keep.state, -2);
    }
    return LuaFunction(LuaValue::Pop(keep.state));
}

void Lua::Run(std::string_view script, const std::string& name, const LuaTable& environment) {
    Load(script, name, environment).Call();
}

void Lua::RunFile(const std::string& path) try {
    LuaTable environment = CreateScriptGlobals();
    environment.Set("quit", GetPreludeFunctions().Get("quit"));
    // The catch block handles errors in reading, compiling and starting the file. An error after
    // the script has waited arises in a later frame and is handled by ReportRoutineError.
    GetPreludeFunctions().CallWithoutSelf("run", Load(ReadFile(path), path, environment));
} catch (const std::exception& error) {
    Log::Write(LogLevel::Exception, error.what());
    Application::Quit(1);
}

LuaTable Lua::get_globals() const {
    lua_pushvalue(machine->runningThread, LUA_GLOBALSINDEX);
    return LuaTable(LuaValue::Pop(machine->runningThread));
}

LuaValue Lua::GetGlobal(std::string_view name) const {
    stack::StackGuard keep(machine->runningThread);
    lua_pushlstring(keep.state, name.data(), name.size());
    // A raw access runs no metamethods, so it can't raise a script's error outside a protected
    // call. A missing name gives nil and thus an empty LuaValue.
    lua_rawget(keep.state, LUA_GLOBALSINDEX);
    return LuaValue::Pop(keep.state);
}

LuaTable Lua::NewTable() const {
    lua_newtable(machine->runningThread);
    return LuaTable(LuaValue::Pop(machine->runningThread));
}

LuaTable Lua::CreateScriptGlobals(Ref<Object> callbackOwner) const {
    return GetPreludeFunctions().CallWithoutSelf<LuaTable>("environment", callbackOwner);
}

LuaTable Lua::GetPreludeFunctions() const {
    lua_rawgeti(machine->runningThread, LUA_REGISTRYINDEX, kPrelude);
    return LuaTable(LuaValue::Pop(machine->runningThread));
}

void Lua::ContinueRoutines() { GetPreludeFunctions().CallWithoutSelf("tick"); }

}  // namespace brawl::engine
