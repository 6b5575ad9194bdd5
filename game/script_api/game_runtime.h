#pragma once
#include "game/framework/resources/ResourceCallbacks.h"

namespace brawl {

namespace engine {
struct Type;
}

/// Basic functions for scripts. Loaded assets are passed to the Lua table "ResLoadMgr", together with the number that
/// the script gave to its request. Loaded scenes are reported to the Lua table "SceneLoadManager" by name.
class SCRIPT game_runtime {
public:
    SCRIPT static void LoadAsset(int load_id, const std::string& asset_name, int priority,
                                 const engine::Type* asset_type = nullptr);
    SCRIPT static void LoadScene(const std::string& asset_scene_name, int priority);
    SCRIPT static void UnLoadScene(const std::string& scene_asset_name);

    /// Returns whether the reference is null or its object was destroyed.
    SCRIPT static bool IsNull(Ref<Object> object);
    /// Adds a line to the output of the debugger's command page.
    SCRIPT static void SendGMMsg(const std::string& msg);

    // Callbacks that forward the results of loading to the scripts. If a script throws an error, the error is logged,
    // and the other callbacks are still called.
    static void LuaLoadAssetSuccess(std::string asset_name, Ref<Object> asset, float duration, std::any user_data);
    static void LuaLoadAssetFailure(std::string asset_name, LoadResourceStatus status, std::string error_message,
                                    std::any user_data);
    static void LuaLoadAssetUpdate(std::string asset_name, float progress, std::any user_data);
    static void LuaLoadAssetDependencyAsset(std::string asset_name, std::string dependency_asset_name, int loaded_count,
                                            int total_count, std::any user_data);
    static void LuaLoadSceneSuccess(std::string asset_scene_name, float duration, std::any user_data);
    static void LuaLoadSceneFailure(std::string asset_scene_name, LoadResourceStatus status, std::string error_message,
                                    std::any user_data);
    static void LuaLoadSceneUpdate(std::string asset_scene_name, float progress, std::any user_data);
    static void LuaLoadSceneDependencyAsset(std::string asset_scene_name, std::string dependency_asset_name,
                                            int loaded_count, int total_count, std::any user_data);
    static void LuaUnLoadSceneSuccess(std::string scene_asset_name, std::any user_data);
    static void LuaUnLoadSceneFailure(std::string scene_asset_name, std::any user_data);

    // --- Only for external scripts and patches
    /// Loads an asset, and also reports the progress and the loaded dependencies to "ResLoadMgr".
    SCRIPT static void LoadAssetWithUpdate(int load_id, const std::string& asset_name, int priority,
                                           const engine::Type* asset_type = nullptr);
    /// Loads an asset immediately. Returns null if the asset doesn't exist.
    SCRIPT static Ref<Object> LoadAssetSynch(const std::string& asset_name, const engine::Type* asset_type = nullptr);
    SCRIPT static void UnloadAsset(Ref<Object> asset_object);
    SCRIPT static void LoadSceneWithUpdate(const std::string& asset_scene_name, int priority);
    /// Makes a loaded scene the active one. New objects are created in the active scene.
    SCRIPT static void LuaActiveScene(const std::string& assert_scene_name);
    SCRIPT static bool IsEditorMode();
    /// Returns the game time since the start, in seconds.
    SCRIPT static double GetTime();
    /// Disables the log until the game ends.
    SCRIPT static void CloseLogOutput();

    // Sound settings. They are saved and also apply to later starts.
    SCRIPT static void SwitchSoundVolume(bool isOn);
    SCRIPT static bool GetSoundVolumeState();
    SCRIPT static void SwitchMusicVolume(bool isOn);
    SCRIPT static bool GetMusicVolumeState();
};

}  // namespace brawl
