#pragma once
#include <stdexcept>
#include <string>
#include <string_view>
#include <tuple>
#include <utility>

#include "engine/script/Stack.h"

namespace brawl::engine {

/// An error in a script, or the use of a Lua table or function that doesn't exist. `what()` returns the message and the
/// Lua traceback.
class ScriptError : public std::runtime_error {
public:
    explicit ScriptError(std::string text, const std::string& traceback = {})
        : std::runtime_error(traceback.empty() ? text : text + "\n" + traceback), text(std::move(text)) {}
    /// Returns the message without the traceback.
    const std::string& get_text() const { return text; }

private:
    std::string text;
};

/// A reference to a Lua value of any type. Lua doesn't free the value as long as a LuaValue refers to it. Copies refer
/// to the same value. After the Lua environment was closed, the value reads as nil.
class SCRIPT LuaValue {
public:
    LuaValue() = default;
    LuaValue(const LuaValue& other);
    LuaValue(LuaValue&& other) noexcept : machine(std::exchange(other.machine, nullptr)), slot(other.slot) {}
    LuaValue& operator=(LuaValue other) noexcept {
        std::swap(machine, other.machine);
        std::swap(slot, other.slot);
        return *this;
    }
    ~LuaValue() {
        if (machine) Release();
    }

    /// Returns false if the value is nil.
    explicit operator bool() const { return machine && machine->runningThread; }
    bool operator==(const LuaValue& other) const;

    /// Converts the value to a C++ type. If it has another type, the result is 0 or empty. As in Lua, every value
    /// except nil and false converts to true.
    template <class T>
    T As() const {
        if (!*this) return stack::GetValueForNil<T>();
        stack::StackGuard keep(machine->runningThread);
        Push(keep.state);
        return stack::Read<T>(keep.state, -1);
    }

    /// Returns the text that `print` would show for the value, or an empty text for nil.
    std::string ToText() const;

    /// Removes the value on top of the Lua stack and returns it.
    static LuaValue Pop(lua_State* state);
    void Push(lua_State* state) const;
    LuaMachine* get_machine() const { return machine; }

protected:
    void Release();

    LuaMachine* machine = nullptr;
    int slot = 0;  // index in the Lua registry
};

/// Calls a Lua function step by step: push the arguments, run the function, read the results. The destructor restores
/// the height of the Lua stack.
class LuaCall {
public:
    /// Prepares a call of a function in a table. If `withTable` is true, the table becomes the first argument, as in
    /// `table:Function()`.
    LuaCall(const class LuaTable& table, std::string_view function, bool withTable);
    explicit LuaCall(const class LuaFunction& function);
    LuaCall(const LuaCall&) = delete;

    template <class Result, class... Arguments>
    Result operator()(const Arguments&... arguments) {
        (stack::Push(keep.state, arguments), ...);
        return stack::ReadResults<Result>(keep.state, Run(sizeof...(Arguments), stack::kResultCount<Result>));
    }

    // For arguments and results whose types are known only at run time: push the arguments, call `Run`, then read the
    // results from the stack.
    lua_State* get_state() const { return keep.state; }
    /// Calls the function with the arguments that were pushed. Returns the stack index of the first result.
    int Run(int arguments, int results) {
        if (lua_pcall(keep.state, arguments + pushedArgumentCount, results, keep.top + 1)) ThrowError();
        return keep.top + 2;
    }

private:
    /// Counts how deeply C++ and scripts call each other. Throws an exception before endless recursion can overflow the
    /// C++ stack.
    struct RecursionGuard {
        explicit RecursionGuard(LuaMachine& machine);
        ~RecursionGuard();
        LuaMachine& machine;
        const int before;
    };

    void PushCallee(const LuaValue& callee);
    [[noreturn]] void ThrowError();

    RecursionGuard level;
    stack::StackGuard keep;
    int pushedArgumentCount = 0;  // number of arguments that the constructor has pushed
};

class SCRIPT LuaFunction : public LuaValue {
public:
    LuaFunction() = default;
    explicit LuaFunction(LuaValue value) : LuaValue(std::move(value)) {}

    template <class Result = void, class... Arguments>
    Result Call(const Arguments&... arguments) const {
        return LuaCall(*this).operator()<Result>(arguments...);
    }
    template <class... Arguments>
    void operator()(const Arguments&... arguments) const {
        Call<void>(arguments...);
    }
};

/// A reference to a Lua table. Derive a class from it to call the table's functions like C++ methods:
///
///     class ISceneManager : public LuaTable {
///     public:
///         using LuaTable::LuaTable;
///         bool CanHurt() const { return Call<bool>("CanHurt"); }
///         float GetCharHP(int id, float health) const { return Call<float>("GetCharHP", id, health); }
///     };
class SCRIPT LuaTable : public LuaValue {
public:
    LuaTable() = default;
    LuaTable(LuaValue value, std::string_view name = {});

    /// Calls a function of this table and passes the table as the first argument. If the function returns nothing, the
    /// result is 0, false or empty. Use a std::tuple for several results, and a std::optional for a result that may be
    /// nil.
    template <class Result = void, class... Arguments>
    Result Call(std::string_view name, const Arguments&... arguments) const {
        return LuaCall(*this, name, true).operator()<Result>(arguments...);
    }
    /// Calls a function of this table without passing the table. Use this for modules and other tables that only
    /// contain functions.
    template <class Result = void, class... Arguments>
    Result CallWithoutSelf(std::string_view name, const Arguments&... arguments) const {
        return LuaCall(*this, name, false).operator()<Result>(arguments...);
    }

    /// Returns a field of the table, as `table[key]` does in a script.
    template <class T = LuaValue, class Key>
    T Get(const Key& key) const {
        if (!*this) ThrowMissingTable("");
        stack::StackGuard keep(machine->runningThread);
        Push(keep.state);
        stack::Push(keep.state, key);
        GetField(keep.state);
        return stack::Read<T>(keep.state, -1);
    }
    /// Changes a field of the table, as `table[key] = value` does in a script.
    template <class Key, class T>
    void Set(const Key& key, const T& value) const {
        if (!*this) ThrowMissingTable("");
        stack::StackGuard keep(machine->runningThread);
        Push(keep.state);
        stack::Push(keep.state, key);
        stack::Push(keep.state, value);
        SetField(keep.state);
    }
    /// Returns whether the table contains a function with this name.
    bool HasFunction(std::string_view function) const;
    /// Returns the number of elements in the table, as `#table` does in a script.
    int get_count() const;

    /// Throws the error for using a table that doesn't exist.
    [[noreturn]] void ThrowMissingTable(std::string_view function) const;

private:
    friend class LuaCall;
    static void GetField(lua_State* state);
    static void SetField(lua_State* state);

    const std::string* name = nullptr;  // name of a table that doesn't exist, for the error message
};

}  // namespace brawl::engine
