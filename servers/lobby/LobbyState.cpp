/*
 * Implements the helpers that the lobby's parts share: queueing messages for accounts, querying
 * account ids, converting between numbers and prefixed ids, and cutting lists into pages.
 */
#include "servers/lobby/LobbyState.h"

#include <google/protobuf/message.h>

#include <algorithm>
#include <chrono>

namespace brawl {

LobbyRefusal::LobbyRefusal(Tovakit::PelLobbyErrorCode code, const std::string& text)
    : runtime_error(text), code(code) {}

LobbyState::LobbyState(const std::string& databaseFile) : database(databaseFile) {}

void LobbyState::AddPush(const std::string& accountId, Tovakit::PelLobbyCmdMethod method,
                         const google::protobuf::Message& message) {
    // The message is serialized here, so later changes to it have no effect. For an offline
    // account it is dropped, not kept until the next login.
    if (online.contains(accountId)) pushes.push_back({accountId, method, message.SerializeAsString()});
}

bool LobbyState::UserExists(const std::string& accountId) {
    return !database.Run("SELECT 1 FROM users WHERE aid = ?", {accountId}).empty();
}

AccountIds LobbyState::QueryAccountIds(const std::string& statement,
                                       const std::vector<LobbyDatabase::Value>& arguments) {
    AccountIds aids;
    // Uses only the first column, so the statement must select the account id first.
    for (const auto& row : database.Run(statement, arguments)) aids.push_back(row.Text(0));
    return aids;
}

int64_t LobbyState::Now() {
    return std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::system_clock::now().time_since_epoch())
        .count();
}

int64_t LobbyState::ParseId(char prefix, const std::string& id) {
    // Allows at most 17 digits after the prefix, so the number can't overflow. Random team numbers
    // have up to 56 bits, which just fits.
    if (id.size() < 2 || id.size() > 18 || id[0] != prefix) return 0;
    int64_t number = 0;
    for (char digit : id.substr(1)) {
        if (digit < '0' || digit > '9') return 0;
        number = number * 10 + (digit - '0');
    }
    return number;
}

std::string LobbyState::FormatId(char prefix, int64_t number) { return prefix + std::to_string(number); }

std::pair<std::vector<std::string>, int32_t> LobbyState::GetPage(const std::vector<std::string>& all, int32_t cursor,
                                                                 int32_t limit) {
    const size_t first = std::min<size_t>(std::max(cursor, 0), all.size());
    // With 120 entries, cursor 0 and limit 80, the page holds entries 0 to 49 and the next cursor
    // is 50.
    const size_t last = std::min<size_t>(first + std::clamp(limit, 1, kMaxPageSize), all.size());
    return {{all.begin() + first, all.begin() + last}, last < all.size() ? static_cast<int32_t>(last) : -1};
}

}  // namespace brawl
