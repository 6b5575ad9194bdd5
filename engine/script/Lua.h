#pragma once
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/Object.h"
#include "engine/script/LuaValue.h"

namespace brawl::engine {

/// A Lua environment for scripts, with its own globals, modules and waiting routines. Scripts can use the game's
/// classes through the global tables `engine` and `game`. They can't access files, processes or native code.
/// docs/scripting.md explains how to write scripts.
///
/// C++ receives the error of a script as a `ScriptError`. If a script calls a C++ function that throws another
/// exception, the caller of the script receives that exception unchanged. All functions must be called on the main
/// thread.
class SCRIPT Lua : public Object {
public:
    Lua();
    ~Lua() override;

    /// Returns the source code of a module that a script loads with `require`, or nothing if this loader can't find it.
    /// Loaders are called in the order in which they were added.
    using Loader = std::function<std::optional<std::string>(const std::string& module)>;
    void AddModuleLoader(Loader loader);

    /// Runs Lua source code. Error messages use `name` as the name of the file. If `environment` is given, the code
    /// uses it instead of the common globals.
    void Run(std::string_view script, const std::string& name = "chunk", const LuaTable& environment = {});
    /// Compiles Lua source code without running it.
    LuaFunction Load(std::string_view script, const std::string& name = "chunk", const LuaTable& environment = {});
    /// Runs a script file from the command line. The script may wait, and can end the program with `quit(code)`. If the
    /// file can't be read or the script fails, the program ends with exit code 1.
    void RunFile(const std::string& path);

    LuaTable get_globals() const;
    /// Returns the global table with this name, as a `LuaTable` or a class derived from it. If there is no such table,
    /// the result is empty, and calling its functions throws a `ScriptError`.
    template <class T = LuaTable>
    T GetGlobalTable(std::string_view name) const {
        return T(GetGlobal(name), name);
    }
    LuaTable NewTable() const;
    /// Creates a table that a script can use as its own globals. Names that it doesn't contain are looked up in the
    /// common globals. Callbacks created by the script stop working when `callbackOwner` is destroyed.
    LuaTable CreateScriptGlobals(Ref<Object> callbackOwner = nullptr) const;

    /// Continues the routines of scripts that have waited long enough. Must be called once per frame.
    void ContinueRoutines();

private:
    LuaValue GetGlobal(std::string_view name) const;
    LuaTable GetPreludeFunctions() const;

    LuaMachine* machine;
    lua_State* state;
};

}  // namespace brawl::engine
