#pragma once
#include <sodium.h>

#include <array>
#include <string>

namespace brawl::engine {

using EncryptionKey = std::array<unsigned char, crypto_secretbox_KEYBYTES>;
// Always the same, because each key encrypts only one text.
constexpr std::array<unsigned char, crypto_secretbox_NONCEBYTES> kFixedNonce{};

inline EncryptionKey DeriveKey(const std::string& key) {
    EncryptionKey derivedKey;
    crypto_generichash(derivedKey.data(), derivedKey.size(), reinterpret_cast<const unsigned char*>(key.data()),
                       key.size(), nullptr, 0);
    return derivedKey;
}

/// Encrypts a text. Returns hexadecimal digits that can only be decrypted with the same key.
inline std::string EncryptText(const std::string& secret, const std::string& key) {
    std::string encrypted(secret.size() + crypto_secretbox_MACBYTES, '\0'), digits(2 * encrypted.size() + 1, '\0');
    auto* bytes = reinterpret_cast<unsigned char*>(encrypted.data());
    crypto_secretbox_easy(bytes, reinterpret_cast<const unsigned char*>(secret.data()), secret.size(),
                          kFixedNonce.data(), DeriveKey(key).data());
    return sodium_bin2hex(digits.data(), digits.size(), bytes, encrypted.size());
}

/// Decrypts a text. Returns an empty text if the key is wrong.
inline std::string DecryptText(const std::string& digits, const std::string& key) {
    std::string encrypted(digits.size() / 2, '\0');
    auto* bytes = reinterpret_cast<unsigned char*>(encrypted.data());
    size_t size = 0;
    sodium_hex2bin(bytes, encrypted.size(), digits.data(), digits.size(), nullptr, &size, nullptr);
    if (size < crypto_secretbox_MACBYTES) return {};
    std::string secret(size - crypto_secretbox_MACBYTES, '\0');
    const bool fits = crypto_secretbox_open_easy(reinterpret_cast<unsigned char*>(secret.data()), bytes, size,
                                                 kFixedNonce.data(), DeriveKey(key).data()) == 0;
    return fits ? secret : "";
}

}  // namespace brawl::engine
