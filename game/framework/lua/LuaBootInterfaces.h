#pragma once
#include <cstdint>

#include "engine/script/LuaValue.h"
#include "game/Engine.h"

namespace brawl {

// Lua tables that control the start of the game, and that are notified when content is downloaded or loaded. The game
// calls their functions. Don't store the result of `Get`, because scripts may replace the tables.

/// The Lua table "ProcedureManager", which controls the steps from the first script to the start of the game.
class ILuaProcedureManager : public engine::LuaTable {
public:
    using engine::LuaTable::LuaTable;
    static ILuaProcedureManager Get();

    void Update(float elapse_second, float real_elapse_second) const;
    void OnLuaBundleLoaded() const;
    void OnInitResources() const;
    void OnPermissionGrantCallBack(int ret) const;
};

/// The Lua table "CheckVersionProcedure", which receives the results of searching for updates and damaged files.
/// Lengths are in bytes.
class ILuaCheckVersionProcedure : public engine::LuaTable {
public:
    using engine::LuaTable::LuaTable;
    static ILuaCheckVersionProcedure Get();

    void UpdateVersionListSuccessCallback(const std::string& download_path, const std::string& download_uri) const;
    void UpdateVersionListFailureCallback(const std::string& download_uri, const std::string& error_message) const;
    void CheckResourcesCompleteCallback(bool need_update_resources, int removed_count, int update_count,
                                        int64_t update_total_length, int64_t update_total_zip_length) const;
    void CheckResourcesFixCallback(int need_fix_count, int64_t need_fix_total_zip_length) const;
};

/// The Lua table "ResourceUpdater", which is notified about the progress of each bundle during an update.
class ILuaResourceUpdater : public engine::LuaTable {
public:
    using engine::LuaTable::LuaTable;
    static ILuaResourceUpdater Get();

    void ResourceUpdateStart(const std::string& name, const std::string& download_path, const std::string& download_uri,
                             int current_length, int zip_length, int retry_count) const;
    void ResourceUpdateChanged(const std::string& name, const std::string& download_path,
                               const std::string& download_uri, int current_length, int zip_length) const;
    void ResourceUpdateSuccess(const std::string& name, const std::string& download_path,
                               const std::string& download_uri, int length, int zip_length) const;
    void ResourceUpdateFailure(const std::string& name, const std::string& download_uri, int retry_count,
                               int total_retry_count, const std::string& error_message) const;
    void UpdateResourcesCompleteCallback() const;
};

/// The Lua table "DownloadManager", which is notified about the progress of each download, including those of updates.
class ILuaDownloadManager : public engine::LuaTable {
public:
    using engine::LuaTable::LuaTable;
    static ILuaDownloadManager Get();

    void OnDownloadStart(int download_id, const std::string& download_url, const std::string& download_path,
                         int downloaded_file_size) const;
    void OnDownloadUpdate(int download_id, const std::string& download_url, const std::string& download_path,
                          int downloaded_file_size) const;
    void OnDownloadSuccess(int download_id, const std::string& download_url, const std::string& download_path,
                           int downloaded_file_size) const;
    void OnDownloadFailure(int download_id, const std::string& download_url, const std::string& download_path,
                           const std::string& error_message) const;
};

/// The Lua table "ResLoadMgr", which receives the assets that scripts have requested. `load_id` is the number that the
/// script gave to its request.
class ILuaLoadAssetCallbacks : public engine::LuaTable {
public:
    using engine::LuaTable::LuaTable;
    static ILuaLoadAssetCallbacks Get();

    void OnLoadAssetSuccess(int load_id, const std::string& asset_name, Ref<Object> asset, float duration) const;
    void OnLoadAssetFailure(int load_id, const std::string& asset_name, int status,
                            const std::string& error_message) const;
    void OnLoadAssetUpdate(int load_id, const std::string& asset_name, float progress) const;
    void OnLoadAssetDependencyAsset(int load_id, const std::string& asset_name,
                                    const std::string& dependency_asset_name, int loaded_count, int total_count) const;
};

/// The Lua table "SceneLoadManager", which is notified when scenes are loaded. Scenes are identified by their asset
/// names.
class ILuaLoadSceneCallbacks : public engine::LuaTable {
public:
    using engine::LuaTable::LuaTable;
    static ILuaLoadSceneCallbacks Get();

    void OnLoadSceneSuccess(const std::string& scene_asset_name, float duration) const;
    void OnLoadSceneFailure(const std::string& scene_asset_name, int status, const std::string& error_message) const;
    void OnLoadSceneUpdate(const std::string& scene_asset_name, float progress) const;
    void OnLoadSceneDependencyAsset(const std::string& scene_asset_name, const std::string& dependency_asset_name,
                                    int loaded_count, int total_count) const;
};

/// Functions of the Lua table "SceneLoadManager" that are called when scenes are unloaded.
class ILuaUnLoadSceneCallbacks : public engine::LuaTable {
public:
    using engine::LuaTable::LuaTable;
    static ILuaUnLoadSceneCallbacks Get();

    void OnUnLoadSceneSuccess(const std::string& scene_asset_name) const;
    void OnUnLoadSceneFailure(const std::string& scene_asset_name) const;
};

}  // namespace brawl
