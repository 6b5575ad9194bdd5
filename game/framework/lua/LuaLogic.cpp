/*
 * Connects a component's events to functions of a Lua module. `Created` loads the module and
 * caches the functions it finds, and the other events go through `Call`, which ignores those
 * without a cached function.
 */
#include "game/framework/lua/LuaLogic.h"

#include "game/framework/boot/GameEntry.h"
#include "game/framework/lua/LuaComponent.h"

namespace brawl {

void LuaLogic::Created() {
    // Leaves the cache empty, so all later events do nothing.
    if (!GameEntry::Lua || lua_path.empty()) return;
    Ref<engine::Lua> lua_env = GameEntry::Lua->GetLuaEnv();
    // `require` runs a module only the first time, so further objects with this path get the same
    // table.
    lua_env->Run("require '" + lua_path + "'");
    if (engine::LuaTable scripts = lua_env->GetGlobalTable("lua_logic_scripts"))
        module = scripts.Get<engine::LuaTable>(lua_path);
    if (!module)
        throw engine::ScriptError("the script \"" + lua_path + "\" must store its table in lua_logic_scripts[\"" +
                                  lua_path + "\"]; see docs/scripting.md");
    // Functions that a script adds or replaces later are not picked up, because `Call` uses this
    // cache.
    for (const char* callback : {"Created", "Enabled", "Start", "FixedStep", "Update", "LateUpdate", "BeforeDrawn"})
        if (module.HasFunction(callback)) lua_functions[callback] = module.Get<engine::LuaFunction>(callback);
    Call("Created");
}

void LuaLogic::Call(const char* callback) {
    auto function = lua_functions.find(callback);
    if (function == lua_functions.end()) return;
    // Must directly precede the call, since another object with the same script may have set it
    // last.
    module.Set("transform__", get_object());
    function->second();
}

void LuaLogic::Enabled() { Call("Enabled"); }
void LuaLogic::Start() { Call("Start"); }
void LuaLogic::FixedStep() { Call("FixedStep"); }
void LuaLogic::Update() { Call("Update"); }
void LuaLogic::LateUpdate() { Call("LateUpdate"); }
void LuaLogic::BeforeDrawn() { Call("BeforeDrawn"); }

}  // namespace brawl
