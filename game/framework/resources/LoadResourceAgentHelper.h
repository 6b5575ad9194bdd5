#pragma once
#include "engine/assets/AssetBundle.h"
#include "engine/assets/AssetLoad.h"
#include "game/framework/resources/ResourceCallbacks.h"

namespace brawl {

/// Carries out one load at a time for the resource manager, and tells it once per frame how that goes.
class LoadResourceAgentHelperBase : public Component {
public:
    struct Handler {
        Callback<float> update;                           ///< progress from 0 to 1
        Callback<std::string, int, int> dependencyAsset;  ///< came along, as which of how many
        Callback<Ref<Object>> complete;                   ///< the asset or AssetBundle
        Callback<LoadResourceStatus, std::string> error;
    };
    Handler handler;

    /// Opens the bundle file at `fullPath`.
    virtual void ReadFile(const std::string& fullPath, const std::string& bundleName) = 0;
    virtual void LoadAsset(const std::string& name, const engine::Type* type, bool isScene) = 0;
    /// Forgets the load.
    virtual void Reset() = 0;
};

namespace GameRuntime {

class DefaultLoadResourceAgentHelper : public LoadResourceAgentHelperBase {
public:
    void ReadFile(const std::string& fullPath, const std::string& bundleName) override;
    void LoadAsset(const std::string& name, const engine::Type* type, bool isScene) override;
    void Reset() override;
    void Update() override;

private:
    void CheckHandler();
    void UpdateBundle();
    void UpdateAsset();

    std::string name;
    bool isScene = false;
    std::unique_ptr<engine::BundleOpening> bundle;
    std::shared_ptr<engine::AssetLoad> asset;
    size_t told = 0;  // parts of the asset
};

}  // namespace GameRuntime
}  // namespace brawl
