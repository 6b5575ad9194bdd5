#pragma once

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <memory>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

#include "example/example.pb.h"
#include "game/lobby/transport/PelLobbyCommands.h"

namespace brawl::Tovakit {

/// Pauses and time limits of the lobby's connection. The pause of one second after each write makes a panel slow if it
/// needs several answers, but lobby servers expect it.
struct PelLobbyTiming {
    std::chrono::milliseconds pauseAfterWrite{1000};
    std::chrono::milliseconds pollInterval{33};
    std::chrono::milliseconds pollIntervalAfterFailure{5000};  // ends early if there is a new stream
    std::chrono::milliseconds minReopenPause{10};
    std::chrono::milliseconds maxReopenPause{5000};
    std::chrono::milliseconds maxReconnectPause{1000};   // longest pause between attempts to connect
    std::chrono::milliseconds firstStreamTimeout{5000};  // time for opening the first stream, until requests fail
    std::chrono::seconds keepAliveInterval{30};
};

/// A request in the queue. Its rpc id is written into the header just before the request is sent.
struct PelLobbyGRpcTask {
    example::LobbyRequest req;
    std::string rpcid;
};

struct PelLobbyGRpcResponse {
    PelLobbyCallbackStatus status = PelLobbyCallbackStatus::OK;
    example::LobbyResponse resp;
};

/// The network part of the lobby's connection. It has two threads: one reads the stream from the server, and opens a
/// new one when it ends. The other one writes the requests. The main thread uses only the queues for requests and
/// responses.
class PelLobbyGRpcStub {
public:
    /// Connects to a server, for example "127.0.0.1:5011". If "useTLS" is false, connections to other computers are
    /// still encrypted, unless the host allows unencrypted ones.
    PelLobbyGRpcStub(const std::string& serverAddress, bool useTLS);
    ~PelLobbyGRpcStub();

    /// Adds a request to the queue. Does nothing after UnInit, or if the request is a keep-alive and the queue already
    /// contains one.
    void BiStreamCall(PelLobbyGRpcTask&& task);

    void AddResponse(example::LobbyResponse response, PelLobbyCallbackStatus status);

    /// Removes and returns all received responses, in the order of their arrival.
    std::vector<PelLobbyGRpcResponse> GetResponses();

    static example::LobbyResponse CreateEmptyResponse();

    /// Closes the stream and ends both threads. Requests that are still in the queue are dropped.
    void UnInit();
    bool IsClosed() const;

    /// Returns whether a lost stream was opened again since the last call of this function.
    bool TakeReconnectedFlag();

    /// Returns whether an address always leads to the computer that uses it, such as "127.0.0.1:5011".
    static bool IsLoopbackAddress(const std::string& address);

    static PelLobbyTiming timing;

private:
    struct Connection;
    struct ServerStream;

    void InitBiStreamCall();
    void ReadStreams();
    bool OpenAndReadStream();
    void WriteQueuedRequests();
    std::deque<PelLobbyGRpcTask> TakeQueuedRequests();
    bool WriteRequests(std::deque<PelLobbyGRpcTask>& requests);
    void RequeueOrDropRequests(std::deque<PelLobbyGRpcTask>& requests);
    bool WaitUnlessClosed(std::chrono::milliseconds duration);
    bool WaitForNewStream(std::chrono::milliseconds timeout);

    std::unique_ptr<Connection> client;
    const std::chrono::steady_clock::time_point creationTime = std::chrono::steady_clock::now();
    std::atomic<bool> _isDestroyed = false;
    int reconnect_times = 0;                   // failed attempts to write in a row; only used by the writing thread
    std::atomic<bool> threadCallTask = false;  // requests are being written, so no new stream may be opened

    std::atomic<bool> wasReconnected = false;

    std::mutex streamLock;                  // protects the three streams below
    std::condition_variable streamChanged;  // notified when there is a new stream, or when the connection is closed
    std::shared_ptr<ServerStream> _biStreamCall;  // the latest opened stream, which may have ended
    std::shared_ptr<ServerStream> openingStream;  // the stream that is being opened or read
    std::shared_ptr<ServerStream> failedStream;   // the stream on which the last write failed

    std::mutex taskLock;
    std::deque<PelLobbyGRpcTask> _biStreamTaskList;
    std::mutex responseLock;
    std::vector<PelLobbyGRpcResponse> _responseList;

    std::thread _biStreamRespThread;
    std::thread _biStreamCallThread;
};

}  // namespace brawl::Tovakit
