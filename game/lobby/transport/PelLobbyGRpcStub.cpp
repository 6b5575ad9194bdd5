#include "game/lobby/transport/PelLobbyGRpcStub.h"

#include <grpcpp/grpcpp.h>

#include <algorithm>
#include <utility>

#include "example/example.grpc.pb.h"
#include "game/lobby/SocialHost.h"

namespace brawl::Tovakit {

PelLobbyTiming PelLobbyGRpcStub::timing;

namespace {

std::shared_ptr<grpc::ChannelCredentials> MakeCredentials(const std::string& serverAddress, bool useTLS,
                                                          grpc::ChannelArguments& arguments) {
    const bool isUnencrypted = !useTLS && (PelLobbyGRpcStub::IsLoopbackAddress(serverAddress) ||
                                           SocialHost::GetCurrent().AllowsUnencryptedConnections());
    if (isUnencrypted) return grpc::InsecureChannelCredentials();
    const std::string certificate = SocialHost::GetCurrent().GetCertificate(serverAddress);
    if (!certificate.empty()) {  // this is the server of a friend
        // The certificates of our own servers contain this name, no matter at which address they run.
        arguments.SetSslTargetNameOverride("brawlweave");
        arguments.SetInt(GRPC_ARG_ENABLE_HTTP_PROXY, 0);  // proxies often can't reach it
    }
    return grpc::SslCredentials({.pem_root_certs = certificate});
}

}  // namespace

struct PelLobbyGRpcStub::Connection {
    std::unique_ptr<example::Example::Stub> stub;
};

/// A stream to the server. One thread can read from it while another one writes. End() waits until the other thread has
/// finished writing.
struct PelLobbyGRpcStub::ServerStream {
    grpc::ClientContext context;
    std::unique_ptr<grpc::ClientReaderWriter<example::LobbyRequest, example::LobbyResponse>> stream;
    std::mutex writing;
    bool ended = false;

    bool Write(const example::LobbyRequest& request) {
        std::lock_guard guard(writing);
        return !ended && stream->Write(request);
    }

