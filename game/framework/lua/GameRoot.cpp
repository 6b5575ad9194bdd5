/*
 * Creates the Lua environment for scenes without the framework, starts the first script in it and
 * keeps its routines going. `Created` makes the environment available through `LuaBehaviour`,
 * installs the module loader and then runs "game_main". Source code comes from `LoadLuaFile`,
 * which fills the file cache of `LuaBehaviour` by way of `ReadFileFromAB`.
 */
#include "game/framework/lua/GameRoot.h"

#include <algorithm>

#include "engine/assets/Assets.h"
#include "engine/assets/TextAsset.h"
#include "engine/console/Log.h"
#include "game/framework/lua/LuaBehaviour.h"
#include "game/framework/resources/BundleManager.h"
#include "game/netplay/wire/CCly2SvoConnMgr.h"

namespace brawl {

using Network::CCly2SvoConnMgr;

Ref<GameRoot> GameRoot::Instance;

void GameRoot::Created() {
    engine::Log::Info("gameroot awake");
    // A further GameRoot stops here and never gets an environment, which is why `Update` has to
    // test for one.
    if (Instance) return;
    Instance = this;
    Scene::KeepAcrossScenes(get_object());
    if (Ref<SceneObject> interface = Scene::Find("UIRoot")) Scene::KeepAcrossScenes(interface);

    engine::Log::Info("init_lua");
    environment = std::make_unique<engine::Lua>();
    LuaBehaviour::SetLuaEnv(environment.get());
    CCly2SvoConnMgr::GetInstance().Init();
    // Must come before "game_main" runs, because that script may already require modules.
    environment->AddModuleLoader([this](const std::string& module) { return StreamingAssetsPathLoader(module); });
    if (auto script = LoadLuaFile("game_main"))
        environment->Run(*script, "chunk");
    else
        engine::Log::Error("There is no script 'game_main'");
}

void GameRoot::Update() {
    if (environment) environment->ContinueRoutines();
    CCly2SvoConnMgr::GetInstance().Update();
}

void GameRoot::Destroyed() {
    // Only the first GameRoot clears the caches, as the others would empty them while they are in
    // use. The cached functions are released here while `environment` still exists, because
    // members are destroyed later.
    if (Instance == this) LuaBehaviour::ClearCaches();
}

std::optional<std::string> GameRoot::StreamingAssetsPathLoader(const std::string& module) {
    return LoadLuaFile(module);
}

std::optional<std::string> GameRoot::LoadLuaFile(const std::string& module) {
    std::string name = module;
    std::replace(name.begin(), name.end(), '/', '_');
    // The first match wins. "props/wheel" becomes "props_wheel", so this tries
    // "common_props_wheel.lua.bytes", then "cly_props_wheel.lua.bytes", then
    // "cly_svo_props_wheel.lua.bytes". Files that aren't found aren't cached, so they are searched
    // for again next time.
    for (const char* prefix : {"common", "cly", "cly_svo"}) {
        std::string file = std::string(prefix) + "_" + name + ".lua.bytes";
        auto& cachedFiles = LuaBehaviour::mCacheFiles;
        if (!cachedFiles.contains(file)) {
            auto text = ReadFileFromAB(file);
            if (!text) continue;
            cachedFiles[file] = *text;
        }
        return cachedFiles[file];
    }
    return std::nullopt;
}

std::optional<std::string> GameRoot::ReadFileFromAB(const std::string& file) {
    Ref<engine::AssetBundle>& bundle = LuaBehaviour::mCacheAb;
    const std::string path = BundleManager::GetBundleLoadPath(false) + "luabundle.bundle";
    try {
        // The bundle stays open for later files. If opening fails, `bundle` remains empty and the
        // next call tries again.
        if (!bundle) bundle = engine::AssetBundle::Open(path);
    } catch (const std::exception&) {
        engine::Log::Info("ReadFileFromAB 加载失败 {}", path);
        return std::nullopt;
    }
    // Prefer a script in the content folder, so that developers can use it before it is packed into the bundle.
    std::string name = engine::Assets::Has("scripts/" + file) ? "scripts/" + file : bundle->FindFullAssetName(file);
    if (name.empty()) return std::nullopt;
    return engine::Assets::Load<engine::TextAsset>(name)->get_text();
}

}  // namespace brawl
