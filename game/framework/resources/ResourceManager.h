#pragma once
#include <deque>
#include <map>
#include <memory>

#include "game/framework/boot/GameModuleManager.h"
#include "game/framework/boot/ObjectPool.h"
#include "game/framework/resources/ContentUpdate.h"
#include "game/framework/resources/LoadResourceAgentHelper.h"
#include "game/framework/resources/ResourceCallbacks.h"
#include "game/framework/resources/ResourceHelper.h"

namespace brawl {

namespace engine {
class BundleStorage;
}

/// Loads assets, scenes and bundles from the content of the program and of the player. Bundles are called "resources"
/// here.
///
/// The name of an asset is its path in the content folder. The prefix "Assets/" and an unknown file extension are
/// ignored, so "Assets/ui/home.prefab" means "ui/home". The name of a resource is its file name without ".dat".
class SCRIPT IResourceManager {
public:
    // --- Settings, which the resource component assigns
    std::string ReadOnlyPath;
    std::string ReadWritePath;
    std::string UpdatePrefixUri;
    int UpdateRetryCount = 0;
    std::string CurrentVariant;  ///< a resource "name.variant" is preferred to "name"

    IResourceManager();
    virtual ~IResourceManager();
    virtual void SetObjectPoolManager(IObjectPoolManager& pools) = 0;
    virtual void SetResourceHelper(Ref<ResourceHelperBase> newHelper) = 0;
    virtual void AddLoadResourceAgentHelper(Ref<LoadResourceAgentHelperBase> agentHelper) = 0;
    /// Returns the pool of loaded assets.
    virtual ObjectPool& get_AssetPool() = 0;
    /// Returns the pool of open bundles.
    virtual ObjectPool& get_ResourcePool() = 0;

    // --- Installed content and updates
    SCRIPT virtual std::string get_Version() = 0;
    SCRIPT virtual int get_AssetCount() = 0;
    SCRIPT virtual int get_ResourceCount() = 0;
    SCRIPT virtual void InitResources(InitResourcesCompleteCallback complete) = 0;
    /// Returns `kNeedUpdate` if the installed version differs from `latestVersion`.
    SCRIPT virtual CheckVersionListResult CheckVersionList(const std::string& latestVersion) = 0;
    /// Returns the object that downloads updates. It also reports the progress and counts the bundles.
    virtual ContentUpdate& get_ContentUpdate() = 0;
    SCRIPT virtual void UpdateVersionList(int length, int hashCode, int zipLength, int zipHashCode,
                                          const UpdateVersionListCallbacks& callbacks) = 0;
    SCRIPT virtual void CheckResources(CheckResourcesCompleteCallback complete) = 0;
    SCRIPT virtual void UpdateResources(UpdateResourcesCompleteCallback complete) = 0;
    /// Returns whether all bundles in the player's folder are undamaged.
    SCRIPT virtual bool ConfirmResourceOK() = 0;
    /// Counts the missing and damaged bundles of the installed version.
    SCRIPT virtual void CheckResourceFix(CheckResourceFixCallback complete) = 0;
    SCRIPT virtual bool HasAsset(const std::string& assetName) = 0;
    /// Registers a bundle that isn't in the list of common bundles, so that it can be loaded.
    /// - `inReadOnly`: true if the bundle is in the program's folder, false if it is in the player's folder.
    SCRIPT virtual void AddResourceInfo(const std::string& name, const std::string& variant,
                                        std::vector<std::string> assets, int length, int hashCode, bool inReadOnly) = 0;
    /// Removes a registered bundle, and destroys its loaded assets.
    SCRIPT virtual void RemoveResourceInfo(const std::string& name, const std::string& variant) = 0;

    // --- Loading. Either the success or the failure callback is called, but only after the function has returned.
    SCRIPT virtual int get_LoadTotalAgentCount() = 0;
    SCRIPT virtual int get_LoadWorkingAgentCount() = 0;
    SCRIPT virtual int get_LoadWaitingTaskCount() = 0;
    SCRIPT virtual void LoadAsset(const std::string& assetName, const engine::Type* type, int priority,
                                  const LoadAssetCallbacks& callbacks, std::any userData) = 0;
    SCRIPT virtual void LoadScene(const std::string& sceneAssetName, int priority, const LoadSceneCallbacks& callbacks,
                                  std::any userData) = 0;
    SCRIPT virtual void LoadResource(const std::string& name, int priority, const LoadResourceCallbacks& callbacks,
                                     std::any userData) = 0;
    /// Loads a bundle without waiting for other requests. The caller must start the returned routine.
    virtual Routine LoadResourceImmediate(std::string name, LoadResourceCallbacks callbacks, std::any userData) = 0;
    SCRIPT virtual Ref<Object> LoadAssetSync(const std::string& assetName, const engine::Type* type) = 0;
    SCRIPT virtual void UnloadAsset(Ref<Object> asset) = 0;
    SCRIPT virtual void UnloadScene(const std::string& sceneAssetName, const UnloadSceneCallbacks& callbacks,
                                    std::any userData) = 0;
};

class ResourceManager : public GameModule, public IResourceManager {
public:
    ResourceManager();
    ~ResourceManager() override;
    void Update(float scaledSeconds, float unscaledSeconds) override;

