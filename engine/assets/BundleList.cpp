/*
 * Converts lists of bundles to signed text and back, as JSON for a complete list or as plain lines
 * for a single bundle. The writers sign the finished text as the last step, and the readers check
 * the signature before they parse anything. The records derive the short hash and the file name of
 * an update from the same hexadecimal hash that is used to verify a bundle's bytes.
 */
#include "engine/assets/BundleList.h"

#include <algorithm>
#include <nlohmann/json.hpp>
#include <sstream>
#include <stdexcept>

#include "engine/store/Json.h"

namespace brawl::engine {

NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE(BundleRecord, file, length, sha256, assets, needs)

int32_t BundleRecord::get_hashCode() const {
    // Eight hexadecimal digits fill 32 bits, so the result can be negative: "ffffffff" becomes -1.
    return static_cast<int32_t>(std::stoul(sha256.substr(0, 8), nullptr, 16));
}

std::string BundleRecord::get_updateFile() const {
    // Without a dot, rfind returns npos, which is limited to the length here. The hash is then
    // appended to the end of the path.
    size_t ending = std::min(file.rfind('.'), file.size());
    return file.substr(0, ending) + "." + sha256.substr(0, 16) + file.substr(ending);
}

bool BundleRecord::Matches(std::string_view bytes) const { return bytes.size() == length && Sha256(bytes) == sha256; }

// The result points into `bundles`, so it becomes invalid when that vector changes.
const BundleRecord* BundleList::FindBundle(std::string_view bundlePath) const {
    for (const BundleRecord& bundle : bundles)
        if (bundle.file == bundlePath) return &bundle;
    return nullptr;
}

std::string BundleList::Write(const SecretKey& key) const {
    return Sign(nlohmann::json{{"version", version}, {"bundles", bundles}}.dump(1), key);
}

BundleList BundleList::Read(std::string_view text, const PublicKey& key) {
    auto json = ReadJson(CheckSignature(text, key));
    return {json.at("version"), json.at("bundles")};
}

std::string BundleList::CreateSignedIndexText(const SecretKey& key) const {
    // Throws if the list is empty. Only the first bundle is written.
    const BundleRecord& bundle = bundles.at(0);
    std::ostringstream text;
    text << bundle.length << " " << bundle.get_hashCode() << " " << bundle.assets.size() << "\n";
    for (const std::string& asset : bundle.assets) text << asset << "\n";
    text << "version " << version << "\nfile " << bundle.file << "\nsha256 " << bundle.sha256 << "\n";
    return Sign(text.str(), key);
}

BundleList BundleList::ReadIndex(std::string_view text, const PublicKey& key) {
    std::istringstream lines{std::string(CheckSignature(text, key))};
    BundleList list;
    BundleRecord bundle;
    int32_t hashCode = 0;
    size_t count = 0;
    // std::ws skips the line end after the count. Otherwise, the first getline would return an
    // empty name.
    lines >> bundle.length >> hashCode >> count >> std::ws;
    // The count is compared before getline is called, so that the line with the version isn't
    // consumed as an asset.
    for (std::string asset; bundle.assets.size() < count && std::getline(lines, asset);) {
        if (asset.ends_with('\r')) asset.pop_back();  // line end of another operating system
        bundle.assets.push_back(asset);
    }
    std::string word[3];
    lines >> word[0] >> list.version >> word[1] >> bundle.file >> word[2] >> bundle.sha256;
    if (!lines || word[0] != "version" || word[1] != "file" || word[2] != "sha256")
        throw std::runtime_error("it isn't a bundle index");
    list.bundles.push_back(std::move(bundle));
    return list;
}

std::string BundleList::GetIndexFileName(std::string_view bundlePath) {
    return std::string(bundlePath.substr(0, bundlePath.rfind('.'))) + "_bundle_info.txt";
}

}  // namespace brawl::engine
