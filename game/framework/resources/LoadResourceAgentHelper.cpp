#include "game/framework/resources/LoadResourceAgentHelper.h"

#include "game/framework/boot/Log.h"
#include "game/framework/resources/CorvaleResourceManager.h"

namespace brawl::GameRuntime {

void DefaultLoadResourceAgentHelper::FailIfHandlerMissing() {
    if (!handler.complete || !handler.error) Log::Fatal("Load resource agent helper handler is invalid.");
}

void DefaultLoadResourceAgentHelper::ReadFile(const std::string& fullPath, const std::string& bundleName) {
    FailIfHandlerMissing();
    name = bundleName;
    auto& openBundles = Corvale::ResourceManager::asset_bundle_map;
    if (auto found = openBundles.find(bundleName); found != openBundles.end()) {
        if (found->second) return handler.complete(found->second);
        Log::Warning("---->asset bundle has unload, name = " + bundleName);
    }
    bundle = std::make_unique<engine::BundleOpening>(fullPath);
}

void DefaultLoadResourceAgentHelper::LoadAsset(const std::string& assetName, const engine::Type* type,
                                               bool assetIsScene) {
    FailIfHandlerMissing();
    if (assetName.empty())
        return handler.error(LoadResourceStatus::kChildAssetError,
                             "Can not load asset from asset bundle which child name is invalid.");
    name = assetName;
    isScene = assetIsScene;
    reportedDependencyCount = 0;
    asset = engine::AssetLoad::Start(assetName, type);
}

void DefaultLoadResourceAgentHelper::Reset() {
    bundle.reset();
    asset.reset();
}

void DefaultLoadResourceAgentHelper::Update() {
    if (bundle) ReportBundleIfOpened();
    if (asset) ContinueLoadingAsset();
}

void DefaultLoadResourceAgentHelper::ReportBundleIfOpened() {
    if (!bundle->get_done()) return;
    auto opened = std::move(bundle);
    Ref<engine::AssetBundle> result;
    try {
        result = opened->TakeBundle();
    } catch (const std::exception& error) {
        return handler.error(LoadResourceStatus::kNotExist,
                             Format("Can not load asset bundle '{0}' with error message '{1}'.", {name, error.what()}));
    }
    handler.complete(result);
}

void DefaultLoadResourceAgentHelper::ContinueLoadingAsset() {
    auto load = asset;
    bool done = load->ContinueLoading();
    for (; reportedDependencyCount < load->get_loadedReferences().size(); ++reportedDependencyCount)
        handler.dependencyAsset(load->get_loadedReferences()[reportedDependencyCount],
                                static_cast<int>(reportedDependencyCount) + 1,
                                static_cast<int>(load->get_referenceCount()));
    if (!done) return handler.update(load->get_progress());

    asset.reset();
    Ref<Object> result;
    try {
        result = load->get_asset();
    } catch (const std::exception& error) {
        return handler.error(isScene ? LoadResourceStatus::kSceneAssetError : LoadResourceStatus::kChildAssetError,
                             error.what());
    }
    handler.complete(result);
}

}  // namespace brawl::GameRuntime
