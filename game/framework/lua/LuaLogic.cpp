#include "game/framework/lua/LuaLogic.h"

#include "game/framework/boot/GameEntry.h"
#include "game/framework/lua/LuaComponent.h"

namespace brawl {

void LuaLogic::Created() {
    if (!GameEntry::Lua || lua_path.empty()) return;
    Ref<engine::Lua> lua_env = GameEntry::Lua->GetLuaEnv();
    lua_env->Run("require '" + lua_path + "'");
    module = lua_env->Table("lua_logic_scripts").Get<engine::LuaTable>(lua_path);
    if (!module) throw engine::ScriptError("'" + lua_path + "' is not in lua_logic_scripts");
    for (const char* moment : {"Created", "Enabled", "Start", "FixedStep", "Update", "LateUpdate", "BeforeDrawn"})
        if (module.Has(moment)) lua_functions[moment] = module.Get<engine::LuaFunction>(moment);
    Call("Created");
}

void LuaLogic::Call(const char* moment) {
    auto function = lua_functions.find(moment);
    if (function == lua_functions.end()) return;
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
