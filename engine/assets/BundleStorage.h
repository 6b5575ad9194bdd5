#pragma once
#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <vector>

#include "engine/assets/Bundle.h"
#include "engine/assets/BundleList.h"
#include "engine/assets/ContentSource.h"

namespace brawl::engine {

/// Provides the files of all bundles in a signed list. Reads a bundle when one of its files is needed for the first
/// time. Only opens bundles whose length and hash match the list.
class BundleStorage : public ContentSource {
public:
    /// Each bundle is read from the first folder that contains an undamaged copy.
    BundleStorage(BundleList bundleList, std::vector<std::filesystem::path> folders);

    /// Opens the newest valid list of bundles in these folders. Throws if there is none. Ignores a list in the
    /// following cases, and logs the reason:
    /// - The list is damaged or not signed.
    /// - No folder contains an undamaged copy of one of its bundles.
    /// - The game has already failed to start with this list three times, see ContentTrial.
    ///
    /// The bundles in the last folder aren't checked before their first use, because they were installed together with
    /// the game.
    static std::shared_ptr<BundleStorage> Open(std::vector<std::filesystem::path> folders,
                                               const PublicKey& key = kProgramKey);
    /// Opens the newest valid version of a bundle that has its own index file. Ignores damaged and unusable versions,
    /// like the function for lists.
    static std::shared_ptr<BundleStorage> OpenBundleWithIndex(const std::string& bundle,
                                                              std::vector<std::filesystem::path> folders,
                                                              const PublicKey& key = kProgramKey);
    /// Counts a start of the game with this content if it was downloaded, see ContentTrial. Must be called before the
    /// game uses the content.
    void BeginContentTrial() const;

    std::vector<std::string> List() const override;
    std::string Read(const std::string& file) const override;
    void FreeUnusedMemory() override;

    const BundleList& get_list() const { return list; }
    const std::vector<std::filesystem::path>& get_folders() const { return folders; }
    /// Returns the storage folder from which the list comes. A previous list is in a subfolder, see ContentTrial.
    const std::filesystem::path& get_folder() const { return folder; }
    /// Returns the name of the list's file, such as "bundles.txt".
    const std::string& get_listFile() const { return listFile; }
    /// Returns the bundle that contains an asset, or null if there is none.
    const BundleRecord* FindBundleWithAsset(const std::string& asset) const;
    /// Returns the bundles of which no folder has an undamaged copy.
    std::vector<BundleRecord> FindDamagedBundles() const;
    /// Opens a bundle, or returns it if it is already open. Throws if it is missing or damaged. Can be called from any
    /// thread.
    std::shared_ptr<const Bundle> OpenBundle(const std::string& file) const;
    /// Opens all bundles before they are needed. Can be called in another thread. Ignores damaged bundles, because an
    /// error is reported when they are used.
    void OpenAllBundles() const;

private:
    static std::shared_ptr<BundleStorage> OpenNewestList(
        const std::string& name, const std::string& listFile, const std::vector<std::filesystem::path>& folders,
        const std::function<BundleList(const std::string& text)>& read);
    /// Returns the content of a bundle from the first folder that contains an undamaged copy, or nothing if there is
    /// none. If `logDamagedCopies` is true, logs the names of damaged copies.
    std::optional<std::string> ReadUndamagedCopy(const BundleRecord& record, bool logDamagedCopies) const;

    BundleList list;
    std::filesystem::path folder;  // storage folder from which the list comes
    std::string listFile;
    std::vector<std::filesystem::path> folders;
    std::map<std::string, const BundleRecord*> bundlesByAsset;
    mutable std::map<std::string, std::shared_ptr<const Bundle>> openBundles;
    mutable std::mutex lock;  // protects the list of open bundles
};

}  // namespace brawl::engine
