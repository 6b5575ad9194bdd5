#include "servers/lobby/LobbyServer.h"

#include <grpcpp/grpcpp.h>

#include <algorithm>
#include <chrono>
#include <deque>
#include <fstream>
#include <iostream>
#include <iterator>
#include <sstream>
#include <utility>

#include "example/example.grpc.pb.h"
#include "game/lobby/transport/PelLobbyGRpcStub.h"

namespace brawl {

using namespace Tovakit;

namespace {

// Requests above the first limit get an error. Those above the second one end the stream.
constexpr size_t maxRequestBytes = 64 * 1024;
constexpr int maxFrameBytes = 256 * 1024;

constexpr double trafficBurst = 512 * 1024;   // per address; enough for thirty players who all follow each other
constexpr int maxStreamsPerConnection = 2;    // games briefly have two when they reconnect
constexpr std::chrono::seconds maxPause{35};  // clients send something every 30 seconds
constexpr size_t maxUnsentPerClient = 8 * 1024 * 1024;
constexpr size_t maxUnsentTotal = 64 * 1024 * 1024;

std::string ReadFile(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    if (!file) throw std::runtime_error("can't open " + path);
    std::ostringstream text;
    text << file.rdbuf();
    return text.str();
}

std::shared_ptr<grpc::ServerCredentials> TlsCredentials(const std::string& key, const std::string& certificate) {
    grpc::SslServerCredentialsOptions options;
    options.pem_key_cert_pairs.push_back({ReadFile(key), ReadFile(certificate)});
    return grpc::SslServerCredentials(options);
}

std::shared_ptr<grpc::ServerCredentials> Credentials(const LobbySettings& settings) {
    if (settings.certificate.empty()) {
        if (!PelLobbyGRpcStub::IsOwnMachine(settings.listen) && !settings.plainText)
            throw std::runtime_error(settings.listen +
                                     " needs a certificate, because tokens would be sent without encryption");
        return grpc::InsecureServerCredentials();
    }
    return TlsCredentials(settings.key, settings.certificate);
}

/// Returns the beginning of a text from a client in a form that is safe for the log.
std::string FormatForLog(const std::string& text) {
    std::string result = text.substr(0, 40);
    for (char& letter : result)
        if (letter < ' ' || letter > '~') letter = '?';
    return result;
}

/// Logs an error, such as a full disk. This is for functions that gRPC calls, because they must not throw.
void LogFailure(const std::exception& failure) { std::cerr << "lobby: " << failure.what() << std::endl; }

/// Returns at most the first `maxRequestBytes` bytes. If the request is larger, they still contain its header, which is
/// needed for the answer.
std::string FirstBytes(const grpc::ByteBuffer& buffer) {
    std::vector<grpc::Slice> slices;
    std::string bytes;
    if (buffer.Dump(&slices).ok())
        for (const grpc::Slice& slice : slices)
            bytes.append(reinterpret_cast<const char*>(slice.begin()),
                         std::min(slice.size(), maxRequestBytes - bytes.size()));
    return bytes;
}

}  // namespace

/// The stream of one client. It receives bytes instead of messages, because gRPC would end the stream when it can't
/// read a message, while the lobby answers with an error.
class LobbySession : public grpc::ServerBidiReactor<grpc::ByteBuffer, grpc::ByteBuffer> {
public:
    LobbySession(LobbyServer& server, grpc::CallbackServerContext& context)
        : connection(context.peer()),
          address(connection.substr(0, connection.rfind(':'))),
          server(server),
          context(context) {
        server.OnStreamOpened(*this);
        StartRead(&incoming);
    }

    const std::string connection;  // address and port of the client
    const std::string address;

    // Protected by the server's lock
    std::string aid, token;  // of the last request
    std::chrono::steady_clock::time_point lastRequest = std::chrono::steady_clock::now();

