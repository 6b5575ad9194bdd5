#pragma once
#include <array>
#include <cstdint>
#include <string>
#include <string_view>

namespace brawl::engine {

using PublicKey = std::array<unsigned char, 32>;
using SecretKey = std::array<unsigned char, 64>;  ///< contains the public key

/// The public key of this program. It only accepts scripts and content that were signed with the matching secret key,
/// except for files that a developer specifies with --content or --run. The build creates the key, see tools/pack.
extern const PublicKey kProgramKey;

/// Returns the public key that belongs to a secret key.
PublicKey GetPublicKey(const SecretKey& key);

/// Returns the text with an additional last line "signature …". This line proves that nobody has changed the lines
/// before it.
std::string Sign(std::string text, const SecretKey& key);
/// Returns the text without its signature line. Throws if this line is missing, or if it doesn't match the text and the
/// key.
std::string_view CheckSignature(std::string_view text, const PublicKey& key = kProgramKey);

/// Returns the SHA-256 hash as hexadecimal digits, like the program sha256sum.
std::string Sha256(std::string_view bytes);
std::string ToHex(const unsigned char* bytes, size_t count);
/// Converts hexadecimal digits to `count` bytes. Throws if the text has another length or contains other characters.
void FromHex(std::string_view text, unsigned char* bytes, size_t count);

}  // namespace brawl::engine
