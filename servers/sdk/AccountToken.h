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

/// The content of a token: to which account it belongs, and how long it is valid.
struct AccountClaim {
    std::string aid;
    std::string name;
    int64_t validUntil = 0;  // seconds since 1970
};

/// Creates account tokens and signs them, so that other servers can check them without asking the account service. The
/// folder contains:
///
/// - "token.key", the private key. It is created at the first start, and only its owner can read it.
/// - "token.pub", the public key, with which `TokenVerifier` checks tokens.
/// - "token.holders", a folder with an empty file for each account whose tokens are accepted.
class TokenIssuer {
public:
    explicit TokenIssuer(const std::filesystem::path& folder);

    std::string IssueToken(const AccountClaim& claim) const;
    std::string Sign(std::string_view text) const;

    /// Sets whether the tokens of an account are accepted. If a user signs out or is blocked, the tokens are rejected
    /// even before they expire.
    void SetTokensAccepted(const std::string& accountId, bool isAccepted) const;
    /// Replaces the list of accepted accounts. The tokens of all other accounts are rejected.
    void SetAcceptedAccounts(const std::set<std::string>& accountIds) const;

private:
    std::filesystem::path acceptedFolder;
    std::vector<unsigned char> key;
};

/// Checks tokens with the issuer's public key. The file with the key may be created or replaced at any time. Tokens
/// that were signed with an earlier key are then no longer accepted.
///
/// A token is only accepted if the folder "token.holders" beside that file contains its account. If the folder doesn't
/// exist, every token is accepted until it expires.
class TokenVerifier {
public:
    explicit TokenVerifier(std::filesystem::path publicKeyFile);

    /// Returns the content of a token, or nothing if the token has a wrong signature, has expired or is no longer
    /// accepted.
    std::optional<AccountClaim> Verify(const std::string& token);

private:
    std::optional<AccountClaim> VerifySignature(const std::string& token);

    std::filesystem::path publicKeyFile;
    std::vector<unsigned char> publicKey;          // empty until it could be read
    std::map<std::string, AccountClaim> verified;  // tokens whose signature was checked with this key
};

}  // namespace brawl
