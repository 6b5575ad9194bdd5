#include <google/protobuf/stubs/logging.h>
#include <sqlite3.h>

#include <array>

#include "game/lobby/messages/LobbyMessage.h"
#include "servers/lobby/Lobby.h"
#include "tests/fuzz/HostileInput.h"

namespace brawl {

namespace {

int64_t lastNumber;

/// Replaces the SQL function random(), with which the lobby chooses the ids of teams. The fuzzer can't guess a random
/// id, so its inputs would never refer to an existing team.
void ReturnNextNumber(sqlite3_context* context, int, sqlite3_value**) { sqlite3_result_int64(context, ++lastNumber); }

}  // namespace

/// Sends requests of three players to the lobby. Each request consists of 1 byte for the player, 1 byte for the
/// command, 2 bytes for the length of the payload, and the payload. With command 0, the player reconnects.
void TestLobbyServer(std::string_view clientRequests) {
    static const bool isLogDisabled = (google::protobuf::SetLogHandler(nullptr), true);
    LobbySettings settings;
    settings.database = ":memory:";
    settings.accounts = {{"g4", "token", "Dara"}};  // stays offline
    const std::array<std::string, 3> accountIds{"g1", "g2", "g3"};
    for (const std::string& aid : accountIds) settings.accounts.push_back({aid, "token", "Player " + aid});
    Lobby lobby(settings);
    lastNumber = 0;
    sqlite3_create_function(lobby.state.database.database, "random", 0, SQLITE_UTF8, nullptr, ReturnNextNumber, nullptr,
                            nullptr);
    for (const std::string& aid : accountIds) lobby.SetOnline(aid);
    size_t sentBytes = 0;
    for (size_t start = 0; start + 4 <= clientRequests.size();) {
        auto byte = [&](size_t offset) { return static_cast<uint8_t>(clientRequests[start + offset]); };
        const std::string& aid = accountIds[byte(0) % accountIds.size()];
        const std::string_view payload = clientRequests.substr(start + 4, byte(2) * 256 + byte(3));
        try {
            if (byte(1) == 0) lobby.SetOffline(aid), lobby.SetOnline(aid);
            const LobbyAnswer answer = lobby.ExecuteCommand(aid, byte(1), payload);
            sentBytes += answer.payload.size();
            for (const LobbyPush& push : answer.pushes) {
                sentBytes += push.payload.size();
                if (push.chatMessageNumber != 0) lobby.OnChatMessageSent(push.aid, push.chatMessageNumber);
            }
        } catch (const LobbyRefusal&) {
        }
        start += 4 + payload.size();
    }
    AbortUnless(sentBytes <= clientRequests.size() * 3000 + 100'000, "the answers are much longer than the requests",
                sentBytes);
}

}  // namespace brawl
