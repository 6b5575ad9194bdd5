// Lets scripts call C++ functions, and C++ call Lua functions.
#include <map>

#include "engine/script/Classes.h"
#include "engine/script/Members.h"

namespace brawl::engine {

// Builds the signature of a function type at its first call and keeps it. The returned reference
// stays valid when other types are added, because a std::map doesn't move its elements.
static const Signature& GetSignature(const Type& function) {
    static std::map<const Type*, Signature> signatures;
    auto found = signatures.find(&function);
    if (found == signatures.end())
        found = signatures.emplace(&function, Signature(function.parameters, function.result(), false)).first;
    return found->second;
}

static int CallFunction(lua_State* state) {
    // The function lies in the closure's upvalue, not on the stack, so the script's arguments
    // begin at index 1.
    const ObjectHandle& function = *ObjectHandle::FromStack(state, lua_upvalueindex(1));
    return ConvertExceptionsToNamedLuaErrors(state, "C++ function", [&] {
        return GetSignature(*function.type).Run(state, 1, nullptr, [&](void** arguments, void* result) {
            function.type->callFunction(function.address, arguments, result);
        });
    });
}

void PushCppFunction(lua_State* state, const Type& type, const void* function) {
    // An empty C++ function becomes nil, so a script can test for it before calling.
    if (!type.isSet(function)) return lua_pushnil(state);
    ObjectHandle::PushCopy(state, type, function);
    lua_pushcclosure(state, CallFunction, 1);
}

const ObjectHandle* GetCppFunction(lua_State* state, int index) {
    // Comparing with CallFunction recognizes the closures that PushCppFunction creates. Lua
    // functions and other values give null here.
    if (lua_tocfunction(state, index) != CallFunction || !lua_getupvalue(state, index, 1)) return nullptr;
    const ObjectHandle* function = ObjectHandle::FromStack(state, -1);  // stays valid, because the closure refers to it
    lua_pop(state, 1);
    return function;
}

AnyFunction WrapLuaFunction(const Type& type, LuaFunction function, Ref<Object> owner) {
    // Captures `type` by reference, so the type must outlive the returned function.
    return [&type, function = std::move(function), owner](void* const* arguments, void* result) {
        const Type& resultType = type.result();
        bool hasResult = resultType.kind != Kind::Void;
        if (!function || !owner) {
            // `result` is raw memory, so a value must be constructed even if no script runs. This
            // is also the path if `owner` was null from the start.
            if (hasResult) resultType.construct(result);
            return;
        }
        LuaCall call(function);
        for (size_t i = 0; i < type.parameters.size(); ++i)
            ValueConverter::Of(type.parameters[i].type()).Push(call.get_state(), arguments[i]);
        int first = call.Run(static_cast<int>(type.parameters.size()), hasResult);
        if (!hasResult) return;
        // Constructed after Run, so an error thrown by the script leaves no value behind that
        // nobody destroys.
        resultType.construct(result);
        ValueConverter::Of(resultType).Read(call.get_state(), first, result);
    };
}

}  // namespace brawl::engine
