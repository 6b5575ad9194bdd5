#include "servers/lobby/LobbyServer.h"

#include <grpcpp/grpcpp.h>
#include <openssl/ssl.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <cstring>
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

// Requests above `kMaxRequestBytes` get an error. Requests above `kMaxFrameBytes` end the stream.
constexpr size_t kMaxRequestBytes = 64 * 1024;
constexpr int kMaxFrameBytes = 256 * 1024;

constexpr double kTrafficBurst = 512 * 1024;   // bytes per address; enough for thirty players who follow each other
constexpr int kMaxStreamsPerConnection = 2;    // games briefly have two when they reconnect
constexpr std::chrono::seconds kMaxPause{35};  // clients send something every 30 seconds
constexpr size_t kMaxUnsentPerClient = 8 * 1024 * 1024;
constexpr size_t kMaxUnsentTotal = 64 * 1024 * 1024;

std::string ReadFile(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    if (!file) throw std::runtime_error("can't open " + path + ": " + std::strerror(errno));
    std::ostringstream text;
    text << file.rdbuf();
    return text.str();
}

/// Throws std::runtime_error unless the PEM files contain a certificate and its private key. gRPC itself would start
/// nevertheless, and then refuse all connections.
void CheckCertificate(const std::string& keyFile, const std::string& certificateFile) {
    const std::unique_ptr<SSL_CTX, void (*)(SSL_CTX*)> context(SSL_CTX_new(TLS_server_method()), SSL_CTX_free);
    if (SSL_CTX_use_certificate_chain_file(context.get(), certificateFile.c_str()) != 1 ||
        SSL_CTX_use_PrivateKey_file(context.get(), keyFile.c_str(), SSL_FILETYPE_PEM) != 1 ||
        SSL_CTX_check_private_key(context.get()) != 1)
        throw std::runtime_error(certificateFile == keyFile
                                     ? certificateFile + " must contain a certificate and its private key"
                                     : certificateFile + " must contain a certificate, and " + keyFile +
                                           " its private key");
}

std::shared_ptr<grpc::ServerCredentials> TlsCredentials(const std::string& keyFile,
                                                        const std::string& certificateFile) {
    grpc::SslServerCredentialsOptions options;
    options.pem_key_cert_pairs.push_back({ReadFile(keyFile), ReadFile(certificateFile)});
    CheckCertificate(keyFile, certificateFile);
    return grpc::SslServerCredentials(options);
}

std::shared_ptr<grpc::ServerCredentials> Credentials(const LobbySettings& settings) {
    if (settings.certificate.empty()) {
        if (!PelLobbyGRpcStub::IsLoopbackAddress(settings.listen) && !settings.plainText)
            throw std::runtime_error("can't listen on " + settings.listen +
                                     " without a certificate, because tokens would be sent without encryption. Set"
                                     " \"certificate\" and \"key\", or \"plainText\" in a network that you trust");
        return grpc::InsecureServerCredentials();
    }
    return TlsCredentials(settings.key, settings.certificate);
}

/// Returns the first 40 characters of a client's text for the log. Replaces special characters, so that a client can't
/// add lines to the log.
std::string FormatForLog(const std::string& text) {
    std::string result = text.substr(0, 40);
    for (char& character : result)
        if (character < ' ' || character > '~') character = '?';
    return result;
}

/// Logs an error, such as a full disk. Used in functions that are called by gRPC, because these must not throw
/// exceptions.
void LogFailure(const std::exception& failure) { std::cerr << "lobby: " << failure.what() << std::endl; }

/// Returns at most the first `kMaxRequestBytes` bytes of a request. They contain the header, which is needed to answer
/// a request that is too large.
std::string FirstBytes(const grpc::ByteBuffer& buffer) {
    std::vector<grpc::Slice> slices;
    std::string bytes;
    if (buffer.Dump(&slices).ok())
        for (const grpc::Slice& slice : slices)
            bytes.append(reinterpret_cast<const char*>(slice.begin()),
                         std::min(slice.size(), kMaxRequestBytes - bytes.size()));
    return bytes;
}

}  // namespace

