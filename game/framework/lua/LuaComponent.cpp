/*
 * Drives the framework's scripts from the creation of the Lua environment to its end. `Start`
 * creates the environment, and `Update` requests the patch once permissions are granted. The patch
 * is registered as a resource and loaded, and its entry script runs through `require`, which can
 * find modules through `CustomLoader`. When a script calls `StartGame`, `has_game_started_` turns
 * on the updates per frame and turns off the recovery in `RunBootStepOrRecover`.
 */
#include "game/framework/lua/LuaComponent.h"

#include <algorithm>
#include <sstream>

#include "engine/assets/BundleStorage.h"
#include "engine/assets/ContentTrial.h"
#include "engine/assets/TextAsset.h"
#include "engine/scene/Application.h"
#include "game/framework/boot/GameEntry.h"
#include "game/framework/boot/Log.h"
#include "game/framework/lua/CSCallback.h"
#include "game/framework/lua/EventProxy.h"
#include "game/framework/lua/LuaServiceInterfaces.h"
#include "game/framework/resources/ResourceComponent.h"
#include "game/framework/util/Utility.h"
#include "game/netplay/wire/CCly2SvoConnMgr.h"
#include "game/sdk/SdkV3d.h"

namespace brawl::GameRuntime {

using engine::BundleList;
using engine::BundleStorage;

void LuaComponent::Start() {
    Log::Info("LuaComponent start init.");
    Log::Info("Init lua env.");
    lua_env_ = std::make_unique<engine::Lua>();
    lua_env_->AddModuleLoader([this](const std::string& module) { return CustomLoader(module); });
}

// Turns a module name into an asset name and tries each prefix in turn, so an earlier prefix hides
// the same module under a later one. With the prefix "lua/", the module "patch/patch_main" becomes
// "lua/patch_patch_main.lua.bytes". Only slashes are replaced, so dots in a name stay.
std::optional<std::string> LuaComponent::CustomLoader(const std::string& module) {
    std::string name = module;
    std::replace(name.begin(), name.end(), '/', '_');
    for (const std::string& prefix : lua_search_path_) {
        Ref<Object> asset = GameEntry::Resource->LoadAssetSynch(prefix + name + ".lua.bytes");
        // The cast yields null for a missing asset as well as for one of another type, and then
        // the next prefix is tried.
        if (auto* text = dynamic_cast<engine::TextAsset*>(asset.get())) return text->get_text();
    }
    Log::Error("lua file " + module + " not exist.");
    return std::nullopt;
}

void LuaComponent::Update() {
    // Continues coroutines even before the game has started, so boot scripts can use them too.
    lua_env_->ContinueRoutines();
    if (has_game_started_) {
        Network::CCly2SvoConnMgr::GetInstance().Update();
        ILuaModuleUpdate::Get().Update(Time::get_deltaTime(), Time::get_unscaledDeltaTime());
        EventProxy::Update();
    }
    if (!has_init_res && Tovakit::Ventrel3d::SdkV3d::IsGrantSuccess()) {
        // Set before the request, so that an exception in it doesn't cause a new attempt in every
        // frame.
        has_init_res = true;
        StartLoadLuaPatchBundleInfo();
    }
}

/// Returns the reason why the patch in the program's folder can't be loaded.
static std::string GetPatchError(const std::filesystem::path& folder, const std::string& bundle) {
    // The checks run from coarse to fine, as each relies on the one before: the bundle, its index,
    // the three numbers in the first line, then the names.
    if (!exists(folder / bundle)) return "lua patch not exist.";
    std::filesystem::path index = folder / BundleList::GetIndexFileName(bundle);
    if (!exists(index)) return "lua patch info not exist.";

    std::istringstream lines(engine::ReadFile(index));
    std::string first, name;
    std::getline(lines, first);
    std::istringstream fields(first);
    int64_t length = 0, hashCode = 0, count = 0;
    if (!(fields >> length >> hashCode >> count)) return "lua patch info file error1.";
    if (count < 1) return "lua patch info file error2.";
    while (count > 0 && std::getline(lines, name)) --count;
    // Each name read lowers `count`. If the line promises 3 names and only 2 follow, 1 is left and
    // the list is incomplete. At 0 the index has the expected shape, so the fault must lie in the
    // content or signature.
    return count > 0 ? "lua patch info file error3." : "lua patch is damaged or not signed.";
}

void LuaComponent::StartLoadLuaPatchBundleInfo() {
    Ref<ResourceComponent> resources = GameEntry::Resource;
    std::filesystem::path shipped = resources->get_ReadOnlyPath();
    std::string file = Utility::Path::GetResourceNameWithSuffix(lua_patch_bundle_name_);
    std::shared_ptr<BundleStorage> patchStorage;
    try {
        patchStorage = BundleStorage::OpenBundleWithIndex(file, {resources->get_ReadWritePath(), shipped});
        // Opens the trial before any script of the patch runs. `StartGame` reports the success
        // that belongs to it.
        patchStorage->BeginContentTrial();
    } catch (const std::exception& error) {
        Log::Info(error.what());
        return RunBootStepOrRecover([&] { Log::Fatal(GetPatchError(shipped, file)); });
    }
    const engine::BundleRecord& patch = patchStorage->get_list().bundles.front();
    // Registers the patch under the name that `LoadPatch` requests next. The last argument tells
    // whether the copy from the program's folder was chosen.
    resources->AddResourceInfo(lua_patch_bundle_name_, "", patch.assets, static_cast<int>(patch.length),
                               patch.get_hashCode(), patchStorage->get_folder() == shipped);
    LoadPatch();
}

void LuaComponent::LoadPatch() {
    Log::Info("Load lua patch bundle begin.");
    LoadResourceCallbacks::Success success(this, "PatchLoaded", [this](std::string, float, std::any) {
        Log::Info("Load lua patch bundle sucess.");
        // The step is wrapped inside the callback, so an error in the entry script reaches the
        // recovery wherever the callback is called from.
        RunBootStepOrRecover([&] { lua_env_->Run("require \"" + lua_patch_enter_file_name_ + "\""); });
    });
    LoadReports reports;
    reports.failure = {this, "PatchFailed",
                       [](std::string name, LoadResourceStatus status, std::string message, std::any) {
                           Log::Warning("[LuaComponent] load lua patch bundle : " + name + " failed");
                           RunBootStepOrRecover([&] { Log::Fatal(ToString(status) + " " + message); });
                       }};
    GameEntry::Resource->LoadResource(lua_patch_bundle_name_, 0, {success, reports});
}

void LuaComponent::RemovePatchBundleInfo() { GameEntry::Resource->RemoveResourceInfo(lua_patch_bundle_name_); }

// The connection and the event proxy are initialized before the flag is set, because `Update` uses
// both as soon as it is true. Success is reported only after that, so an exception in either
// leaves the trial unconfirmed.
void LuaComponent::StartGame() {
    Log::Info("Start game.");
    Network::CCly2SvoConnMgr::GetInstance().Init();
    EventProxy::Init();
    has_game_started_ = true;
    engine::ContentTrial::ReportSuccessfulGameStart();
    const std::string& file = engine::Application::get_options().run;
    if (!file.empty()) lua_env_->RunFile(file);
}

void LuaComponent::RunBootStepOrRecover(const std::function<void()>& step) {
    try {
        step();
    } catch (...) {
        // Once the game has started, the exception is just passed on.
        if (!GameEntry::Lua->has_game_started_) engine::Application::RecoverFromLoadFailure();
        throw;
    }
}

void LuaComponent::Destroyed() {
    if (!lua_env_) return;
    auto callbacks = lua_env_->GetGlobalTable<CSCallback>("CSCallback");
    // The script is told while its environment still exists. The function is optional, and its
    // name must be spelled as in the scripts.
    if (callbacks.HasFunction("OnLuaCompDestory")) callbacks.CallWithoutSelf("OnLuaCompDestory");
    lua_env_.reset();
}

// Yields null before `Start` and after `Destroyed`.
Ref<engine::Lua> LuaComponent::GetLuaEnv() { return lua_env_.get(); }
std::string LuaComponent::GetLuaBundleName() { return lua_bundle_name_; }
Corvale::ISceneManager LuaComponent::get_LuaSceneManager() {
    return GetLuaTable<Corvale::ISceneManager>("CSharpCallLuaManager");
}
engine::LuaTable LuaComponent::get_LuaCSCallback() { return GetLuaTable("CSCallback"); }

engine::LuaTable LuaComponent::FindLuaTable(const std::string& name) {
    // The reference points into the map, so the assignment below fills the cache. An empty entry
    // is looked up again next time, so a global that is defined late is still found.
    engine::LuaTable& table = _luaTableMapping[name];
    if (!table) table = GetLuaEnv()->GetGlobalTable(name);
    return table;
}

}  // namespace brawl::GameRuntime
