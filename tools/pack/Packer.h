#pragma once
#include <filesystem>
#include <map>
#include <string>
#include <vector>

#include "engine/assets/BundleList.h"

namespace brawl::tools {

/// Turns the content folder into signed bundles.
///
/// A file goes into the bundle of its top folder, "sounds.dat", unless a rule in content/bundles.json says otherwise:
/// the first rule whose "files" its path begins with. A "*" in the rule's bundle name stands for the file's own name:
/// each gets a bundle to itself. An "alone" bundle stays out of the common list and has an index of its own.
class Packer {
public:
    static constexpr const char* kRules = "bundles.json";

    explicit Packer(std::filesystem::path content);

    /// Files that are up to date stay untouched.
    void Write(const std::filesystem::path& target, const engine::SecretKey& key) const;
    /// For the build: everything that the result depends on.
    const std::vector<std::filesystem::path>& get_inputs() const { return inputs; }
    /// References that lead nowhere, and files that can't be read or run, one line each.
    const std::vector<std::string>& get_problems() const { return problems; }

private:
    struct Packed {
        bool alone = false;
        std::map<std::string, std::string> files;
        std::vector<std::string> needs;
    };

    void ReadFiles();
    void FindNeeds();

    std::filesystem::path content;
    std::map<std::string, Packed> bundles;
    std::vector<std::filesystem::path> inputs;
    std::vector<std::string> problems;
};

}  // namespace brawl::tools
