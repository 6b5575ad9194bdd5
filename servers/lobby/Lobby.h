#pragma once

#include <cstdint>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "servers/lobby/LobbyChat.h"
#include "servers/lobby/LobbyPeople.h"
#include "servers/lobby/LobbySettings.h"
#include "servers/lobby/LobbyState.h"
#include "servers/lobby/LobbyTeams.h"
#include "servers/sdk/AccountToken.h"

namespace brawl {

struct LobbyAnswer {
    std::string payload;
    std::vector<LobbyPush> pushes;  // to be sent after the answer
};

/// The rules of the lobby: what each request does, and who hears of it. Knows nothing of connections.
/// Whatever a request says about its sender is ignored: the caller is who the checked token says.
/// An answer that was given is in the database. Not safe for several threads at once.
class Lobby {
public:
    explicit Lobby(const LobbySettings& settings);

    /// Throws a refusal when the token isn't the account's, or has expired. Accounts that another service vouches for
    /// become known here.
    void CheckToken(const std::string& aid, const std::string& token);

    /// Answers a request; throws a refusal.
    LobbyAnswer Answer(const std::string& aid, int32_t command, std::string_view payload);

    /// The account has a new connection, and others see it online.
    std::vector<LobbyPush> Arrive(const std::string& aid);
    std::vector<LobbyPush> Leave(const std::string& aid);

    /// The account's connection has taken this chat message. Returns what is to follow it.
    std::vector<LobbyPush> Sent(const std::string& aid, int64_t chatMessage);

private:
    std::string Dispatch(const std::string& me, int32_t command, std::string_view payload);
    void Welcome(const std::string& aid, int32_t command);

    std::vector<LobbyAccount> accounts;
    TokenReader tokens;
    std::set<std::string> newcomers;  // logged in, and know nobody yet
    LobbyState state;
    LobbyChat chat;
    LobbyTeams teams;
    LobbyPeople people;
};

}  // namespace brawl
