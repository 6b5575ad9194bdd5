#pragma once
#include <filesystem>
#include <string>

#include "servers/Database.h"
#include "servers/sdk/AccountToken.h"

namespace brawl {

/// The database of accounts and orders, "accounts.db". The administrator can change it while the service runs.
class Accounts : public Database {
public:
    /// Opens the database. The first time, imports the accounts from "state.json", where older versions stored them.
    explicit Accounts(const std::filesystem::path& folder);

    /// Signs an account in or out. The account's tokens are only accepted while it is signed in.
    void SetSignedIn(const std::string& aid, bool isSignedIn);

    // For the administrator of the server. `account` is an id, or a name if only one account has it.

    void SetBlocked(const std::string& account, bool isBlocked);
    /// Gives the former account to the player who uses the present one. They get it when they sign in again.
    void TransferAccount(const std::string& former, const std::string& present);

    const TokenIssuer issuer;

private:
    void ImportAccounts(const std::filesystem::path& state);
    std::string FindAccountId(const std::string& account);
};

}  // namespace brawl
