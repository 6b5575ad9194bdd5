#pragma once
#include <filesystem>
#include <map>
#include <string>
#include <vector>

#include "engine/assets/BundleList.h"

namespace brawl::tools {

/// Packs the content folder into signed bundles.
///
/// Each file belongs to the bundle of its top folder, for example "sounds.dat", unless a rule in content/bundles.json
/// selects another one. A rule applies to all files whose path begins with the text in "files". If several rules apply,
/// the first one is used. If the rule's bundle name contains a "*", each file gets its own bundle. The "*" is
/// replaced with the rest of the file's path, without extension. Bundles with "alone" aren't in the common list. They
/// have their own index file.
class Packer {
public:
    static constexpr const char* kRulesFile = "bundles.json";

    explicit Packer(std::filesystem::path contentFolder);

    /// Writes all bundles to a folder, with a signed list. Doesn't touch files that are up to date, and deletes bundles
    /// that aren't needed any more.
    void Write(const std::filesystem::path& target, const engine::SecretKey& key) const;
    /// Returns all files and folders that were read, so that the build can detect changes.
    const std::vector<std::filesystem::path>& get_inputs() const { return inputs; }
    /// Returns one message for each script or JSON file with a syntax error, and each reference to a missing asset.
    const std::vector<std::string>& get_problems() const { return problems; }

private:
    struct BundleContent {
        bool hasOwnIndex = false;
        std::map<std::string, std::string> files;
        std::vector<std::string> requiredBundles;
    };

    void ReadFiles();
    void FindRequiredBundles();

    std::filesystem::path content;
    std::map<std::string, BundleContent> bundles;
    std::vector<std::filesystem::path> inputs;
    std::vector<std::string> problems;
};

}  // namespace brawl::tools
