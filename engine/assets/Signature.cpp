/*
 * Signs and checks texts with libsodium's Ed25519 functions and stores the signature as
 * hexadecimal digits in a last line. Signing and checking must agree on the covered bytes:
 * everything before that line, including the line break in front of it.
 */
#include "engine/assets/Signature.h"

#include <sodium.h>

#include <algorithm>
#include <stdexcept>

namespace brawl::engine {

namespace {

constexpr std::string_view kSignaturePrefix = "signature ";

[[maybe_unused]] const int kSodiumResult = sodium_init();  // selects the fastest implementation for this processor

const unsigned char* ToBytes(std::string_view text) { return reinterpret_cast<const unsigned char*>(text.data()); }

}  // namespace

// In libsodium's format, a secret key ends with its public key, so bytes 32 to 63 are copied.
PublicKey GetPublicKey(const SecretKey& key) {
    PublicKey publicKey;
    std::copy(key.end() - publicKey.size(), key.end(), publicKey.begin());
    return publicKey;
}

std::string Sign(std::string text, const SecretKey& key) {
    // The signature must start on a line of its own, or CheckSignature rejects it. "abc" becomes
    // "abc\n", and these four bytes are signed.
    if (!text.ends_with('\n')) text += '\n';
    unsigned char signature[crypto_sign_BYTES];
    crypto_sign_detached(signature, nullptr, ToBytes(text), text.size(), key.data());
    return text.append(kSignaturePrefix) + ToHex(signature, sizeof signature) + "\n";
}

std::string_view CheckSignature(std::string_view text, const PublicKey& key) {
    // Searches from the end, because the text itself may contain the same word. In "abc\nsignature
    // …", the start is 4, and the result is "abc\n", a view into the caller's memory.
    size_t signatureStart = text.rfind(kSignaturePrefix);
    if (signatureStart == std::string_view::npos || signatureStart == 0 || text[signatureStart - 1] != '\n')
        throw std::runtime_error("it is not signed");
    std::string_view signatureDigits = text.substr(signatureStart + kSignaturePrefix.size());
    while (signatureDigits.ends_with('\n') || signatureDigits.ends_with('\r')) signatureDigits.remove_suffix(1);

    unsigned char signature[crypto_sign_BYTES];
    FromHex(signatureDigits, signature, sizeof signature);
    text = text.substr(0, signatureStart);
    if (crypto_sign_verify_detached(signature, ToBytes(text), text.size(), key.data()) != 0)
        throw std::runtime_error("its signature is wrong");
    return text;
}

std::string Sha256(std::string_view bytes) {
    unsigned char hash[crypto_hash_sha256_BYTES];
    crypto_hash_sha256(hash, ToBytes(bytes), bytes.size());
    return ToHex(hash, sizeof hash);
}

std::string ToHex(const unsigned char* bytes, size_t count) {
    // libsodium also writes a terminating zero: 32 bytes need 65 characters, of which 64 remain.
    std::string text(count * 2 + 1, '\0');
    sodium_bin2hex(text.data(), text.size(), bytes, count);
    text.pop_back();
    return text;
}

void FromHex(std::string_view text, unsigned char* bytes, size_t count) {
    size_t length = 0;
    const char* end = nullptr;
    // Parsing stops at the first character that isn't a hexadecimal digit, so `end` shows whether
    // anything follows.
    int result = sodium_hex2bin(bytes, count, text.data(), text.size(), nullptr, &length, &end);
    // The message must not contain the text, because this may be a secret key.
    if (result != 0 || length != count || end != text.data() + text.size())
        throw std::runtime_error("expected a key or signature with " + std::to_string(count * 2) +
                                 " hexadecimal digits");
}

}  // namespace brawl::engine
