/*
 * Stores accounts and orders in SQLite and keeps the token issuer's files in step with the column
 * `signedIn`. The constructor imports an old state file if there is one, then rebuilds those files
 * from the database. Later changes go through `SetSignedIn`, which updates the column and the file
 * together. The administrator's functions first resolve an id or name, then make their changes in
 * one transaction.
 */
#include "servers/sdk/Accounts.h"

#include <fstream>
#include <iterator>
#include <set>
#include <stdexcept>

namespace brawl {

// These statements run at every start, so each must tolerate that its table or index exists. The
// index `without_own_secret` contains only rows with `hasOwnSecret` = 0, which `SdkService` reads
// in order of `number` to find older accounts.
Accounts::Accounts(const std::filesystem::path& folder)
    : Database(folder / "accounts.db", R"(
CREATE TABLE IF NOT EXISTS accounts (number INTEGER PRIMARY KEY, aid TEXT UNIQUE, name TEXT, device TEXT DEFAULT '',
    hasOwnSecret INTEGER DEFAULT 0, signedIn INTEGER DEFAULT 0, seen INTEGER DEFAULT 0, blocked INTEGER DEFAULT 0,
    profile TEXT DEFAULT '{}', scores TEXT DEFAULT '{}');
CREATE INDEX IF NOT EXISTS devices ON accounts (device);
CREATE INDEX IF NOT EXISTS last_seen ON accounts (seen);
CREATE INDEX IF NOT EXISTS without_own_secret ON accounts (number) WHERE hasOwnSecret = 0;
CREATE TABLE IF NOT EXISTS orders (id TEXT PRIMARY KEY, aid TEXT, since INTEGER, record TEXT);
CREATE INDEX IF NOT EXISTS orders_by_age ON orders (since);
)"),
      issuer(folder) {
    // The import has to come before the query below, or imported accounts that are signed in would
    // get no file.
    if (const std::filesystem::path state = folder / "state.json"; std::filesystem::exists(state))
        ImportAccounts(state);
    // Spans the query and the file changes. It needs no Commit, because nothing is written to the
    // database.
    const Transaction lock(*this);
    std::set<std::string> signedIn;
    for (const Row& row : Run("SELECT aid FROM accounts WHERE signedIn")) signedIn.insert(row.Text(0));
    issuer.SetAcceptedAccounts(signedIn);
}

/// Imports the accounts from the file of an older version, then renames the file. If the service is stopped in between,
/// the next start repeats the import and ignores accounts that are already in the database.
void Accounts::ImportAccounts(const std::filesystem::path& stateFile) {
    std::ifstream file(stateFile);
    const std::string text(std::istreambuf_iterator<char>(file), {});
    // An empty file also counts as damaged, because empty text isn't valid JSON. The file keeps
    // its name, so the next start tries again.
    if (Run("SELECT json_valid(?)", {text}).at(0).Number(0) == 0)
        throw std::runtime_error(stateFile.string() + " is damaged; restore it from a backup");
    try {
        Transaction transaction(*this);
        // A blocked account is imported as signed out: with `staysIn` 1 and `blocked` 1, the
        // result is 1 AND NOT 1 = 0. Missing fields get defaults, except the name, which becomes
        // null. Ignoring duplicates relies on `aid` being unique.
        Run("INSERT OR IGNORE INTO accounts (aid, name, device, hasOwnSecret, signedIn, seen, blocked, profile, scores)"
            " SELECT key, value ->> 'name', ifnull(value ->> 'device', ''), ifnull(value ->> 'hasOwnSecret', 0),"
            " ifnull(value ->> 'staysIn', 0) AND NOT ifnull(value ->> 'blocked', 0), ifnull(value ->> 'inGameSince', "
            "0),"
            " ifnull(value ->> 'blocked', 0), ifnull(value ->> 'profile', '{}'), ifnull(value ->> 'scores', '{}')"
            " FROM json_each(?, '$.accounts')",
            {text});
        transaction.Commit();
    } catch (const std::runtime_error& problem) {
        throw std::runtime_error("can't import " + stateFile.string() + ": " + problem.what());
    }
    using std::filesystem::perms;
    // The renamed file still contains the account data, so access is restricted before the rename.
    std::filesystem::permissions(stateFile, perms::owner_read | perms::owner_write);
    std::filesystem::rename(stateFile, stateFile.string() + ".taken-over");
}

// If the update throws, the file stays as it was. There is no transaction here, because
// `SetBlocked` and `RestoreAccount` call this inside their own.
void Accounts::SetSignedIn(const std::string& accountId, bool isSignedIn) {
    Run("UPDATE accounts SET signedIn = ? WHERE aid = ?", {int64_t{isSignedIn}, accountId});
    issuer.SetTokensAccepted(accountId, isSignedIn);
}

// An exact id wins over a name, so an account named like another's id can't be chosen by mistake.
// If several accounts share a name, the error lists them by latest sign-in instead of picking one.
std::string Accounts::FindAccountId(const std::string& accountIdOrName) {
    if (!Run("SELECT 1 FROM accounts WHERE aid = ?", {accountIdOrName}).empty()) return accountIdOrName;
    // `seen` is in milliseconds, but SQLite expects seconds: 90000 becomes 90.
    const std::vector<Row> found =
        Run("SELECT aid, datetime(seen / 1000, 'unixepoch', 'localtime') FROM accounts WHERE fold(name) = fold(?)"
            " ORDER BY seen DESC",
            {accountIdOrName});
    if (found.empty())
        throw std::runtime_error("no account has the id or name " + accountIdOrName +
                                 "; the id is shown on the player's page in the lobby");
    if (found.size() == 1) return found[0].Text(0);
    std::string message = "several accounts have the name " + accountIdOrName + "; use one of these ids:";
    for (const Row& row : found) message += "\n" + row.Text(0) + ", last sign-in " + row.Text(1);
    throw std::runtime_error(message);
}

// Signing in checks `blocked`, but tokens already issued don't contain it, so blocking must also
// sign the account out. Unblocking doesn't sign it in again; the player has to do that.
void Accounts::SetBlocked(const std::string& accountIdOrName, bool isBlocked) {
    Transaction transaction(*this);
    const std::string aid = FindAccountId(accountIdOrName);
    Run("UPDATE accounts SET blocked = ? WHERE aid = ?", {int64_t{isBlocked}, aid});
    if (isBlocked) SetSignedIn(aid, false);
    transaction.Commit();
}

// Moves only the link to the device; names, profiles and scores stay where they are. If the lost
// account g1 has device X and the current account g2 has Y, then g1 ends with Y and g2 with none,
// so the next sign-in from Y finds g1.
void Accounts::RestoreAccount(const std::string& lostAccountIdOrName, const std::string& currentAccountIdOrName) {
    Transaction transaction(*this);
    const std::string lostAid = FindAccountId(lostAccountIdOrName), currentAid = FindAccountId(currentAccountIdOrName);
    const Row owner = Run("SELECT device, hasOwnSecret FROM accounts WHERE aid = ?", {currentAid}).at(0);
    if (owner.Text(0).empty())
        throw std::runtime_error("no player uses the account " + currentAccountIdOrName +
                                 " now. Give the id of the account that the player uses at the moment");
    // Clearing comes first, so that two accounts never share the device. If both arguments mean
    // the same account, this order also lets it keep its device.
    Run("UPDATE accounts SET device = '' WHERE aid = ?", {currentAid});
    Run("UPDATE accounts SET device = ?, hasOwnSecret = ? WHERE aid = ?", {owner.values[0], owner.values[1], lostAid});
    // Tokens of both accounts are rejected from now on, so the player has to sign in again and
    // gets the restored account.
    for (const std::string& aid : {currentAid, lostAid}) SetSignedIn(aid, false);
    transaction.Commit();
}

}  // namespace brawl
