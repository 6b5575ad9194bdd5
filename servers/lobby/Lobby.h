#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "servers/lobby/LobbyChat.h"
#include "servers/lobby/LobbyPeople.h"
#include "servers/lobby/LobbySettings.h"
#include "servers/lobby/LobbyState.h"
#include "servers/lobby/LobbyTeams.h"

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

    /// Throws a refusal when the token isn't the account's, or has expired.
    void CheckToken(const std::string& aid, const std::string& token) const;

    /// Answers a request; throws a refusal.
    LobbyAnswer Answer(const std::string& aid, int32_t command, std::string_view payload);

    /// The account has a new connection: others see it online, and it hears what it missed. A client that logs in
    /// starts with empty lists and would drop the lines of people it doesn't know yet: it hears them a little later,
    /// with the answer to its first real question.
    std::vector<LobbyPush> Arrive(const std::string& aid, bool logsIn);
    std::vector<LobbyPush> Leave(const std::string& aid);

    /// The account has been sent this chat message, and all before it.
    void Delivered(const std::string& aid, int64_t chatMessage);

private:
    std::string Dispatch(const std::string& me, int32_t command, std::string_view payload);

    std::vector<LobbyAccount> accounts;
    LobbyState state;
    LobbyChat chat;
    LobbyTeams teams;
    LobbyPeople people;
};

}  // namespace brawl
