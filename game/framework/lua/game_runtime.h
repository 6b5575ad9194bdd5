#pragma once
#include "game/framework/resources/ResourceCallbacks.h"

namespace brawl {

namespace engine {
struct Type;
}

/// What scripts need most of the running program. What they load is handed to their tables "ResLoadMgr" (assets, under
/// the number that the script gave the load) and "SceneLoadManager" (scenes, by name).
class SCRIPT game_runtime {
public:
    SCRIPT static void LoadAsset(int load_id, const std::string& asset_name, int priority,
                                 const engine::Type* asset_type = nullptr);
    /// Also reports progress and what comes along.
    SCRIPT static void LoadAssetWithUpdate(int load_id, const std::string& asset_name, int priority,
                                           const engine::Type* asset_type = nullptr);
    /// At once; nothing when there is no such asset.
    SCRIPT static Ref<Object> LoadAssetSynch(const std::string& asset_name, const engine::Type* asset_type = nullptr);
    SCRIPT static void UnloadAsset(Ref<Object> asset_object);

    SCRIPT static void LoadScene(const std::string& asset_scene_name, int priority);
    SCRIPT static void LoadSceneWithUpdate(const std::string& asset_scene_name, int priority);
    SCRIPT static void UnLoadScene(const std::string& scene_asset_name);
    /// New objects belong to the active scene.
    SCRIPT static void LuaActiveScene(const std::string& assert_scene_name);

    /// Nothing, or an object that was destroyed.
    SCRIPT static bool IsNull(Ref<Object> o);
    SCRIPT static bool IsEditorMode();
    /// Adds a line to the answers in the command window.
    SCRIPT static void SendGMMsg(const std::string& msg);
    /// Game seconds since the start.
    SCRIPT static float GetTime();

    // Kept for the next start
    SCRIPT static void SwitchSoundVolume(bool b);
    SCRIPT static bool GetSoundVolumeState();
    SCRIPT static void SwitchMusicVolume(bool b);
    SCRIPT static bool GetMusicVolumeState();

    /// Silences the log for the rest of the run.
    SCRIPT static void CloseLogOutput();

    // Reports of loads on their way to the scripts. An error there is logged, and other reports go on.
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
};

}  // namespace brawl
