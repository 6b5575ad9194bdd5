#pragma once
#include <array>
#include <cstdint>
#include <string>
#include <string_view>

namespace brawl::engine {

using PublicKey = std::array<unsigned char, 32>;
using SecretKey = std::array<unsigned char, 64>;  ///< the public half included

/// Whoever holds the other half may give this program scripts and content. Made by the build, see tools/pack.
extern const PublicKey kProgramKey;

PublicKey PublicHalf(const SecretKey& key);

/// The text with a last line "signature …" that vouches for all lines before it.
std::string Sign(std::string text, const SecretKey& key);
/// The text without that line. Throws when the line is missing or was not made with the key's other half.
std::string_view CheckSignature(std::string_view text, const PublicKey& key = kProgramKey);

/// In hexadecimal digits, as `sha256sum` prints it.
std::string Sha256(std::string_view bytes);
std::string ToHex(const unsigned char* bytes, size_t count);
/// Throws unless the text is exactly `count` bytes in hexadecimal digits.
void FromHex(std::string_view text, unsigned char* bytes, size_t count);

}  // namespace brawl::engine
