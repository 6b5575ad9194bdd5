#pragma once
#include <exception>
#include <memory>

#include "engine/script/LuaValue.h"

// What the files of this folder share: fixed places in the registry, the userdata that scripts hold, errors.

namespace brawl::engine {

/// Fixed places in the registry of every environment.
enum RegistrySlot {
    kMachine = 1,      ///< LuaMachine
    kMessageHandler,   ///< keeps the traceback of an error
    kHandles,          ///< handles by object, weak: one object is one value in scripts
    kMetatables,       ///< of handles, by type
    kValueMetatables,  ///< of records that are tables in scripts, by type
    kClasses,          ///< class tables to types
    kPrelude,          ///< functions of Prelude.cpp that C++ calls
    kLastSlot = kPrelude
};

/// Every userdata in a script: something of the program, seen in place.
struct Handle {
    const Type* type;                        ///< what it is exactly
    void* self;                              ///< where it lies
    bool guarded = false;                    ///< part of `object`, and ends with it
    Ref<Object> object = nullptr;            ///< doesn't live longer because a script knows it
    std::shared_ptr<void> keeper = nullptr;  ///< does

    bool Lives() const { return !guarded || object; }
    /// Null when the value is none.
    static Handle* At(lua_State* state, int index) { return static_cast<Handle*>(lua_touserdata(state, index)); }
    static void Push(lua_State* state, Handle handle);
    /// One object, one handle.
    static void PushObject(lua_State* state, Object* object);
    static void PushShared(lua_State* state, const Type& type, std::shared_ptr<void> object);
    static void PushCopy(lua_State* state, const Type& type, const void* value);
};

/// The type of handles that carry an exception of the program through a script.
extern const Type kErrorType;

/// Storage for one value of a type.
class Storage {
public:
    explicit Storage(const Type& type);
    ~Storage();
    Storage(const Storage&) = delete;
    void* get() { return at; }

private:
    const Type& type;
    void* at;
    alignas(16) char small[64];
};

template <class... Texts>
std::string Joined(const Texts&... texts) {
    std::string joined;
    (joined.append(texts), ...);
    return joined;
}
inline void PushText(lua_State* state, std::string_view text) { lua_pushlstring(state, text.data(), text.size()); }
/// The prelude's function of that name.
void PushPrelude(lua_State* state, const char* name);

/// A mistake of the script that called the program. The script hears of it as an error at its own line.
class ScriptMistake : public ScriptError {
    using ScriptError::ScriptError;
};

std::string ErrorText(lua_State* state, int index);
/// Makes a script's error of the exception being handled and pushes it; false when it is a script's error already.
bool PushException(lua_State* state);
/// Raises the error on top of the stack in C++, after setting the stack to `top`.
[[noreturn]] void RaiseFromScript(lua_State* state, int top);
/// The message handler of all calls.
int KeepTraceback(lua_State* state);

/// Runs the body of a function that scripts call. An exception never unwinds through a script: it crosses as a value.
template <class Body>
int Guarded(lua_State* state, const Body& body) {
    try {
        return body();
    } catch (...) {
        if (!PushException(state)) throw;
    }
    return lua_error(state);
}

}  // namespace brawl::engine
