#pragma once
#include <future>
#include <string>
#include <vector>

#include "engine/assets/Bundle.h"
#include "engine/assets/BundleList.h"
#include "engine/scene/Object.h"

namespace brawl::engine {

class BundleOpening;

/// An open bundle, which is an archive with several content files. `Assets` can load its assets, too, and does so
/// faster while the bundle is open. Closing the bundle can destroy all its assets at once.
class SCRIPT AssetBundle : public Object {
public:
    /// Returns whether a signed list contains this bundle.
    static bool Exists(const std::string& path);
    /// Opens the bundle with this path in a storage folder. Throws if no signed list contains it, or if it is damaged.
    SCRIPT static Ref<AssetBundle> Open(const std::string& path);

    size_t get_bytes() const;
    SCRIPT std::vector<std::string> GetAssetNames() const;
    /// Returns the full name of an asset. `name` is the path of the asset or only its last part, with or without file
    /// extension. Returns an empty text if the bundle doesn't contain the asset.
    std::string FindFullAssetName(std::string_view name) const;
    /// Returns the asset with this name, or an empty reference if the bundle doesn't contain it. `name` is the path of
    /// the asset or only its last part.
    SCRIPT Ref<Asset> LoadAsset(const std::string& name, const Type* type = nullptr);
    SCRIPT std::vector<Ref<Asset>> LoadAllAssets();
    /// Keeps these assets in memory until the bundle is closed.
    void KeepAssetsLoaded(std::vector<Ref<Asset>> assets);
    /// Closes the bundle and destroys this object. If `loadedAssetsToo` is true, also destroys all assets that were
    /// loaded from the bundle.
    SCRIPT void Close(bool loadedAssetsToo);

private:
    friend class BundleOpening;
    AssetBundle(const BundleRecord& record, std::shared_ptr<const Bundle> bundle);

    std::vector<std::string> names;
    std::shared_ptr<const Bundle> bundle;
    std::vector<Ref<Asset>> keptAssets;
};

/// Opens a bundle in another thread, while the game continues.
class BundleOpening {
public:
    explicit BundleOpening(const std::string& path);

    /// Returns whether the bundle is open, or opening it has failed.
    bool get_done() const;
    /// Returns the bundle, and waits until it is open. Throws if opening it has failed. Can only be called once.
    Ref<AssetBundle> TakeBundle();

private:
    BundleRecord record;
    std::future<std::shared_ptr<const Bundle>> bundle;
};

}  // namespace brawl::engine
