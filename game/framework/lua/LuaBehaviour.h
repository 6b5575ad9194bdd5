#pragma once
#include <map>
#include <vector>

#include "engine/assets/AssetBundle.h"
#include "engine/script/Lua.h"
#include "game/Engine.h"

namespace brawl {

/// Gives a scene object a script of its own, in scenes that begin with a `GameRoot`. (Where there is a framework, it
/// rests: there, `LuaLogic` does the same.)
///
/// The script's globals are its own, except for those it only reads. "behaviour" is this component, "gameObject" and
/// "transform" are its object. It defines the functions it needs, called as components call theirs: Created, Enabled,
/// Start, FixedStep, Update, UpdateInterval(seconds), Disabled, ApplicationPaused(paused), ApplicationFocused(focused),
/// ApplicationQuitting, BeforeRender, AfterRender, OnClick, ContactBegin, Destroyed.
class SCRIPT LuaBehaviour : public Component {
public:
    struct Injection {
        std::string name;
        Ref<SceneObject> value;
    };

    SCRIPT std::string luaScriptName;  ///< "props/wheel"; empty: nothing happens
    SCRIPT bool dontDestroyOnLoad = false;
    SCRIPT std::vector<Injection> injections;  ///< objects that the script finds among its globals

    /// The environment that all scripts run in: the framework's, or the one set for a scene without a framework.
    SCRIPT static Ref<engine::Lua> GetLuaEnv();
    SCRIPT static void SetLuaEnv(Ref<engine::Lua> to);
    /// The script as a function, which all objects share.
    SCRIPT static engine::LuaFunction LoadString(const std::string& name, const engine::LuaTable& environment);
    /// The globals of an object's script, or of a child's; nil when it has none.
    SCRIPT static engine::LuaTable GetScriptEnv(Ref<SceneObject> object);
    SCRIPT static engine::LuaTable GetScriptEnvInChildren(Ref<SceneObject> object, const std::string& path);
    SCRIPT static void ClearCaches();

    static std::map<std::string, engine::LuaFunction> mCacheFunc;  ///< scripts by name, ready to run
    static std::map<std::string, std::string> mCacheFiles;         ///< their texts
    // The same for scripts, as tables by name
    SCRIPT static engine::LuaTable get_mCacheFunc();
    SCRIPT static void set_mCacheFunc(engine::LuaTable to);
    SCRIPT static engine::LuaTable get_mCacheFiles();
    SCRIPT static void set_mCacheFiles(engine::LuaTable to);

    SCRIPT static Ref<engine::AssetBundle> mCacheAb_First;  ///< for scripts to fill; closed with the other
    SCRIPT static Ref<engine::AssetBundle> mCacheAb;        ///< that of the scripts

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
    void OnClick();  ///< for buttons
    void ContactBegin(const engine::Contact& contact) override;
    void Destroyed() override;

private:
    /// The script's function of that name, if it has one.
    template <class... Arguments>
    void Call(const char* function, const Arguments&... arguments);
};

}  // namespace brawl
