#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/script/Signature.h"

namespace brawl::engine {

/// Where scripts find a member: on a handle, on a value (a table of its fields), or on the class itself.
enum class Side { Handle, Value, Class };

/// Lets the metatable on top of the stack find the members that a type has for scripts.
void AddMembers(lua_State* state, const Type& type, Side side);

/// One of several functions of the same name.
struct Overload {
    const Method* method;
    const Type* declaring;
    uint32_t offset;  ///< of the declaring class's part in the whole object
    Signature signature;
};

/// The one that fits the arguments from `first` on best.
const Overload& Choose(const std::vector<Overload>& overloads, lua_State* state, int first);

/// The handle before the colon, which must be alive.
const Handle& Living(lua_State* state, const Type& expected);

/// A function of the program that knows what it is about.
void PushClosure(lua_State* state, lua_CFunction function, const void* about);
template <class T>
const T& Upvalue(lua_State* state) {
    return *static_cast<const T*>(lua_touserdata(state, lua_upvalueindex(1)));
}

/// As `Guarded`; a script's mistake is told with the name of what it called.
template <class Body>
int Named(lua_State* state, std::string_view name, const Body& body, std::string_view before = "",
          std::string_view after = ": ") {
    return Guarded(state, [&] {
        try {
            return body();
        } catch (const ScriptMistake& mistake) {
            throw ScriptMistake(Joined(before, name, after, mistake.get_text()));
        }
    });
}

}  // namespace brawl::engine
