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

/// Handles the requests of the lobby's clients and decides which other users are notified. It doesn't know the
/// connections, see `LobbyServer`. The sender of a request is the account whose token was checked, whatever the request
/// itself says. Changes are in the database before the answer is returned. Not thread-safe.
class Lobby {
public:
    explicit Lobby(const LobbySettings& settings);

    /// Throws LobbyRefusal if the token doesn't belong to the account or has expired. Adds accounts of the account
    /// service to the lobby when they send their first request.
    void CheckToken(const std::string& aid, const std::string& token);

    /// Handles a request. Throws LobbyRefusal if the whole request is refused.
    LobbyAnswer HandleRequest(const std::string& aid, int32_t command, std::string_view payload);

    /// Called when an account has a new connection. Returns the messages that tell other users that it is online.
    std::vector<LobbyPush> SetOnline(const std::string& aid);
    std::vector<LobbyPush> SetOffline(const std::string& aid);

    /// Called when a chat message has been written to the account's connection. Returns the next chat messages.
    std::vector<LobbyPush> OnChatMessageSent(const std::string& aid, int64_t chatMessage);

private:
    std::string Dispatch(const std::string& caller, int32_t command, std::string_view payload);
    void SendMissedChanges(const std::string& aid, int32_t command);

    std::vector<LobbyAccount> accounts;
    TokenVerifier tokenVerifier;
    std::set<std::string> newLogins;  // accounts whose client hasn't loaded its lists yet
    LobbyState state;
    LobbyChat chat;
    LobbyTeams teams;
    LobbyUsers users;
};

}  // namespace brawl
