/*
 * Lets C++ hold Lua values and call Lua functions. A LuaValue owns one numbered place in the
 * registry: Pop moves a value there from the stack, Push brings it back, and Release frees the
 * place for reuse. Nil needs no place and is the empty LuaValue. Each value that isn't empty
 * counts as a reference to the LuaMachine. LuaCall prepares a call on the running thread, with the
 * message handler below the function, and limits how deeply scripts and C++ call each other. Table
 * access that may run metamethods goes through a protected call.
 */
#include "engine/script/LuaValue.h"

#include <unordered_set>

#include "engine/script/ObjectHandle.h"

namespace brawl::engine {

// The copy gets a registry place of its own, so both values can be released independently.
LuaValue::LuaValue(const LuaValue& other) {
    if (!other) return;
    stack::StackGuard keep(other.machine->runningThread);
    other.Push(keep.state);
    *this = Pop(keep.state);
}

// Must not be called on an empty value, because `machine` is null there.
void LuaValue::Release() {
    if (machine->runningThread) {
        // Overwriting the place with nil lets Lua collect the value, and makes the index free for
        // the next Pop.
        lua_pushnil(machine->runningThread);
        lua_rawseti(machine->runningThread, LUA_REGISTRYINDEX, slot);
        machine->freeSlots.push_back(slot);
    }
    // Comes last, because this gives up the reference that the value held on the machine.
    machine->Release();
    machine = nullptr;
}

// Stores the value in the Lua registry. The free indices are managed here, because that is faster than luaL_ref.
LuaValue LuaValue::Pop(lua_State* state) {
    LuaValue value;
    if (lua_isnil(state, -1)) {
        lua_pop(state, 1);
        return value;
    }
    LuaMachine& machine = LuaMachine::Of(state);
    if (machine.freeSlots.empty()) {
        value.slot = ++machine.lastSlot;
    } else {
        // If lastSlot is 12 and place 9 was freed, the next value gets 9 and lastSlot stays 12.
        // The registry therefore grows only when no place is free.
        value.slot = machine.freeSlots.back();
        machine.freeSlots.pop_back();
    }
    value.machine = &machine;
    ++machine.refCount;
    lua_rawseti(state, LUA_REGISTRYINDEX, value.slot);
    return value;
}

// `state` must belong to the same machine as the value, because the index has no meaning in
// another registry.
void LuaValue::Push(lua_State* state) const {
    if (*this)
        lua_rawgeti(state, LUA_REGISTRYINDEX, slot);
    else
        lua_pushnil(state);
}

// Two empty values are equal, and values of different environments are not. Otherwise the
// comparison is raw, so `__eq` isn't called.
bool LuaValue::operator==(const LuaValue& other) const {
    if (!*this || !other) return !*this && !other;
    if (machine != other.machine) return false;
    stack::StackGuard keep(machine->runningThread);
    Push(keep.state);
    other.Push(keep.state);
    return lua_rawequal(keep.state, -1, -2);
}

std::string LuaValue::ToText() const {
    if (!*this) return "";
    lua_State* state = machine->runningThread;
    // Uses the global `tostring`, so a `__tostring` metamethod takes effect, and an error in it
    // arrives as an exception of the call.
    lua_pushliteral(state, "tostring");
    lua_rawget(state, LUA_GLOBALSINDEX);
    return LuaFunction(Pop(state)).Call<std::string>(*this);
}

// Keeps each name once until the program ends, so that a LuaTable needs only a pointer. The
// pointers stay valid because an unordered_set doesn't move its elements when it grows.
static const std::string* StoreName(std::string_view name) {
    static std::unordered_set<std::string> names;
    return &*names.emplace(name).first;
}

LuaTable::LuaTable(LuaValue value, std::string_view name) : LuaValue(std::move(value)) {
    // The name serves the message of ThrowMissingTable, so it isn't stored for a table that
    // exists.
    if (!*this && !name.empty()) this->name = StoreName(name);
}

void LuaTable::ThrowMissingTable(std::string_view function) const {
    std::string text = "no such table " + (name ? *name : "(unnamed)");
    if (!function.empty()) text += "; the game calls its function " + std::string(function);
    throw ScriptError(text);
}

bool LuaTable::HasFunction(std::string_view function) const { return *this && Get<LuaFunction>(function); }

int LuaTable::get_count() const {
    if (!*this) return 0;
    stack::StackGuard keep(machine->runningThread);
    Push(keep.state);
    return static_cast<int>(lua_objlen(keep.state, -1));
}

// Calls a C function that may run metamethods, and converts Lua errors to C++ exceptions. The topmost `arguments`
// values on the stack are its arguments, and are replaced by its result.
static void CallProtected(lua_State* state, lua_CFunction operation, int arguments) {
    // With 5 values on the stack and 2 arguments, `first` is 4. The handler goes to 4, the
    // operation to 5 and the arguments to 6 and 7. Afterwards the handler is removed and the
    // result lies at 4. On an error, the stack height to return to is 3.
    int first = lua_gettop(state) - arguments + 1;
    lua_rawgeti(state, LUA_REGISTRYINDEX, kMessageHandler);
    lua_insert(state, first);
    lua_pushcfunction(state, operation);
    lua_insert(state, first + 1);
    if (lua_pcall(state, arguments, 1, first)) ThrowLuaError(state, first - 1);
    lua_remove(state, first);
}

// Expects the table and the key on top and leaves the field on top. The fast path keeps the table
// and the key below it, while the protected path replaces them, so callers can't rely on the
// height.
void LuaTable::GetField(lua_State* state) {
    if (lua_istable(state, -2)) {
        lua_pushvalue(state, -1);
        lua_rawget(state, -3);
        if (!lua_isnil(state, -1) || !lua_getmetatable(state, -3)) return;
        // Removes the nil and the metatable, so that the table and the key are the arguments
        // again.
        lua_pop(state, 2);
    }
    CallProtected(
        state, [](lua_State* state) { return lua_gettable(state, 1), 1; }, 2);
}

// Expects table, key and value on top. The operation returns nothing, but CallProtected asks for
// one result, so a nil takes their place.
void LuaTable::SetField(lua_State* state) {
    CallProtected(
        state, [](lua_State* state) { return lua_settable(state, 1), 0; }, 3);
}

static LuaMachine& GetMachine(const LuaTable& table, std::string_view function) {
    if (!table) table.ThrowMissingTable(function);
    return *table.get_machine();
}

static LuaMachine& GetMachine(const LuaFunction& function) {
    if (!function) throw ScriptError("no such function");
    return *function.get_machine();
}

LuaCall::RecursionGuard::RecursionGuard(LuaMachine& machine) : machine(machine), before(machine.callDepth) {
    if (before >= LuaMachine::kMaxCallDepth)
        throw ScriptError("endless recursion: a script and the game call each other without end");
    ++machine.callDepth;
}

LuaCall::RecursionGuard::~RecursionGuard() {
    // Restores the earlier depth instead of subtracting 1, which also drops levels of coroutines
    // that an error kept from reaching LeaveCoroutine.
    machine.callDepth = before;
    // The outermost call closes the machine if the environment was destroyed during the call,
    // which ~Lua left open.
    if (before == 0 && !machine.environment) machine.Close();
}

LuaCall::LuaCall(const LuaTable& table, std::string_view function, bool withTable)
    : level(GetMachine(table, function)), keep(level.machine.runningThread), pushedArgumentCount(withTable) {
    PushCallee(table);
    lua_State* state = keep.state;
    lua_pushlstring(state, function.data(), function.size());
    LuaTable::GetField(state);
    // Tables with a `__call` metamethod are refused too.
    if (!lua_isfunction(state, -1)) throw ScriptError("no such function " + std::string(function));
    // Leave only the message handler and the function on the stack. Push the table again, because GetField may have
    // removed it.
    lua_insert(state, keep.top + 2);
    // If keep.top is 5, the handler lies at 6 and the function at 7, and everything above is
    // removed.
    lua_settop(state, keep.top + 2);
    if (withTable) table.Push(state);
}

LuaCall::LuaCall(const LuaFunction& function) : level(GetMachine(function)), keep(level.machine.runningThread) {
    PushCallee(function);
}

void LuaCall::PushCallee(const LuaValue& callee) {
    // Pushing from C++ doesn't enlarge the Lua stack, so space for the handler, the function and
    // its arguments is reserved first.
    if (!lua_checkstack(keep.state, 40)) throw ScriptError("stack overflow");
    lua_rawgeti(keep.state, LUA_REGISTRYINDEX, kMessageHandler);
    callee.Push(keep.state);
}

void LuaCall::ThrowError() { ThrowLuaError(keep.state, keep.top); }

}  // namespace brawl::engine
