#pragma once

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <list>
#include <map>
#include <memory>
#include <mutex>
#include <set>
#include <string>
#include <thread>
#include <vector>

#include "example/example.pb.h"
#include "servers/Places.h"
#include "servers/lobby/Lobby.h"
#include "servers/lobby/LobbyDoor.h"
#include "servers/lobby/LobbySettings.h"

namespace grpc {
class Server;
}

namespace brawl {

class LobbySession;

/// The lobby on the network: one stream per client, every request checked by itself. A request that can't be served
/// gets an error code and one line in the log; the stream and everybody else's go on.
class LobbyServer {
public:
    /// Starts serving; throws std::runtime_error when the address can't be used, or would carry tokens in clear.
    explicit LobbyServer(const LobbySettings& settings);
    ~LobbyServer();

    int Port() const;
    int DoorPort() const;  ///< for other machines; 0 = closed to them

    /// Called by the sessions, from any thread.
    void Opened(LobbySession& session);
    void Receive(LobbySession& session, const example::LobbyRequest& request, const std::string& problem);
    void Sent(LobbySession& session, int64_t chatMessage);
    void Closed(LobbySession& session);

    std::atomic<size_t> unread = 0;  ///< bytes that wait until the clients read them; the sessions count

private:
    class Service;

    void Serve(LobbySession& session, const example::LobbyRequest& request, std::vector<LobbyPush>& pushes);
    void Refuse(LobbySession& session, const example::LobbyRequest& request, int32_t code, const std::string& why);
    bool Speaks(const LobbySession& session, const std::string& aid) const;
    std::vector<LobbyPush> Attach(LobbySession& session, const std::string& aid);
    void Detach(LobbySession& session);
    void Send(const std::vector<LobbyPush>& pushes);
    void EndLongestQueue();
    void Watch(const std::stop_token& stopped);

    std::mutex lock;  // one request at a time: the lobby is small
    Lobby lobby;
    std::set<LobbySession*> streams;
    std::map<std::string, int> streamsOf;           // each connection
    std::map<std::string, LobbySession*> sessions;  // by account; the one that spoke last for it
    const std::chrono::seconds longestSilence;
    std::condition_variable_any wake;
    std::unique_ptr<Service> service;
    std::unique_ptr<grpc::Server> server;
    FloodGuard floods;
    std::list<LobbyDoor> doors;  // for this machine, and for others
    std::jthread watch;
};

}  // namespace brawl
