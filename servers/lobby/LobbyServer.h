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
#include "servers/ConnectionLimiter.h"
#include "servers/lobby/Lobby.h"
#include "servers/lobby/LobbyListener.h"
#include "servers/lobby/LobbySettings.h"

namespace grpc {
class Server;
}

namespace brawl {

class LobbySession;

/// The lobby's gRPC server. Each client has one stream, and the token is checked with each request. If a request fails,
/// the client gets an error code, the log gets a line, and the stream stays open.
class LobbyServer {
public:
    /// Starts the server. Throws std::runtime_error if the address can't be used, or if tokens would be sent to other
    /// machines without encryption.
    explicit LobbyServer(const LobbySettings& settings);
    ~LobbyServer();

    int Port() const;
    int NetworkPort() const;  ///< for other machines; 0 = they can't connect

    // Called by the sessions, from any thread
    void OnStreamOpened(LobbySession& session);
    void HandleRequest(LobbySession& session, const example::LobbyRequest& request, const std::string& problem);
    void OnChatMessageSent(LobbySession& session, int64_t chatMessage);
    void OnStreamClosed(LobbySession& session);

    std::atomic<size_t> totalUnsentBytes = 0;  ///< of all clients

private:
    class Service;

    void ProcessRequest(LobbySession& session, const example::LobbyRequest& request, std::vector<LobbyPush>& pushes);
    void SendError(LobbySession& session, const example::LobbyRequest& request, int32_t code, const std::string& text);
    bool IsCurrentSession(const LobbySession& session, const std::string& aid) const;
    std::vector<LobbyPush> AttachAccount(LobbySession& session, const std::string& aid);
    void DetachAccount(LobbySession& session);
    void SendPushes(const std::vector<LobbyPush>& pushes);
    void LimitUnsentBytes();
    void CheckSessions(const std::stop_token& stop);

    std::mutex lock;  // held for each request, because `Lobby` isn't thread-safe
    Lobby lobby;
    std::set<LobbySession*> sessions;
    std::map<std::string, int> streamsPerConnection;
    std::map<std::string, LobbySession*> sessionOfAccount;  // the one that sent the account's last request
    const std::chrono::seconds longestSilence;
    std::condition_variable_any wake;
    std::unique_ptr<Service> service;
    std::unique_ptr<grpc::Server> server;
    TrafficLimiter trafficLimiter;
    std::list<LobbyListener> listeners;  // for this machine, and optionally for others
    std::jthread checkThread;
};

}  // namespace brawl
