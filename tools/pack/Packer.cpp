/*
 * Sorts the files of the content folder into bundles, works out which bundles depend on each
 * other, and writes them with signed lists. The constructor does all the reading: ReadFiles fills
 * "bundles", and FindRequiredBundles then searches their contents for references. Both collect
 * problems as messages, while a name clash throws. Write only uses this data, so it can be called
 * for several targets. Files are replaced only if their bytes differ, which keeps the times of
 * unchanged files and the versions of unchanged lists.
 */
#include "tools/pack/Packer.h"

#include <algorithm>
#include <ctime>
#include <lua.hpp>
#include <nlohmann/json.hpp>
#include <set>
#include <stdexcept>

#include "engine/assets/Bundle.h"
#include "engine/assets/ContentReferences.h"
#include "engine/assets/ContentSource.h"
#include "engine/store/AtomicFile.h"
#include "engine/store/Json.h"

namespace brawl::tools {

namespace fs = std::filesystem;
using namespace engine;

namespace {

// One entry of the rules file. Fields that are missing in the JSON keep the defaults given here.
struct Rule {
    std::string files;
    std::string bundle;
    bool alone = false;
};
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE_WITH_DEFAULT(Rule, files, bundle, alone)

Rule FindRule(const std::vector<Rule>& rules, const std::string& path) {
    // Each rule is copied, because filling in the "*" changes its bundle name.
    for (Rule rule : rules) {
        if (!path.starts_with(rule.files)) continue;
        // With files "maps/" and bundle "maps_*.dat", the file "maps/city.bin" goes into
        // "maps_city.dat". Only the first "*" is replaced.
        if (size_t star = rule.bundle.find('*'); star != std::string::npos)
            rule.bundle.replace(star, 1, RemoveFileExtension(path).substr(rule.files.size()));
        return rule;
    }
    // Without a matching rule, "sounds/hit.ogg" goes into "sounds.dat", and a file directly in the
    // content folder into "content.dat".
    size_t slash = path.find('/');
    return {"", (slash == std::string::npos ? "content" : path.substr(0, slash)) + ".dat"};
}

/// Returns the syntax error of a script, or an empty text. Without this check, developers would only notice the error
/// when the script runs.
std::string FindSyntaxError(const std::string& name, const std::string& script) {
    std::unique_ptr<lua_State, decltype(&lua_close)> lua(luaL_newstate(), lua_close);
    // Compiles the script without running it. The "=" makes Lua use the name as it is in messages,
    // and "t" refuses precompiled code.
    const int result = luaL_loadbufferx(lua.get(), script.data(), script.size(), ("=" + name).c_str(), "t");
    // The message belongs to the Lua state. It is copied into the returned string before the state
    // is closed.
    return result == 0 ? "" : lua_tostring(lua.get(), -1);
}

void WriteIfChanged(const fs::path& path, const std::string& bytes) {
    if (fs::exists(path) && ReadFile(path) == bytes) return;
    fs::create_directories(path.parent_path());
    ReplaceFile(path, bytes);
}

/// Signs a list of bundles and writes it to a file. Uses the current time as its version, so that later releases always
/// have a higher version. If nothing has changed, the file keeps its old version.
void WriteList(const fs::path& path, BundleList list, const SecretKey& key, decltype(&BundleList::Write) write,
               decltype(&BundleList::Read) read) {
    list.version = 0;
    try {
        std::string old = ReadFile(path);
        // Reading also checks the old list against the public key of this key. If that fails, the
        // version stays 0 and the current time is used below.
        list.version = read(old, GetPublicKey(key)).version;
        // Writes the new list with the old version for comparison. Equal bytes mean that nothing
        // but the version could change, so the file is kept. This relies on signatures being the
        // same for the same content and key.
        if ((list.*write)(key) == old) return;
    } catch (const std::exception&) {
        // Ignore the error. The old list doesn't exist, or it was signed with another key.
    }
    // If the clock is behind, the old version still counts up: with an old version of 1000 and a
    // time of 900, the new one is 1001.
    list.version = std::max<int64_t>(std::time(nullptr), list.version + 1);
    WriteIfChanged(path, (list.*write)(key));
}

/// Deletes bundles from earlier runs that aren't needed any more.
void DeleteOutdatedBundles(const fs::path& target, const std::set<fs::path>& current) {
    // Paths are collected first and deleted later, because removing files during the iteration
    // could disturb it.
    std::vector<fs::path> outdated;
    for (const auto& entry : fs::recursive_directory_iterator(target)) {
        std::string name = entry.path().filename().string();
        // Only names with these endings are candidates, so other files in the target folder are
        // left alone.
        bool isBundleFile = name.ends_with(".dat") || name.ends_with("_bundle_info.txt");
        // Paths are compared as written, not by the file they lead to, so "current" must be built
        // from the same target path.
        if (isBundleFile && entry.is_regular_file() && !current.contains(entry.path()))
            outdated.push_back(entry.path());
    }
    for (const fs::path& path : outdated) fs::remove(path);
}

}  // namespace

Packer::Packer(fs::path contentFolder) : content(std::move(contentFolder)) {
    // Must come first, because the references are searched in the files that it stores.
    ReadFiles();
    FindRequiredBundles();
}

void Packer::ReadFiles() {
    std::vector<Rule> rules;
    if (fs::path file = content / kRulesFile; fs::exists(file)) {
        auto json = engine::ReadJson(ReadFile(file));
        rules = json.at("rules");
    }
    // The iteration below doesn't return the content folder itself. Folders are inputs too,
    // because adding or deleting a file changes the folder's time.
    inputs.push_back(content);
    for (auto entry = fs::recursive_directory_iterator(content); entry != fs::end(entry); ++entry) {
        std::string path = fs::relative(entry->path(), content).generic_string();
        if (entry->path().filename().string().starts_with(".")) {
            // Keeps the iteration out of hidden folders. For a hidden file it has no effect.
            entry.disable_recursion_pending();
            continue;
        }
        inputs.push_back(entry->path());
        // The rules file is an input, because changing it changes the bundles, but it isn't
        // packed.
        if (!entry->is_regular_file() || path == kRulesFile) continue;
        Rule rule = FindRule(rules, path);
        BundleContent& bundle = bundles[rule.bundle];
        bundle.hasOwnIndex = rule.alone;
        // Doesn't overwrite an entry that exists, so a second file with the same name in this
        // bundle is noticed. The same name in different bundles is accepted.
        auto [file, isNew] = bundle.files.emplace(GetContentFileName(path), ReadFile(entry->path()));
        if (!isNew)
            throw std::runtime_error("two files in the content folder would get the name '" + GetContentFileName(path) +
                                     "' in the game; rename one of them");
        if (!path.ends_with(".lua")) continue;
        if (std::string syntaxError = FindSyntaxError(path, file->second); !syntaxError.empty())
            problems.push_back(syntaxError);
    }
}

/// Finds out which other bundles each bundle needs, because its assets refer to them directly or indirectly. Reports
/// references to missing assets.
void Packer::FindRequiredBundles() {
    std::multimap<std::string, std::string> bundlesByAsset;  // bundle of each asset, by name with and without extension
    for (const auto& [name, bundle] : bundles) {
        for (const auto& [file, bytes] : bundle.files) {
            bundlesByAsset.emplace(file, name);
            bundlesByAsset.emplace(RemoveFileExtension(file), name);
        }
    }

    std::map<std::string, std::set<std::string>> directNeeds;
    for (const auto& [name, bundle] : bundles) {
        for (const auto& [file, bytes] : bundle.files) {
            try {
                for (const std::string& asset : FindReferencedAssets(file, bytes)) {
                    // A reference can be written with or without extension. If several bundles
                    // contain the name, all of them become required.
                    auto [first, last] = bundlesByAsset.equal_range(asset);
                    if (first == last) problems.push_back(file + " refers to '" + asset + "', which does not exist");
                    for (; first != last; ++first) directNeeds[name].insert(first->second);
                }
            } catch (const std::exception& error) {
                // A file that can't be read adds one problem, and the search goes on with the next
                // file.
                problems.push_back(file + ": " + error.what());
            }
        }
    }
    for (auto& [name, bundle] : bundles) {
        // Follows the needs step by step. If A needs B, B needs C and C needs A, then A gets B and
        // C. Since the bundle itself counts as seen, a circle ends and no bundle requires itself.
        std::set<std::string> seen{name};
        std::vector<std::string> next{name};
        while (!next.empty()) {
            std::string from = next.back();
            next.pop_back();
            for (const std::string& to : directNeeds[from]) {
                if (!seen.insert(to).second) continue;
                bundle.requiredBundles.push_back(to);
                next.push_back(to);
            }
        }
    }
}

void Packer::Write(const fs::path& target, const SecretKey& key) const {
    BundleList list;
    std::set<fs::path> written;
    auto write = [&](const std::string& file, const BundleContent& bundle) {
        // Works on a copy, because signing replaces the contents and the packer must stay
        // unchanged.
        std::map<std::string, std::string> files = bundle.files;
        for (auto& [name, content] : files)  // patch modules also have their own signature
            if (name.starts_with("hotfix/") && name.ends_with(".lua")) content = Sign(content, key);
        std::string bytes = Bundle::Pack(files);
        // Size and hash describe the packed bytes exactly as they are written to the file.
        BundleRecord record{file, bytes.size(), Sha256(bytes), {}, bundle.requiredBundles};
        for (const auto& [name, content] : bundle.files) record.assets.push_back(name);
        WriteIfChanged(target / file, bytes);
        written.insert(target / file);
        // A bundle without its own index ends here, with its record in the common list.
        if (!bundle.hasOwnIndex) return list.bundles.push_back(record);
        fs::path index = target / BundleList::GetIndexFileName(file);
        // The index is a list with a single record. WriteList replaces the version 0.
        WriteList(index, {0, {record}}, key, &BundleList::CreateSignedIndexText, &BundleList::ReadIndex);
        written.insert(index);
    };

    nlohmann::json manifest;
    for (const auto& [file, bundle] : bundles) {
        write(file, bundle);
        manifest[file] = bundle.requiredBundles;
    }
    // Packed after the loop, because the manifest names the required bundles of all the others.
    write("StreamingAssets", {false, {{"AssetBundleManifest.json", manifest.dump(1)}}, {}});

    DeleteOutdatedBundles(target, written);
    // The common list is written last, when every bundle it names is already in the folder.
    WriteList(target / BundleList::kFile, list, key, &BundleList::Write, &BundleList::Read);
}

}  // namespace brawl::tools
