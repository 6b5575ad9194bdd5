/*
 * Carries C++ objects and errors between C++ and Lua. Objects become userdata that contain an
 * ObjectHandle, and a table in the Lua registry lets the same object give the same userdata again.
 * Exceptions take a similar way: PushCurrentException turns them into a Lua value, and
 * ThrowLuaError turns that value back into an exception. StoreTraceback runs between these two
 * steps and leaves the traceback in the LuaMachine, where ThrowLuaError picks it up.
 */
#include "engine/script/ObjectHandle.h"

#include <cmath>
#include <cstddef>

#include "engine/script/Classes.h"
#include "engine/script/ValueConverter.h"

namespace brawl::engine {

// All coroutines of a Lua state share one registry, so this works with the state of any of them.
// The pointer must have been stored under kMachine before.
LuaMachine& LuaMachine::Of(lua_State* state) {
    lua_rawgeti(state, LUA_REGISTRYINDEX, kMachine);
    auto* machine = static_cast<LuaMachine*>(lua_touserdata(state, -1));
    lua_pop(state, 1);
    return *machine;
}

// --- Handles to C++ objects

void ObjectHandle::Push(lua_State* state, ObjectHandle handle) {
    // Read before `handle` is moved from in the next line.
    const Type& type = *handle.type;
    new (lua_newuserdata(state, sizeof(ObjectHandle))) ObjectHandle(std::move(handle));
    PushHandleMetatable(state, type);
    lua_setmetatable(state, -2);
}

// Finds existing handles by instance ID, so a script gets the same userdata for an object each
// time while the table has its entry.
void ObjectHandle::PushObject(lua_State* state, engine::Object* object) {
    if (!object) return lua_pushnil(state);
    int id = object->get_instanceId();
    lua_rawgeti(state, LUA_REGISTRYINDEX, kHandles);
    lua_rawgeti(state, -1, id);
    if (lua_isnil(state, -1)) {
        lua_pop(state, 1);
        // The cast to void* gives the start of the whole object, which matches the exact class
        // from `get_type`. The Object part may lie at another address.
        Push(state, {&object->get_type(), dynamic_cast<void*>(object), true, object});
        lua_pushvalue(state, -1);
        lua_rawseti(state, -3, id);
    }
    lua_remove(state, -2);
}

// Used to find the exact class of an object. Any object with virtual functions can be treated as an AnyVirtual, because
// it begins with the pointer to its virtual table.
struct AnyVirtual {
    virtual ~AnyVirtual() = default;
};

// Returns the most derived class that has a Type, with the matching address. Without virtual
// functions there is no virtual table to ask, so the declared type has to do.
std::pair<const Type*, void*> FindExactClass(const Type& type, void* object) {
    if (!ValueConverter::Of(type).isVirtual) return {&type, object};
    auto* any = static_cast<AnyVirtual*>(object);
    const std::type_info& info = typeid(*any);
    if (info == *type.info) return {&type, object};
    try {
        return {&Type::Of(info), dynamic_cast<void*>(any)};
    } catch (const std::invalid_argument&) {  // the exact class isn't declared in a header, so it has no Type
        return {&type, object};
    }
}

void ObjectHandle::PushSharedObject(lua_State* state, const Type& declaredType, std::shared_ptr<void> object) {
    if (!object) return lua_pushnil(state);
    auto [exact, self] = FindExactClass(declaredType, object.get());
    const Type& type = *exact;
    lua_rawgeti(state, LUA_REGISTRYINDEX, kHandles);
    // Uses the address as the key. Light userdata never equals a number, so these entries can
    // share the table with the instance IDs of PushObject.
    lua_pushlightuserdata(state, self);
    lua_rawget(state, -2);
    ObjectHandle* handle = FromStack(state, -1);
    if (!handle || handle->type != &type) {  // an object and its first field have the same address
        lua_pop(state, 1);
        Push(state, {&type, self, false, nullptr, std::move(object)});
        lua_pushlightuserdata(state, self);
        lua_pushvalue(state, -2);
        lua_rawset(state, -4);
    }
    lua_remove(state, -2);
}

// The script gets an object of its own, and changes to it don't reach `value`. The type must
// support both construction and assignment, because the copy is created first and then assigned.
void ObjectHandle::PushCopy(lua_State* state, const Type& type, const void* value) {
    if (!type.assign) throw ScriptCallError(JoinTexts("scripts can't copy ", WithArticle(type.name)));
    auto copy = std::make_shared<DynamicValue>(type);
    type.assign(copy->get(), value);
    // May point into the small buffer inside the DynamicValue, so the handle must share ownership
    // of the DynamicValue itself, which stays at one address.
    void* self = copy->get();
    Push(state, {&type, self, false, nullptr, std::move(copy)});
}

DynamicValue::DynamicValue(const Type& type) : type(type) {
    if (!type.construct) throw ScriptCallError(JoinTexts("scripts can't create ", WithArticle(type.name)));
    // Small values need no separate allocation. The destructor compares `at` with the buffer to
    // decide whether there is memory to free.
    at = type.size <= sizeof smallBuffer ? smallBuffer : ::operator new(type.size);
    type.construct(at);
}

DynamicValue::~DynamicValue() {
    if (type.destruct) type.destruct(at);
    if (at != smallBuffer) ::operator delete(at);
}

// --- Errors

const Type kExceptionHandleType{.name = "error"};

// An exception_ptr gives no direct access to its exception, so it has to be thrown again to read
// the message.
static std::string GetMessage(const std::exception_ptr& error) {
    try {
        std::rethrow_exception(error);
    } catch (const std::exception& exception) {
        return exception.what();
    } catch (...) {
        return "unknown C++ error";
    }
}

// Recognizes a stored exception by the address of its type, not by the name "error". Returns null
// for other values.
static const std::exception_ptr* GetCppException(lua_State* state, int index) {
    const ObjectHandle* handle = ObjectHandle::FromStack(state, index);
    return handle && handle->type == &kExceptionHandleType ? static_cast<const std::exception_ptr*>(handle->address)
                                                           : nullptr;
}

// `index` must count from the bottom of the stack. The result of `__tostring` is pushed on top and
// then replaces the value at `index`, and a negative index would by then mean another slot.
std::string GetErrorText(lua_State* state, int index) {
    if (const std::exception_ptr* error = GetCppException(state, index)) return GetMessage(*error);
    if (lua_isnil(state, index)) return "Unknown Lua Error";
    if (luaL_callmeta(state, index, "__tostring")) lua_replace(state, index);
    if (std::optional<std::string> text = stack::ReadText(state, index)) return *text;
    return lua_isboolean(state, index) ? (lua_toboolean(state, index) ? "true" : "false") : luaL_typename(state, index);
}

// Pushes the text "file:line: " for the script that is running. Skips the Lua code in Prelude.cpp, because the mistake
// is in the script that has called it.
static void PushScriptLocation(lua_State* state) {
    // Level 0 is the running C function itself, so the search begins with its caller.
    lua_Debug call;
    for (int level = 1; lua_getstack(state, level, &call); ++level) {
        lua_getinfo(state, "S", &call);
        if (std::string_view(call.source) != "@prelude") return luaL_where(state, level);
    }
    lua_pushliteral(state, "");
}

// Must be called while an exception is being handled; otherwise it pushes nothing and returns
// false. A ScriptCallError becomes plain text with the script's position. Other exceptions are
// kept whole, so that ThrowLuaError can throw the same exception again with its original type.
bool PushCurrentException(lua_State* state) {
    std::exception_ptr error = std::current_exception();
    if (!error) return false;
    try {
        std::rethrow_exception(error);
    } catch (const ScriptCallError& mistake) {
        PushScriptLocation(state);
        lua_pushstring(state, mistake.what());
        lua_concat(state, 2);
    } catch (...) {
        auto keeper = std::make_shared<std::exception_ptr>(error);
        void* self = keeper.get();
        ObjectHandle::Push(state, {&kExceptionHandleType, self, false, nullptr, std::move(keeper)});
    }
    return true;
}

void ThrowLuaError(lua_State* state, int top) {
    if (const std::exception_ptr* error = GetCppException(state, -1)) {
        // Copied first, because `lua_settop` removes the handle from the stack, and Lua may then
        // free it together with the exception.
        std::exception_ptr caughtException = *error;
        lua_settop(state, top);
        std::rethrow_exception(caughtException);
    }
    std::string text = GetErrorText(state, lua_gettop(state));
    lua_settop(state, top);
    // Taking the traceback out also clears it, so that it can't show up in a later error.
    throw ScriptError(std::move(text), std::exchange(LuaMachine::Of(state).traceback, {}));
}

// Tells a missing argument from an explicit nil. For a handle it names the C++ class, where Lua
// would just say "userdata".
std::string DescribeLuaValue(lua_State* state, int index) {
    if (lua_isnone(state, index)) return "no value";
    if (lua_isnil(state, index)) return "nil";
    const ObjectHandle* handle = ObjectHandle::FromStack(state, index);
    return WithArticle(handle ? handle->type->name : luaL_typename(state, index));
}

void PushPreludeMember(lua_State* state, const char* name) {
    lua_rawgeti(state, LUA_REGISTRYINDEX, kPrelude);
    lua_getfield(state, -1, name);
    lua_remove(state, -2);
}

// A message handler: it receives the error at index 1 and returns the value that replaces it. It
// must run before the failed calls leave the stack, or the traceback couldn't list them. A C++
// exception passes through unchanged and gets no traceback.
int StoreTraceback(lua_State* state) {
    if (GetCppException(state, 1)) return 1;
    std::string text = GetErrorText(state, 1);
    // Level 1 leaves this handler out of the traceback. The message isn't included, because
    // ScriptError joins the two itself.
    luaL_traceback(state, state, nullptr, 1);
    LuaMachine::Of(state).traceback = lua_tostring(state, -1);
    PushText(state, text);
    return 1;
}

}  // namespace brawl::engine
