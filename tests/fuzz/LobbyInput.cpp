#include <google/protobuf/stubs/logging.h>
#include <sqlite3.h>

#include <array>

#include "game/lobby/messages/LobbyMessage.h"
#include "servers/lobby/Lobby.h"
#include "tests/fuzz/HostileInput.h"

namespace brawl {

namespace {

int64_t counted;

/// Takes the place of chance: nobody guesses the number of a team, so that no input would ever get into one.
void Count(sqlite3_context* context, int, sqlite3_value**) { sqlite3_result_int64(context, ++counted); }

}  // namespace

/// Some requests of three players: who asks, the command, the length of what comes with it, and that. At command 0 the
/// line breaks for a moment.
void TryLobby(std::string_view bytes) {
    static const bool quiet = (google::protobuf::SetLogHandler(nullptr), true);
    LobbySettings settings;
    settings.database = ":memory:";
    settings.neighbours = {{"g4", "Dara", "", "", "", "", {}, true}};
    const std::array<std::string, 3> aids{"g1", "g2", "g3"};
    for (const std::string& aid : aids) settings.accounts.push_back({aid, "token", "Player " + aid});
    Lobby lobby(settings);
    counted = 0;
    sqlite3_create_function(lobby.state.database.database, "random", 0, SQLITE_UTF8, nullptr, Count, nullptr, nullptr);
    for (const std::string& aid : aids) lobby.SetOnline(aid);
    size_t told = 0;
    for (size_t i = 0; i + 4 <= bytes.size();) {
        auto at = [&](size_t place) { return static_cast<uint8_t>(bytes[i + place]); };
        const std::string& aid = aids[at(0) % aids.size()];
        const std::string_view payload = bytes.substr(i + 4, at(2) * 256 + at(3));
        try {
            if (at(1) == 0) lobby.SetOffline(aid), lobby.SetOnline(aid);
            const LobbyAnswer answer = lobby.HandleRequest(aid, at(1), payload);
            told += answer.payload.size();
            for (const LobbyPush& push : answer.pushes) {
                told += push.payload.size();
                if (push.chatMessage != 0) lobby.OnChatMessageSent(push.aid, push.chatMessage);
            }
        } catch (const LobbyRefusal&) {
        }
        i += 4 + payload.size();
    }
    Promise(told <= bytes.size() * 3000 + 100'000, "a whisper becomes a roar", told);
}

}  // namespace brawl
