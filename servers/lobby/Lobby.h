#pragma once

#include <cstdint>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "servers/lobby/LobbyChat.h"
#include "servers/lobby/LobbySettings.h"
#include "servers/lobby/LobbyState.h"
#include "servers/lobby/LobbyTeams.h"
#include "servers/lobby/LobbyUsers.h"
#include "servers/sdk/AccountToken.h"

namespace brawl {

struct LobbyAnswer {
    std::string payload;
    std::vector<LobbyPush> pushes;  // to be sent after the answer
};

/// Answers the requests of the lobby's clients and decides which messages other users receive. `LobbyServer` manages
/// the connections. The sender of a request is always the account whose token was checked, even if the request contains
/// another id. All changes are saved in the database before the answer is returned. This class isn't thread-safe.
class Lobby {
public:
    explicit Lobby(const LobbySettings& settings);

    /// Throws LobbyRefusal if the token doesn't belong to the account or has expired. Accounts of the account service
    /// are added to the lobby when they send their first request.
    void CheckTokenAndAddUser(const std::string& accountId, const std::string& token);

    /// Executes a command of an account and returns the answer. Throws LobbyRefusal if the client must get an error
    /// instead.
    LobbyAnswer ExecuteCommand(const std::string& accountId, int32_t command, std::string_view payload);

    /// Called when an account has a new connection. Returns the messages that must be sent now, for example to tell its
    /// followers that it is online.
    std::vector<LobbyPush> SetOnline(const std::string& accountId);
    std::vector<LobbyPush> SetOffline(const std::string& accountId);

    /// Called when a chat message has been written to the account's connection. Returns the next chat messages for this
    /// account.
    std::vector<LobbyPush> OnChatMessageSent(const std::string& accountId, int64_t messageNumber);

private:
    std::string DispatchCommand(const std::string& callerId, int32_t command, std::string_view payload);
    void SendMissedMessagesIfClientIsReady(const std::string& accountId, int32_t lastCommand);

    std::vector<LobbyAccount> accounts;
    TokenVerifier tokenVerifier;
    std::set<std::string> newLogins;  // accounts that have logged in, but haven't received missed messages yet
    LobbyState state;
    LobbyChat chat;
    LobbyTeams teams;
    LobbyUsers users;
};

}  // namespace brawl
