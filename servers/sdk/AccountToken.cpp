/*
 * Signs account claims with an Ed25519 key and checks them with only the public half. A token is
 * the claim as JSON and its signature, both in Base64 and joined by a dot. The two classes share
 * no memory, only a folder: the issuer writes the public key and one file per accepted account
 * there, and the verifier looks at them again on each call. A token must therefore pass the
 * signature, the expiry time and the file check.
 */
#include "servers/sdk/AccountToken.h"

#include <sodium.h>

#include <chrono>
#include <fstream>
#include <iterator>
#include <nlohmann/json.hpp>
#include <stdexcept>
#include <utility>

#include "engine/store/AtomicFile.h"
#include "engine/store/Json.h"

namespace brawl {

namespace {

constexpr const char* kAcceptedFolderName = "token.holders";
constexpr size_t kMaxVerified = 10'000;  // limits the memory; higher than the possible number of clients
constexpr int kBase64Variant = sodium_base64_VARIANT_URLSAFE_NO_PADDING;

// The size from libsodium includes a terminating null: a signature of 64 bytes gives 87, of which
// 86 characters remain.
std::string Encode(const unsigned char* bytes, size_t size) {
    std::string text(sodium_base64_encoded_len(size, kBase64Variant), '\0');
    sodium_bin2base64(text.data(), text.size(), bytes, size, kBase64Variant);
    text.pop_back();  // the terminating null character
    return text;
}

// Returns nothing for malformed text. As the end pointer is null, libsodium also fails if
// characters are left over. The buffer is as long as the text, which is enough because four
// characters hold only three bytes.
std::vector<unsigned char> Decode(std::string_view text) {
    if (text.empty()) return {};
    std::vector<unsigned char> bytes(text.size());
    size_t size = 0;
    if (sodium_base642bin(bytes.data(), bytes.size(), text.data(), text.size(), nullptr, &size, nullptr,
                          kBase64Variant) != 0)
        size = 0;
    bytes.resize(size);
    return bytes;
}

// A missing file, an unreadable one and a key of the wrong length all give an empty result, so
// callers must tell these cases apart themselves. Reading with >> drops the line break that
// `WriteKey` adds.
std::vector<unsigned char> ReadKey(const std::filesystem::path& path, size_t size) {
    std::ifstream file(path);
    std::string text;
    file >> text;
    std::vector<unsigned char> key = Decode(text);
    if (key.size() != size) key.clear();
    return key;
}

void WriteKey(const std::filesystem::path& path, const std::vector<unsigned char>& key, unsigned permissions) {
    engine::AtomicFile file(path, permissions);
    file.Write(Encode(key.data(), key.size()) + "\n");
    file.Commit();
}

}  // namespace

TokenIssuer::TokenIssuer(const std::filesystem::path& folder) : acceptedFolder(folder / kAcceptedFolderName) {
    if (sodium_init() < 0) throw std::runtime_error("can't initialize libsodium");
    const std::filesystem::path path = folder / "token.key", publicPath = folder / "token.pub";
    std::vector<unsigned char> publicKey(crypto_sign_PUBLICKEYBYTES);
    key = ReadKey(path, crypto_sign_SECRETKEYBYTES);
    // Only a missing file may lead to a new key. Replacing a key that exists but can't be read
    // would invalidate all tokens signed with it.
    if (key.empty() && std::filesystem::exists(path))
        throw std::runtime_error(path.string() +
                                 " is damaged; restore it from a backup, or delete it to create a new key");
    if (key.empty()) {
        key.resize(crypto_sign_SECRETKEYBYTES);
        crypto_sign_keypair(publicKey.data(), key.data());
        WriteKey(path, key, 0600);
    }
    // The public key is derived from the private one even if that was loaded, so a lost or
    // differing "token.pub" is repaired at each start. A correct file isn't rewritten.
    crypto_sign_ed25519_sk_to_pk(publicKey.data(), key.data());
    if (ReadKey(publicPath, publicKey.size()) != publicKey) WriteKey(publicPath, publicKey, 0644);
    // Verifiers skip the account check while this folder is missing, so it has to exist even if no
    // account is signed in.
    std::filesystem::create_directories(acceptedFolder);
}

std::string TokenIssuer::Sign(std::string_view text) const {
    unsigned char signature[crypto_sign_BYTES];
    crypto_sign_detached(signature, nullptr, reinterpret_cast<const unsigned char*>(text.data()), text.size(),
                         key.data());
    return Encode(signature, sizeof signature);
}

// The signature covers the encoded text, not the JSON. The verifier can thus check the exact
// characters it received before it parses anything.
std::string TokenIssuer::IssueToken(const AccountClaim& claim) const {
    const std::string json =
        nlohmann::json{{"aid", claim.aid}, {"name", claim.name}, {"validUntil", claim.validUntil}}.dump();
    const std::string text = Encode(reinterpret_cast<const unsigned char*>(json.data()), json.size());
    return text + "." + Sign(text);
}

// Repeated calls do no harm: removing a missing file isn't an error, and an existing file is left
// alone.
void TokenIssuer::SetTokensAccepted(const std::string& accountId, bool isAccepted) const {
    const std::filesystem::path file = acceptedFolder / accountId;
    if (!isAccepted)
        std::filesystem::remove(file);
    else if (!std::filesystem::exists(file) && !std::ofstream(file))
        throw std::runtime_error("can't write " + file.string());
}

// Accounts that stay accepted keep their files throughout, so their tokens aren't rejected in the
// meantime.
void TokenIssuer::SetAcceptedAccounts(const std::set<std::string>& accountIds) const {
    for (const auto& entry : std::filesystem::directory_iterator(acceptedFolder))
        if (!accountIds.contains(entry.path().filename())) std::filesystem::remove(entry);
    for (const std::string& aid : accountIds) SetTokensAccepted(aid, true);
}

TokenVerifier::TokenVerifier(std::filesystem::path publicKeyFile) : publicKeyFile(std::move(publicKeyFile)) {}

// The folder is checked outside the cache of `VerifySignature`, so a sign-out also affects tokens
// that were verified before. The account id becomes part of a path only after its signature was
// checked.
std::optional<AccountClaim> TokenVerifier::Verify(const std::string& token) {
    const std::filesystem::path acceptedFolder = publicKeyFile.parent_path() / kAcceptedFolderName;
    auto claim = VerifySignature(token);
    if (claim && std::filesystem::exists(acceptedFolder) && !std::filesystem::exists(acceptedFolder / claim->aid))
        claim.reset();
    return claim;
}

// Changes `publicKey` and `verified` without a lock, so calls on one object must not overlap.
// `SdkService` holds its mutex for this.
std::optional<AccountClaim> TokenVerifier::VerifySignature(const std::string& token) {
    // Read the key each time, because the account service may have been restarted with another one. If the file can't
    // be read, for example because too many files are open, the last key stays valid.
    const std::vector<unsigned char> currentKey = ReadKey(publicKeyFile, crypto_sign_PUBLICKEYBYTES);
    if (!currentKey.empty() && currentKey != publicKey) {
        publicKey = currentKey;
        verified.clear();
    }
    const int64_t now =
        std::chrono::duration_cast<std::chrono::seconds>(std::chrono::system_clock::now().time_since_epoch()).count();
    // The whole token is the key, so the same claim with another signature isn't found. A token
    // with `validUntil` 1000 is accepted at second 999, but not at 1000; then it falls through to
    // the full check, which refuses it.
    if (const auto known = verified.find(token); known != verified.end() && now < known->second.validUntil)
        return known->second;
    const size_t dot = token.find('.');
    if (dot == std::string::npos) return {};
    const std::vector<unsigned char> signature = Decode(std::string_view(token).substr(dot + 1));
    // The length is checked first because libsodium reads a full signature from the pointer. `dot`
    // is also the length of the signed text before it.
    if (publicKey.empty() || signature.size() != crypto_sign_BYTES ||
        crypto_sign_verify_detached(signature.data(), reinterpret_cast<const unsigned char*>(token.data()), dot,
                                    publicKey.data()) != 0)
        return {};
    const std::vector<unsigned char> text = Decode(std::string_view(token).substr(0, dot));
    const nlohmann::json json = engine::ReadJson(std::string(text.begin(), text.end()));
    const AccountClaim claim{json.at("aid"), json.at("name"), json.at("validUntil")};
    if (now >= claim.validUntil) return {};
    // Dropping all entries loses nothing but time, since each token can be verified again.
    if (verified.size() >= kMaxVerified) verified.clear();
    return verified[token] = claim;
}

}  // namespace brawl
