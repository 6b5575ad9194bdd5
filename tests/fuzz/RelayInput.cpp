#include <utility>

#include "servers/match/MatchRelay.cpp"  // for its clients

#include "tests/fuzz/HostileInput.h"

namespace brawl {

/// Up to eight games at one relay: who speaks, how much of it arrives, and the bytes. An odd number ends a connection.
void TryRelay(std::string_view bytes) {
    static MatchRelay relay("127.0.0.1:0", "content/scripts/online/messages.lua");
    relay.clients.clear();
    relay.matches.clear();
    size_t sent = 0, heard = 0;
    for (size_t i = 0; i + 2 <= bytes.size();) {
        const auto who = static_cast<uint8_t>(bytes[i]), length = static_cast<uint8_t>(bytes[i + 1]);
        const int socket = 1'000'000 + who / 2 % 8;  // none that is open
        auto& client = relay.clients[socket];
        if (!client) client = std::make_unique<MatchRelay::Client>();
        client->socket = socket;
        const std::string_view piece = bytes.substr(i + 2, length);
        client->received.insert(client->received.end(), piece.begin(), piece.end());
        if (who % 2 != 0 || !relay.HandleMessages(*client)) relay.Close(*client);
        relay.CloseInactive();
        i += 2 + piece.size();
        sent += piece.size();
        for (auto& [number, other] : relay.clients) heard += std::exchange(other->unsent, {}).size();
    }
    Promise(heard <= sent * 1000 + 4000, "a whisper becomes a roar", heard);
}

}  // namespace brawl
