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

constexpr const char* holdersName = "token.holders";
constexpr size_t mostBelieved = 10'000;  // more than can be connected; a stranger gets as many tokens as they like
constexpr int variant = sodium_base64_VARIANT_URLSAFE_NO_PADDING;

std::string Encode(const unsigned char* bytes, size_t size) {
    std::string text(sodium_base64_encoded_len(size, variant), '\0');
    sodium_bin2base64(text.data(), text.size(), bytes, size, variant);
    text.pop_back();  // the closing zero
    return text;
}

std::vector<unsigned char> Decode(std::string_view text) {
    if (text.empty()) return {};
    std::vector<unsigned char> bytes(text.size());
    size_t size = 0;
    if (sodium_base642bin(bytes.data(), bytes.size(), text.data(), text.size(), nullptr, &size, nullptr, variant) != 0)
        size = 0;
    bytes.resize(size);
    return bytes;
}

std::vector<unsigned char> ReadKey(const std::filesystem::path& path, size_t size) {
    std::ifstream file(path);
    std::string text;
    file >> text;
    std::vector<unsigned char> key = Decode(text);
    if (key.size() != size) key.clear();
    return key;
}

void WriteKey(const std::filesystem::path& path, const std::vector<unsigned char>& key, unsigned rights) {
    engine::AtomicFile file(path, rights);
    file.Write(Encode(key.data(), key.size()) + "\n");
    file.Commit();
}

}  // namespace

TokenIssuer::TokenIssuer(const std::filesystem::path& folder) : holders(folder / holdersName) {
    if (sodium_init() < 0) throw std::runtime_error("no random numbers");
    const std::filesystem::path path = folder / "token.key", publicPath = folder / "token.pub";
    std::vector<unsigned char> publicKey(crypto_sign_PUBLICKEYBYTES);
    key = ReadKey(path, crypto_sign_SECRETKEYBYTES);
    if (key.empty() && std::filesystem::exists(path)) throw std::runtime_error(path.string() + " is damaged");
    if (key.empty()) {
        key.resize(crypto_sign_SECRETKEYBYTES);
        crypto_sign_keypair(publicKey.data(), key.data());
        WriteKey(path, key, 0600);
    }
    crypto_sign_ed25519_sk_to_pk(publicKey.data(), key.data());
    if (ReadKey(publicPath, publicKey.size()) != publicKey) WriteKey(publicPath, publicKey, 0644);
    std::filesystem::create_directories(holders);
}

std::string TokenIssuer::Sign(std::string_view text) const {
    unsigned char signature[crypto_sign_BYTES];
    crypto_sign_detached(signature, nullptr, reinterpret_cast<const unsigned char*>(text.data()), text.size(),
                         key.data());
    return Encode(signature, sizeof signature);
}

std::string TokenIssuer::Issue(const AccountClaim& claim) const {
    const std::string json =
        nlohmann::json{{"aid", claim.aid}, {"name", claim.name}, {"validUntil", claim.validUntil}}.dump();
    const std::string text = Encode(reinterpret_cast<const unsigned char*>(json.data()), json.size());
    return text + "." + Sign(text);
}

void TokenIssuer::SetHolder(const std::string& aid, bool isHolder) const {
    const std::filesystem::path file = holders / aid;
    if (!isHolder)
        std::filesystem::remove(file);
    else if (!std::filesystem::exists(file) && !std::ofstream(file))
        throw std::runtime_error(file.string() + " can't be written");
}

void TokenIssuer::SetHolders(const std::set<std::string>& aids) const {
    for (const auto& entry : std::filesystem::directory_iterator(holders))
        if (!aids.contains(entry.path().filename())) std::filesystem::remove(entry);
    for (const std::string& aid : aids) SetHolder(aid, true);
}

TokenReader::TokenReader(std::filesystem::path publicKey) : file(std::move(publicKey)) {}

std::optional<AccountClaim> TokenReader::Read(const std::string& token) {
    const std::filesystem::path holders = file.parent_path() / holdersName;
    auto claim = ReadSigned(token);
    if (claim && std::filesystem::exists(holders) && !std::filesystem::exists(holders / claim->aid)) claim.reset();
    return claim;
}

std::optional<AccountClaim> TokenReader::ReadSigned(const std::string& token) {
    const int64_t now =
        std::chrono::duration_cast<std::chrono::seconds>(std::chrono::system_clock::now().time_since_epoch()).count();
    if (const auto known = believed.find(token); known != believed.end() && now < known->second.validUntil)
        return known->second;
    const size_t dot = token.find('.');
    if (dot == std::string::npos) return {};
    if (key.empty()) key = ReadKey(file, crypto_sign_PUBLICKEYBYTES);
    const std::vector<unsigned char> signature = Decode(std::string_view(token).substr(dot + 1));
    if (key.empty() || signature.size() != crypto_sign_BYTES ||
        crypto_sign_verify_detached(signature.data(), reinterpret_cast<const unsigned char*>(token.data()), dot,
                                    key.data()) != 0)
        return {};
    const std::vector<unsigned char> text = Decode(std::string_view(token).substr(0, dot));
    const nlohmann::json json = engine::ReadJson(std::string(text.begin(), text.end()));
    const AccountClaim claim{json.at("aid"), json.at("name"), json.at("validUntil")};
    if (now >= claim.validUntil) return {};
    if (believed.size() >= mostBelieved) believed.clear();
    return believed[token] = claim;
}

}  // namespace brawl
