#pragma once
#include <exception>
#include <span>

#include "engine/script/LuaValue.h"
#include "engine/types/Replacement.h"

namespace brawl::engine {

// Functions for patches. A patch is a script that replaces C++ methods. Unlike other scripts, it can use all methods
// and fields.

/// Creates a replacement that runs a Lua function instead of a method of `type`. The Lua function receives the object,
/// unless the method is static, and then the arguments.
///
/// - An argument that is passed by reference becomes a table. The Lua function can change its field `value`. A
///   component, or another object with private fields, is passed directly instead.
/// - Values that belong to the calling C++ code can be used only until the call ends. Coroutines get copies, if
///   possible.
/// - Errors are thrown to the caller of the method. This includes a missing result, and a result or a changed argument
///   of the wrong type.
/// - The Lua function runs only on the main thread. On other threads, and after the Lua environment was closed, the
///   original method runs instead.
Replacement CreateScriptReplacement(const Type& type, const Method& method, LuaFunction function);
/// Sets the exception that an original method has thrown, or null if it has succeeded. Call this function after a Lua
/// function has called an original method. If the Lua function returns nil, the exception is thrown to its caller.
void SetOriginalError(std::exception_ptr error);

/// Calls a method, even one that other scripts can't use. The values belong to the Lua environment `machine`. An
/// argument that is passed by reference may be a table whose field `value` receives the changed value. If
/// `callsOriginal` is true, the original method runs, even if it was replaced by a patch or overridden.
LuaValue CallMethod(LuaMachine& machine, const Type& type, const Method& method, const LuaValue& self,
                    std::span<const LuaValue> argumentValues, bool callsOriginal = false);
/// Reads or writes any field, even one that only patches can use.
LuaValue GetField(LuaMachine& machine, const Type& type, const Field& field, const LuaValue& self);
void SetField(const Type& type, const Field& field, const LuaValue& self, const LuaValue& newValue);

/// Gives scripts access to C++ objects for a limited time. When it is destroyed, scripts see these objects as
/// destroyed. Scene objects, components and assets stay usable, because scripts notice when they are really destroyed.
class TemporaryScriptAccess {
public:
    TemporaryScriptAccess();
    ~TemporaryScriptAccess();
    void Push(lua_State* state, const Type& type, void* object);

private:
    std::unique_ptr<Object> scope;
};

/// Returns a script value for a C++ object. The object exists at least as long as a script refers to it.
LuaValue ToScriptValue(LuaMachine& machine, const Type& type, std::shared_ptr<void> object);
/// Returns the exact class of the C++ object that a script value refers to, or null if the value isn't such an object
/// or the object was destroyed.
const Type* GetClassOfScriptValue(const LuaValue& object);

}  // namespace brawl::engine