    void Send(const example::LobbyResponse& response, int64_t chatMessage = 0) {
        const std::string bytes = response.SerializeAsString();
        const grpc::Slice slice(bytes);
        std::lock_guard guard(lock);
        if (isFinished) return;
        if (unsentBytes > maxUnsentPerClient) return Disconnect();
        unsentBytes += bytes.size();
        server.totalUnsentBytes += bytes.size();
        outgoing.push_back({grpc::ByteBuffer(&slice, 1), chatMessage});
        if (outgoing.size() == 1) StartWrite(&outgoing.front().bytes);
    }

    size_t UnsentBytes() {
        std::lock_guard guard(lock);
        return unsentBytes;
    }

    /// Ends the stream immediately. `Finish` would wait until the client has received all messages.
    void Disconnect() { context.TryCancel(); }

    void OnReadDone(bool ok) override {
        if (ok) {
            // Parse the request before taking the server's lock, so that a large one doesn't delay other clients.
            example::LobbyRequest request;
            const bool readable = request.ParseFromString(FirstBytes(incoming));
            server.HandleRequest(*this, request,
                                 incoming.Length() > maxRequestBytes ? "the request is too large"
                                 : readable                          ? ""
                                                                     : "the request can't be parsed");
            StartRead(&incoming);
            return;
        }
        std::lock_guard guard(lock);
        isClientFinished = true;
        if (outgoing.empty()) FinishStream();
    }

    void OnWriteDone(bool ok) override {
        int64_t chatMessage = 0;
        {
            std::lock_guard guard(lock);
            chatMessage = ok ? outgoing.front().chatMessage : 0;
            unsentBytes -= outgoing.front().bytes.Length();
            server.totalUnsentBytes -= outgoing.front().bytes.Length();
            outgoing.pop_front();
            if (!ok || (isClientFinished && outgoing.empty()))
                FinishStream();
            else if (!outgoing.empty() && !isFinished)
                StartWrite(&outgoing.front().bytes);
        }
        if (chatMessage != 0) server.OnChatMessageSent(*this, chatMessage);
    }

    void OnDone() override {
        server.totalUnsentBytes -= UnsentBytes();
        server.OnStreamClosed(*this);
        delete this;
    }

private:
    struct Outgoing {
        grpc::ByteBuffer bytes;
        int64_t chatMessage;
    };

    void FinishStream() {
        if (!std::exchange(isFinished, true)) Finish(grpc::Status::OK);
    }

    LobbyServer& server;
    grpc::CallbackServerContext& context;
    grpc::ByteBuffer incoming;
    std::mutex lock;
    std::deque<Outgoing> outgoing;  // the first one is being sent
    size_t unsentBytes = 0;         // size of `outgoing`
    bool isClientFinished = false;  // no more requests will arrive
    bool isFinished = false;
};

class LobbyServer::Service : public example::Example::WithRawCallbackMethod_BiStream<example::Example::Service> {
public:
    explicit Service(LobbyServer& server) : server(server) {}

