/*
 * Connects a scene object to a Lua script by giving the script its own table of globals and
 * calling the script's functions on component events. `Created` builds this table, loads the
 * script through `LoadString` and runs it once, which defines the functions. After that, each
 * event goes through `Call`, which skips functions that the script lacks. Compiled scripts, source
 * code and bundles are static and shared by all objects, until `ClearCaches` drops them.
 */
#include "game/framework/lua/LuaBehaviour.h"

#include "game/framework/boot/GameEntry.h"
#include "game/framework/lua/GameRoot.h"
#include "game/framework/lua/LuaComponent.h"
#include "game/framework/lua/MapTables.h"
#include "game/framework/resources/UIPathData.h"

namespace brawl {

using engine::LuaFunction;
using engine::LuaTable;

static Ref<engine::Lua> ownEnvironment;
// The keys differ between the caches: this one uses script names such as "props/wheel",
// `mCacheFiles` uses file names such as "common_props_wheel.lua.bytes". Removing only the source
// code doesn't reload a script, because the compiled function is found first.
std::map<std::string, LuaFunction> LuaBehaviour::mCacheFunc;
std::map<std::string, std::string> LuaBehaviour::mCacheFiles;
Ref<engine::AssetBundle> LuaBehaviour::mCacheAb_First, LuaBehaviour::mCacheAb;

LuaTable LuaBehaviour::get_mCacheFunc() { return ToLuaTable(mCacheFunc); }
void LuaBehaviour::set_mCacheFunc(LuaTable to) { CopyTableToMap(to, mCacheFunc); }
LuaTable LuaBehaviour::get_mCacheFiles() { return ToLuaTable(mCacheFiles); }
void LuaBehaviour::set_mCacheFiles(LuaTable to) { CopyTableToMap(to, mCacheFiles); }

// The framework's environment takes precedence, even if `SetLuaEnv` has set another one.
Ref<engine::Lua> LuaBehaviour::GetLuaEnv() { return GameEntry::Lua ? GameEntry::Lua->GetLuaEnv() : ownEnvironment; }
void LuaBehaviour::SetLuaEnv(Ref<engine::Lua> to) { ownEnvironment = to; }

LuaFunction LuaBehaviour::LoadString(const std::string& name, const LuaTable& environment) {
    // For a cached script, `environment` is ignored: the function keeps the globals it had. A
    // caller that needs its own must set them afterwards, as `Created` does.
    if (auto cached = mCacheFunc.find(name); cached != mCacheFunc.end()) return cached->second;
    std::optional<std::string> script = GameRoot::Instance ? GameRoot::Instance->LoadLuaFile(name) : std::nullopt;
    if (!script) throw engine::ScriptError("there is no script '" + name + "'");
    return mCacheFunc[name] = ownEnvironment->Load(*script, name, environment);
}

LuaTable LuaBehaviour::GetScriptEnv(Ref<SceneObject> object) {
    Ref<LuaBehaviour> behaviour = object->GetComponent<LuaBehaviour>();
    return behaviour ? behaviour->scriptEnv : LuaTable();
}

LuaTable LuaBehaviour::GetScriptEnvInChildren(Ref<SceneObject> object, const std::string& path) {
    Ref<SceneObject> child = object->Find(path);
    return child ? GetScriptEnv(child) : LuaTable();
}

void LuaBehaviour::ClearCaches() {
    mCacheFiles.clear();
    mCacheFunc.clear();
    for (Ref<engine::AssetBundle>* bundle : {&mCacheAb, &mCacheAb_First}) {
        if (*bundle) (*bundle)->Close(true);
        *bundle = nullptr;
    }
}

void LuaBehaviour::Created() {
    // After this return, `scriptEnv` stays empty, so all later events do nothing.
    if (GameEntry::Base || !ownEnvironment || luaScriptName.empty()) return;
    scriptEnv = ownEnvironment->CreateScriptGlobals(this);
    LuaFunction script = LoadString(luaScriptName, scriptEnv);
    // Set the globals of this object, because the cached function may still use those of another object.
    Corvale::LuaDataMgr::get_setfenv()(script, scriptEnv);
    auto setVariables = [this] {
        scriptEnv.Set("behaviour", Ref<LuaBehaviour>(this));
        scriptEnv.Set("transform", get_object());
        scriptEnv.Set("gameObject", get_object());
        for (const Injection& injection : injections) scriptEnv.Set(injection.name, injection.value);
    };
    // The script's top-level code can already use these variables while it runs.
    setVariables();
    script();
    setVariables();  // again, because the script may have declared them, as in `target = nil`
    if (dontDestroyOnLoad) Scene::KeepAcrossScenes(get_object());
    Call("Created");
}

template <class... Arguments>
void LuaBehaviour::Call(const char* function, const Arguments&... arguments) {
    // The function is looked up at each call, so a script can add or replace its functions at any
    // time. The first test covers objects without a running script.
    if (scriptEnv && scriptEnv.HasFunction(function)) scriptEnv.CallWithoutSelf(function, arguments...);
}

void LuaBehaviour::Enabled() { Call("Enabled"); }
void LuaBehaviour::Start() { Call("Start"); }
void LuaBehaviour::FixedStep() { Call("FixedStep"); }

void LuaBehaviour::Update() {
    Call("Update");
    // Runs in the same frame as "Update" and after it, with the seconds since the last frame.
    Call("UpdateInterval", Time::get_deltaTime());
}

void LuaBehaviour::Disabled() { Call("Disabled"); }
void LuaBehaviour::ApplicationPaused(bool paused) { Call("ApplicationPaused", paused); }
void LuaBehaviour::ApplicationFocused(bool focused) { Call("ApplicationFocused", focused); }
void LuaBehaviour::ApplicationQuitting() { Call("ApplicationQuitting"); }
void LuaBehaviour::BeforeRender() { Call("BeforeRender"); }
void LuaBehaviour::AfterRender() { Call("AfterRender"); }
void LuaBehaviour::OnClick() { Call("OnClick"); }
// The script learns only that a contact began; the contact itself isn't passed on.
void LuaBehaviour::ContactBegin(const engine::Contact&) { Call("ContactBegin"); }

void LuaBehaviour::Destroyed() {
    // The script must be called before its globals are released. Any event after that finds an
    // empty `scriptEnv` and does nothing.
    Call("Destroyed");
    scriptEnv = {};
    injections.clear();
}

}  // namespace brawl
