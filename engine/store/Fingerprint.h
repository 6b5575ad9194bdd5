#pragma once
#include <sodium.h>

#include <string>
#include <string_view>

namespace brawl::engine {

/// Returns a hash of the text as 64 hexadecimal digits. It can be compared with other hashes, but doesn't reveal the
/// text.
inline std::string Fingerprint(std::string_view text) {
    unsigned char hash[crypto_generichash_BYTES];
    crypto_generichash(hash, sizeof hash, reinterpret_cast<const unsigned char*>(text.data()), text.size(), nullptr, 0);
    char digits[2 * sizeof hash + 1];
    return sodium_bin2hex(digits, sizeof digits, hash, sizeof hash);
}

}  // namespace brawl::engine
