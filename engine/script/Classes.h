#pragma once
#include "engine/script/Handle.h"

// The program's classes as scripts see them: class tables, members of objects and values, functions.

namespace brawl::engine {

/// Makes the globals `engine` and `game`, whose classes appear when they are first asked for.
void OpenClasses(lua_State* state);
void PushClass(lua_State* state, const Type& type);
/// The class that a class table or a text names; null when it is neither.
const Type* ReadClass(lua_State* state, int index);

/// For handles of that type.
void PushMetatable(lua_State* state, const Type& type);
/// For tables that are records of that type.
void PushValueMetatable(lua_State* state, const Type& type);

/// Item `index` from 0 of a list.
void PushItem(lua_State* state, const Handle& list, size_t index);
/// A function of the program as a script's one.
void PushFunction(lua_State* state, const Type& type, const void* function);
/// A script's function as one of the program. It does nothing once its owner is gone.
AnyFunction MakeCallable(const Type& type, LuaFunction function, Ref<Object> owner);

}  // namespace brawl::engine
