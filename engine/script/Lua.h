#pragma once
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/Object.h"
#include "engine/script/LuaValue.h"

namespace brawl::engine {

/// One script environment: its globals, its modules, its waiting routines. Scripts see the program's classes under
/// `engine` and `game`, and nothing of the machine: no files, no processes, no native code. docs/scripting.md is
/// written for those who write them.
///
/// Errors of scripts reach C++ as `ScriptError`. An exception of the program that crosses a script comes out as the
/// same exception. Main thread only.
class SCRIPT Lua : public Object {
public:
    Lua();
    ~Lua() override;

    /// Finds the text of a module for `require`, or nothing. Loaders are asked in the order they were added.
    using Loader = std::function<std::optional<std::string>(const std::string& module)>;
    void AddLoader(Loader loader);

    /// Runs a piece of script. Errors name it as `name`; its globals are those of `environment`, if one is given.
    void Run(std::string_view script, const std::string& name = "chunk", const LuaTable& environment = {});
    /// Reads a piece of script without running it.
    LuaFunction Load(std::string_view script, const std::string& name = "chunk", const LuaTable& environment = {});
    /// Runs a script file for a developer. It may wait, and end the program with `quit(code)`. An error ends the
    /// program with 1, also when the file can't be read.
    void RunFile(const std::string& path);

    LuaTable get_globals() const;
    /// The global table of that name, as a `LuaTable` or one of those derived from it. Always an object: calling one
    /// that doesn't exist is a script error.
    template <class T = LuaTable>
    T Table(std::string_view name) const {
        return T(Global(name), name);
    }
    LuaTable NewTable() const;
    /// A table to run a script in: reads fall back to the globals, writes stay. Callbacks made by that script end with
    /// `owner`.
    LuaTable NewEnvironment(Ref<Object> owner = nullptr) const;

    /// Goes on with the routines of scripts whose time has come. Once a frame.
    void Tick();

private:
    LuaValue Global(std::string_view name) const;
    LuaTable Prelude() const;

    LuaMachine* machine;
    lua_State* state;
};

}  // namespace brawl::engine
