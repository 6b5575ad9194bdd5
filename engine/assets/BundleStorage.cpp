#include "engine/assets/BundleStorage.h"

#include <fmt/format.h>

#include <algorithm>
#include <fstream>
#include <functional>

#include "engine/console/Log.h"
#include "engine/store/SafePath.h"

namespace brawl::engine {

namespace fs = std::filesystem;

namespace {

fs::path Below(const fs::path& folder, const std::string& file) {
    auto path = ResolveBelow(folder, file);
    if (!path) throw std::runtime_error(fmt::format("'{}' leads out of the storage", file));
    return *path;
}

struct Found {
    BundleList list;
    fs::path folder;
    size_t place;  ///< of the folder, among all
};

/// What the folders hold, the newest first, and of the same age in the order of the folders. A folder without any of
/// the files is silently left out, one whose list is unsound with a line in the log.
std::vector<Found> FindLists(const std::vector<fs::path>& folders, const std::vector<std::string>& files,
                             const std::function<BundleList(const fs::path& folder)>& read) {
    std::vector<Found> found;
    for (const fs::path& folder : folders) {
        if (std::none_of(files.begin(), files.end(), [&](auto& name) { return fs::exists(Below(folder, name)); }))
            continue;
        try {
            found.push_back({read(folder), folder, size_t(&folder - folders.data())});
        } catch (const std::exception& error) {
            Log::Warning("Not using {}: {}", (folder / files.front()).string(), error.what());
        }
    }
    std::stable_sort(found.begin(), found.end(),
                     [](const Found& a, const Found& b) { return a.list.version > b.list.version; });
    return found;
}

/// The first storage that can be made of a list; the log says why it isn't the newest.
std::shared_ptr<BundleStorage> OpenNewest(
    const std::string& file, std::vector<Found> lists,
    const std::function<std::shared_ptr<BundleStorage>(const Found& found)>& make) {
    auto refuse = [&](const Found& found, const std::string& reason) {
        Log::Warning("Not using {}: {}", (found.folder / file).string(), reason);
    };
    for (const Found& found : lists) {
        try {
            auto storage = make(found);
            for (const Found& other : lists)
                if (other.list.version < found.list.version && other.place < found.place)
                    refuse(other, fmt::format("version {} is older than {}", other.list.version, found.list.version));
            return storage;
        } catch (const std::exception& error) {
            refuse(found, error.what());
        }
    }
    throw std::runtime_error(fmt::format("There is no sound '{}'", file));
}

}  // namespace

BundleStorage::BundleStorage(BundleList from, std::vector<fs::path> folders)
    : list(std::move(from)), folders(std::move(folders)) {
    for (const BundleRecord& bundle : list.bundles)
        for (const std::string& asset : bundle.assets) byAsset.emplace(asset, &bundle);
}

std::shared_ptr<BundleStorage> BundleStorage::Open(std::vector<fs::path> folders, const PublicKey& key) {
    auto lists = FindLists(folders, {BundleList::kFile}, [&](const fs::path& folder) {
        return BundleList::Read(ReadFile(folder / BundleList::kFile), key);
    });
    return OpenNewest(BundleList::kFile, std::move(lists), [&](const Found& found) {
        auto storage = std::make_shared<BundleStorage>(found.list, folders);
        if (found.folder == folders.back()) return storage;
        if (StartsInVain(found.folder, found.list.version)) throw std::runtime_error("the game didn't start with it");
        for (const BundleRecord& bundle : found.list.bundles) storage->OpenBundle(bundle.file);
        storage->startsFolder = found.folder;
        return storage;
    });
}

/// How often the game was started in vain with this version.
static int ReadStarts(const fs::path& folder, int64_t version) {
    int64_t of = 0;
    int starts = 0;
    std::ifstream(folder / BundleStorage::kStarts) >> of >> starts;
    return of == version ? starts : 0;
}

bool BundleStorage::StartsInVain(const fs::path& folder, int64_t version) { return ReadStarts(folder, version) >= 3; }

void BundleStorage::CountStart() const {
    if (startsFolder.empty()) return;
    int starts = ReadStarts(startsFolder, list.version) + 1;
    std::ofstream(startsFolder / kStarts) << list.version << " " << starts << "\n";
}

void BundleStorage::ConfirmStart() const {
    if (!startsFolder.empty()) fs::remove(startsFolder / kStarts);
}

std::shared_ptr<BundleStorage> BundleStorage::OpenPair(const std::string& bundle, std::vector<fs::path> folders,
                                                       const PublicKey& key) {
    const std::string index = BundleList::IndexFile(bundle);
    auto lists = FindLists(folders, {bundle, index}, [&](const fs::path& folder) {
        BundleList list = BundleList::ReadIndex(ReadFile(Below(folder, index)), key);
        if (!list.Find(bundle)) throw std::runtime_error("its index is that of another bundle");
        return list;
    });
    return OpenNewest(bundle, std::move(lists), [&](const Found& found) {
        auto storage = std::make_shared<BundleStorage>(found.list, std::vector{found.folder});
        storage->OpenBundle(bundle);
        return storage;
    });
}

std::vector<std::string> BundleStorage::List() const {
    std::vector<std::string> names;
    for (const auto& [asset, bundle] : byAsset) names.push_back(asset);
    return names;
}

std::string BundleStorage::Read(const std::string& file) const {
    const BundleRecord* bundle = BundleOf(file);
    if (!bundle) throw std::runtime_error("no bundle has it");
    return OpenBundle(bundle->file)->Read(file);
}

void BundleStorage::CloseUnused() {
    std::lock_guard guard(lock);
    std::erase_if(open, [](const auto& entry) { return entry.second.use_count() == 1; });
}

const BundleRecord* BundleStorage::BundleOf(const std::string& asset) const {
    auto found = byAsset.find(asset);
    return found == byAsset.end() ? nullptr : found->second;
}

std::shared_ptr<const Bundle> BundleStorage::OpenBundle(const std::string& file) const {
    {
        std::lock_guard guard(lock);
        if (auto known = open.find(file); known != open.end()) return known->second;
    }
    const BundleRecord* record = list.Find(file);
    if (!record) throw std::runtime_error(fmt::format("There is no bundle '{}'", file));
    std::optional<std::string> bytes = ReadSound(*record, true);
    if (!bytes) throw std::runtime_error(fmt::format("The bundle '{}' is missing or damaged", file));
    auto bundle = std::make_shared<const Bundle>(std::move(*bytes));
    std::lock_guard guard(lock);
    return open.emplace(file, std::move(bundle)).first->second;
}

std::optional<std::string> BundleStorage::ReadSound(const BundleRecord& record, bool surprises) const {
    for (const fs::path& folder : folders) {
        for (const std::string& file : {record.get_updateFile(), record.file}) {
            fs::path path = Below(folder, file);
            if (!fs::exists(path)) continue;
            std::string bytes = ReadFile(path);
            if (record.Fits(bytes)) return bytes;
            if (surprises) Log::Warning("Not using {}: it differs from the signed list", path.string());
        }
    }
    return {};
}

std::vector<BundleRecord> BundleStorage::FindDamaged() const {
    std::vector<BundleRecord> damaged;
    for (const BundleRecord& bundle : list.bundles)
        if (!ReadSound(bundle, false)) damaged.push_back(bundle);
    return damaged;
}

}  // namespace brawl::engine
