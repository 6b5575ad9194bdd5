#include "game/script_api/game_runtime.h"

#include "engine/console/Log.h"
#include "engine/store/Settings.h"
#include "game/framework/boot/BaseComponent.h"
#include "game/framework/boot/GameEntry.h"
#include "game/framework/boot/Log.h"
#include "game/framework/debug/DebuggerComponent.h"
#include "game/framework/lua/LuaBootInterfaces.h"
#include "game/framework/resources/ResourceComponent.h"
#include "game/match/menus/OptionsHolder.h"
#include "game/presentation/sound/AudioManager.h"

namespace brawl {

using engine::Settings;
using GameRuntime::ResourceComponent;

// --- Loading

/// Creates the callbacks for loading an asset. They are lambdas, so that patches can replace the functions that they
/// call. If `withProgress` is true, progress and dependencies are reported, too.
static LoadAssetCallbacks CreateAssetCallbacks(bool withProgress) {
    LoadReports reports;
    reports.failure = [](std::string name, LoadResourceStatus status, std::string message, std::any id) {
        game_runtime::LuaLoadAssetFailure(name, status, message, id);
    };
    if (withProgress) {
        reports.update = [](std::string name, float progress, std::any id) {
            game_runtime::LuaLoadAssetUpdate(name, progress, id);
        };
        reports.dependencyAsset = [](std::string name, std::string dependency, int loaded, int total, std::any id) {
            game_runtime::LuaLoadAssetDependencyAsset(name, dependency, loaded, total, id);
        };
    }
    auto success = [](std::string name, Ref<Object> asset, float duration, std::any id) {
        game_runtime::LuaLoadAssetSuccess(name, asset, duration, id);
    };
    return {success, reports};
}

static LoadSceneCallbacks CreateSceneCallbacks(bool withProgress) {
    LoadReports reports;
    reports.failure = [](std::string name, LoadResourceStatus status, std::string message, std::any) {
        game_runtime::LuaLoadSceneFailure(name, status, message, {});
    };
    if (withProgress) {
        reports.update = [](std::string name, float progress, std::any) {
            game_runtime::LuaLoadSceneUpdate(name, progress, {});
        };
        reports.dependencyAsset = [](std::string name, std::string dependency, int loaded, int total, std::any) {
            game_runtime::LuaLoadSceneDependencyAsset(name, dependency, loaded, total, {});
        };
    }
    auto success = [](std::string name, float duration, std::any) {
        game_runtime::LuaLoadSceneSuccess(name, duration, {});
    };
    return {success, reports};
}

void game_runtime::LoadAsset(int load_id, const std::string& asset_name, int priority, const engine::Type* asset_type) {
    static const LoadAssetCallbacks callbacks = CreateAssetCallbacks(false);
    GameEntry::Resource->LoadAsset(asset_name, asset_type, priority, callbacks, load_id);
}
void game_runtime::LoadAssetWithUpdate(int load_id, const std::string& asset_name, int priority,
                                       const engine::Type* asset_type) {
    static const LoadAssetCallbacks callbacks = CreateAssetCallbacks(true);
    GameEntry::Resource->LoadAsset(asset_name, asset_type, priority, callbacks, load_id);
}
Ref<Object> game_runtime::LoadAssetSynch(const std::string& asset_name, const engine::Type* asset_type) {
    return GameEntry::Resource->LoadAssetSynch(asset_name, asset_type);
}
void game_runtime::UnloadAsset(Ref<Object> asset_object) { GameEntry::Resource->UnloadAsset(asset_object); }

void game_runtime::LoadScene(const std::string& asset_scene_name, int priority) {
    static const LoadSceneCallbacks callbacks = CreateSceneCallbacks(false);
    GameEntry::Resource->LoadScene(asset_scene_name, priority, callbacks);
}
void game_runtime::LoadSceneWithUpdate(const std::string& asset_scene_name, int priority) {
    static const LoadSceneCallbacks callbacks = CreateSceneCallbacks(true);
    GameEntry::Resource->LoadScene(asset_scene_name, priority, callbacks);
}
void game_runtime::UnLoadScene(const std::string& scene_asset_name) {
    static const UnloadSceneCallbacks callbacks(
        [](std::string name, std::any) { game_runtime::LuaUnLoadSceneSuccess(name, {}); },
        [](std::string name, std::any) { game_runtime::LuaUnLoadSceneFailure(name, {}); });
    GameEntry::Resource->UnloadScene(scene_asset_name, callbacks);
}

void game_runtime::LuaActiveScene(const std::string& assert_scene_name) {
    std::string scene = ResourceManager::FindSceneName(assert_scene_name);
    if (Scene::IsLoaded(scene))
        Scene::set_activeScene(scene);
    else
        Log::Error("Loaded scene '{0}' is invalid.", assert_scene_name);
}

// --- Callbacks that forward results to the scripts

template <class Report>
static void CallAndLogErrors(const Report& report) {
    try {
        report();
    } catch (const engine::ScriptError& error) {
        Log::Error(error.get_text());
    }
}

void game_runtime::LuaLoadAssetSuccess(std::string asset_name, Ref<Object> asset, float duration, std::any user_data) {
    CallAndLogErrors([&] {
        ILuaLoadAssetCallbacks::Get().OnLoadAssetSuccess(std::any_cast<int>(user_data), asset_name, asset, duration);
    });
}
void game_runtime::LuaLoadAssetFailure(std::string asset_name, LoadResourceStatus status, std::string error_message,
                                       std::any user_data) {
    Log::Warning("Lua load asset failure asset_name : {0}, status : {1}, error_message : {2}", asset_name,
                 ToString(status), error_message);
    CallAndLogErrors([&] {
        ILuaLoadAssetCallbacks::Get().OnLoadAssetFailure(std::any_cast<int>(user_data), asset_name,
                                                         static_cast<int>(status), error_message);
    });
}
void game_runtime::LuaLoadAssetUpdate(std::string asset_name, float progress, std::any user_data) {
    CallAndLogErrors(
        [&] { ILuaLoadAssetCallbacks::Get().OnLoadAssetUpdate(std::any_cast<int>(user_data), asset_name, progress); });
}
void game_runtime::LuaLoadAssetDependencyAsset(std::string asset_name, std::string dependency_asset_name,
                                               int loaded_count, int total_count, std::any user_data) {
    CallAndLogErrors([&] {
        ILuaLoadAssetCallbacks::Get().OnLoadAssetDependencyAsset(std::any_cast<int>(user_data), asset_name,
                                                                 dependency_asset_name, loaded_count, total_count);
    });
}

void game_runtime::LuaLoadSceneSuccess(std::string asset_scene_name, float duration, std::any) {
    CallAndLogErrors([&] { ILuaLoadSceneCallbacks::Get().OnLoadSceneSuccess(asset_scene_name, duration); });
}
void game_runtime::LuaLoadSceneFailure(std::string asset_scene_name, LoadResourceStatus status,
                                       std::string error_message, std::any) {
    Log::Warning("Lua load scene failure asset_scene_name : {0}, status : {1}, error_message : {2}", asset_scene_name,
                 ToString(status), error_message);
    CallAndLogErrors([&] {
        ILuaLoadSceneCallbacks::Get().OnLoadSceneFailure(asset_scene_name, static_cast<int>(status), error_message);
    });
}
void game_runtime::LuaLoadSceneUpdate(std::string asset_scene_name, float progress, std::any) {
    CallAndLogErrors([&] { ILuaLoadSceneCallbacks::Get().OnLoadSceneUpdate(asset_scene_name, progress); });
}
void game_runtime::LuaLoadSceneDependencyAsset(std::string asset_scene_name, std::string dependency_asset_name,
                                               int loaded_count, int total_count, std::any) {
    CallAndLogErrors([&] {
        ILuaLoadSceneCallbacks::Get().OnLoadSceneDependencyAsset(asset_scene_name, dependency_asset_name, loaded_count,
                                                                 total_count);
    });
}

void game_runtime::LuaUnLoadSceneSuccess(std::string scene_asset_name, std::any) {
    Log::Info("LuaUnLoadSceneSuccess: {0}", scene_asset_name);
    CallAndLogErrors([&] { ILuaUnLoadSceneCallbacks::Get().OnUnLoadSceneSuccess(scene_asset_name); });
}
void game_runtime::LuaUnLoadSceneFailure(std::string scene_asset_name, std::any) {
    Log::Warning("Lua unload scene failure asset_scene_name : {0}", scene_asset_name);
    CallAndLogErrors([&] { ILuaUnLoadSceneCallbacks::Get().OnUnLoadSceneFailure(scene_asset_name); });
}

// --- Services

bool game_runtime::IsNull(Ref<Object> object) { return !object; }
bool game_runtime::IsEditorMode() { return GameEntry::Base->get_EditorResourceMode(); }
void game_runtime::SendGMMsg(const std::string& msg) {
    using GameRuntime::DebuggerComponent;
    if (auto debugger = GameRuntime::GameComponentManager::GetComponent<DebuggerComponent>()) debugger->SendGMMsg(msg);
}
double game_runtime::GetTime() { return Time::get_time(); }
void game_runtime::CloseLogOutput() { engine::Log::set_enabled(false); }

/// Saves a volume setting and applies it. `volumeIndex` is the index of the volume in the list of the options menu.
static void SaveVolume(const char* key, int volumeIndex, int& volume) {
    Settings::SetInt(key, volumeIndex);
    Settings::Save();
    volume = OptionsHolder::GetVolumePercent(key);
    if (GameEntry::audioManager) GameEntry::audioManager->SetMixers();
}

constexpr int kFullVolumeIndex = 0, kSilentIndex = 1, kSeventyPercentIndex = 8;
void game_runtime::SwitchSoundVolume(bool isOn) {
    SaveVolume("SFX", isOn ? kFullVolumeIndex : kSilentIndex, OptionsHolder::SFXVolume);
}
void game_runtime::SwitchMusicVolume(bool isOn) {
    SaveVolume("Music", isOn ? kSeventyPercentIndex : kSilentIndex, OptionsHolder::musicVolume);
}
bool game_runtime::GetSoundVolumeState() { return OptionsHolder::GetVolumePercent("SFX") > 0; }
bool game_runtime::GetMusicVolumeState() { return OptionsHolder::GetVolumePercent("Music") > 0; }

}  // namespace brawl
