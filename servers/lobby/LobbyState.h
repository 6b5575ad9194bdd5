#pragma once

#include <cstdint>
#include <set>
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

/// A request that the lobby refuses as a whole, with the code that the client is told.
struct LobbyRefusal : std::runtime_error {
    LobbyRefusal(Tovakit::PelLobbyErrorCode code, const std::string& why);
    Tovakit::PelLobbyErrorCode code;
};

/// Something that an account is told without having asked.
struct LobbyPush {
    std::string aid;
    Tovakit::PelLobbyCmdMethod method;
    std::string payload;
    int64_t chatMessage = 0;  // to be reported to Lobby::Sent once it has left
};

using LobbyAids = std::vector<std::string>;

/// What all parts of the lobby work on: its memory, who is online, and what they are about to be told.
class LobbyState {
public:
    static constexpr int largestPage = 50;

    explicit LobbyState(const std::string& databaseFile);

    void Push(const std::string& aid, Tovakit::PelLobbyCmdMethod method, const google::protobuf::Message& message);
    bool Exists(const std::string& aid);
    LobbyAids AskAids(const std::string& statement, const std::vector<LobbyDatabase::Value>& arguments);

    /// Milliseconds since 1970.
    static int64_t Now();

    /// The number in an id like "t12"; 0, which names nothing, for anything else.
    static int64_t ReadId(char letter, const std::string& id);
    static std::string WriteId(char letter, int64_t number);

    /// One page of a list, with the cursor of the next one; -1 after the last.
    static std::pair<std::vector<std::string>, int32_t> Page(const std::vector<std::string>& all, int32_t cursor,
                                                             int32_t limit);

    LobbyDatabase database;
    std::set<std::string> online;
    std::vector<LobbyPush> pushes;  // of the request being answered
};

}  // namespace brawl
