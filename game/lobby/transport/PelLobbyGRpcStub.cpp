#include "game/lobby/transport/PelLobbyGRpcStub.h"

#include <grpcpp/grpcpp.h>

#include <algorithm>
#include <utility>

#include "example/example.grpc.pb.h"
#include "game/lobby/SocialHost.h"

namespace brawl::Tovakit {

PelLobbyPace PelLobbyGRpcStub::pace;

namespace {

std::shared_ptr<grpc::ChannelCredentials> Credentials(const std::string& target, bool useTLS,
                                                      grpc::ChannelArguments& arguments) {
    const bool inClear = !useTLS && (PelLobbyGRpcStub::IsOwnMachine(target) || SocialHost::Current().AllowsPlainText());
    if (inClear) return grpc::InsecureChannelCredentials();
    const std::string certificate = SocialHost::Current().Certificate(target);
    if (!certificate.empty()) arguments.SetSslTargetNameOverride("brawlweave");  // the name in it, wherever it runs
    return grpc::SslCredentials({.pem_root_certs = certificate});
}

}  // namespace

struct PelLobbyGRpcStub::Connection {
    std::unique_ptr<example::Example::Stub> stub;
};

/// One stream. Reading and writing may happen at once; ending it waits for the write.
struct PelLobbyGRpcStub::Call {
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

bool PelLobbyGRpcStub::IsOwnMachine(const std::string& address) {
    for (const char* start : {"localhost:", "127.0.0.1:", "[::1]:", "unix:"})
        if (address.starts_with(start)) return true;
    return false;
}

PelLobbyGRpcStub::PelLobbyGRpcStub(const std::string& target, bool useTLS) : client(new Connection) {
    grpc::ChannelArguments arguments;
    arguments.SetInt(GRPC_ARG_MAX_RECONNECT_BACKOFF_MS, static_cast<int>(pace.reconnect.count()));
    // A dead network tells nobody: the transport asks whether the server is still there.
    arguments.SetInt(GRPC_ARG_KEEPALIVE_TIME_MS, static_cast<int>(std::chrono::milliseconds(pace.keepAlive).count()));
    arguments.SetInt(GRPC_ARG_KEEPALIVE_TIMEOUT_MS, 10'000);
    arguments.SetInt(GRPC_ARG_ENABLE_PER_MESSAGE_DECOMPRESSION, 0);  // a few bytes could become gigabytes
    // What is said in clear to the own machine must not travel through the network's proxy.
    if (IsOwnMachine(target)) arguments.SetInt(GRPC_ARG_ENABLE_HTTP_PROXY, 0);
    const auto credentials = Credentials(target, useTLS, arguments);
    client->stub = example::Example::NewStub(grpc::CreateCustomChannel(target, credentials, arguments));
    InitBiStreamCall();
}

PelLobbyGRpcStub::~PelLobbyGRpcStub() { UnInit(); }

void PelLobbyGRpcStub::InitBiStreamCall() {
    _biStreamRespThread = std::thread([this] { ReadLoop(); });
    _biStreamCallThread = std::thread([this] { WriteLoop(); });
}

void PelLobbyGRpcStub::UnInit() {
    if (_isDestroyed) return;
    {
        std::lock_guard guard(callLock);
        _isDestroyed = true;
        if (openingCall) openingCall->context.TryCancel();
    }
    changed.notify_all();
    _biStreamRespThread.join();
    _biStreamCallThread.join();
    _biStreamCall.reset();
    client.reset();
}

bool PelLobbyGRpcStub::IsClosed() const { return _isDestroyed; }

bool PelLobbyGRpcStub::TakeReopened() { return reopened.exchange(false); }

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

/// Returns false when the stub was closed meanwhile.
bool PelLobbyGRpcStub::Wait(std::chrono::milliseconds duration) {
    std::unique_lock guard(callLock);
    return !changed.wait_for(guard, duration, [this] { return _isDestroyed.load(); });
}

/// Returns whether there is a new one, instead of that which failed.
bool PelLobbyGRpcStub::WaitForStream(std::chrono::milliseconds duration) {
    std::unique_lock guard(callLock);
    changed.wait_for(guard, duration, [this] { return _isDestroyed || _biStreamCall != brokenCall; });
    return _biStreamCall != brokenCall;
}

// A server that ends every stream at once is asked less and less often.
void PelLobbyGRpcStub::ReadLoop() {
    auto pause = pace.reopen;
    while (!_isDestroyed) {
        bool delivered = true;
        if (!threadCallTask) delivered = ReadStream();
        if (delivered) pause = pace.reopen;
        if (!Wait(pause)) return;
        if (!delivered) pause = std::min(pause * 2, pace.longestReopen);
    }
}

/// Opens a stream, once the server can be reached, and reads it to its end; tells whether anything came.
bool PelLobbyGRpcStub::ReadStream() {
    auto call = std::make_shared<Call>();
    call->context.set_wait_for_ready(true);
    {
        std::lock_guard guard(callLock);
        if (_isDestroyed) return false;
        openingCall = call;
    }
    call->stream = client->stub->BiStream(&call->context);
    {
        std::lock_guard guard(callLock);
        if (_biStreamCall) reopened = true;
        _biStreamCall = call;
    }
    changed.notify_all();
    bool delivered = false;
    example::LobbyResponse response;
    while (call->stream->Read(&response)) {
        AddResponse(std::move(response), PelLobbyCallbackStatus::OK);
        delivered = true;
    }
    call->End();
    return delivered;
}

void PelLobbyGRpcStub::WriteLoop() {
    while (!_isDestroyed) {
        std::deque<PelLobbyGRpcTask> batch = TakeBatch();
        if (!batch.empty()) {
            threadCallTask = true;
            const bool written = WriteBatch(batch);
            threadCallTask = false;
            reconnect_times = written ? 0 : reconnect_times + 1;
            if (!written) GiveUp(batch);
        }
        if (reconnect_times > 0 && WaitForStream(pace.pollAfterFailure))
            reconnect_times = 1;  // who can be reached needs no new login
        Wait(pace.poll);
    }
}

/// Waits a while for the first stream. After that, requests fail as they do on a stream that was cut, so that the upper
/// layer hears of a server that was never there.
std::deque<PelLobbyGRpcTask> PelLobbyGRpcStub::TakeBatch() {
    {
        std::lock_guard guard(callLock);
        if (!_biStreamCall && std::chrono::steady_clock::now() - opened < pace.firstContact) return {};
    }
    std::lock_guard guard(taskLock);
    return std::exchange(_biStreamTaskList, {});
}

/// Writes from the front and takes off what was written; false when a write failed.
bool PelLobbyGRpcStub::WriteBatch(std::deque<PelLobbyGRpcTask>& batch) {
    while (!batch.empty()) {
        std::shared_ptr<Call> call;
        {
            std::lock_guard guard(callLock);
            call = _biStreamCall;
        }
        PelLobbyGRpcTask& task = batch.front();
        task.req.mutable_header()->set_reconnect(reconnect_times > 0);
        task.req.mutable_header()->set_rpcid(task.rpcid);
        if (!call || !call->Write(task.req)) {
            brokenCall = call;
            return false;
        }
        batch.pop_front();
        if (!Wait(pace.afterWrite)) return batch.empty();
    }
    return true;
}

/// Unwritten requests go back to the head of the queue. After the fourth failure in a row they are dropped, and the
/// upper layer is asked to log in again.
void PelLobbyGRpcStub::GiveUp(std::deque<PelLobbyGRpcTask>& batch) {
    if (reconnect_times > 3) {
        example::LobbyResponse response = CreateEmptyResponse();
        response.mutable_header()->set_errorcode(ERR_RECONNECT_FAIL);
        response.mutable_header()->set_errormsg("PelLobbyManager reconnect times > 3, need relogin.");
        AddResponse(std::move(response), PelLobbyCallbackStatus::NeedReLogin);
        return;
    }
    std::lock_guard guard(taskLock);
    _biStreamTaskList.insert(_biStreamTaskList.begin(), std::make_move_iterator(batch.begin()),
                             std::make_move_iterator(batch.end()));
}

}  // namespace brawl::Tovakit
