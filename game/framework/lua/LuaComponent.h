#pragma once
#include <map>
#include <memory>

#include "engine/script/Lua.h"
#include "game/framework/boot/GameComponent.h"
#include "game/framework/lua/ISceneManager.h"
#include "game/hotpatch/binding/Session.h"

namespace brawl::GameRuntime {

/// Owner of the one script environment. It brings the first scripts to life, which then start the game: once the player
/// has granted what the program needs, it loads the patch, a small signed bundle that may be newer than the program,
/// and runs the script that the patch begins with.
class SCRIPT LuaComponent : public GameComponent {
public:
    std::vector<std::string> lua_search_path_;  ///< beginnings of asset names where scripts are looked for, in order
    std::string lua_bundle_name_ = "game/lua/lua";
    std::string lua_patch_bundle_name_ = "game/lua/patch";
    std::string lua_patch_enter_file_name_ = "patch/patch_main";

    void Start() override;
    void Update() override;
    void Destroyed() override;

    SCRIPT Ref<engine::Lua> GetLuaEnv();
    SCRIPT std::string GetLuaBundleName();
    /// Loads the patch, from the player's folder or the program's, whichever has the newer sound one. To load it again,
    /// call `RemovePatchBundleInfo` before.
    SCRIPT void StartLoadLuaPatchBundleInfo();
    SCRIPT void RemovePatchBundleInfo();
    /// Called by the scripts when they are ready. From now on their modules run every frame.
    SCRIPT void StartGame();
    /// What scripts do on the way there. If it fails, newer content than the program's own may be to blame.
    static void RunBootStep(const std::function<void()>& step);

    /// The scripts' global table of that name. Once found it is kept, also when scripts put another one in its place.
    template <class T = engine::LuaTable>
    T GetLuaTable(const std::string& name) {
        if (HotPatch::Session patch{"GameRuntime.LuaComponent", "__Hotfix_GetLuaTable"})
            return T(patch.Run<engine::LuaTable>(this, name), name);
        return T(FindLuaTable(name), name);
    }
    SCRIPT Corvale::ISceneManager get_LuaSceneManager();
    SCRIPT engine::LuaTable get_LuaCSCallback();

    /// The text of a module for `require`.
    std::optional<std::string> CustomLoader(const std::string& module);

private:
    engine::LuaTable FindLuaTable(const std::string& name);
    void LoadPatch();

    std::unique_ptr<engine::Lua> lua_env_;
    std::map<std::string, engine::LuaTable> _luaTableMapping;
    bool has_game_started_ = false;
    bool has_init_res = false;
};

}  // namespace brawl::GameRuntime
