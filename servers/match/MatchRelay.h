#pragma once
#include <map>
#include <memory>
#include <string>

#include "servers/Places.h"
#include "servers/match/Match.h"

namespace brawl {

/// Hands on what the games of an online match tell each other. One thread; every connection has limits of its own, so
/// that nobody's noise, silence or slowness is felt by others.
class MatchRelay {
public:
    /// "127.0.0.1:5012"; port 0 takes a free one.
    MatchRelay(const std::string& address, const std::string& messages);
    ~MatchRelay();
    MatchRelay(const MatchRelay&) = delete;
    MatchRelay& operator=(const MatchRelay&) = delete;

    int Port() const;
    /// Serves until `Stop`, which may be called from a signal handler.
    void Run();
    void Stop();

private:
    struct Client;

    void Accept();
    void Serve(Client& client);
    bool Dispatch(Client& client);
    bool Take(Client& client, Network::Reader body, const Network::Bytes& frame);
    bool Join(Client& client, Network::Reader body);
    void Refuse(Client& client, const std::string& why);
    void Flush();
    void Close(Client& client);
    void CloseLost();

    MessageTable table;
    Places places;
    int listener = -1, poller = -1, waker = -1;
    bool running = true;
    std::map<int, std::unique_ptr<Client>> clients;  // by socket
    std::map<std::string, std::unique_ptr<Match>> matches;
};

}  // namespace brawl
