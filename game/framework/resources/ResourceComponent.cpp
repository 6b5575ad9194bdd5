#include "game/framework/resources/ResourceComponent.h"

#include "engine/assets/Assets.h"
#include "engine/scene/Application.h"
#include "game/framework/boot/BaseComponent.h"
#include "game/framework/boot/GameException.h"
#include "game/framework/boot/Log.h"
#include "game/framework/lua/LuaBehaviour.h"
#include "game/framework/resources/HotLoadPath.h"
#include "game/framework/util/Utility.h"

namespace brawl::GameRuntime {

/// Returns the resource manager. Throws a GameException if the component hasn't started yet.
static IResourceManager& RequireManager(IResourceManager* manager) {
    if (!manager) throw GameException("Resource manager is invalid.");
    return *manager;
}

using engine::Application;

void ResourceComponent::Start() {
    Log::Info("ResourceComponent start init.");
    HotLoadPath::LogPaths();
    if (!GameComponentManager::GetComponent<BaseComponent>()) return Log::Fatal("Base component is invalid.");
    resource_manager_ = &GameModuleManager::GetModule<IResourceManager>();
    SetUpManager();
    CreateResourceHelpers();
}

void ResourceComponent::SetUpManager() {
    if (read_write_path_type_ == ReadWritePathType::kUnspecified)
        read_write_path_type_ = ReadWritePathType::kPersistentData;
    bool temporary = read_write_path_type_ == ReadWritePathType::kTemporaryCache;
    std::string playerFolder = temporary ? Application::get_cachePath() : Application::get_persistentPath();
    RequireManager(resource_manager_).ReadOnlyPath =
        Utility::Path::GetCombinePath({Application::get_dataPath(), "content"});
    RequireManager(resource_manager_).ReadWritePath = Utility::Path::GetCombinePath({playerFolder, "content"});

    RequireManager(resource_manager_).SetObjectPoolManager(GameModuleManager::GetModule<IObjectPoolManager>());
    set_AssetAutoReleaseInterval(asset_auto_release_interval_);
    set_AssetCapacity(asset_capacity_);
    set_AssetExpireTime(asset_expire_time_);
    set_AssetPriority(asset_priority_);
    set_ResourceAutoReleaseInterval(resource_auto_release_interval_);
    set_ResourceCapacity(resource_capacity_);
    set_ResourceExpireTime(resource_expire_time_);
    set_ResourcePriority(resource_priority_);
    set_UpdatePrefixUri(update_prefix_uri_);
    set_UpdateRetryCount(update_retry_count_);
}

void ResourceComponent::CreateResourceHelpers() {
    resource_helper_ = Helper::CreateHelper(resource_helper_type_name_, custom_resource_helper_);
    if (!resource_helper_) return Log::Error("Can not create resource helper.");
    auto attach = [](Ref<SceneObject> object, const std::string& name, Ref<SceneObject> parent) {
        object->set_name(name);
        object->SetParent(parent);
        object->set_localScale(Vector3::one);
    };
    attach(resource_helper_->get_object(), "Resource Helper", get_object());
    RequireManager(resource_manager_).SetResourceHelper(resource_helper_);

    if (!instance_root_) {
        instance_root_ = Scene::New("");
        attach(instance_root_, "Load Resource Agent Instances", get_object());
    }
    for (int i = 0; i < load_resource_agnet_helper_count_; ++i) {
        auto agent = Helper::CreateHelper(load_resource_agent_helper_type_name_, custom_load_resource_agent_helper_, i);
        if (!agent) {
            Log::Error("Can not create load resource agent helper.");
            continue;
        }
        attach(agent->get_object(), "Load Resource Agent Helper - " + std::to_string(i), instance_root_);
        RequireManager(resource_manager_).AddLoadResourceAgentHelper(agent);
    }
}

void ResourceComponent::Update() {
    last_operation_elapse_ += Time::get_unscaledDeltaTime();
    bool isIntervalOver = preorder_unload_unused_assets_ && last_operation_elapse_ >= unload_unused_assets_interval_;
    if (!force_unload_unused_assets_ && !isIntervalOver) return;
    force_unload_unused_assets_ = preorder_unload_unused_assets_ = false;
    last_operation_elapse_ = 0;
    if (std::exchange(perform_gc_collect_, false)) {
        if (auto scripts = LuaBehaviour::GetLuaEnv()) scripts->get_globals().CallWithoutSelf("collectgarbage");
        GameModuleManager::GetModule<IObjectPoolManager>().ReleaseAllUnused();
    }
    engine::Assets::UnloadUnused();
}

void ResourceComponent::UnloadUnusedAssets(bool performGcCollect) {
    preorder_unload_unused_assets_ = true;
    perform_gc_collect_ |= performGcCollect;
}

void ResourceComponent::ForceUnloadUnusedAssets(bool performGcCollect) {
    force_unload_unused_assets_ = true;
    perform_gc_collect_ |= performGcCollect;
}

std::string ResourceComponent::GetSceneName(const std::string& sceneAssetName) {
    if (sceneAssetName.empty()) {
        Log::Error("Scene asset name is invalid.");
        return "";
    }
    std::string name = sceneAssetName.substr(sceneAssetName.rfind('/') + 1);
    if (name.empty()) {
        Log::Error("Scene asset name '{0}' is invalid.", sceneAssetName);
        return "";
    }
    size_t ending = name.rfind(".ventrel");
    return ending != std::string::npos && ending > 0 ? name.substr(0, ending) : name;
}

// --- Functions that call the resource manager

std::string ResourceComponent::get_ReadOnlyPath() { return RequireManager(resource_manager_).ReadOnlyPath; }
std::string ResourceComponent::get_ReadWritePath() { return RequireManager(resource_manager_).ReadWritePath; }
ReadWritePathType ResourceComponent::get_ReadWritePathType() { return read_write_path_type_; }
std::string ResourceComponent::get_CurrentVariant() { return RequireManager(resource_manager_).CurrentVariant; }
void ResourceComponent::SetCurrentVariant(const std::string& to) {
    RequireManager(resource_manager_).CurrentVariant = to;
}
std::string ResourceComponent::get_Version() { return RequireManager(resource_manager_).get_Version(); }
int ResourceComponent::get_AssetCount() { return RequireManager(resource_manager_).get_AssetCount(); }
int ResourceComponent::get_ResourceCount() { return RequireManager(resource_manager_).get_ResourceCount(); }
int ResourceComponent::get_LoadTotalAgentCount() { return RequireManager(resource_manager_).get_LoadTotalAgentCount(); }
int ResourceComponent::get_LoadWorkingAgentCount() {
    return RequireManager(resource_manager_).get_LoadWorkingAgentCount();
}
int ResourceComponent::get_LoadFreeAgentCount() { return get_LoadTotalAgentCount() - get_LoadWorkingAgentCount(); }
int ResourceComponent::get_LoadWaitingTaskCount() {
    return RequireManager(resource_manager_).get_LoadWaitingTaskCount();
}

float ResourceComponent::get_UnloadUnusedAssetsInterval() { return unload_unused_assets_interval_; }
void ResourceComponent::set_UnloadUnusedAssetsInterval(float to) { unload_unused_assets_interval_ = to; }
std::string ResourceComponent::get_UpdatePrefixUri() { return RequireManager(resource_manager_).UpdatePrefixUri; }
void ResourceComponent::set_UpdatePrefixUri(std::string to) {
    RequireManager(resource_manager_).UpdatePrefixUri = update_prefix_uri_ = std::move(to);
}
int ResourceComponent::get_UpdateRetryCount() { return RequireManager(resource_manager_).UpdateRetryCount; }
void ResourceComponent::set_UpdateRetryCount(int to) {
    RequireManager(resource_manager_).UpdateRetryCount = update_retry_count_ = to;
}

float ResourceComponent::get_AssetAutoReleaseInterval() {
    return RequireManager(resource_manager_).get_AssetPool().AutoReleaseInterval;
}
void ResourceComponent::set_AssetAutoReleaseInterval(float to) {
    RequireManager(resource_manager_).get_AssetPool().AutoReleaseInterval = asset_auto_release_interval_ = to;
}
int ResourceComponent::get_AssetCapacity() { return RequireManager(resource_manager_).get_AssetPool().get_Capacity(); }
void ResourceComponent::set_AssetCapacity(int to) {
    RequireManager(resource_manager_).get_AssetPool().set_Capacity(asset_capacity_ = to);
}
float ResourceComponent::get_AssetExpireTime() {
    return RequireManager(resource_manager_).get_AssetPool().get_ExpireTime();
}
void ResourceComponent::set_AssetExpireTime(float to) {
    RequireManager(resource_manager_).get_AssetPool().set_ExpireTime(asset_expire_time_ = to);
}
int ResourceComponent::get_AssetPriority() { return RequireManager(resource_manager_).get_AssetPool().Priority; }
void ResourceComponent::set_AssetPriority(int to) {
    RequireManager(resource_manager_).get_AssetPool().Priority = asset_priority_ = to;
}

float ResourceComponent::get_ResourceAutoReleaseInterval() {
    return RequireManager(resource_manager_).get_ResourcePool().AutoReleaseInterval;
}
void ResourceComponent::set_ResourceAutoReleaseInterval(float to) {
    RequireManager(resource_manager_).get_ResourcePool().AutoReleaseInterval = resource_auto_release_interval_ = to;
}
int ResourceComponent::get_ResourceCapacity() {
    return RequireManager(resource_manager_).get_ResourcePool().get_Capacity();
}
void ResourceComponent::set_ResourceCapacity(int to) {
    RequireManager(resource_manager_).get_ResourcePool().set_Capacity(resource_capacity_ = to);
}
float ResourceComponent::get_ResourceExpireTime() {
    return RequireManager(resource_manager_).get_ResourcePool().get_ExpireTime();
}
void ResourceComponent::set_ResourceExpireTime(float to) {
    RequireManager(resource_manager_).get_ResourcePool().set_ExpireTime(resource_expire_time_ = to);
}
int ResourceComponent::get_ResourcePriority() { return RequireManager(resource_manager_).get_ResourcePool().Priority; }
void ResourceComponent::set_ResourcePriority(int to) {
    RequireManager(resource_manager_).get_ResourcePool().Priority = resource_priority_ = to;
}

void ResourceComponent::InitResources(InitResourcesCompleteCallback complete) {
    RequireManager(resource_manager_).InitResources(complete);
}
CheckVersionListResult ResourceComponent::CheckVersionList(const std::string& latestVersion) {
    return RequireManager(resource_manager_).CheckVersionList(latestVersion);
}
void ResourceComponent::UpdateVersionList(int length, int hashCode, int zipLength, int zipHashCode,
                                          const UpdateVersionListCallbacks& callbacks) {
    RequireManager(resource_manager_).UpdateVersionList(length, hashCode, zipLength, zipHashCode, callbacks);
}
void ResourceComponent::CheckResources(CheckResourcesCompleteCallback complete) {
    RequireManager(resource_manager_).CheckResources(complete);
}
void ResourceComponent::UpdateResources(UpdateResourcesCompleteCallback complete) {
    RequireManager(resource_manager_).UpdateResources(complete);
}
int ResourceComponent::get_UpdateWaitingCount() {
    return RequireManager(resource_manager_).get_ContentUpdate().get_waitingCount();
}
int ResourceComponent::get_UpdatingCount() {
    return RequireManager(resource_manager_).get_ContentUpdate().get_updatingCount();
}
bool ResourceComponent::ConfirmResourceOK() { return RequireManager(resource_manager_).ConfirmResourceOK(); }
void ResourceComponent::CheckResourceFix(CheckResourceFixCallback complete) {
    RequireManager(resource_manager_).CheckResourceFix(complete);
}
bool ResourceComponent::HasAsset(const std::string& assetName) {
    return RequireManager(resource_manager_).HasAsset(assetName);
}
void ResourceComponent::LoadResource(const std::string& name, int priority, const LoadResourceCallbacks& callbacks,
                                     std::any userData) {
    RequireManager(resource_manager_).LoadResource(name, priority, callbacks, std::move(userData));
}
void ResourceComponent::LoadLuaResourceImmediate(const std::string& name, int, const LoadResourceCallbacks& callbacks,
                                                 std::any userData) {
    StartRoutine(RequireManager(resource_manager_).LoadResourceImmediate(name, callbacks, std::move(userData)));
}
void ResourceComponent::LoadAsset(const std::string& assetName, const engine::Type* type, int priority,
                                  const LoadAssetCallbacks& callbacks, std::any userData) {
    RequireManager(resource_manager_).LoadAsset(assetName, type, priority, callbacks, std::move(userData));
}
Ref<Object> ResourceComponent::LoadAssetSynch(const std::string& assetName, const engine::Type* type) {
    return RequireManager(resource_manager_).LoadAssetSync(assetName, type);
}
Ref<Object> ResourceComponent::LoadAssetSync(const std::string& assetName, const engine::Type* type) {
    return RequireManager(resource_manager_).LoadAssetSync(assetName, type);
}
void ResourceComponent::UnloadAsset(Ref<Object> asset) { RequireManager(resource_manager_).UnloadAsset(asset); }
void ResourceComponent::LoadScene(const std::string& sceneAssetName, int priority, const LoadSceneCallbacks& callbacks,
                                  std::any userData) {
    RequireManager(resource_manager_).LoadScene(sceneAssetName, priority, callbacks, std::move(userData));
}
void ResourceComponent::UnloadScene(const std::string& sceneAssetName, const UnloadSceneCallbacks& callbacks,
                                    std::any userData) {
    RequireManager(resource_manager_).UnloadScene(sceneAssetName, callbacks, std::move(userData));
}
void ResourceComponent::AddResourceInfo(const std::string& name, const std::string& variant,
                                        std::vector<std::string> assets, int length, int hashCode, bool inReadOnly) {
    RequireManager(resource_manager_).AddResourceInfo(name, variant, std::move(assets), length, hashCode, inReadOnly);
}
void ResourceComponent::RemoveResourceInfo(const std::string& name, const std::string& variant) {
    RequireManager(resource_manager_).RemoveResourceInfo(name, variant);
}
std::shared_ptr<IResourceManager> ResourceComponent::GetResourceManager() {
    return {std::shared_ptr<void>(), resource_manager_};  // the result doesn't own the manager
}

}  // namespace brawl::GameRuntime
