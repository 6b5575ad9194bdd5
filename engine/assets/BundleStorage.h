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

/// The content of the bundles that a signed list names. A bundle is read at its first use, and only opened when its
/// bytes are those of the list.
class BundleStorage : public ContentSource {
public:
    /// Each bundle is taken from the first folder that has it sound.
    BundleStorage(BundleList list, std::vector<std::filesystem::path> folders);

    /// The newest list among those of the folders, which are searched in this order. One that is damaged, not signed or
    /// older than a later folder's is passed over with a line in the log, and so is one with a bundle that no folder
    /// has sound, or one that the game didn't start with (see ContentTrial). Only the last folder's, which came with
    /// the program, counts without such a look. Throws when none is left.
    static std::shared_ptr<BundleStorage> Open(std::vector<std::filesystem::path> folders,
                                               const PublicKey& key = kProgramKey);
    /// A bundle with an index of its own, by the same rule.
    static std::shared_ptr<BundleStorage> OpenPair(const std::string& bundle,
                                                   std::vector<std::filesystem::path> folders,
                                                   const PublicKey& key = kProgramKey);
    /// To be called when the game is going to run with it.
    void BeginTrial() const;

    std::vector<std::string> List() const override;
    std::string Read(const std::string& file) const override;
    void CloseUnused() override;

    const BundleList& get_list() const { return list; }
    const std::vector<std::filesystem::path>& get_folders() const { return folders; }
    /// Where its list was found: the folder, and the file in there.
    const std::filesystem::path& get_folder() const { return folder; }
    const std::string& get_listFile() const { return listFile; }
    /// The bundle that holds an asset; null when there is none.
    const BundleRecord* BundleOf(const std::string& asset) const;
    /// The bundles that no folder has sound.
    std::vector<BundleRecord> FindDamaged() const;
    /// May be called from any thread. Throws with the reason.
    std::shared_ptr<const Bundle> OpenBundle(const std::string& file) const;
    /// Ahead of their first use, beside other work. What is wrong with one is told when it is used.
    void OpenAll() const;

private:
    static std::shared_ptr<BundleStorage> OpenNewest(const std::string& name, const std::string& listFile,
                                                     const std::vector<std::filesystem::path>& folders,
                                                     const std::function<BundleList(const std::string& text)>& read);
    /// Its bytes from the first folder that has it sound; nothing when there is none. The others are named in the log,
    /// if that is a surprise.
    std::optional<std::string> ReadSound(const BundleRecord& record, bool surprises) const;

    BundleList list;
    std::filesystem::path folder;  // of the list
    std::string listFile;
    std::vector<std::filesystem::path> folders;
    std::map<std::string, const BundleRecord*> byAsset;
    mutable std::map<std::string, std::shared_ptr<const Bundle>> open;
    mutable std::mutex lock;  // of `open`
};

}  // namespace brawl::engine
