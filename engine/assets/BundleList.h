#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/assets/Signature.h"

namespace brawl::engine {

/// What a signed list knows of one bundle. Bytes that differ from this are never opened.
struct BundleRecord {
    std::string file;  ///< below the storage folder: "game/lua/patch.dat"
    uint64_t length = 0;
    std::string sha256;
    std::vector<std::string> assets;
    std::vector<std::string> needs;  ///< bundles that its assets refer to, directly or through others

    /// A short form of the hash.
    int32_t get_hashCode() const;
    /// Where an update puts it: "game/lua/patch.0a1b2c….dat". The bundle of that name before it stays until nobody
    /// needs it, so that an update may end at any moment.
    std::string get_updateFile() const;
    bool Fits(std::string_view bytes) const;
    bool operator==(const BundleRecord&) const = default;
};

/// The bundles that belong together, as one release of the content.
struct BundleList {
    static constexpr const char* kFile = "bundles.txt";  ///< in the storage folder

    int64_t version = 0;
    std::vector<BundleRecord> bundles;

    const BundleRecord* Find(std::string_view file) const;

    /// Both forms are signed texts; reading throws when the signature or the form is wrong.
    std::string Write(const SecretKey& key) const;
    static BundleList Read(std::string_view text, const PublicKey& key = kProgramKey);

    /// The index of a bundle that comes alone, as the scripts' patch does: "length hash count", the names of its
    /// assets, then version, file and full hash.
    std::string WriteIndex(const SecretKey& key) const;
    static BundleList ReadIndex(std::string_view text, const PublicKey& key = kProgramKey);
    /// "game/lua/patch.dat" → "game/lua/patch_bundle_info.txt"
    static std::string IndexFile(std::string_view bundle);
};

}  // namespace brawl::engine