    void End() {
        context.TryCancel();
        std::lock_guard guard(writing);
        ended = true;
        stream->Finish();
    }
};

bool PelLobbyGRpcStub::IsLoopbackAddress(const std::string& address) {
    for (const char* prefix : {"localhost:", "127.0.0.1:", "[::1]:", "unix:"})
        if (address.starts_with(prefix)) return true;
    return false;
}

PelLobbyGRpcStub::PelLobbyGRpcStub(const std::string& serverAddress, bool useTLS) : client(new Connection) {
    grpc::ChannelArguments arguments;
    arguments.SetInt(GRPC_ARG_MAX_RECONNECT_BACKOFF_MS, static_cast<int>(timing.maxReconnectPause.count()));
    // Regularly check whether the server still answers. A lost network causes no error by itself.
    arguments.SetInt(GRPC_ARG_KEEPALIVE_TIME_MS,
                     static_cast<int>(std::chrono::milliseconds(timing.keepAliveInterval).count()));
    arguments.SetInt(GRPC_ARG_KEEPALIVE_TIMEOUT_MS, 10'000);
    // Don't accept compressed messages, because a few bytes could expand to gigabytes. The second option informs the
    // server about this.
    arguments.SetInt(GRPC_ARG_ENABLE_PER_MESSAGE_DECOMPRESSION, 0);
    arguments.SetInt(GRPC_COMPRESSION_CHANNEL_ENABLED_ALGORITHMS_BITSET, 1 << GRPC_COMPRESS_NONE);
    // Don't use a proxy for connections to this computer, because they aren't encrypted.
    if (IsLoopbackAddress(serverAddress)) arguments.SetInt(GRPC_ARG_ENABLE_HTTP_PROXY, 0);
    const auto credentials = MakeCredentials(serverAddress, useTLS, arguments);
    client->stub = example::Example::NewStub(grpc::CreateCustomChannel(serverAddress, credentials, arguments));
    InitBiStreamCall();
}

PelLobbyGRpcStub::~PelLobbyGRpcStub() { UnInit(); }

void PelLobbyGRpcStub::InitBiStreamCall() {
    _biStreamRespThread = std::thread([this] { ReadStreams(); });
    _biStreamCallThread = std::thread([this] { WriteQueuedRequests(); });
}

void PelLobbyGRpcStub::UnInit() {
    if (_isDestroyed) return;
    {
        std::lock_guard guard(streamLock);
        _isDestroyed = true;
        if (openingStream) openingStream->context.TryCancel();
    }
    streamChanged.notify_all();
    _biStreamRespThread.join();
    _biStreamCallThread.join();
    _biStreamCall.reset();
    client.reset();
}

bool PelLobbyGRpcStub::IsClosed() const { return _isDestroyed; }

bool PelLobbyGRpcStub::TakeReconnectedFlag() { return wasReconnected.exchange(false); }

void PelLobbyGRpcStub::BiStreamCall(PelLobbyGRpcTask&& task) {
    if (_isDestroyed) return;
    std::lock_guard guard(taskLock);
    auto isKeepAlive = [](const PelLobbyGRpcTask& queued) { return queued.req.body().cmd() == pellobby_keepalive; };
    if (isKeepAlive(task) && std::ranges::any_of(_biStreamTaskList, isKeepAlive)) return;
    _biStreamTaskList.push_back(std::move(task));
}

void PelLobbyGRpcStub::AddResponse(example::LobbyResponse response, PelLobbyCallbackStatus status) {
    std::lock_guard guard(responseLock);
    _responseList.push_back({status, std::move(response)});
}

std::vector<PelLobbyGRpcResponse> PelLobbyGRpcStub::GetResponses() {
    std::lock_guard guard(responseLock);
    return std::exchange(_responseList, {});
}

example::LobbyResponse PelLobbyGRpcStub::CreateEmptyResponse() {
    example::LobbyResponse response;
    response.mutable_header();
    response.mutable_body();
    return response;
}

/// Waits for this duration. Returns false if the connection was closed in the meantime.
bool PelLobbyGRpcStub::WaitUnlessClosed(std::chrono::milliseconds duration) {
    std::unique_lock guard(streamLock);
    return !streamChanged.wait_for(guard, duration, [this] { return _isDestroyed.load(); });
}

/// Waits until there is a new stream after a failed write. Returns false if there is none in time.
bool PelLobbyGRpcStub::WaitForNewStream(std::chrono::milliseconds timeout) {
    std::unique_lock guard(streamLock);
    streamChanged.wait_for(guard, timeout, [this] { return _isDestroyed || _biStreamCall != failedStream; });
    return _biStreamCall != failedStream;
}

// Opens and reads one stream after another, until the connection is closed. If the server ends each stream immediately,
// the pauses become longer and longer.
void PelLobbyGRpcStub::ReadStreams() {
    auto pause = timing.minReopenPause;
    while (!_isDestroyed) {
        bool hasReceived = true;
        if (!threadCallTask) hasReceived = OpenAndReadStream();
        if (hasReceived) pause = timing.minReopenPause;
        if (!WaitUnlessClosed(pause)) return;
        if (!hasReceived) pause = std::min(pause * 2, timing.maxReopenPause);
    }
}

/// Waits until the server can be reached, opens a stream, and reads it until its end. Returns whether a message was
/// received.
bool PelLobbyGRpcStub::OpenAndReadStream() {
    auto call = std::make_shared<ServerStream>();
    call->context.set_wait_for_ready(true);
    {
        std::lock_guard guard(streamLock);
        if (_isDestroyed) return false;
        openingStream = call;
    }
    call->stream = client->stub->BiStream(&call->context);
    {
        std::lock_guard guard(streamLock);
        if (_biStreamCall) wasReconnected = true;
        _biStreamCall = call;
    }
    streamChanged.notify_all();
    bool hasReceived = false;
    example::LobbyResponse response;
    while (call->stream->Read(&response)) {
        AddResponse(std::move(response), PelLobbyCallbackStatus::OK);
        hasReceived = true;
    }
    call->End();
    return hasReceived;
}

void PelLobbyGRpcStub::WriteQueuedRequests() {
    while (!_isDestroyed) {
        std::deque<PelLobbyGRpcTask> requests = TakeQueuedRequests();
        if (!requests.empty()) {
            threadCallTask = true;
            const bool isWritten = WriteRequests(requests);
            threadCallTask = false;
            reconnect_times = isWritten ? 0 : reconnect_times + 1;
            if (!isWritten) RequeueOrDropRequests(requests);
        }
        if (reconnect_times > 0 && WaitForNewStream(timing.pollIntervalAfterFailure))
            reconnect_times = 1;  // the server answers, so no new login is needed
        WaitUnlessClosed(timing.pollInterval);
    }
}

/// Removes and returns the queued requests. The result is empty while the first stream is being opened, but only for
/// some seconds. After that, writing the requests fails, and so the client notices that the server can't be reached.
std::deque<PelLobbyGRpcTask> PelLobbyGRpcStub::TakeQueuedRequests() {
    {
        std::lock_guard guard(streamLock);
        if (!_biStreamCall && std::chrono::steady_clock::now() - creationTime < timing.firstStreamTimeout) return {};
    }
    std::lock_guard guard(taskLock);
    return std::exchange(_biStreamTaskList, {});
}

/// Writes the requests in order, and removes each one after it was written. Returns false if a write failed.
bool PelLobbyGRpcStub::WriteRequests(std::deque<PelLobbyGRpcTask>& requests) {
    while (!requests.empty()) {
        std::shared_ptr<ServerStream> call;
        {
            std::lock_guard guard(streamLock);
            call = _biStreamCall;
        }
        PelLobbyGRpcTask& task = requests.front();
        task.req.mutable_header()->set_reconnect(reconnect_times > 0);
        task.req.mutable_header()->set_rpcid(task.rpcid);
        if (!call || !call->Write(task.req)) {
            failedStream = call;
            return false;
        }
        requests.pop_front();
        if (!WaitUnlessClosed(timing.pauseAfterWrite)) return requests.empty();
    }
    return true;
}

/// Called after a write has failed. Puts the unwritten requests back at the start of the queue. After the fourth
/// failure in a row, drops them instead, and reports that a new login is necessary.
void PelLobbyGRpcStub::RequeueOrDropRequests(std::deque<PelLobbyGRpcTask>& requests) {
    if (reconnect_times > 3) {
        example::LobbyResponse response = CreateEmptyResponse();
        response.mutable_header()->set_errorcode(ERR_RECONNECT_FAIL);
        response.mutable_header()->set_errormsg("PelLobbyManager reconnect times > 3, need relogin.");
        AddResponse(std::move(response), PelLobbyCallbackStatus::NeedReLogin);
        return;
    }
    std::lock_guard guard(taskLock);
    _biStreamTaskList.insert(_biStreamTaskList.begin(), std::make_move_iterator(requests.begin()),
                             std::make_move_iterator(requests.end()));
}

}  // namespace brawl::Tovakit
