#pragma once
#include <map>
#include <memory>
#include <string>

#include "servers/ConnectionLimiter.h"
#include "servers/match/Match.h"

namespace brawl {

/// A server that forwards messages between the games of online matches. It uses one thread. Each connection has its own
/// limits, so that a client that sends too much, reads too slowly or doesn't respond can't disturb the other players.
class MatchRelay {
public:
    /// `address` is an IPv4 address and a port, such as "127.0.0.1:5012". Port 0 selects a free port. `messagesFile`
    /// is the path of content/scripts/online/messages.lua.
    MatchRelay(const std::string& address, const std::string& messagesFile);
    ~MatchRelay();
    MatchRelay(const MatchRelay&) = delete;
    MatchRelay& operator=(const MatchRelay&) = delete;

    int Port() const;
    /// Runs the server until `Stop` is called. `Stop` may be called from a signal handler.
    void Run();
    void Stop();

private:
    struct Client;

    void AcceptClients();
    void ReceiveDataFrom(Client& client);
    bool DispatchReceivedMessages(Client& client);
    std::optional<std::vector<MessageValue>> DecodeMessageWithoutFighter(int number, Network::Reader body) const;
    bool DispatchMessage(Client& client, Network::Reader messageBody, const Network::Bytes& completeMessage);
    bool ReceiveJoinRequest(Client& client, Network::Reader body);
    void DisconnectEarlierConnection(uint32_t receivedKey);
    void AddClientToMatch(Client& client);
    void SendRefusal(Client& client, const std::string& reason);
    void SendUnsentData();
    void Disconnect(Client& client);
    void DisconnectInactiveClients();

    MessageTable table;
    ConnectionLimiter connectionLimiter;
    int listener = -1, epoll = -1, wakeEvent = -1;
    bool running = true;
    std::map<int, std::unique_ptr<Client>> clients;  // by socket
    std::map<std::string, std::unique_ptr<Match>> matches;
};

}  // namespace brawl
