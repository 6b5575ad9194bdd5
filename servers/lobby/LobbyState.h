#pragma once

#include <cstdint>
#include <map>
#include <stdexcept>
#include <string>
#include <utility>
#include <vector>

#include "game/lobby/transport/PelLobbyCommands.h"
#include "servers/lobby/LobbyDatabase.h"

namespace google::protobuf {
class Message;
}

namespace brawl {

/// An exception that refuses a request. The client receives the error code and the text.
struct LobbyRefusal : std::runtime_error {
    LobbyRefusal(Tovakit::PelLobbyErrorCode code, const std::string& text);
    Tovakit::PelLobbyErrorCode code;
};

/// A message that the lobby sends to an account without a request.
struct LobbyPush {
    std::string aid;
    Tovakit::PelLobbyCmdMethod method;
    std::string payload;
    /// The number of the chat message in `payload`, or 0. `Lobby::OnChatMessageSent` must be called when a chat message
    /// has been sent.
    int64_t chatMessageNumber = 0;
};

using AccountIds = std::vector<std::string>;

/// Data that all parts of the lobby share: the database, the accounts that are online, and the messages for them.
class LobbyState {
public:
    static constexpr int kMaxPageSize = 50;

    explicit LobbyState(const std::string& databaseFile);

    /// Adds a message for an account to `pushes` if the account is online.
    void AddPush(const std::string& accountId, Tovakit::PelLobbyCmdMethod method,
                 const google::protobuf::Message& message);
    bool UserExists(const std::string& accountId);
    AccountIds QueryAccountIds(const std::string& statement, const std::vector<LobbyDatabase::Value>& arguments);

    /// Returns the time in milliseconds since 1970.
    static int64_t Now();

    /// Returns the number in an id such as "t12", or 0 if the id is invalid. Valid ids have numbers above 0.
    static int64_t ParseId(char prefix, const std::string& id);
    static std::string FormatId(char prefix, int64_t number);

    /// Returns one page of a list, and the cursor of the next page. The cursor is -1 if there is no next page.
    static std::pair<std::vector<std::string>, int32_t> GetPage(const std::vector<std::string>& all, int32_t cursor,
                                                                int32_t limit);

    LobbyDatabase database;
    std::map<std::string, int64_t> online;  // accounts that are online, with the times of their logins
    std::vector<LobbyPush> pushes;          // messages that the current request causes
};

}  // namespace brawl
