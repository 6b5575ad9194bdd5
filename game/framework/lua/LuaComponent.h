#pragma once
#include <map>
#include <memory>

#include "engine/script/Lua.h"
#include "game/framework/boot/GameComponent.h"
#include "game/framework/lua/ISceneManager.h"
#include "game/framework/util/TemplateReplacement.h"

namespace brawl::GameRuntime {

/// Owns the Lua environment of the framework, and runs the first script. This script belongs to the patch, a small
/// signed bundle that can be newer than the program. The patch is loaded as soon as the player has granted the required
/// permissions. Its script then starts the game.
class SCRIPT LuaComponent : public GameComponent {
public:
    std::vector<std::string> lua_search_path_;  ///< prefixes for the asset names of scripts, tried in this order
    std::string lua_bundle_name_ = "game/lua/lua";
    std::string lua_patch_bundle_name_ = "game/lua/patch";
    std::string lua_patch_enter_file_name_ = "patch/patch_main";

    void Start() override;
    void Update() override;
    void Destroyed() override;

    SCRIPT Ref<engine::Lua> GetLuaEnv();
    SCRIPT std::string GetLuaBundleName();
    /// Loads the newest undamaged patch from the player's or the program's folder, and runs its first script. To load
    /// the patch again, call `RemovePatchBundleInfo` before.
    SCRIPT void StartLoadLuaPatchBundleInfo();
    SCRIPT void RemovePatchBundleInfo();
    /// Called by the scripts when they are ready. From then on, their modules are updated in every frame.
    SCRIPT void StartGame();
    /// Runs a step of the game's start. If the step throws an exception, updated content may be the cause. Then this
    /// function tries to recover, see `Application::RecoverFromLoadFailure`. If a script repeats a step while the game
    /// runs, errors are only logged.
    static void RunBootStepOrRecover(const std::function<void()>& step);

    /// Returns the global Lua table with this name. The result is cached, so the old table is returned even if a script
    /// has replaced it.
    template <class T = engine::LuaTable>
    T GetLuaTable(const std::string& name) {
        if (HotPatch::TemplateReplacement patch{"GameRuntime.LuaComponent", "__Hotfix_GetLuaTable"})
            return T(patch.Run<engine::LuaTable>(this, name), name);
        return T(FindLuaTable(name), name);
    }
    SCRIPT Corvale::ISceneManager get_LuaSceneManager();
    SCRIPT engine::LuaTable get_LuaCSCallback();

    /// Returns the source code of a module for the Lua function `require`.
    std::optional<std::string> CustomLoader(const std::string& module);

private:
    engine::LuaTable FindLuaTable(const std::string& name);
    void LoadPatch();

    std::unique_ptr<engine::Lua> lua_env_;
    std::map<std::string, engine::LuaTable> _luaTableMapping;
    bool has_game_started_ = false;
    bool has_init_res = false;  // true: the patch was already requested
};

}  // namespace brawl::GameRuntime
