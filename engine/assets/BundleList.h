#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/assets/Signature.h"

namespace brawl::engine {

/// Describes a bundle in a signed list. A file with another length or hash is never opened as this bundle.
struct BundleRecord {
    std::string file;  ///< path in the storage folder, such as "game/lua/patch.dat"
    uint64_t length = 0;
    std::string sha256;
    std::vector<std::string> assets;
    std::vector<std::string> needs;  ///< other bundles with assets that this bundle refers to, directly or indirectly

    /// Returns the first 32 bits of the hash.
    int32_t get_hashCode() const;
    /// Returns the path for a bundle that was downloaded by an update, such as "game/lua/patch.0a1b2c….dat". The path
    /// contains a part of the hash, so that the update doesn't overwrite the previous version. This way, an update can
    /// be interrupted at any time.
    std::string get_updateFile() const;
    /// Returns whether these bytes are an undamaged copy of the bundle.
    bool Matches(std::string_view bytes) const;
    bool operator==(const BundleRecord&) const = default;
};

/// A list of all bundles that belong to one version of the content.
struct BundleList {
    static constexpr const char* kFile = "bundles.txt";  ///< name of the file in the storage folder

    int64_t version = 0;
    std::vector<BundleRecord> bundles;

    const BundleRecord* FindBundle(std::string_view bundlePath) const;

    /// Converts the list to a signed text, or reads it from such a text. Reading throws if the signature or the format
    /// is invalid.
    std::string Write(const SecretKey& key) const;
    static BundleList Read(std::string_view text, const PublicKey& key = kProgramKey);

    /// Returns the signed index file for a list that contains a single bundle, for example a patch for the scripts. The
    /// file consists of the length, short hash and number of assets, the names of the assets, the version, the path of
    /// the bundle, and the full hash.
    std::string CreateSignedIndexText(const SecretKey& key) const;
    static BundleList ReadIndex(std::string_view text, const PublicKey& key = kProgramKey);
    /// Returns the path of the index file for a bundle: "game/lua/patch_bundle_info.txt" for "game/lua/patch.dat".
    static std::string GetIndexFileName(std::string_view bundlePath);
};

}  // namespace brawl::engine
