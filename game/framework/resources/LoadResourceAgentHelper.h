#pragma once
#include "engine/assets/AssetBundle.h"
#include "engine/assets/AssetLoad.h"
#include "game/framework/resources/ResourceCallbacks.h"

namespace brawl {

/// Loads one asset or bundle at a time for the resource manager, and reports the progress once per frame.
class LoadResourceAgentHelperBase : public Component {
public:
    struct Handler {
        Callback<float> update;  ///< progress from 0 to 1
        /// Receives the name of a loaded dependency, its number, and the number of all dependencies.
        Callback<std::string, int, int> dependencyAsset;
        Callback<Ref<Object>> complete;  ///< the loaded asset or AssetBundle
        Callback<LoadResourceStatus, std::string> error;
    };
    Handler handler;

    /// Opens the bundle file at `fullPath`.
    virtual void ReadFile(const std::string& fullPath, const std::string& bundleName) = 0;
    virtual void LoadAsset(const std::string& assetName, const engine::Type* type, bool assetIsScene) = 0;
    /// Cancels the current load.
    virtual void Reset() = 0;
};

namespace GameRuntime {

class DefaultLoadResourceAgentHelper : public LoadResourceAgentHelperBase {
public:
    void ReadFile(const std::string& fullPath, const std::string& bundleName) override;
    void LoadAsset(const std::string& assetName, const engine::Type* type, bool assetIsScene) override;
    void Reset() override;
    void Update() override;

private:
    void FailIfHandlerMissing();
    void ReportBundleIfOpened();
    void ContinueLoadingAsset();

    std::string name;
    bool isScene = false;
    std::unique_ptr<engine::BundleOpening> bundle;
    std::shared_ptr<engine::AssetLoad> asset;
    size_t reportedDependencyCount = 0;  // number of dependencies that were already reported
};

}  // namespace GameRuntime
}  // namespace brawl
