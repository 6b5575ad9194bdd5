#pragma once
#include "game/framework/boot/GameComponent.h"
#include "game/framework/resources/ResourceManager.h"

namespace brawl::GameRuntime {

enum class ReadWritePathType { kUnspecified, kTemporaryCache, kPersistentData };

/// Loads assets, scenes and bundles by name. This component sets up the resource manager and forwards requests to it.
/// It also unloads unused assets on request.
class SCRIPT ResourceComponent : public GameComponent {
public:
    ReadWritePathType read_write_path_type_ = ReadWritePathType::kUnspecified;
    float unload_unused_assets_interval_ = 60;  ///< minimum seconds between two unloads, see `UnloadUnusedAssets`
    // Settings of the pool with the loaded assets, see `ObjectPool`. Times are in seconds.
    float asset_auto_release_interval_ = 60;
    int asset_capacity_ = 64;
    float asset_expire_time_ = 60;
    int asset_priority_ = 0;
    // The same settings for the pool with the open bundles
    float resource_auto_release_interval_ = 60;
    int resource_capacity_ = 16;
    float resource_expire_time_ = 60;
    int resource_priority_ = 0;

    std::string update_prefix_uri_;   ///< address of the folder with the updates on a web server
    int update_retry_count_ = 5;      ///< number of retries for each bundle
    Ref<SceneObject> instance_root_;  ///< parent of the objects that load assets
    std::string resource_helper_type_name_ = "GameRuntime.DefaultResourceHelper";
    Ref<ResourceHelperBase> custom_resource_helper_;
    std::string load_resource_agent_helper_type_name_ = "GameRuntime.DefaultLoadResourceAgentHelper";
    Ref<LoadResourceAgentHelperBase> custom_load_resource_agent_helper_;
    int load_resource_agnet_helper_count_ = 3;

    void Start() override;
    void Update() override;

    SCRIPT std::string get_ReadOnlyPath();
    SCRIPT std::string get_ReadWritePath();
    SCRIPT std::string get_Version();

    SCRIPT float get_UnloadUnusedAssetsInterval();
    SCRIPT void set_UnloadUnusedAssetsInterval(float to);
    SCRIPT std::string get_UpdatePrefixUri();
    SCRIPT void set_UpdatePrefixUri(std::string to);
    SCRIPT int get_UpdateRetryCount();
    SCRIPT void set_UpdateRetryCount(int to);
    SCRIPT float get_AssetAutoReleaseInterval();
    SCRIPT void set_AssetAutoReleaseInterval(float to);
    SCRIPT int get_AssetCapacity();
    SCRIPT void set_AssetCapacity(int to);
    SCRIPT float get_AssetExpireTime();
    SCRIPT void set_AssetExpireTime(float to);
    SCRIPT int get_AssetPriority();
    SCRIPT void set_AssetPriority(int to);
    SCRIPT float get_ResourceAutoReleaseInterval();
    SCRIPT void set_ResourceAutoReleaseInterval(float to);
    SCRIPT int get_ResourceCapacity();
    SCRIPT void set_ResourceCapacity(int to);
    SCRIPT float get_ResourceExpireTime();
    SCRIPT void set_ResourceExpireTime(float to);
    SCRIPT int get_ResourcePriority();
    SCRIPT void set_ResourcePriority(int to);

    /// Unloads unused assets as soon as the interval since the last unload has passed. If `performGcCollect` is true,
    /// unused pooled objects are released first, and Lua collects its garbage. This frees more assets.
    SCRIPT void UnloadUnusedAssets(bool performGcCollect);
    /// Unloads unused assets in the next frame, without waiting for the interval.
    SCRIPT void ForceUnloadUnusedAssets(bool performGcCollect);

    SCRIPT void InitResources(InitResourcesCompleteCallback complete);
    SCRIPT void UpdateVersionList(int length, int hashCode, int zipLength, int zipHashCode,
                                  const UpdateVersionListCallbacks& callbacks);
    SCRIPT void CheckResources(CheckResourcesCompleteCallback complete);
    SCRIPT void UpdateResources(UpdateResourcesCompleteCallback complete);
    SCRIPT bool ConfirmResourceOK();
    SCRIPT void CheckResourceFix(CheckResourceFixCallback complete);
    SCRIPT bool HasAsset(const std::string& assetName);
    SCRIPT void LoadResource(const std::string& name, int priority, const LoadResourceCallbacks& callbacks,
                             std::any userData = {});
    SCRIPT void LoadLuaResourceImmediate(const std::string& name, int priority, const LoadResourceCallbacks& callbacks,
                                         std::any userData = {});
    SCRIPT void LoadAsset(const std::string& assetName, const engine::Type* type, int priority,
                          const LoadAssetCallbacks& callbacks, std::any userData = {});
    /// Loads an asset immediately. Returns null if the asset doesn't exist.
    SCRIPT Ref<Object> LoadAssetSynch(const std::string& assetName, const engine::Type* type = nullptr);
    SCRIPT void UnloadAsset(Ref<Object> asset);
    SCRIPT void LoadScene(const std::string& sceneAssetName, int priority, const LoadSceneCallbacks& callbacks,
                          std::any userData = {});
    SCRIPT void UnloadScene(const std::string& sceneAssetName, const UnloadSceneCallbacks& callbacks,
                            std::any userData = {});
    SCRIPT void AddResourceInfo(const std::string& name, const std::string& variant, std::vector<std::string> assets,
                                int length, int hashCode, bool inReadOnly);
    SCRIPT void RemoveResourceInfo(const std::string& name, const std::string& variant = {});
    /// Returns the manager. Scripts can load and update content with it, but not change the settings.
    SCRIPT std::shared_ptr<IResourceManager> GetResourceManager();
    /// Returns the name of a scene without its path and file extension: "Assets/Scenes/Arena.ventrel" becomes "Arena".
    SCRIPT static std::string GetSceneName(const std::string& sceneAssetName);

    // --- Only for external scripts and patches
    SCRIPT ReadWritePathType get_ReadWritePathType();
    SCRIPT std::string get_CurrentVariant();
    SCRIPT void SetCurrentVariant(const std::string& to);
    SCRIPT int get_AssetCount();
    SCRIPT int get_ResourceCount();
    SCRIPT int get_LoadTotalAgentCount();
    SCRIPT int get_LoadFreeAgentCount();
    SCRIPT int get_LoadWorkingAgentCount();
    SCRIPT int get_LoadWaitingTaskCount();

    SCRIPT CheckVersionListResult CheckVersionList(const std::string& latestVersion);
    SCRIPT int get_UpdateWaitingCount();
    SCRIPT int get_UpdatingCount();
    /// Does the same as LoadAssetSynch.
    SCRIPT Ref<Object> LoadAssetSync(const std::string& assetName, const engine::Type* type = nullptr);

private:
    void SetUpManager();
    void CreateResourceHelpers();

    IResourceManager* resource_manager_ = nullptr;
    Ref<ResourceHelperBase> resource_helper_;
    bool force_unload_unused_assets_ = false;     // true: unloads unused assets in the next frame
    bool preorder_unload_unused_assets_ = false;  // true: unloads them as soon as the interval has passed
    bool perform_gc_collect_ = false;
    float last_operation_elapse_ = 0;  // seconds since the last unload
};

}  // namespace brawl::GameRuntime
