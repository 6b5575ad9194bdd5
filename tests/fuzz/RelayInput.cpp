#include <utility>

#include "servers/match/MatchRelay.cpp"  // defines MatchRelay::Client, which is private to this file

#include "tests/fuzz/HostileInput.h"

namespace brawl {

/// Sends data from up to eight clients to the relay. Each piece of data consists of 1 byte for the client, 1 byte for
/// the length, and the bytes that arrive. If the first byte is odd, the client disconnects instead.
void TestRelay(std::string_view clientMessages) {
    static MatchRelay relay("127.0.0.1:0", "content/scripts/online/messages.lua");
    relay.clients.clear();
    relay.matches.clear();
    size_t receivedBytes = 0, sentBytes = 0;
    for (size_t start = 0; start + 2 <= clientMessages.size();) {
        const auto clientNumber = static_cast<uint8_t>(clientMessages[start]);
        const auto length = static_cast<uint8_t>(clientMessages[start + 1]);
        const int socket = 1'000'000 + clientNumber / 2 % 8;  // a number that no open file has
        auto& client = relay.clients[socket];
        if (!client) client = std::make_unique<MatchRelay::Client>();
        client->socket = socket;
        const std::string_view data = clientMessages.substr(start + 2, length);
        client->received.insert(client->received.end(), data.begin(), data.end());
        if (clientNumber % 2 != 0 || !relay.DispatchReceivedMessages(*client)) relay.Disconnect(*client);
        relay.DisconnectInactiveClients();
        start += 2 + data.size();
        receivedBytes += data.size();
        for (auto& [number, other] : relay.clients) sentBytes += std::exchange(other->unsent, {}).size();
    }
    AbortUnless(sentBytes <= receivedBytes * 1000 + 4000, "the relay sends much more than it receives", sentBytes);
}

}  // namespace brawl
