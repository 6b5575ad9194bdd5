#pragma once
#include "engine/script/ObjectHandle.h"

// Makes C++ classes available to scripts as Lua tables, for example as `engine.Vector3`.

namespace brawl::engine {

/// Creates the global Lua tables `engine` and `game`. A class is added to them when a script uses it for the first
/// time.
void AddClassGlobals(lua_State* state);
/// Returns the class or enum with this full name, or null if there is none that scripts may use.
const Type* FindScriptClass(std::string_view name);
/// Throws the error for a class that doesn't exist, with the most similar name. `acceptsShortNames` is true if the
/// script may leave out the namespace.
[[noreturn]] void ThrowUnknownClass(std::string_view name, bool acceptsShortNames = false);
void PushClassTable(lua_State* state, const Type& type);
/// Returns the class that the Lua value at `index` refers to, either as a class table or as a text with its name.
/// Returns null if there is no such class.
const Type* ReadClass(lua_State* state, int index);

/// Pushes the metatable for handles to objects of this type.
void PushHandleMetatable(lua_State* state, const Type& type);
/// Pushes the metatable for Lua tables that represent a struct of this type.
void PushStructMetatable(lua_State* state, const Type& type);

// Functions that Containers.cpp defines

/// Adds the functions for C++ lists to the metatable on top of the stack.
void AddListFunctions(lua_State* state);
/// Adds the functions for C++ callback lists to the metatable on top of the stack.
void AddCallbackListFunctions(lua_State* state);
/// Pushes an element of a C++ list. `index` begins with 0.
void PushListElement(lua_State* state, const ObjectHandle& list, size_t index);

// Functions that Functions.cpp defines

/// Pushes a C++ function such as a std::function, so that scripts can call it.
void PushCppFunction(lua_State* state, const Type& type, const void* function);
/// Returns the C++ function behind the Lua value at `index`, or null if the function was written in Lua.
const ObjectHandle* GetCppFunction(lua_State* state, int index);
/// Creates a C++ function that calls a Lua function. It does nothing once `owner` is destroyed.
AnyFunction WrapLuaFunction(const Type& type, LuaFunction function, Ref<Object> owner);

}  // namespace brawl::engine
