#pragma once

#include <cstdint>
#include <filesystem>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace brawl {

/// Whom a token speaks for, and how long.
struct AccountClaim {
    std::string aid;
    std::string name;
    int64_t validUntil = 0;  // seconds since 1970
};

/// Signs what others are to believe. The key is made at the first start and stays in its folder, readable by its owner
/// alone; "token.pub" beside it is what others need to check a token, and the folder "token.holders" has a file for
/// each account whose tokens still count.
class TokenIssuer {
public:
    explicit TokenIssuer(const std::filesystem::path& folder);

    std::string Issue(const AccountClaim& claim) const;
    std::string Sign(std::string_view text) const;

    /// Whether an account's tokens count from now on: they outlive its owner's leaving, and a block.
    void SetHolder(const std::string& aid, bool isHolder) const;
    /// Nobody else's do.
    void SetHolders(const std::set<std::string>& aids) const;

private:
    std::filesystem::path holders;
    std::vector<unsigned char> key;
};

/// Reads tokens by the issuer's public key, which may turn up later than the reader. Where no folder of holders lies
/// beside it, every token counts until it expires.
class TokenReader {
public:
    explicit TokenReader(std::filesystem::path publicKey);

    /// None when the token wasn't issued by that key, has expired, or counts no more.
    std::optional<AccountClaim> Read(const std::string& token);

private:
    std::optional<AccountClaim> ReadSigned(const std::string& token);

    std::filesystem::path file;
    std::vector<unsigned char> key;
    std::map<std::string, AccountClaim> believed;  // each request shows its token again, and checking one takes a while
};

}  // namespace brawl
