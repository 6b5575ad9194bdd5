#pragma once
#include "engine/script/Handle.h"

// The program's classes as scripts see them.

namespace brawl::engine {

/// Makes the globals `engine` and `game`, whose classes appear when they are first asked for.
void OpenClasses(lua_State* state);
/// A class or enum that scripts may name, by its full name; null when there is none.
const Type* FindClass(std::string_view name);
void PushClass(lua_State* state, const Type& type);
/// The class that a class table or a text names; null when it is neither.
const Type* ReadClass(lua_State* state, int index);

/// For handles of that type.
void PushMetatable(lua_State* state, const Type& type);
/// For tables that are records of that type.
void PushValueMetatable(lua_State* state, const Type& type);

// Containers.cpp: parts of the metatable on top, and item `index` from 0 on
void AddListFunctions(lua_State* state);
void AddListenerFunctions(lua_State* state);
void PushItem(lua_State* state, const Handle& list, size_t index);

// Functions.cpp: one of the program for scripts, and the other way round. That does nothing once its owner is gone.
void PushFunction(lua_State* state, const Type& type, const void* function);
/// What `PushFunction` was given; null when the script's function is its own.
const Handle* FunctionOfProgram(lua_State* state, int index);
AnyFunction MakeCallable(const Type& type, LuaFunction function, Ref<Object> owner);

}  // namespace brawl::engine
