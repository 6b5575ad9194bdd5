/*
 * Chooses one signed list of bundles from several folders and serves assets from the bundles in
 * it. Opening collects the readable lists, sorts them by version and takes the first one that
 * passes the checks. A read then goes from the asset's name to its record, and from there to an
 * open bundle, which is loaded from the disk at first use. The list and the asset map stay
 * unchanged after construction, so only the cache of open bundles needs the lock.
 */
#include "engine/assets/BundleStorage.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/assets/ContentTrial.h"
#include "engine/console/Log.h"
#include "engine/store/SafePath.h"

namespace brawl::engine {

namespace fs = std::filesystem;

namespace {

// Paths of bundles come from a list, so they are resolved here before the disk is accessed. A path
// that leaves the folder causes an exception instead of a read.
fs::path ResolvePath(const fs::path& folder, const std::string& file) {
    auto path = ResolvePathBelow(folder, file);
    if (!path) throw std::runtime_error(fmt::format("'{}' leads out of the storage", file));
    return *path;
}

}  // namespace

BundleStorage::BundleStorage(BundleList bundleList, std::vector<fs::path> folders)
    : list(std::move(bundleList)), folders(std::move(folders)) {
    // The stored pointers refer to the records in the member `list`, which therefore must not
    // change later. If two bundles contain the same asset, emplace keeps the first one.
    for (const BundleRecord& bundle : list.bundles)
        for (const std::string& asset : bundle.assets) bundlesByAsset.emplace(asset, &bundle);
}

std::shared_ptr<BundleStorage> BundleStorage::Open(std::vector<fs::path> folders, const PublicKey& key) {
    return OpenNewestList(BundleList::kFile, BundleList::kFile, folders,
                          [&](const std::string& text) { return BundleList::Read(text, key); });
}

std::shared_ptr<BundleStorage> BundleStorage::OpenBundleWithIndex(const std::string& bundle,
                                                                  std::vector<fs::path> folders, const PublicKey& key) {
    return OpenNewestList(bundle, BundleList::GetIndexFileName(bundle), folders, [&](const std::string& text) {
        BundleList list = BundleList::ReadIndex(text, key);
        // A valid signature doesn't show which bundle the index describes, so the path is compared
        // as well.
        if (!list.FindBundle(bundle)) throw std::runtime_error("its index belongs to another bundle");
        return list;
    });
}

/// Opens the newest valid list in these folders. Logs which lists are unusable, and which updates are older than the
/// installed content. Ignores folders that contain neither the list nor the bundle.
std::shared_ptr<BundleStorage> BundleStorage::OpenNewestList(
    const std::string& name, const std::string& listFile, const std::vector<fs::path>& folders,
    const std::function<BundleList(const std::string& text)>& read) {
    auto logReason = [&](const fs::path& listFolder, const std::string& reason) {
        Log::Warning("Not using {}: {}", (listFolder / name).string(), reason);
    };
    std::vector<std::shared_ptr<BundleStorage>> found;
    for (const fs::path& folder : folders) {
        // A folder can supply two candidates: its current list, and a previous one that is kept in
        // a subfolder.
        for (const fs::path& listFolder : {folder, folder / ContentTrial::kPreviousListsFolder}) {
            if (!fs::exists(ResolvePath(listFolder, name)) && !fs::exists(ResolvePath(listFolder, listFile))) continue;
            try {
                // The storage gets all folders, not only the one with the list, because an
                // unchanged bundle can lie in another folder. An exception here rules out only
                // this candidate.
                auto storage = std::make_shared<BundleStorage>(read(ReadFile(listFolder / listFile)), folders);
                storage->folder = folder;
                storage->listFile = listFile;
                found.push_back(storage);
            } catch (const std::exception& error) {
                logReason(listFolder, error.what());
            }
        }
    }
    auto version = [](const auto& storage) { return storage->list.version; };
    // The sort is stable, so that for equal versions the earlier folder wins, and within a folder
    // the current list wins over the previous one. Versions 5, 7, 7 are tried as the first 7, the
    // second 7, then 5.
    std::stable_sort(found.begin(), found.end(), [&](auto& a, auto& b) { return version(a) > version(b); });

    for (const auto& storage : found) {
        const fs::path& folder = storage->folder;
        try {
            // This exception is caught below like a damaged bundle: the reason is logged, and the
            // next candidate is tried.
            if (ContentTrial::HasListFailedTooOften(folder, listFile, version(storage)))
                throw std::runtime_error("the game failed to start with it three times");
            // Only the complete list in the last folder skips the check. A single bundle with its
            // own index is opened even there. Bundles opened by this check stay in the cache, so
            // their first use doesn't read them again.
            bool isTrusted = folder == folders.back() && name == BundleList::kFile;
            for (const BundleRecord& bundle : storage->list.bundles)
                if (!isTrusted) storage->OpenBundle(bundle.file);
        } catch (const std::exception& error) {
            logReason(folder, error.what());
            continue;
        }
        // Reports outdated updates only if the installed content in the last folder was chosen.
        // Two versions in the same folder are normal and aren't reported.
        for (const auto& other : found)
            if (version(other) < version(storage) && other->folder != folder && folder == folders.back())
                logReason(other->folder, fmt::format("version {} is older than {}", version(other), version(storage)));
        return storage;
    }
    throw std::runtime_error(
        fmt::format("the content file '{}' is missing or damaged. Start the game with ./play, which builds it", name));
}

void BundleStorage::BeginContentTrial() const {
    // The last folder holds the installed content, for which no failed starts are counted.
    if (folder != folders.back()) ContentTrial::BeginTrial(folder, listFile, list.version);
}

std::vector<std::string> BundleStorage::List() const {
    std::vector<std::string> names;
    for (const auto& [asset, bundle] : bundlesByAsset) names.push_back(asset);
    return names;
}

std::string BundleStorage::Read(const std::string& file) const {
    const BundleRecord* bundle = FindBundleWithAsset(file);
    if (!bundle) throw std::runtime_error("no bundle contains it");
    return OpenBundle(bundle->file)->Read(file);
}

void BundleStorage::FreeUnusedMemory() {
    std::lock_guard guard(lock);
    // A count of 1 means that only this map still holds the bundle. No other thread can get a new
    // reference meanwhile, because OpenBundle copies it under the same lock.
    std::erase_if(openBundles, [](const auto& entry) { return entry.second.use_count() == 1; });
}

const BundleRecord* BundleStorage::FindBundleWithAsset(const std::string& asset) const {
    auto found = bundlesByAsset.find(asset);
    return found == bundlesByAsset.end() ? nullptr : found->second;
}

// Releases the lock while it reads and hashes the file, so that other threads can still get open
// bundles. Two threads may therefore load the same bundle at once. In that case emplace keeps the
// first result, and both threads receive it.
std::shared_ptr<const Bundle> BundleStorage::OpenBundle(const std::string& file) const {
    {
        std::lock_guard guard(lock);
        if (auto known = openBundles.find(file); known != openBundles.end()) return known->second;
    }
    const BundleRecord* record = list.FindBundle(file);
    if (!record) throw std::runtime_error(fmt::format("There is no bundle '{}'", file));
    std::optional<std::string> bytes = ReadUndamagedCopy(*record, true);
    if (!bytes) throw std::runtime_error(fmt::format("The bundle '{}' is missing or damaged", file));
    auto bundle = std::make_shared<const Bundle>(std::move(*bytes));
    std::lock_guard guard(lock);
    return openBundles.emplace(file, std::move(bundle)).first->second;
}

void BundleStorage::OpenAllBundles() const {
    for (const BundleRecord& bundle : list.bundles) {
        // The exception is caught inside the loop, so that one damaged bundle doesn't prevent the
        // others from being opened.
        try {
            OpenBundle(bundle.file);
        } catch (const std::exception&) {
        }
    }
}

std::optional<std::string> BundleStorage::ReadUndamagedCopy(const BundleRecord& record, bool logDamagedCopies) const {
    for (const fs::path& folder : folders) {
        // Tries the name with the hash first, because the plain name may belong to another
        // version. For folders A and B, the order is: update in A, plain file in A, update in B,
        // plain file in B.
        for (const std::string& file : {record.get_updateFile(), record.file}) {
            fs::path path = ResolvePath(folder, file);
            if (!fs::exists(path)) continue;
            std::string bytes = ReadFile(path);
            if (record.Matches(bytes)) return bytes;
            if (logDamagedCopies) Log::Warning("Not using {}: it differs from the signed list", path.string());
        }
    }
    return {};
}

std::vector<BundleRecord> BundleStorage::FindDamagedBundles() const {
    std::vector<BundleRecord> damaged;
    for (const BundleRecord& bundle : list.bundles)
        if (!ReadUndamagedCopy(bundle, false)) damaged.push_back(bundle);
    return damaged;
}

}  // namespace brawl::engine