    grpc::ServerBidiReactor<grpc::ByteBuffer, grpc::ByteBuffer>* BiStream(
        grpc::CallbackServerContext* context) override {
        return new LobbySession(server, *context);
    }

private:
    LobbyServer& server;
};

LobbyServer::LobbyServer(const LobbySettings& settings)
    : lobby(settings),
      longestSilence(settings.longestSilence),
      service(new Service(*this)),
      trafficLimiter(maxRequestBytes, trafficBurst) {
    grpc::ServerBuilder builder;
    const auto makeAcceptor = [&](const std::shared_ptr<grpc::ServerCredentials>& credentials) {
        using From = grpc::ServerBuilder::experimental_type::ExternalConnectionType;
        return builder.experimental().AddExternalConnectionAcceptor(From::FROM_FD, credentials);
    };
    auto localAcceptor = makeAcceptor(Credentials(settings));
    auto networkAcceptor = settings.networkCertificate.empty()
                               ? nullptr
                               : makeAcceptor(TlsCredentials(settings.networkCertificate, settings.networkCertificate));
    builder.SetMaxReceiveMessageSize(maxFrameBytes);
    builder.AddChannelArgument(GRPC_ARG_MAX_CONCURRENT_STREAMS, maxStreamsPerConnection);
    builder.AddChannelArgument(GRPC_ARG_ENABLE_PER_MESSAGE_DECOMPRESSION, 0);  // compressed requests could be huge
    builder.RegisterService(service.get());
    server = builder.BuildAndStart();
    if (!server) throw std::runtime_error("can't use the certificate: it must be a PEM file, with its private key");
    listeners.emplace_back(settings.listen, std::move(localAcceptor), trafficLimiter);
    if (networkAcceptor)
        listeners.emplace_back("0.0.0.0:" + std::to_string(settings.networkPort), std::move(networkAcceptor),
                               trafficLimiter);
    checkThread = std::jthread([this](const std::stop_token& stop) { CheckSessions(stop); });
}

LobbyServer::~LobbyServer() {
    checkThread.request_stop();
    checkThread.join();
    listeners.clear();
    server->Shutdown(std::chrono::system_clock::now());
    server->Wait();
}

int LobbyServer::Port() const { return listeners.front().Port(); }
int LobbyServer::NetworkPort() const { return listeners.size() > 1 ? listeners.back().Port() : 0; }

void LobbyServer::OnStreamOpened(LobbySession& session) {
    std::lock_guard guard(lock);
    sessions.insert(&session);
    // gRPC doesn't enforce the limit if a client ignores it.
    if (++streamsPerConnection[session.connection] > maxStreamsPerConnection) session.Disconnect();
}

void LobbyServer::HandleRequest(LobbySession& session, const example::LobbyRequest& request,
                                const std::string& problem) {
    std::lock_guard guard(lock);
    session.lastRequest = std::chrono::steady_clock::now();
    std::vector<LobbyPush> pushes;  // sent after the answer, even if that is an error
    try {
        if (!problem.empty()) throw LobbyRefusal(ERR_BAD_REQ, problem);
        ProcessRequest(session, request, pushes);
    } catch (const LobbyRefusal& refusal) {
        SendError(session, request, refusal.code, refusal.what());
    } catch (const std::exception& failure) {
        LogFailure(failure);
        SendError(session, request, ERR_STORAGE, "the lobby can't save data at the moment");
    }
    SendPushes(pushes);
    LimitUnsentBytes();
}

/// Disconnects a client if too many bytes wait to be sent in total. A client can open hundreds of streams, and an
/// answer can be a thousand times as long as its request. Therefore, this selects the address with the most unsent
/// bytes, and of its streams the one with the longest queue. The longest queue of all may belong to a player with a
/// slow connection.
void LobbyServer::LimitUnsentBytes() {
    if (totalUnsentBytes <= maxUnsentTotal) return;
    std::map<std::string, size_t> unsentByAddress;
    for (LobbySession* session : sessions) unsentByAddress[session->address] += session->UnsentBytes();
    const auto slowest = std::ranges::max_element(sessions, {}, [&](LobbySession* session) {
        return std::pair(unsentByAddress[session->address], session->UnsentBytes());
    });
    (*slowest)->Disconnect();
}

// Identifies the sender only by the token, which is part of each request. A client can therefore continue without a new
// login after its stream was interrupted or the server was restarted.
void LobbyServer::ProcessRequest(LobbySession& session, const example::LobbyRequest& request,
                                 std::vector<LobbyPush>& pushes) {
    const std::string& aid = request.header().aid();
    const int32_t command = request.body().cmd();
    lobby.CheckToken(aid, request.header().token());
    if (!IsCurrentSession(session, aid) && command != pellobby_logout) pushes = AttachAccount(session, aid);
    session.token = request.header().token();

    LobbyAnswer answer = lobby.HandleRequest(aid, command, request.body().payload());
    example::LobbyResponse response;
    response.mutable_header()->set_aid(aid);
    response.mutable_header()->set_rpcid(request.header().rpcid());
    response.mutable_body()->set_cmd(command + 1);
    response.mutable_body()->set_payload(std::move(answer.payload));
    session.Send(response);
    std::ranges::move(answer.pushes, std::back_inserter(pushes));
    if (command == pellobby_logout) DetachAccount(session);
}

void LobbyServer::SendError(LobbySession& session, const example::LobbyRequest& request, int32_t code,
                            const std::string& text) {
    std::cerr << "lobby: refused command " << request.body().cmd() << " of account \""
              << FormatForLog(request.header().aid()) << "\" with error " << code << ": " << text << std::endl;
    example::LobbyResponse response;
    response.mutable_header()->set_errorcode(code);
    response.mutable_header()->set_errormsg(text);
    response.mutable_header()->set_rpcid(request.header().rpcid());
    session.Send(response);
}

bool LobbyServer::IsCurrentSession(const LobbySession& session, const std::string& aid) const {
    const auto found = sessionOfAccount.find(aid);
    return found != sessionOfAccount.end() && found->second == &session;
}

std::vector<LobbyPush> LobbyServer::AttachAccount(LobbySession& session, const std::string& aid) {
    if (session.aid != aid) DetachAccount(session);
    sessionOfAccount[aid] = &session;
    session.aid = aid;
    return lobby.SetOnline(aid);
}

void LobbyServer::DetachAccount(LobbySession& session) {
    const std::string aid = std::exchange(session.aid, "");
    if (!IsCurrentSession(session, aid)) return;
    sessionOfAccount.erase(aid);
    // Two games may use the same account. If the other one is still connected, it receives the account's messages now.
    const auto other = std::ranges::find_if(sessions, [&](const LobbySession* candidate) {
        return candidate->aid == aid && std::chrono::steady_clock::now() - candidate->lastRequest < maxPause;
    });
    if (other != sessions.end()) sessionOfAccount[aid] = *other;
    try {
        SendPushes(other != sessions.end() ? lobby.SetOnline(aid) : lobby.SetOffline(aid));
    } catch (const std::exception& failure) {
        LogFailure(failure);
    }
}

void LobbyServer::SendPushes(const std::vector<LobbyPush>& pushes) {
    for (const LobbyPush& push : pushes) {
        const auto found = sessionOfAccount.find(push.aid);
        if (found == sessionOfAccount.end()) continue;
        example::LobbyResponse response;
        response.mutable_header()->set_aid(push.aid);
        response.mutable_body()->set_cmd(push.method + 1);
        response.mutable_body()->set_payload(push.payload);
        found->second->Send(response, push.chatMessage);
    }
}

void LobbyServer::OnChatMessageSent(LobbySession& session, int64_t chatMessage) {
    std::lock_guard guard(lock);
    if (!IsCurrentSession(session, session.aid)) return;
    try {
        SendPushes(lobby.OnChatMessageSent(session.aid, chatMessage));
    } catch (const std::exception& failure) {
        LogFailure(failure);  // the client gets the next messages when it reconnects
    }
}

void LobbyServer::OnStreamClosed(LobbySession& session) {
    std::lock_guard guard(lock);
    sessions.erase(&session);
    if (--streamsPerConnection[session.connection] == 0) streamsPerConnection.erase(session.connection);
    DetachAccount(session);
}

// Disconnects clients that don't respond any more, because the network may not report that. Also checks the tokens
// again, because one may expire while its client only receives.
void LobbyServer::CheckSessions(const std::stop_token& stop) {
    std::unique_lock guard(lock);
    while (!stop.stop_requested()) {
        const auto now = std::chrono::steady_clock::now();
        for (LobbySession* session : sessions) {
            if (now - session->lastRequest > longestSilence) session->Disconnect();
            if (session->aid.empty()) continue;
            try {
                lobby.CheckToken(session->aid, session->token);
            } catch (const LobbyRefusal& refusal) {
                DetachAccount(*session);
                SendError(*session, {}, refusal.code, refusal.what());
            } catch (const std::exception& failure) {
                LogFailure(failure);
                break;  // the other sessions would fail, too
            }
        }
        wake.wait_for(guard, stop, std::chrono::seconds(1), [] { return false; });
    }
}

}  // namespace brawl
