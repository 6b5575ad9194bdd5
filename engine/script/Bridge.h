#pragma once
#include <span>

#include "engine/script/LuaValue.h"
#include "engine/types/Replacement.h"

namespace brawl::engine {

// For patches: scripts that take the place of methods, and may reach what other scripts don't see.

/// Lets a script's function run instead of a method of `type`. It gets the object first, unless the method is static,
/// then the arguments. One that is passed by reference comes as a table whose `value` may be changed. What belongs to
/// the caller alone ends with the call. Errors reach the caller; a result or a changed argument of the wrong kind is
/// one. On other threads than the main one, and once the script's environment is closed, the method runs as written.
Replacement MakeReplacement(const Type& type, const Method& method, LuaFunction function);

/// Any method, any field, whatever its marks. The values belong to one environment, `machine`. Arguments by reference
/// may be tables with a `value`, which then changes. With `isItself`, the method's own body runs, whatever replaces or
/// overrides it.
LuaValue CallMethod(LuaMachine& machine, const Type& type, const Method& method, const LuaValue& self,
                    std::span<const LuaValue> arguments, bool isItself = false);
LuaValue GetField(LuaMachine& machine, const Type& type, const Field& field, const LuaValue& self);
void SetField(const Type& type, const Field& field, const LuaValue& self, const LuaValue& to);

/// Shows scripts an object of the program for as long as this lives; then it reads as destroyed.
class ScriptGuest {
public:
    ScriptGuest();
    ~ScriptGuest();
    void Push(lua_State* state, const Type& type, void* object);

private:
    std::unique_ptr<Object> until;
};

/// A plain object that the script keeps alive.
LuaValue ShareWithScripts(LuaMachine& machine, const Type& type, std::shared_ptr<void> object);
/// The exact class of an object that a script holds; null when it is none.
const Type* ClassOf(const LuaValue& object);

}  // namespace brawl::engine
