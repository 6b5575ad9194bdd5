#pragma once
#include <exception>
#include <memory>
#include <utility>

#include "engine/script/LuaValue.h"

// Shared by the files in this folder: indices in the Lua registry, handles to C++ objects, and errors.

namespace brawl::engine {

/// Indices of the values that each Lua environment stores in its registry.
enum RegistrySlot {
    kMachine = 1,      ///< the LuaMachine of this environment
    kMessageHandler,   ///< function that stores the traceback of an error
    kHandles,          ///< weak table with the handle of each object, so that an object is always the same Lua value
    kMetatables,       ///< metatables of handles, by type
    kValueMetatables,  ///< metatables of tables that represent a C++ struct, by type
    kClasses,          ///< class table of each type, and type of each class table
    kPrelude,          ///< table of the functions in Prelude.cpp that C++ calls
    kLastSlot = kPrelude
};

/// A reference to a C++ object that scripts can use. All userdata values in scripts are handles.
struct ObjectHandle {
    const Type* type;  ///< exact class of the object
    void* address;
    bool dependsOnObject = false;                 ///< the handle can't be used after `object` was destroyed
    Ref<Object> object = nullptr;                 ///< the engine object that it belongs to; may already be destroyed
    std::shared_ptr<void> sharedOwner = nullptr;  ///< keeps other C++ objects alive as long as scripts refer to them

    bool IsAlive() const { return !dependsOnObject || object; }
    /// Returns the handle at this index of the Lua stack, or null if the value isn't a handle.
    static ObjectHandle* FromStack(lua_State* state, int index) {
        return static_cast<ObjectHandle*>(lua_touserdata(state, index));
    }
    static void Push(lua_State* state, ObjectHandle handle);
    /// Pushes the handle of an engine object. Each object has only one handle, so that scripts can compare objects with
    /// ==.
    static void PushObject(lua_State* state, Object* object);
    /// Pushes a handle that keeps the object alive.
    static void PushSharedObject(lua_State* state, const Type& declaredType, std::shared_ptr<void> object);
    /// Pushes a handle to a copy of the value.
    static void PushCopy(lua_State* state, const Type& type, const void* value);
};

/// Returns the exact class of an object that may belong to a class derived from `type`, and the address of the whole
/// object.
std::pair<const Type*, void*> FindExactClass(const Type& type, void* object);

/// Type of the handles that contain a C++ exception while it passes through a script.
extern const Type kExceptionHandleType;

/// Holds one value of a type that is known only at run time.
class DynamicValue {
public:
    explicit DynamicValue(const Type& type);
    ~DynamicValue();
    DynamicValue(const DynamicValue&) = delete;
    void* get() { return at; }

private:
    const Type& type;
    void* at;
    alignas(16) char smallBuffer[64];
};

template <class... Texts>
std::string JoinTexts(const Texts&... texts) {
    std::string joined;
    (joined.append(texts), ...);
    return joined;
}
/// Returns the name with "a" or "an" before it, for error messages.
inline std::string WithArticle(std::string_view name) {
    bool beginsWithVowel = !name.empty() && std::string_view("aeioAEIO").find(name[0]) != std::string_view::npos;
    return JoinTexts(beginsWithVowel ? "an " : "a ", name);
}
/// Returns the kind of a Lua value for error messages, such as "a number", "an engine.SceneObject" or "nil".
std::string DescribeLuaValue(lua_State* state, int index);
inline void PushText(lua_State* state, std::string_view text) { lua_pushlstring(state, text.data(), text.size()); }
/// Pushes a function or table that the Lua code in Prelude.cpp defines for C++.
void PushPreludeMember(lua_State* state, const char* name);

/// Thrown if a script uses a C++ function in a wrong way. The script receives it as a Lua error with the line number of
/// the call.
class ScriptCallError : public ScriptError {
    using ScriptError::ScriptError;
};

/// Returns the message of the Lua error at `index`.
std::string GetErrorText(lua_State* state, int index);
/// Converts the C++ exception that is being handled to a Lua error and pushes it. Returns false if it is a Lua error
/// that passes through C++ code.
bool PushCurrentException(lua_State* state);
/// Throws the Lua error on top of the stack as a C++ exception. Before that, sets the height of the stack to `top`.
[[noreturn]] void ThrowLuaError(lua_State* state, int top);
/// Stores the traceback of a Lua error. Lua calls this function when an error occurs.
int StoreTraceback(lua_State* state);

/// Runs the body of a C++ function that scripts call. Converts exceptions to Lua errors, because Lua would
/// replace the message of a C++ exception by the text "C++ exception".
template <class Body>
int ConvertExceptionsToLuaErrors(lua_State* state, const Body& body) {
    try {
        return body();
    } catch (...) {
        if (!PushCurrentException(state)) throw;
    }
    return lua_error(state);
}

}  // namespace brawl::engine
