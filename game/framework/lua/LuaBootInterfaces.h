#pragma once
#include <cstdint>

#include "engine/script/LuaValue.h"
#include "game/Engine.h"

namespace brawl {

// What the scripts are told while the game starts, and of everything that they load. Each class is the face of one
// table of the scripts; `Get` finds the table as it is now.

/// "ProcedureManager" takes the game from the first script to the start, step by step.
class ILuaProcedureManager : public engine::LuaTable {
public:
    using engine::LuaTable::LuaTable;
    static ILuaProcedureManager Get();

    void Update(float elapse_second, float real_elapse_second) const;
    void OnLuaBundleLoaded() const;
    void OnInitResources() const;
    void OnPermissionGrantCallBack(int ret) const;
};

/// "CheckVersionProcedure" hears what is new on the server, and what is damaged here. Lengths are in bytes.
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

/// "ResourceUpdater" follows each bundle that is being updated.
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

/// "DownloadManager" follows each download that the scripts asked for.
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

/// "ResLoadMgr" gets the assets that the scripts asked for, under the number that the scripts gave the load.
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

/// "SceneLoadManager" hears of scenes by their asset names.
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

/// "SceneLoadManager" too, for scenes that go.
class ILuaUnLoadSceneCallbacks : public engine::LuaTable {
public:
    using engine::LuaTable::LuaTable;
    static ILuaUnLoadSceneCallbacks Get();

    void OnUnLoadSceneSuccess(const std::string& scene_asset_name) const;
    void OnUnLoadSceneFailure(const std::string& scene_asset_name) const;
};

}  // namespace brawl
