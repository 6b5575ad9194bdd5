/*
 * Loads content by name and lets equal requests share one load. A request is turned into a content
 * path and then joins an equal load or waits in a queue. `Update` hands waiting loads to free
 * agents, whose handlers finish them through `CompleteLoad` or `FailLoad`. Loaded assets and
 * bundles go into two pools, which keep them in memory. The pools and agents must be set before
 * the first load, and the folders before `InitResources`. `LoadAssetSync` and
 * `LoadResourceImmediate` bypass the queue but fill the same pools.
 */
#include "game/framework/resources/ResourceManager.h"

#include <algorithm>

#include "engine/assets/Assets.h"
#include "engine/assets/BundleStorage.h"
#include "engine/scene/Application.h"
#include "engine/scene/Loop.h"
#include "engine/store/SafePath.h"
#include "game/framework/boot/GameException.h"
#include "game/framework/boot/Log.h"
#include "game/framework/util/Utility.h"

namespace brawl {

using engine::AssetBundle;
using engine::Assets;
using engine::BundleStorage;

namespace fs = std::filesystem;

namespace {

/// Keeps a loaded asset in memory as long as it is in the pool. Afterwards the engine can unload it.
class PooledAsset : public PooledObject {
public:
    PooledAsset(const std::string& name, Ref<Object> asset) : PooledObject(name), asset(asset) {}
    Ref<Object> asset;
};

// Keeps a bundle open as long as it is in the pool, and closes it when the entry is replaced or
// destroyed.
class PooledBundle : public PooledObject {
public:
    PooledBundle(const std::string& name, Ref<AssetBundle> bundle) : PooledObject(name), bundle(bundle) {}
    ~PooledBundle() override { Replace(nullptr); }
    void Replace(Ref<AssetBundle> newer) {
        // The same bundle can be stored again, for example once for each request that shared a
        // load. Closing it then would close the bundle that is about to be kept.
        if (bundle && bundle != newer) bundle->Close(false);
        bundle = newer;
    }

private:
    Ref<AssetBundle> bundle;
};

// Builds the key of a resource: "icons" with the variant "hd" becomes "icons.hd". Without a
// variant the name stays as it is.
std::string GetNameWithVariant(const std::string& name, const std::string& variant) {
    return variant.empty() ? name : name + "." + variant;
}

/// Returns the name of an asset in the pool. It contains the class, because the same file can be loaded as several
/// classes.
std::string GetPoolName(const std::string& name, const engine::Type* type) {
    // "ui/home" with a type named "Sprite" becomes "ui/home Sprite", while a request without a
    // type uses the entry "ui/home".
    return type ? name + " " + std::string(type->name) : name;
}

/// Calls a callback. An error in it is logged, so that the remaining callbacks are still called.
template <class Call>
void CallAndLogErrors(const Call& call) {
    try {
        call();
    } catch (...) {
        engine::Loop::LogException(nullptr, "a callback for a loaded asset");
    }
}

}  // namespace

IResourceManager::IResourceManager() = default;
IResourceManager::~IResourceManager() = default;
ResourceManager::ResourceManager() = default;

// The handlers hold pointers to this manager and its agents, so they are cleared in case a helper
// lives longer. The mounted bundles are removed because `Assets` is shared and would keep them as
// sources.
ResourceManager::~ResourceManager() {
    for (const auto& agent : agents) {
        if (!agent->helper) continue;
        agent->helper->Reset();
        agent->helper->handler = {};
    }
    for (auto& [name, info] : registeredResources)
        if (info.mounted) Assets::RemoveSource(info.mounted);
}

std::string ResourceManager::GetContentPath(std::string_view assetName) {
    constexpr std::string_view kPrefix = "Assets/";
    if (assetName.starts_with(kPrefix)) assetName.remove_prefix(kPrefix.size());
    // The full name is tried first, so the extension is dropped only if no asset has that name.
    // "Assets/data/map.v2" stays "data/map.v2" if this asset exists, and otherwise becomes
    // "data/map".
    return std::string(Assets::Has(assetName) ? assetName : engine::RemoveFileExtension(assetName));
}

std::string ResourceManager::FindSceneName(std::string_view sceneAssetName) {
    std::string path = GetContentPath(sceneAssetName), fileName = path.substr(path.rfind('/') + 1);
    constexpr std::string_view kScenes = "scenes/";
    // The first pass looks for the whole path, with or without the folder. A file
    // "scenes/arena/night" with some extension is found as "arena/night" and as
    // "scenes/arena/night".
    for (const std::string& file : Assets::List(kScenes)) {
        std::string_view scene = engine::RemoveFileExtension(file).substr(kScenes.size());
        if (scene == path || engine::RemoveFileExtension(file) == path) return std::string(scene);
    }
    // The second pass compares only file names, so "levels/night" also finds "arena/night". It
    // must come second, or a scene with the same file name could win over the exact path.
    for (const std::string& file : Assets::List(kScenes)) {
        std::string_view scene = engine::RemoveFileExtension(file).substr(kScenes.size());
        // Without a slash `rfind` returns `npos`, and adding 1 gives 0, so the whole name is
        // compared.
        if (scene.substr(scene.rfind('/') + 1) == fileName) return std::string(scene);
    }
    // An unknown scene keeps its path, so that the later load fails with a message that contains
    // this name.
    return path;
}

// --- Setup

void ResourceManager::SetObjectPoolManager(IObjectPoolManager& pools) {
    // The pools belong to the pool manager, which must outlive their use here. They allow several
    // uses of one object at a time, because several callers can hold the same asset.
    assetPool = &pools.CreateMultiSpawnObjectPool("Asset Pool");
    resourcePool = &pools.CreateMultiSpawnObjectPool("Resource Pool");
}
void ResourceManager::SetResourceHelper(Ref<ResourceHelperBase> newHelper) { helper = newHelper; }
// This and the next getter need `SetObjectPoolManager` to be called first, since they dereference
// the pointer without a check.
ObjectPool& ResourceManager::get_AssetPool() { return *assetPool; }
ObjectPool& ResourceManager::get_ResourcePool() { return *resourcePool; }

void ResourceManager::AddLoadResourceAgentHelper(Ref<LoadResourceAgentHelperBase> agentHelper) {
    // Agents are allocated one by one, so their addresses stay the same when the vector grows. The
    // handlers below keep such an address.
    Agent* agent = agents.emplace_back(std::make_unique<Agent>(Agent{agentHelper, nullptr})).get();
    // The handlers expect that the agent has a load, so a helper may report only between the start
    // and the end of one.
    agentHelper->handler.complete = [this, agent](Ref<Object> result) { CompleteLoad(*agent, result); };
    agentHelper->handler.error = [this, agent](LoadResourceStatus status, std::string message) {
        FailLoad(*agent, status, message);
    };
    agentHelper->handler.update = [agent](float progress) {
        // Iterates over a copy, because a callback can request the same asset again. That request
        // joins this load and may reallocate the original vector.
        for (const Request& request : std::vector(agent->load->requests))
            CallAndLogErrors([&] { request.reports.update(request.name, progress, request.userData); });
    };
    agentHelper->handler.dependencyAsset = [agent](std::string name, int loaded, int total) {
        for (const Request& request : std::vector(agent->load->requests))
            CallAndLogErrors(
                [&] { request.reports.dependencyAsset(request.name, name, loaded, total, request.userData); });
    };
}

// --- Installed content and updates

std::string ResourceManager::get_Version() {
    // Before the bundles are set up the version is empty, and `CheckVersionList` then asks for an
    // update to any version with a name.
    auto bundles = Assets::get_bundles();
    return bundles ? std::to_string(bundles->get_list().version) : "";
}

int ResourceManager::get_AssetCount() { return static_cast<int>(Assets::List("").size()); }

int ResourceManager::get_ResourceCount() {
    auto bundles = Assets::get_bundles();
    // Registered bundles are counted even if they haven't been mounted yet.
    return static_cast<int>((bundles ? bundles->get_list().bundles.size() : 0) + registeredResources.size());
}

void ResourceManager::InitResources(InitResourcesCompleteCallback complete) {
    if (!complete) throw GameException("Init resources complete callback is invalid.");
    const std::vector<fs::path> folders{ReadWritePath, ReadOnlyPath};
    // Another call with the same folders keeps the current bundles. They are set up again only if
    // a path has changed.
    if (!Assets::get_bundles() || Assets::get_bundles()->get_folders() != folders)
        Assets::AddBundlesAndFolders(folders, engine::Application::get_options().content);
    // The callback waits for the next `Update`, so the caller never gets it before this function
    // has returned.
    nextFrameCallbacks.push_back([complete] { complete(); });
}

CheckVersionListResult ResourceManager::CheckVersionList(const std::string& latestVersion) {
    return latestVersion == get_Version() ? CheckVersionListResult::kUpdated : CheckVersionListResult::kNeedUpdate;
}

ContentUpdate& ResourceManager::get_ContentUpdate() { return update; }

// Copies the settings before each use, so that a path, address or retry count that was changed in
// the meantime takes effect.
ContentUpdate& ResourceManager::GetConfiguredUpdate() {
    update.playerFolder = ReadWritePath;
    update.programFolder = ReadOnlyPath;
    update.serverAddress = UpdatePrefixUri;
    update.maxRetries = UpdateRetryCount;
    return update;
}

/// Downloads the list of the newest version. The length and hash of a compressed list are ignored, because the list
/// isn't compressed.
void ResourceManager::UpdateVersionList(int length, int hashCode, int, int,
                                        const UpdateVersionListCallbacks& callbacks) {
    // Registered bundles aren't in the common list, so their file names are passed along with the
    // request for the lists.
    std::vector<std::string> registeredBundles;
    for (const auto& [name, info] : registeredResources)
        registeredBundles.push_back(Utility::Path::GetResourceNameWithSuffix(name));
    // The routine runs on the helper component, so `SetResourceHelper` must have been called
    // before.
    helper->StartRoutine(GetConfiguredUpdate().DownloadBundleLists(registeredBundles, length, hashCode, callbacks));
}

// Installs and checks at once, but reports in the next `Update`. With three missing bundles the
// callback gets true, the number of removed ones, 3, and the same length twice.
void ResourceManager::CheckResources(CheckResourcesCompleteCallback complete) {
    ContentUpdate::BundleCheckResult findings = GetConfiguredUpdate().InstallUpdateIfComplete();
    int count = static_cast<int>(findings.missing.size());
    nextFrameCallbacks.push_back(
        [=] { complete(count > 0, findings.removed, count, findings.get_length(), findings.get_length()); });
}

void ResourceManager::UpdateResources(UpdateResourcesCompleteCallback complete) {
    helper->StartRoutine(GetConfiguredUpdate().DownloadMissingBundles(helper, complete));
}

// Checks only files that exist in the player's folder, under both names a bundle can have there. A
// missing file isn't an error here, but without installed bundles the result is false. Each file
// found is read completely, so this can take a while.
bool ResourceManager::ConfirmResourceOK() {
    auto bundles = Assets::get_bundles();
    if (!bundles) return false;
    for (const engine::BundleRecord& bundle : bundles->get_list().bundles) {
        for (const std::string& file : {bundle.file, bundle.get_updateFile()}) {
            auto playerFile = engine::ResolvePathBelow(ReadWritePath, file);
            if (playerFile && fs::exists(*playerFile) && !bundle.Matches(engine::ReadFile(*playerFile))) return false;
        }
    }
    return true;
}

void ResourceManager::CheckResourceFix(CheckResourceFixCallback complete) {
    auto bundles = Assets::get_bundles();
    if (!bundles) throw GameException("Resources are not initialized; call InitResources first.");
    std::vector<engine::BundleRecord> damaged = bundles->FindDamagedBundles();
    // The sum needs 64 bits: three bundles of 1,000,000,000 bytes already exceed the 2,147,483,647
    // that fit into a 32-bit int.
    int64_t length = 0;
    for (const engine::BundleRecord& bundle : damaged) length += static_cast<int64_t>(bundle.length);
    nextFrameCallbacks.push_back([=] { complete(static_cast<int>(damaged.size()), length); });
}

bool ResourceManager::HasAsset(const std::string& assetName) { return Assets::Has(GetContentPath(assetName)); }

void ResourceManager::AddResourceInfo(const std::string& name, const std::string& variant,
                                      std::vector<std::string> assets, int length, int hashCode, bool inReadOnly) {
    std::string fullName = GetNameWithVariant(name, variant);
    // The file isn't opened here. `mounted` stays null until the first load, so wrong values are
    // noticed only then.
    ResourceInfo info{std::move(assets), length, hashCode, inReadOnly, nullptr};
    // `emplace` leaves an existing entry untouched, so registering a name twice throws and keeps
    // the first registration.
    if (!registeredResources.emplace(fullName, std::move(info)).second)
        throw GameException(Format("Resource info '{0}' is already exist.", {fullName}));
}

// An unknown name is ignored. For a bundle that was never mounted, only the registration is
// removed.
void ResourceManager::RemoveResourceInfo(const std::string& name, const std::string& variant) {
    auto info = registeredResources.find(GetNameWithVariant(name, variant));
    if (info == registeredResources.end()) return;
    if (info->second.mounted) {
        for (const std::string& asset : info->second.assets)
            for (const Ref<Asset>& loaded : Assets::GetLoadedAssets(asset)) Scene::DestroyNow(loaded);
        // Must happen before the entry is erased, because the entry holds the pointer that
        // identifies the source.
        Assets::RemoveSource(info->second.mounted);
    }
    registeredResources.erase(info);
}

/// Returns the name with the current variant if such a resource exists, otherwise the name itself.
std::string ResourceManager::GetResourceVariantName(const std::string& name) {
    // With the variant "hd", "icons" becomes "icons.hd" if that is registered or the common list
    // has "icons.hd.dat". Registered names have no extension, but the list contains file names.
    std::string fullName = GetNameWithVariant(name, CurrentVariant);
    auto bundles = Assets::get_bundles();
    bool known =
        registeredResources.contains(fullName) || (bundles && bundles->get_list().FindBundle(fullName + ".dat"));
    return known ? fullName : name;
}

/// Returns the path of a resource's bundle. A bundle that was added with `AddResourceInfo` is checked against its own
/// index first, and its assets become available.
std::string ResourceManager::MountBundleAndGetPath(const std::string& name) {
    std::string file = Utility::Path::GetResourceNameWithSuffix(name);
    auto info = registeredResources.find(name);
    // A common bundle needs no mounting here. The path is built without checking that the file
    // exists.
    if (info == registeredResources.end()) return Utility::Path::GetCombinePath({ReadOnlyPath, file});

    ResourceInfo& resource = info->second;
    std::vector<fs::path> folders{ReadWritePath, ReadOnlyPath};
    // Only the program's folder remains, so a file with the same name in the player's folder can't
    // take its place.
    if (resource.inReadOnly) folders.erase(folders.begin());
    if (!resource.mounted) {
        auto storage = BundleStorage::OpenBundleWithIndex(file, folders);
        const engine::BundleRecord& record = storage->get_list().bundles.front();
        // A negative registered length becomes a huge unsigned number and so doesn't match. The
        // asset names must also have the same order.
        if (record.length != static_cast<uint64_t>(resource.length) || record.get_hashCode() != resource.hashCode ||
            record.assets != resource.assets)
            throw GameException(Format("The bundle '{0}' differs from the one that was registered.", {file}));
        // Reached only after the comparison. A bundle that differs adds no assets and stays
        // unmounted, so the next load checks it again.
        Assets::AddSource(storage);
        resource.mounted = storage;
    }
    return Utility::Path::GetCombinePath({folders.front(), file});
}

// --- Loading

int ResourceManager::get_LoadTotalAgentCount() { return static_cast<int>(agents.size()); }
int ResourceManager::get_LoadWorkingAgentCount() {
    return static_cast<int>(std::count_if(agents.begin(), agents.end(), [](auto& agent) { return agent->load; }));
}
// Counts loads, not requests: five requests for the same waiting asset count as one.
int ResourceManager::get_LoadWaitingTaskCount() { return static_cast<int>(waiting.size()); }

void ResourceManager::LoadAsset(const std::string& assetName, const engine::Type* type, int priority,
                                const LoadAssetCallbacks& callbacks, std::any userData) {
    // Copies everything, since the load ends after this function has returned. The callback gets
    // the name that the caller passed, not the converted path.
    auto success = [=](Ref<Object> asset, float duration) { callbacks.success(assetName, asset, duration, userData); };
    AddRequest(LoadKind::Asset, GetContentPath(assetName), type, priority,
               {assetName, success, callbacks.reports, userData});
}

void ResourceManager::LoadScene(const std::string& sceneAssetName, int priority, const LoadSceneCallbacks& callbacks,
                                std::any userData) {
    auto success = [=](Ref<Object>, float duration) { callbacks.success(sceneAssetName, duration, userData); };
    AddRequest(LoadKind::Scene, FindSceneName(sceneAssetName), nullptr, priority,
               {sceneAssetName, success, callbacks.reports, userData});
}

void ResourceManager::LoadResource(const std::string& name, int priority, const LoadResourceCallbacks& callbacks,
                                   std::any userData) {
    auto success = [=](Ref<Object>, float duration) { callbacks.success(name, duration, userData); };
    // The variant is chosen now, so changing `CurrentVariant` later doesn't affect a load that is
    // already waiting.
    AddRequest(LoadKind::Resource, GetResourceVariantName(name), nullptr, priority,
               {name, success, callbacks.reports, userData});
}

/// Adds a request to a load that is already waiting or running, or starts a new load. Scenes always get a new load,
/// because each request creates another copy of the scene.
void ResourceManager::AddRequest(LoadKind kind, std::string name, const engine::Type* type, int priority,
                                 Request request) {
    request.requestTime = Time::get_realtimeSinceStartup();
    auto isSame = [&](const std::shared_ptr<Load>& load) {
        // The type must match too, because a request for another class of the same file needs a
        // different object.
        return load && kind != LoadKind::Scene && load->kind == kind && load->name == name && load->type == type;
    };
    std::shared_ptr<Load> joined;
    for (const auto& agent : agents)
        if (isSame(agent->load)) joined = agent->load;
    for (const auto& load : waiting)
        if (isSame(load)) joined = load;
    if (!joined) {
        joined = std::make_shared<Load>(Load{kind, std::move(name), type, priority, {}});
        waiting.push_back(joined);
    }
    // An urgent request moves a waiting load forward: joining priority 0 with priority 5 gives 5.
    // A later request with a lower priority doesn't push it back. For a running load this has no
    // effect.
    joined->priority = std::max(joined->priority, priority);
    joined->requests.push_back(std::move(request));
}

void ResourceManager::Update(float, float) {
    // The list is emptied before the calls. A callback that adds another one doesn't disturb the
    // loop, and the new one runs in the next update.
    for (const auto& callback : std::exchange(nextFrameCallbacks, {})) CallAndLogErrors(callback);

    for (size_t i = 0; i < agents.size() && !waiting.empty(); ++i) {
        if (agents[i]->load || !agents[i]->helper) continue;
        // `max_element` returns the first of equal elements, so older loads go first. With the
        // priorities 1, 3, 3 the second load is taken.
        auto next = std::max_element(waiting.begin(), waiting.end(),
                                     [](const auto& a, const auto& b) { return a->priority < b->priority; });
        std::shared_ptr<Load> load = *next;
        waiting.erase(next);
        StartLoad(*agents[i], load);
    }

    // Unload unused assets if the pool has become smaller since the last update.
    int pooled = assetPool ? assetPool->get_Count() : 0;
    // A drop from 5 pooled assets to 3 triggers an unload, but growth or an equal count doesn't.
    // The stored count is replaced in the same step.
    if (pooled < std::exchange(previousPooledAssetCount, pooled)) Assets::UnloadUnused();
}

void ResourceManager::StartLoad(Agent& agent, std::shared_ptr<Load> load) {
    // Set before anything can fail or finish, because `FailLoad` and the handlers of the agent
    // take the requests from here.
    agent.load = load;
    try {
        if (load->kind == LoadKind::Resource)
            return agent.helper->ReadFile(MountBundleAndGetPath(load->name), load->name);
    } catch (const std::exception& error) {
        return FailLoad(agent, LoadResourceStatus::kNotExist, error.what());
    }
    std::string name = load->kind == LoadKind::Scene ? "scenes/" + load->name : load->name;
    // The name is checked without the type first, to tell a missing asset from one of another
    // class.
    if (!Assets::Has(name))
        return FailLoad(agent, LoadResourceStatus::kNotExist, Format("There is no asset '{0}'.", {name}));
    if (!Assets::Has(name, load->type))
        return FailLoad(agent, LoadResourceStatus::kTypeError,
                        Format("The asset '{0}' doesn't have the type {1}.", {name, std::string(load->type->name)}));
    agent.helper->LoadAsset(name, load->type, load->kind == LoadKind::Scene);
}

void ResourceManager::CompleteLoad(Agent& agent, Ref<Object> result) {
    // The agent has only loaded the data of the scene. The scene itself is created here, and an
    // error in this step still reaches the failure callbacks because the agent keeps its load
    // until then.
    if (agent.load->kind == LoadKind::Scene) {
        try {
            Scene::LoadAdditionalScene(agent.load->name);
        } catch (const std::exception& error) {
            return FailLoad(agent, LoadResourceStatus::kSceneAssetError, error.what());
        }
    }
    // The agent is freed before the callbacks run. If a callback requests the same asset, this
    // starts a new load instead of joining the finished one, whose requests are being iterated.
    std::shared_ptr<Load> load = std::exchange(agent.load, nullptr);
    for (const Request& request : load->requests) {
        // Called for each request, so that each one counts as a use. Three requests that shared a
        // load need three calls of `UnloadAsset`.
        AddToPool(*load, result);
        CallAndLogErrors([&] {
            request.success(result, static_cast<float>(Time::get_realtimeSinceStartup() - request.requestTime));
        });
    }
}

void ResourceManager::FailLoad(Agent& agent, LoadResourceStatus status, const std::string& message) {
    // Freed first, as in `CompleteLoad`, so that a failure callback can request the asset again.
    std::shared_ptr<Load> load = std::exchange(agent.load, nullptr);
    for (const Request& request : load->requests)
        CallAndLogErrors([&] { request.reports.failure(request.name, status, message, request.userData); });
}

/// Stores a loaded object in its pool. An asset stays in memory until `UnloadAsset` was called as often as it was
/// loaded. A bundle stays open for some time, because other assets from it may be needed.
void ResourceManager::AddToPool(const Load& load, Ref<Object> asset) {
    std::string name = GetPoolName(load.name, load.type);
    if (load.kind == LoadKind::Asset) {
        // `Spawn` adds a use to an existing entry. A new entry is registered as already in use.
        if (auto known = assetPool->Spawn(name))
            static_cast<PooledAsset&>(*known).asset = asset;  // the previous asset may have been destroyed
        else
            assetPool->Register(std::make_shared<PooledAsset>(name, asset), true);
    }
    if (load.kind != LoadKind::Resource) return;
    Ref<AssetBundle> bundle = dynamic_cast<AssetBundle*>(asset.get());
    if (auto known = resourcePool->Spawn(name)) {
        static_cast<PooledBundle&>(*known).Replace(bundle);
        // The entry was taken only to exchange its bundle. It is returned at once, so no use
        // remains and the pool may release it later.
        resourcePool->ReturnToPool(*known);
    } else {
        resourcePool->Register(std::make_shared<PooledBundle>(name, bundle), false);
    }
}

// Bypasses the queue and the agents, so it isn't limited by their number and doesn't join other
// loads. The arguments are copies because the routine is suspended while the bundle opens.
Routine ResourceManager::LoadResourceImmediate(std::string name, LoadResourceCallbacks callbacks, std::any userData) {
    double start = Time::get_realtimeSinceStartup();
    std::string problem;
    try {
        std::string fullName = GetResourceVariantName(name);
        engine::BundleOpening opening(MountBundleAndGetPath(fullName));
        co_await Until{[&] { return opening.get_done(); }};
        // This load is never queued. It only carries the kind and name from which the pool entry
        // is made.
        AddToPool({LoadKind::Resource, fullName, nullptr, 0, {}}, opening.TakeBundle());
    } catch (const std::exception& error) {
        problem = error.what();
    }
    // The callbacks run outside the try block. Otherwise an error thrown by the success callback
    // would also be reported as a failed load.
    if (problem.empty())
        callbacks.success(name, static_cast<float>(Time::get_realtimeSinceStartup() - start), userData);
    else
        callbacks.reports.failure(name, LoadResourceStatus::kNotExist, problem, userData);
}

// Returns null if the asset is missing or has another type. Otherwise it counts as a use like
// `LoadAsset`, so the caller has to call `UnloadAsset` once for it.
Ref<Object> ResourceManager::LoadAssetSync(const std::string& assetName, const engine::Type* type) {
    std::string name = GetContentPath(assetName);
    if (!Assets::Has(name, type)) return nullptr;
    Ref<Object> asset = type ? Assets::Load(name, *type) : Assets::Load(name);
    AddToPool({LoadKind::Asset, name, type, 0, {}}, asset);
    return asset;
}

// Searches by object, since the caller has no pool name. An asset can be in several entries, with
// and without a type, so entries that aren't in use are skipped. One call gives back one use, and
// an unknown asset is ignored.
void ResourceManager::UnloadAsset(Ref<Object> asset) {
    for (PooledObject* pooled : assetPool->GetObjects())
        if (static_cast<PooledAsset*>(pooled)->asset == asset && pooled->get_IsInUse())
            return assetPool->ReturnToPool(*pooled);
}

void ResourceManager::UnloadScene(const std::string& sceneAssetName, const UnloadSceneCallbacks& callbacks,
                                  std::any userData) {
    helper->UnloadScene(sceneAssetName, callbacks, std::move(userData));
}

}  // namespace brawl
