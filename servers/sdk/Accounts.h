#pragma once
#include <filesystem>
#include <string>

#include "servers/Database.h"
#include "servers/sdk/AccountToken.h"

namespace brawl {

/// The database of accounts and orders, "accounts.db". The administrator can change it while the service runs.
class Accounts : public Database {
public:
    /// Opens the database. If the folder contains "state.json", imports the accounts that an older version has stored
    /// there.
    explicit Accounts(const std::filesystem::path& folder);

    /// Signs an account in or out. The account's tokens are only accepted while it is signed in.
    void SetSignedIn(const std::string& accountId, bool isSignedIn);

    // These functions are for the administrator of the server. An account can be given by its id, or by its name if no
    // other account has the same name.

    void SetBlocked(const std::string& accountIdOrName, bool isBlocked);
    /// Gives a lost account back to the player who now uses another one. The player gets it at the next sign-in.
    void RestoreAccount(const std::string& lostAccountIdOrName, const std::string& currentAccountIdOrName);

    const TokenIssuer issuer;

private:
    void ImportAccounts(const std::filesystem::path& stateFile);
    std::string FindAccountId(const std::string& accountIdOrName);
};

}  // namespace brawl
