#pragma once
#include <functional>
#include <lua.hpp>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <tuple>
#include <type_traits>
#include <vector>

#include "engine/types/Ref.h"
#include "engine/types/Type.h"

namespace brawl::engine {

class LuaValue;
class LuaTable;
class LuaFunction;

/// The C++ data of a Lua environment. Exists until the environment is closed and no LuaValue refers to it.
struct LuaMachine {
    static constexpr int kMaxCallDepth = 200;  ///< maximum number of nested calls; the C++ stack has room for more

    lua_State* runningThread = nullptr;  ///< the Lua thread that is running; null after the environment was closed
    lua_State* mainThread = nullptr;
    Ref<Object> environment;  ///< the `Lua` object that has created this environment
    std::vector<std::function<std::optional<std::string>(const std::string& module)>> loaders;
    int refCount = 1;
    int callDepth = 0;           ///< nested calls from C++ to scripts, and routines that start each other
    std::string traceback;       ///< Lua traceback of the last error
    std::vector<int> freeSlots;  ///< registry indices that can be used again
    int lastSlot = 0;            ///< highest registry index that was used so far

    static LuaMachine& Of(lua_State* state);
    /// Closes the Lua environment. If a script destroys its own environment, this is called only after the script has
    /// returned.
    void Close();
    void Release() {
        if (--refCount == 0) delete this;
    }
};

/// Converts C++ values to values on the Lua stack and back. The templates convert common types themselves. For all
/// others, they use the type table.
namespace stack {

/// Restores the height of the Lua stack at the end of its scope.
struct StackGuard {
    explicit StackGuard(lua_State* state) : state(state), top(lua_gettop(state)) { lua_checkstack(state, 8); }
    ~StackGuard() { lua_settop(state, top); }
    lua_State* state;
    int top;
};

void PushValueOfType(lua_State* state, const Type& type, const void* value);
/// Converts the Lua value at `index` with the help of the type table. Returns false if it has the wrong type.
bool ReadValueOfType(lua_State* state, int index, const Type& type, void* value);
void PushObject(lua_State* state, Object* object);
/// Returns the engine object at `index`, or null if the value isn't an object or the object was destroyed.
Object* ReadObject(lua_State* state, int index);
/// Returns a text, or a number converted to a text. Returns nothing for values of other types.
std::optional<std::string> ReadText(lua_State* state, int index);
/// Returns the number of elements in a Lua table or a C++ list.
int GetElementCount(lua_State* state, int index);
/// Pushes an element of a Lua table or a C++ list. `number` begins with 1.
void PushElement(lua_State* state, int index, int number);

template <class T>
constexpr bool kIsLuaReference = std::is_base_of_v<LuaValue, T>;
template <class T>
struct Traits {
    static constexpr bool kIsReference = false, kIsList = false, kIsOptional = false, kIsTuple = false;
};
template <class T>
struct Traits<Ref<T>> : Traits<void> {
    static constexpr bool kIsReference = true;
    using Element = T;
};
template <class T>
struct Traits<std::vector<T>> : Traits<void> {
    static constexpr bool kIsList = true;
    using Element = T;
};
template <class T>
struct Traits<std::optional<T>> : Traits<void> {
    static constexpr bool kIsOptional = true;
    using Element = T;
};
template <class... T>
struct Traits<std::tuple<T...>> : Traits<void> {
    static constexpr bool kIsTuple = true;
};

template <class T>
void Push(lua_State* state, const T& value) {
    if constexpr (std::is_same_v<T, bool>) {
        lua_pushboolean(state, value);
    } else if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T>) {
        lua_pushnumber(state, static_cast<lua_Number>(value));
    } else if constexpr (std::is_same_v<T, std::nullptr_t>) {
        lua_pushnil(state);
    } else if constexpr (std::is_convertible_v<const T&, const char*>) {
        lua_pushstring(state, value);  // a null pointer becomes nil
    } else if constexpr (std::is_convertible_v<const T&, std::string_view>) {
        std::string_view text = value;
        lua_pushlstring(state, text.data(), text.size());
    } else if constexpr (kIsLuaReference<T>) {
        value.Push(state);
    } else if constexpr (Traits<T>::kIsReference) {
        PushObject(state, value.get_target());
    } else if constexpr (std::is_pointer_v<T>) {
        PushObject(state, value ? const_cast<Object*>(dynamic_cast<const Object*>(value)) : nullptr);
    } else if constexpr (Traits<T>::kIsOptional) {
        value ? Push(state, *value) : lua_pushnil(state);
    } else if constexpr (Traits<T>::kIsList) {
        lua_createtable(state, static_cast<int>(value.size()), 0);
        int number = 0;
        for (const auto& element : value) {
            Push<typename Traits<T>::Element>(state, element);
            lua_rawseti(state, -2, ++number);
        }
    } else {
        PushValueOfType(state, TypeOf<T>(), &value);
    }
}

/// Returns the C++ value that represents nil, such as 0, false or an empty text.
template <class T>
T GetValueForNil() {
    if constexpr (!std::is_void_v<T>) return T();
}

template <class T>
T Read(lua_State* state, int index) {
    if constexpr (std::is_same_v<T, bool>) {
        return lua_toboolean(state, index);
    } else if constexpr (std::is_floating_point_v<T>) {
        return static_cast<T>(lua_tonumber(state, index));
    } else if constexpr (std::is_integral_v<T> || std::is_enum_v<T>) {
        return static_cast<T>(lua_tointeger(state, index));
    } else if constexpr (std::is_same_v<T, std::string>) {
        return ReadText(state, index).value_or("");
    } else if constexpr (kIsLuaReference<T>) {
        bool fits = std::is_base_of_v<LuaFunction, T> ? lua_isfunction(state, index)
                    : std::is_base_of_v<LuaTable, T>  ? lua_istable(state, index)
                                                      : true;
        if (!fits) return T();
        lua_pushvalue(state, index);
        return T(T::Pop(state));
    } else if constexpr (Traits<T>::kIsReference) {
        return dynamic_cast<typename Traits<T>::Element*>(ReadObject(state, index));
    } else if constexpr (Traits<T>::kIsOptional) {
        if (lua_isnoneornil(state, index)) return std::nullopt;
        return Read<typename Traits<T>::Element>(state, index);
    } else if constexpr (Traits<T>::kIsList) {
        T list(GetElementCount(state, index));
        StackGuard keep(state);
        if (index < 0) index += keep.top + 1;
        for (size_t i = 0; i < list.size(); ++i) {
            PushElement(state, index, static_cast<int>(i) + 1);
            list[i] = Read<typename Traits<T>::Element>(state, -1);
            lua_settop(state, keep.top);
        }
        return list;
    } else {
        T value{};
        ReadValueOfType(state, index, TypeOf<T>(), &value);
        return value;
    }
}

template <class T>
constexpr int kResultCount = 1;
template <>
inline constexpr int kResultCount<void> = 0;
template <class... T>
constexpr int kResultCount<std::tuple<T...>> = sizeof...(T);

template <class T>
T ReadResults(lua_State* state, int first) {
    if constexpr (Traits<T>::kIsTuple) {
        return [&]<size_t... I>(std::index_sequence<I...>) {
            return T(Read<std::tuple_element_t<I, T>>(state, first + static_cast<int>(I))...);
        }
        (std::make_index_sequence<std::tuple_size_v<T>>());
    } else if constexpr (!std::is_void_v<T>) {
        return Read<T>(state, first);
    }
}

}  // namespace stack
}  // namespace brawl::engine
