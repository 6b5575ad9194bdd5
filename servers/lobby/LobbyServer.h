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

/// The lobby's gRPC server. Each client sends all its requests through one stream, and each request contains the
/// account's token. If a request fails, the server logs the error and sends it to the client, and the stream stays
/// open.
class LobbyServer {
public:
    /// Starts the server. Throws std::runtime_error if the address can't be used, or if tokens would be sent to other
    /// computers without encryption.
    explicit LobbyServer(const LobbySettings& settings);
    ~LobbyServer();

    int Port() const;
    int NetworkPort() const;  ///< port for other computers, or 0 if they can't connect

    // These functions are called by the sessions, from any thread.
    void OnStreamOpened(LobbySession& session);
    void OnRequestReceived(LobbySession& session, const example::LobbyRequest& request, const std::string& parseError);
    void OnChatMessageSent(LobbySession& session, int64_t messageNumber);
    void OnStreamClosed(LobbySession& session);

    std::atomic<size_t> totalUnsentBytes = 0;  ///< of all clients together

private:
    class Service;

    void AnswerRequest(LobbySession& session, const example::LobbyRequest& request, std::vector<LobbyPush>& pushes);
    void SendError(LobbySession& session, const example::LobbyRequest& request, int32_t code, const std::string& text);
    bool IsCurrentSession(const LobbySession& session, const std::string& accountId) const;
    std::vector<LobbyPush> AssignAccountToSession(LobbySession& session, const std::string& accountId);
    void RemoveAccountFromSession(LobbySession& session);
    void SendPushes(const std::vector<LobbyPush>& pushes);
    void EnforceUnsentBytesLimit();
    void EnforceSessionTimeouts(const std::stop_token& stop);

    std::mutex lock;  // held while a request is handled, because `Lobby` isn't thread-safe
    Lobby lobby;
    std::set<LobbySession*> sessions;
    std::map<std::string, int> streamsPerConnection;
    std::map<std::string, LobbySession*> sessionOfAccount;  // the session that sent the account's last request
    const std::chrono::seconds longestSilence;
    std::condition_variable_any wake;
    std::unique_ptr<Service> service;
    std::unique_ptr<grpc::Server> server;
    TrafficLimiter trafficLimiter;
    std::list<LobbyListener> listeners;  // one for this computer, and optionally one for others
    std::jthread checkThread;
};

}  // namespace brawl
