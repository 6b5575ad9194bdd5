#include "engine/assets/Signature.h"

#include <sodium.h>

#include <algorithm>
#include <stdexcept>

namespace brawl::engine {

namespace {

constexpr std::string_view kLine = "signature ";

[[maybe_unused]] const int kReady = sodium_init();  // selects the fastest implementation for this processor

const unsigned char* Raw(std::string_view text) { return reinterpret_cast<const unsigned char*>(text.data()); }

}  // namespace

PublicKey PublicHalf(const SecretKey& key) {
    PublicKey half;
    std::copy(key.end() - half.size(), key.end(), half.begin());
    return half;
}

std::string Sign(std::string text, const SecretKey& key) {
    if (!text.ends_with('\n')) text += '\n';
    unsigned char signature[crypto_sign_BYTES];
    crypto_sign_detached(signature, nullptr, Raw(text), text.size(), key.data());
    return text.append(kLine) + ToHex(signature, sizeof signature) + "\n";
}

std::string_view CheckSignature(std::string_view text, const PublicKey& key) {
    size_t line = text.rfind(kLine);
    if (line == std::string_view::npos || line == 0 || text[line - 1] != '\n')
        throw std::runtime_error("it is not signed");
    std::string_view digits = text.substr(line + kLine.size());
    while (digits.ends_with('\n') || digits.ends_with('\r')) digits.remove_suffix(1);

    unsigned char signature[crypto_sign_BYTES];
    FromHex(digits, signature, sizeof signature);
    text = text.substr(0, line);
    if (crypto_sign_verify_detached(signature, Raw(text), text.size(), key.data()) != 0)
        throw std::runtime_error("its signature is wrong");
    return text;
}

std::string Sha256(std::string_view bytes) {
    unsigned char hash[crypto_hash_sha256_BYTES];
    crypto_hash_sha256(hash, Raw(bytes), bytes.size());
    return ToHex(hash, sizeof hash);
}

std::string ToHex(const unsigned char* bytes, size_t count) {
    std::string text(count * 2 + 1, '\0');
    sodium_bin2hex(text.data(), text.size(), bytes, count);
    text.pop_back();
    return text;
}

void FromHex(std::string_view text, unsigned char* bytes, size_t count) {
    size_t length = 0;
    const char* end = nullptr;
    int result = sodium_hex2bin(bytes, count, text.data(), text.size(), nullptr, &length, &end);
    if (result != 0 || length != count || end != text.data() + text.size())
        throw std::runtime_error("'" + std::string(text) + "' is no key, hash or signature");
}

}  // namespace brawl::engine
