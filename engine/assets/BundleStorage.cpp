#include "engine/assets/BundleStorage.h"

#include <fmt/format.h>

#include <algorithm>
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
};

/// What the first folder with the highest version holds. A folder without any of the files is silently left out, one
/// whose content is unsound or outdated with a line in the log.
Found Newest(const std::vector<fs::path>& folders, const std::vector<std::string>& files,
             const std::function<BundleList(const fs::path& folder)>& read) {
    const std::string& file = files.front();
    std::vector<Found> sound;
    for (const fs::path& folder : folders) {
        fs::path path = Below(folder, file);
        if (std::none_of(files.begin(), files.end(), [&](auto& name) { return fs::exists(Below(folder, name)); }))
            continue;
        try {
            sound.push_back({read(folder), folder});
        } catch (const std::exception& error) {
            Log::Warning("Not using {}: {}", path.string(), error.what());
        }
    }
    if (sound.empty()) throw std::runtime_error(fmt::format("There is no sound '{}'", file));

    Found* newest = &sound.front();
    for (Found& found : sound)
        if (found.list.version > newest->list.version) newest = &found;
    for (Found* outdated = &sound.front(); outdated < newest; ++outdated)
        Log::Warning("Not using {}: version {} is older than {}", (outdated->folder / file).string(),
                     outdated->list.version, newest->list.version);
    return std::move(*newest);
}

}  // namespace

BundleStorage::BundleStorage(BundleList from, std::vector<fs::path> folders)
    : list(std::move(from)), folders(std::move(folders)) {
    for (const BundleRecord& bundle : list.bundles)
        for (const std::string& asset : bundle.assets) homes.emplace(asset, &bundle);
}

std::shared_ptr<BundleStorage> BundleStorage::Open(std::vector<fs::path> folders, const PublicKey& key) {
    Found found = Newest(folders, {BundleList::kFile}, [&](const fs::path& folder) {
        return BundleList::Read(ReadFile(folder / BundleList::kFile), key);
    });
    return std::make_shared<BundleStorage>(std::move(found.list), std::move(folders));
}

std::shared_ptr<BundleStorage> BundleStorage::OpenPair(const std::string& bundle, std::vector<fs::path> folders,
                                                       const PublicKey& key) {
    Found found = Newest(folders, {bundle, BundleList::IndexFile(bundle)}, [&](const fs::path& folder) {
        BundleList list = BundleList::ReadIndex(ReadFile(Below(folder, BundleList::IndexFile(bundle))), key);
        const BundleRecord* record = list.Find(bundle);
        if (!record) throw std::runtime_error("its index is that of another bundle");
        if (!record->Fits(ReadFile(Below(folder, bundle)))) throw std::runtime_error("it differs from its index");
        return list;
    });
    return std::make_shared<BundleStorage>(std::move(found.list), std::vector{found.folder});
}

std::vector<std::string> BundleStorage::List() const {
    std::vector<std::string> names;
    for (const auto& [asset, bundle] : homes) names.push_back(asset);
    return names;
}

std::string BundleStorage::Read(const std::string& file) const {
    const BundleRecord* home = BundleOf(file);
    if (!home) throw std::runtime_error("no bundle has it");
    return OpenBundle(home->file)->Read(file);
}

void BundleStorage::CloseUnused() {
    std::lock_guard guard(lock);
    std::erase_if(open, [](const auto& entry) { return entry.second.use_count() == 1; });
}

const BundleRecord* BundleStorage::BundleOf(const std::string& asset) const {
    auto home = homes.find(asset);
    return home == homes.end() ? nullptr : home->second;
}

std::shared_ptr<const Bundle> BundleStorage::OpenBundle(const std::string& file) const {
    {
        std::lock_guard guard(lock);
        if (auto known = open.find(file); known != open.end()) return known->second;
    }
    const BundleRecord* record = list.Find(file);
    if (!record) throw std::runtime_error(fmt::format("There is no bundle '{}'", file));
    std::optional<std::string> bytes = ReadSound(*record);
    if (!bytes) throw std::runtime_error(fmt::format("The bundle '{}' is missing or damaged", file));
    auto bundle = std::make_shared<const Bundle>(std::move(*bytes));
    std::lock_guard guard(lock);
    return open.emplace(file, std::move(bundle)).first->second;
}

std::optional<std::string> BundleStorage::ReadSound(const BundleRecord& record) const {
    for (const fs::path& folder : folders) {
        fs::path path = Below(folder, record.file);
        if (!fs::exists(path)) continue;
        std::string bytes = ReadFile(path);
        if (record.Fits(bytes)) return bytes;
        Log::Warning("Not using {}: it differs from the signed list", path.string());
    }
    return {};
}

std::vector<BundleRecord> BundleStorage::FindDamaged() const {
    std::vector<BundleRecord> damaged;
    for (const BundleRecord& bundle : list.bundles)
        if (!ReadSound(bundle)) damaged.push_back(bundle);
    return damaged;
}

}  // namespace brawl::engine
