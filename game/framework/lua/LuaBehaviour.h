#pragma once
#include <map>
#include <vector>

#include "engine/assets/AssetBundle.h"
#include "engine/script/Lua.h"
#include "game/Engine.h"

namespace brawl {

/// Runs a Lua script for a scene object, in scenes with a `GameRoot`. In scenes with the framework, this component does
/// nothing; use `LuaLogic` there.
///
/// The script has its own global variables. It can also read the common ones, which the script "game_main" and modules
/// define. The variable "behaviour" is this component. "gameObject" and "transform" are its scene object. The script
/// can define these functions, which are called like those of a component: Created, Enabled, Start, FixedStep, Update,
/// UpdateInterval(seconds), Disabled, ApplicationPaused(paused), ApplicationFocused(focused), ApplicationQuitting,
/// BeforeRender, AfterRender, OnClick, ContactBegin, Destroyed.
class SCRIPT LuaBehaviour : public Component {
public:
    struct Injection {
        std::string name;
        Ref<SceneObject> value;
    };

    SCRIPT std::string luaScriptName;  ///< for example "props/wheel"; if empty, the component does nothing
    SCRIPT bool dontDestroyOnLoad = false;
    /// Objects that become global variables of the script. They replace the values that the script gives these
    /// variables before `Created` is called.
    SCRIPT std::vector<Injection> injections;

    /// Returns the Lua environment for all scripts. In scenes without the framework, this is the one from `SetLuaEnv`.
    SCRIPT static Ref<engine::Lua> GetLuaEnv();
    SCRIPT static void SetLuaEnv(Ref<engine::Lua> to);
    /// Loads a script as a function. The function is cached and shared by all objects.
    SCRIPT static engine::LuaFunction LoadString(const std::string& name, const engine::LuaTable& environment);
    SCRIPT static void ClearCaches();

    static std::map<std::string, engine::LuaFunction> mCacheFunc;  ///< compiled scripts by name
    static std::map<std::string, std::string> mCacheFiles;         ///< source code of the scripts, by file name

    SCRIPT static Ref<engine::AssetBundle> mCacheAb_First;  ///< free for use by scripts; closed by `ClearCaches`
    SCRIPT static Ref<engine::AssetBundle> mCacheAb;        ///< the bundle that contains the scripts

    SCRIPT engine::LuaTable scriptEnv;

    SCRIPT void Created() override;
    SCRIPT void Enabled() override;
    void Start() override;
    void FixedStep() override;
    void Update() override;
    void Disabled() override;
    void ApplicationPaused(bool paused) override;
    void ApplicationFocused(bool focused) override;
    void ApplicationQuitting() override;
    void BeforeRender() override;
    void AfterRender() override;
    void OnClick();  ///< can be called by buttons in a template
    void ContactBegin(const engine::Contact& contact) override;
    void Destroyed() override;

    // --- Only for external scripts and patches
    /// Returns the global variables of an object's script, or nil if the object has no script.
    SCRIPT static engine::LuaTable GetScriptEnv(Ref<SceneObject> object);
    /// Returns the global variables of the script on the child object with this path.
    SCRIPT static engine::LuaTable GetScriptEnvInChildren(Ref<SceneObject> object, const std::string& path);
    // `mCacheFunc` and `mCacheFiles` as Lua tables. The getters return copies. The setters replace a whole cache.
    SCRIPT static engine::LuaTable get_mCacheFunc();
    SCRIPT static void set_mCacheFunc(engine::LuaTable to);
    SCRIPT static engine::LuaTable get_mCacheFiles();
    SCRIPT static void set_mCacheFiles(engine::LuaTable to);

private:
    /// Calls a function of the script if it exists.
    template <class... Arguments>
    void Call(const char* function, const Arguments&... arguments);
};

}  // namespace brawl