/// The stream of one client. Receives requests as bytes and parses them itself, so that the lobby can answer an invalid
/// request with an error. If gRPC parsed the requests, an invalid one would end the stream.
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

    // The server's `lock` protects these fields.
    std::string aid, token;  // of the last request
    std::chrono::steady_clock::time_point lastRequest = std::chrono::steady_clock::now();

    void Send(const example::LobbyResponse& response, int64_t chatMessageNumber = 0) {
        const std::string bytes = response.SerializeAsString();
        const grpc::Slice slice(bytes);
        std::lock_guard guard(lock);
        if (isFinished) return;
        if (unsentBytes > kMaxUnsentPerClient) return Disconnect();
        unsentBytes += bytes.size();
        server.totalUnsentBytes += bytes.size();
        outgoing.push_back({grpc::ByteBuffer(&slice, 1), chatMessageNumber});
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
            server.OnRequestReceived(*this, request,
                                     incoming.Length() > kMaxRequestBytes ? "the request is too large"
                                     : readable                           ? ""
                                                                          : "the request can't be parsed");
            StartRead(&incoming);
            return;
        }
        std::lock_guard guard(lock);
        isClientFinished = true;
        if (outgoing.empty()) FinishStream();
    }

    void OnWriteDone(bool ok) override {
        int64_t chatMessageNumber = 0;
        {
            std::lock_guard guard(lock);
            chatMessageNumber = ok ? outgoing.front().chatMessage : 0;
            unsentBytes -= outgoing.front().bytes.Length();
            server.totalUnsentBytes -= outgoing.front().bytes.Length();
            outgoing.pop_front();
            if (!ok || (isClientFinished && outgoing.empty()))
                FinishStream();
            else if (!outgoing.empty() && !isFinished)
                StartWrite(&outgoing.front().bytes);
        }
        if (chatMessageNumber != 0) server.OnChatMessageSent(*this, chatMessageNumber);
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
      trafficLimiter(kMaxRequestBytes, kTrafficBurst) {
    grpc::ServerBuilder builder;
    const auto makeAcceptor = [&](const std::shared_ptr<grpc::ServerCredentials>& credentials) {
        using From = grpc::ServerBuilder::experimental_type::ExternalConnectionType;
        return builder.experimental().AddExternalConnectionAcceptor(From::FROM_FD, credentials);
    };
    auto localAcceptor = makeAcceptor(Credentials(settings));
    auto networkAcceptor = settings.networkCertificate.empty()
                               ? nullptr
                               : makeAcceptor(TlsCredentials(settings.networkCertificate, settings.networkCertificate));
    builder.SetMaxReceiveMessageSize(kMaxFrameBytes);
    builder.AddChannelArgument(GRPC_ARG_MAX_CONCURRENT_STREAMS, kMaxStreamsPerConnection);
    builder.AddChannelArgument(GRPC_ARG_ENABLE_PER_MESSAGE_DECOMPRESSION, 0);  // compressed requests could be huge
    builder.RegisterService(service.get());
    server = builder.BuildAndStart();
    if (!server) throw std::runtime_error("can't start the gRPC server");
    listeners.emplace_back(settings.listen, std::move(localAcceptor), trafficLimiter);
    if (networkAcceptor)
        listeners.emplace_back("0.0.0.0:" + std::to_string(settings.networkPort), std::move(networkAcceptor),
                               trafficLimiter);
    checkThread = std::jthread([this](const std::stop_token& stop) { EnforceSessionTimeouts(stop); });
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
    // Enforce the limit here, because clients can ignore the limit that gRPC sends them.
    if (++streamsPerConnection[session.connection] > kMaxStreamsPerConnection) session.Disconnect();
}

void LobbyServer::OnRequestReceived(LobbySession& session, const example::LobbyRequest& request,
                                    const std::string& parseError) {
    std::lock_guard guard(lock);
    session.lastRequest = std::chrono::steady_clock::now();
    std::vector<LobbyPush> pushes;  // sent after the answer, even if that is an error
    try {
        if (!parseError.empty()) throw LobbyRefusal(ERR_BAD_REQ, parseError);
        AnswerRequest(session, request, pushes);
    } catch (const LobbyRefusal& refusal) {
        SendError(session, request, refusal.code, refusal.what());
    } catch (const std::exception& failure) {
        LogFailure(failure);
        SendError(session, request, ERR_STORAGE, "the lobby can't save data at the moment");
    }
    SendPushes(pushes);
    EnforceUnsentBytesLimit();
}

/// Disconnects a client if the server stores too much unsent data for all clients together. A client can cause this on
/// purpose: it can open dozens of streams, and an answer can be a thousand times as long as its request.
///
/// Selects the address with the most unsent bytes, and of its streams the one with the longest queue. This protects
/// players with a slow connection, who may have the longest queue of all.
void LobbyServer::EnforceUnsentBytesLimit() {
    if (totalUnsentBytes <= kMaxUnsentTotal) return;
    std::map<std::string, size_t> unsentByAddress;
    for (LobbySession* session : sessions) unsentByAddress[session->address] += session->UnsentBytes();
    const auto slowest = std::ranges::max_element(sessions, {}, [&](LobbySession* session) {
        return std::pair(unsentByAddress[session->address], session->UnsentBytes());
    });
    (*slowest)->Disconnect();
}

// Answers a request. The sender is identified only by the token in the request, so a client can continue without a new
// login after its stream was interrupted or the server was restarted.
void LobbyServer::AnswerRequest(LobbySession& session, const example::LobbyRequest& request,
                                std::vector<LobbyPush>& pushes) {
    const std::string& aid = request.header().aid();
    const int32_t command = request.body().cmd();
    lobby.CheckTokenAndAddUser(aid, request.header().token());
    if (!IsCurrentSession(session, aid) && command != pellobby_logout) pushes = AssignAccountToSession(session, aid);
    session.token = request.header().token();

    LobbyAnswer answer = lobby.ExecuteCommand(aid, command, request.body().payload());
    example::LobbyResponse response;
    response.mutable_header()->set_aid(aid);
    response.mutable_header()->set_rpcid(request.header().rpcid());
    response.mutable_body()->set_cmd(command + 1);
    response.mutable_body()->set_payload(std::move(answer.payload));
    session.Send(response);
    std::ranges::move(answer.pushes, std::back_inserter(pushes));
    if (command == pellobby_logout) RemoveAccountFromSession(session);
}

void LobbyServer::SendError(LobbySession& session, const example::LobbyRequest& request, int32_t code,
                            const std::string& text) {
    std::cerr << "lobby: refused command " << PelLobbyCommandName(request.body().cmd()) << " of account \""
              << FormatForLog(request.header().aid()) << "\" with error " << code << ": " << text << std::endl;
    example::LobbyResponse response;
    response.mutable_header()->set_errorcode(code);
    response.mutable_header()->set_errormsg(text);
    response.mutable_header()->set_rpcid(request.header().rpcid());
    session.Send(response);
}

bool LobbyServer::IsCurrentSession(const LobbySession& session, const std::string& accountId) const {
    const auto found = sessionOfAccount.find(accountId);
    return found != sessionOfAccount.end() && found->second == &session;
}

std::vector<LobbyPush> LobbyServer::AssignAccountToSession(LobbySession& session, const std::string& accountId) {
    if (session.aid != accountId) RemoveAccountFromSession(session);
    sessionOfAccount[accountId] = &session;
    session.aid = accountId;
    return lobby.SetOnline(accountId);
}

void LobbyServer::RemoveAccountFromSession(LobbySession& session) {
    const std::string aid = std::exchange(session.aid, "");
    if (!IsCurrentSession(session, aid)) return;
    sessionOfAccount.erase(aid);
    // Two games may use the same account. If the other game is still connected, it now receives the account's messages.
    const auto other = std::ranges::find_if(sessions, [&](const LobbySession* candidate) {
        return candidate->aid == aid && std::chrono::steady_clock::now() - candidate->lastRequest < kMaxPause;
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
        found->second->Send(response, push.chatMessageNumber);
    }
}

void LobbyServer::OnChatMessageSent(LobbySession& session, int64_t messageNumber) {
    std::lock_guard guard(lock);
    if (!IsCurrentSession(session, session.aid)) return;
    try {
        SendPushes(lobby.OnChatMessageSent(session.aid, messageNumber));
    } catch (const std::exception& failure) {
        LogFailure(failure);  // the client gets the next messages when it reconnects
    }
}

void LobbyServer::OnStreamClosed(LobbySession& session) {
    std::lock_guard guard(lock);
    sessions.erase(&session);
    if (--streamsPerConnection[session.connection] == 0) streamsPerConnection.erase(session.connection);
    RemoveAccountFromSession(session);
}

// Disconnects clients that have been silent for too long, because the network doesn't always report a lost connection.
// Also checks all tokens again, because a token may expire while its client sends no requests.
void LobbyServer::EnforceSessionTimeouts(const std::stop_token& stop) {
    std::unique_lock guard(lock);
    while (!stop.stop_requested()) {
        const auto now = std::chrono::steady_clock::now();
        for (LobbySession* session : sessions) {
            if (now - session->lastRequest > longestSilence) session->Disconnect();
            if (session->aid.empty()) continue;
            try {
                lobby.CheckTokenAndAddUser(session->aid, session->token);
            } catch (const LobbyRefusal& refusal) {
                example::LobbyRequest keepAlive;  // so that the log contains the account
                keepAlive.mutable_header()->set_aid(session->aid);
                keepAlive.mutable_body()->set_cmd(pellobby_keepalive);
                RemoveAccountFromSession(*session);
                SendError(*session, keepAlive, refusal.code, refusal.what());
            } catch (const std::exception& failure) {
                LogFailure(failure);
                break;  // the other sessions would fail, too
            }
        }
        wake.wait_for(guard, stop, std::chrono::seconds(1), [] { return false; });
    }
}

}  // namespace brawl
