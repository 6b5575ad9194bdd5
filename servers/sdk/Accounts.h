#pragma once
#include <filesystem>
#include <string>

#include "servers/Database.h"
#include "servers/sdk/AccountToken.h"

namespace brawl {

/// Who has an account, and what they ordered: "accounts.db". Whoever runs the service may change it meanwhile.
class Accounts : public Database {
public:
    /// Takes over the accounts that older versions kept in "state.json", once.
    explicit Accounts(const std::filesystem::path& folder);

    /// Tokens count only while their owner is signed in.
    void SetSignedIn(const std::string& aid, bool isSignedIn);

    // For whoever runs the service, who names an account by its id, or by its name if nobody else has it.

    void SetBlocked(const std::string& account, bool isBlocked);
    /// Whoever plays with the present account has the former one as soon as they sign in again.
    void GiveBack(const std::string& former, const std::string& present);

    const TokenIssuer issuer;

private:
    void TakeOver(const std::filesystem::path& state);
    std::string Find(const std::string& account);
};

}  // namespace brawl
