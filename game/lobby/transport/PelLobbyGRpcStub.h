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

/// The transport's pace. A second's pause after every write makes a screen that needs several answers feel slow, but it
/// is what the lobby's servers expect of a client.
struct PelLobbyPace {
    std::chrono::milliseconds afterWrite{1000};
    std::chrono::milliseconds poll{33};
    std::chrono::milliseconds pollAfterFailure{5000};  // unless there is a new stream before
    std::chrono::milliseconds reopen{10};
    std::chrono::milliseconds longestReopen{5000};
    std::chrono::milliseconds reconnect{1000};     // to a server that can't be reached
    std::chrono::milliseconds firstContact{5000};  // a server that takes longer counts as away
    std::chrono::seconds keepAlive{30};
};

/// One queued request; the rpc id is written into its header just before it leaves.
struct PelLobbyGRpcTask {
    example::LobbyRequest req;
    std::string rpcid;
};

struct PelLobbyGRpcResponse {
    PelLobbyCallbackStatus status = PelLobbyCallbackStatus::OK;
    example::LobbyResponse resp;
};

/// The network side of the lobby: one stream to the server, a thread that reads it and opens it again whenever it ends,
/// and a thread that writes the queued requests. The main thread only touches the two queues.
class PelLobbyGRpcStub {
public:
    /// Without useTLS the stream is in clear only to the own machine, or where the host allows it.
    PelLobbyGRpcStub(const std::string& target, bool useTLS);
    ~PelLobbyGRpcStub();

    /// Queues a request. Only one keep-alive waits at a time; a closed stub discards everything.
    void BiStreamCall(PelLobbyGRpcTask&& task);

    void AddResponse(example::LobbyResponse response, PelLobbyCallbackStatus status);

    /// Takes everything that has arrived, in order.
    std::vector<PelLobbyGRpcResponse> GetResponses();

    static example::LobbyResponse CreateEmptyResponse();

    /// Ends the stream and both threads. What is still queued is never written.
    void UnInit();
    bool IsClosed() const;

    /// Whether a stream that was cut has been opened again since the last question.
    bool TakeReopened();

    /// Whether what is said to this host:port stays on this machine.
    static bool IsOwnMachine(const std::string& address);

    static PelLobbyPace pace;

private:
    struct Connection;
    struct Call;

    void InitBiStreamCall();
    void ReadLoop();
    bool ReadStream();
    void WriteLoop();
    std::deque<PelLobbyGRpcTask> TakeBatch();
    bool WriteBatch(std::deque<PelLobbyGRpcTask>& batch);
    void GiveUp(std::deque<PelLobbyGRpcTask>& batch);
    bool Wait(std::chrono::milliseconds duration);
    bool WaitForStream(std::chrono::milliseconds duration);

    std::unique_ptr<Connection> client;
    const std::chrono::steady_clock::time_point opened = std::chrono::steady_clock::now();
    std::atomic<bool> _isDestroyed = false;
    int reconnect_times = 0;                   // batches that failed in a row; the writing thread's own
    std::atomic<bool> threadCallTask = false;  // a batch is being written: no new stream meanwhile

    std::atomic<bool> reopened = false;

    std::mutex callLock;                  // guards the calls
    std::condition_variable changed;      // there is a new stream, or the end has come
    std::shared_ptr<Call> _biStreamCall;  // the last opened stream, perhaps ended
    std::shared_ptr<Call> openingCall;    // the one being opened or read
    std::shared_ptr<Call> brokenCall;     // the one that the last write failed on

    std::mutex taskLock;
    std::deque<PelLobbyGRpcTask> _biStreamTaskList;
    std::mutex responseLock;
    std::vector<PelLobbyGRpcResponse> _responseList;

    std::thread _biStreamRespThread;
    std::thread _biStreamCallThread;
};

}  // namespace brawl::Tovakit
