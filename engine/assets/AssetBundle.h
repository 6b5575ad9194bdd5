#pragma once
#include <future>
#include <string>
#include <vector>

#include "engine/assets/Bundle.h"
#include "engine/assets/BundleList.h"
#include "engine/scene/Object.h"

namespace brawl::engine {

class BundleOpening;

/// A bundle held open. Its assets are those that `Assets` knows under the same names, so a bundle is opened to have
/// them at hand, and closed with them to get rid of them.
class SCRIPT AssetBundle : public Object {
public:
    /// Whether a signed list knows it.
    static bool Has(const std::string& path);
    /// `path` is the bundle's file in a storage folder. Throws when no signed list knows it, or when it is damaged.
    SCRIPT static Ref<AssetBundle> Open(const std::string& path);

    size_t get_bytes() const;
    SCRIPT std::vector<std::string> GetAssetNames() const;
    /// The full name of an asset whose path or last part is `name`, with or without ending. Empty when there is none.
    std::string FindName(std::string_view name) const;
    /// By any of these names; empty when there is none.
    SCRIPT Ref<Asset> LoadAsset(const std::string& name, const Type* type = nullptr);
    SCRIPT std::vector<Ref<Asset>> LoadAllAssets();
    /// Keeps assets loaded until the bundle is closed.
    void Hold(std::vector<Ref<Asset>> assets);
    /// The object is gone afterwards. What was loaded stays, or is destroyed too.
    SCRIPT void Close(bool loadedAssetsToo);

private:
    friend class BundleOpening;
    AssetBundle(const BundleRecord& record, std::shared_ptr<const Bundle> bundle);

    std::vector<std::string> names;
    std::shared_ptr<const Bundle> bundle;
    std::vector<Ref<Asset>> held;
};

/// A bundle that is read and checked beside the running game.
class BundleOpening {
public:
    explicit BundleOpening(const std::string& path);

    /// True once it has ended, well or not.
    bool get_done() const;
    /// Throws what went wrong. To be called once.
    Ref<AssetBundle> Take();

private:
    BundleRecord record;
    std::future<std::shared_ptr<const Bundle>> bundle;
};

}  // namespace brawl::engine
