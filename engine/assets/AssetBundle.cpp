/*
 * Finds bundles by path in the signed lists of the bundle storages among the sources of `Assets`,
 * and wraps them in objects that resolve short asset names. `Open` reads a bundle at once, while
 * `BundleOpening` reads it in another thread until `TakeBundle` wraps it. Both use the same
 * lookup, and loading assets goes through `Assets`.
 */
#include "engine/assets/AssetBundle.h"

#include <fmt/format.h>

#include "engine/assets/Assets.h"
#include "engine/assets/BackgroundReading.h"
#include "engine/assets/BundleStorage.h"
#include "engine/scene/Scene.h"

namespace brawl::engine {

namespace {

struct BundleLocation {
    std::shared_ptr<const BundleStorage> storage;
    const BundleRecord* record = nullptr;  // null if no list contains the bundle
};

// Compares paths as text, without looking at the disk: in the folder "data/bundles", the path
// "data/bundles/maps/a.bundle" is looked up as "maps/a.bundle". The first match wins.
BundleLocation FindBundle(const std::string& path) {
    for (const auto& source : Assets::get_sources()) {
        auto storage = std::dynamic_pointer_cast<const BundleStorage>(source);
        if (!storage) continue;
        for (const std::filesystem::path& folder : storage->get_folders()) {
            std::string file = std::filesystem::path(path).lexically_relative(folder).generic_string();
            if (const BundleRecord* record = storage->get_list().FindBundle(file)) return {storage, record};
        }
    }
    return {};
}

BundleLocation GetBundleLocation(const std::string& path) {
    BundleLocation location = FindBundle(path);
    if (!location.record) throw std::runtime_error(fmt::format("no signed list contains the bundle '{}'", path));
    return location;
}

}  // namespace

AssetBundle::AssetBundle(const BundleRecord& record, std::shared_ptr<const Bundle> bundle)
    : names(record.assets), bundle(std::move(bundle)) {
    set_name(record.file);
}

bool AssetBundle::Exists(const std::string& path) { return FindBundle(path).record; }

Ref<AssetBundle> AssetBundle::Open(const std::string& path) {
    BundleLocation location = GetBundleLocation(path);
    return new AssetBundle(*location.record, location.storage->OpenBundle(location.record->file));
}

size_t AssetBundle::get_bytes() const { return bundle->get_bytes(); }

std::vector<std::string> AssetBundle::GetAssetNames() const { return names; }

std::string AssetBundle::FindFullAssetName(std::string_view name) const {
    for (const std::string& full : names) {
        // Without a slash, `rfind` returns npos, and adding 1 wraps to 0, so the whole name is
        // used. If several assets match, the first one in the list wins.
        std::string_view last = std::string_view(full).substr(full.rfind('/') + 1);
        if (name == full || name == RemoveFileExtension(full) || name == last || name == RemoveFileExtension(last))
            return full;
    }
    return "";
}

Ref<Asset> AssetBundle::LoadAsset(const std::string& name, const Type* type) {
    std::string full = FindFullAssetName(name);
    if (full.empty()) return nullptr;
    return type ? Assets::Load(full, *type) : Assets::Load(full);
}

void AssetBundle::KeepAssetsLoaded(std::vector<Ref<Asset>> assets) { keptAssets = std::move(assets); }

std::vector<Ref<Asset>> AssetBundle::LoadAllAssets() {
    std::vector<Ref<Asset>> all;
    for (const std::string& name : names) all.push_back(Assets::Load(name));
    return all;
}

void AssetBundle::Close(bool loadedAssetsToo) {
    // Compares only file names, so this includes each class as which a file was loaded, for
    // example Texture and TextAsset.
    if (loadedAssetsToo)
        for (const std::string& name : names)
            for (const Ref<Asset>& asset : Assets::GetLoadedAssets(name)) Scene::DestroyNow(asset);
    Scene::DestroyNow(this);
}

BundleOpening::BundleOpening(const std::string& path) {
    // Stores a failed lookup in the future, so that `TakeBundle` throws it just like an error in
    // the thread.
    try {
        BundleLocation location = GetBundleLocation(path);
        record = *location.record;
        // The captured copy of `location` keeps the storage alive while the thread reads. Without
        // `std::launch::async`, the task could be deferred, and `get_done` would never return
        // true.
        bundle =
            std::async(std::launch::async, [location] { return location.storage->OpenBundle(location.record->file); });
    } catch (const std::exception&) {
        std::promise<std::shared_ptr<const Bundle>> failed;
        failed.set_exception(std::current_exception());
        bundle = failed.get_future();
    }
}

/// Waits for up to a millisecond, which is enough to open small bundles. Otherwise, the caller would have to wait for
/// the next frame.
bool BundleOpening::get_done() const { return HasFinishedReading(bundle, std::chrono::milliseconds(1)); }

// `get` leaves the future invalid, so `get_done` mustn't be called afterwards either.
Ref<AssetBundle> BundleOpening::TakeBundle() { return new AssetBundle(record, bundle.get()); }

}  // namespace brawl::engine