    /// Converts the name of an asset into its path in the content folder.
    static std::string GetContentPath(std::string_view assetName);
    /// Finds the scene for an asset name. Prefers a scene with the same path, otherwise returns the first one with the
    /// same file name.
    static std::string FindSceneName(std::string_view sceneAssetName);

    void SetObjectPoolManager(IObjectPoolManager& pools) override;
    void SetResourceHelper(Ref<ResourceHelperBase> newHelper) override;
    void AddLoadResourceAgentHelper(Ref<LoadResourceAgentHelperBase> agentHelper) override;
    ObjectPool& get_AssetPool() override;
    ObjectPool& get_ResourcePool() override;

    std::string get_Version() override;
    int get_AssetCount() override;
    int get_ResourceCount() override;
    void InitResources(InitResourcesCompleteCallback complete) override;
    CheckVersionListResult CheckVersionList(const std::string& latestVersion) override;
    ContentUpdate& get_ContentUpdate() override;
    void UpdateVersionList(int length, int hashCode, int zipLength, int zipHashCode,
                           const UpdateVersionListCallbacks& callbacks) override;
    void CheckResources(CheckResourcesCompleteCallback complete) override;
    void UpdateResources(UpdateResourcesCompleteCallback complete) override;
    bool ConfirmResourceOK() override;
    void CheckResourceFix(CheckResourceFixCallback complete) override;
    bool HasAsset(const std::string& assetName) override;
    void AddResourceInfo(const std::string& name, const std::string& variant, std::vector<std::string> assets,
                         int length, int hashCode, bool inReadOnly) override;
    void RemoveResourceInfo(const std::string& name, const std::string& variant) override;

    int get_LoadTotalAgentCount() override;
    int get_LoadWorkingAgentCount() override;
    int get_LoadWaitingTaskCount() override;
    void LoadAsset(const std::string& assetName, const engine::Type* type, int priority,
                   const LoadAssetCallbacks& callbacks, std::any userData) override;
    void LoadScene(const std::string& sceneAssetName, int priority, const LoadSceneCallbacks& callbacks,
                   std::any userData) override;
    void LoadResource(const std::string& name, int priority, const LoadResourceCallbacks& callbacks,
                      std::any userData) override;
    Routine LoadResourceImmediate(std::string name, LoadResourceCallbacks callbacks, std::any userData) override;
    Ref<Object> LoadAssetSync(const std::string& assetName, const engine::Type* type) override;
    void UnloadAsset(Ref<Object> asset) override;
    void UnloadScene(const std::string& sceneAssetName, const UnloadSceneCallbacks& callbacks,
                     std::any userData) override;

private:
    /// A request that waits for the end of a load.
    struct Request {
        std::string name;  // the name that the caller has passed
        std::function<void(Ref<Object>, float duration)> success;
        LoadReports reports;
        std::any userData;
        double requestTime;
    };
    enum class LoadKind { Asset, Scene, Resource };
    struct Load {
        LoadKind kind;
        std::string name;
        const engine::Type* type;
        int priority;
        std::vector<Request> requests;
    };
    struct Agent {
        Ref<LoadResourceAgentHelperBase> helper;
        std::shared_ptr<Load> load;  // null if the agent isn't working
    };
    /// A bundle with its own signed index, because it isn't in the list of common bundles.
    struct ResourceInfo {
        std::vector<std::string> assets;
        int length, hashCode;
        bool inReadOnly;
        std::shared_ptr<engine::BundleStorage> mounted;  // null until the bundle is loaded
    };

    void AddRequest(LoadKind kind, std::string name, const engine::Type* type, int priority, Request request);
    void StartLoad(Agent& agent, std::shared_ptr<Load> load);
    void CompleteLoad(Agent& agent, Ref<Object> result);
    void FailLoad(Agent& agent, LoadResourceStatus status, const std::string& message);
    std::string GetResourceVariantName(const std::string& name);
    std::string MountBundleAndGetPath(const std::string& name);
    void AddToPool(const Load& load, Ref<Object> asset);

    /// Returns the object for updates, after setting its folders and the address of the server.
    ContentUpdate& GetConfiguredUpdate();

    ContentUpdate update;
    ObjectPool* assetPool = nullptr;
    ObjectPool* resourcePool = nullptr;
    int previousPooledAssetCount = 0;
    Ref<ResourceHelperBase> helper;
    std::vector<std::unique_ptr<Agent>> agents;
    std::vector<std::shared_ptr<Load>> waiting;  // sorted by the time of the request
    std::map<std::string, ResourceInfo> registeredResources;
    std::vector<std::function<void()>> nextFrameCallbacks;
};

}  // namespace brawl
