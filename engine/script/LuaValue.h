#pragma once
#include <stdexcept>
#include <string>
#include <string_view>
#include <tuple>
#include <utility>

#include "engine/script/Stack.h"

namespace brawl::engine {

/// An error raised in a script, or about one. `what()` also has the calls that led there.
class ScriptError : public std::runtime_error {
public:
    explicit ScriptError(std::string text, const std::string& traceback = {})
        : std::runtime_error(traceback.empty() ? text : text + "\n" + traceback), text(std::move(text)) {}
    /// The error alone.
    const std::string& get_text() const { return text; }

private:
    std::string text;
};

/// Holds any value of a script, and gives it back when the holder goes out of scope. Copies hold the same value. It may
/// outlive its environment and reads as nil from then on.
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

    /// False for nil.
    explicit operator bool() const { return machine && machine->running; }
    bool operator==(const LuaValue& other) const;

    /// The value as a C++ one, by the rules for results: what doesn't fit reads as 0, false, empty.
    template <class T>
    T As() const {
        if (!*this) return stack::Nothing<T>();
        stack::Keep keep(machine->running);
        Push(keep.state);
        return stack::Read<T>(keep.state, -1);
    }

    /// As a script prints it, but nothing for nil.
    std::string ToText() const;

    /// Takes the value on top of the stack.
    static LuaValue Pop(lua_State* state);
    void Push(lua_State* state) const;
    LuaMachine* get_machine() const { return machine; }

protected:
    void Release();

    LuaMachine* machine = nullptr;
    int slot = 0;  // in the registry
};

/// A call into a script while it is put together: function, arguments, run, results. Leaves the stack as it was.
class LuaCall {
public:
    /// The table's function of that name, with the table as its first argument if wanted.
    LuaCall(const class LuaTable& table, std::string_view function, bool withTable);
    explicit LuaCall(const class LuaFunction& function);
    LuaCall(const LuaCall&) = delete;

    template <class Result, class... Arguments>
    Result operator()(const Arguments&... arguments) {
        (stack::Push(keep.state, arguments), ...);
        return stack::ReadResults<Result>(keep.state, Run(sizeof...(Arguments), stack::kResults<Result>));
    }

    // The same by hand
    lua_State* get_state() const { return keep.state; }
    /// Calls with what was pushed; returns the place of the first result.
    int Run(int arguments, int results) {
        if (lua_pcall(keep.state, arguments + given, results, keep.top + 1)) Raise();
        return keep.top + 2;
    }

private:
    /// Scripts and program may call each other in turn, but not until the machine's stack is full.
    struct Level {
        explicit Level(LuaMachine& machine);
        ~Level();
        LuaMachine& machine;
        const int before;
    };

    void Begin(const LuaValue& callee);
    [[noreturn]] void Raise();

    Level level;
    stack::Keep keep;
    int given = 0;  // arguments pushed by the constructor
};

/// A function of a script.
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

/// A table of a script. Derive from it to give the table's functions a C++ face:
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

    /// Calls the function `name` of this table with the table itself and the arguments. A function that returns
    /// nothing gives 0, false, empty; several results come as a std::tuple, "nil or a value" as std::optional.
    template <class Result = void, class... Arguments>
    Result Call(std::string_view name, const Arguments&... arguments) const {
        return LuaCall(*this, name, true).operator()<Result>(arguments...);
    }
    /// The same without the table as first argument, for tables that are mere collections of functions.
    template <class Result = void, class... Arguments>
    Result CallPlain(std::string_view name, const Arguments&... arguments) const {
        return LuaCall(*this, name, false).operator()<Result>(arguments...);
    }

    /// A field, read and written as a script would.
    template <class T = LuaValue, class Key>
    T Get(const Key& key) const {
        if (!*this) Missing("");
        stack::Keep keep(machine->running);
        Push(keep.state);
        stack::Push(keep.state, key);
        GetField(keep.state);
        return stack::Read<T>(keep.state, -1);
    }
    template <class Key, class T>
    void Set(const Key& key, const T& value) const {
        if (!*this) Missing("");
        stack::Keep keep(machine->running);
        Push(keep.state);
        stack::Push(keep.state, key);
        stack::Push(keep.state, value);
        SetField(keep.state);
    }
    /// Whether there is a function of that name.
    bool Has(std::string_view function) const;
    /// Elements 1 to n.
    int get_count() const;

    /// Raises what a call of an absent table raises.
    [[noreturn]] void Missing(std::string_view function) const;

private:
    friend class LuaCall;
    static void GetField(lua_State* state);
    static void SetField(lua_State* state);

    const std::string* name = nullptr;  // of a table that was looked up in vain, for the error
};

}  // namespace brawl::engine
