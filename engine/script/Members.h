#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/script/Signature.h"

namespace brawl::engine {

/// How a script accesses a member: through a handle to an object, through a table that represents a struct, or through
/// the table of the class.
enum class MemberAccess { Handle, Value, Class };

/// Adds functions to the metatable on top of the stack, so that scripts can use the methods, properties and fields of
/// `type`.
void AddMemberLookup(lua_State* state, const Type& type, MemberAccess memberAccess);

/// One of several C++ methods with the same name.
struct Overload {
    const Method* method;
    const Type* declaring;  ///< class that declares the method
    uint32_t offset;        ///< offset of the declaring class in the whole object
    Signature signature;
};

/// Returns the overload that fits the script's arguments best. They begin at the stack index `firstIndex`.
const Overload& ChooseOverload(const std::vector<Overload>& overloads, lua_State* state, int firstIndex);

/// Returns the object before the colon in a script's method call, as in `object:Find()`. Throws an exception if it was
/// destroyed.
const ObjectHandle& GetLivingObject(lua_State* state, const Type& expected);

/// Pushes a C function together with a pointer. The function can read the pointer when it runs.
void PushFunctionWithData(lua_State* state, lua_CFunction function, const void* boundData);
template <class T>
const T& GetFunctionData(lua_State* state) {
    return *static_cast<const T*>(lua_touserdata(state, lua_upvalueindex(1)));
}

/// Runs the body of a C++ function that scripts call. Converts exceptions to Lua errors, and adds the name of the
/// function to the message.
template <class Body>
int ConvertExceptionsToNamedLuaErrors(lua_State* state, std::string_view name, const Body& body) {
    return ConvertExceptionsToLuaErrors(state, [&] {
        try {
            return body();
        } catch (const ScriptCallError& mistake) {
            throw ScriptCallError(JoinTexts(name, ": ", mistake.get_text()));
        }
    });
}

}  // namespace brawl::engine
