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

constexpr size_t largestRequest = 64 * 1024;
constexpr int largestFrame = 256 * 1024;          // read only to be refused; beyond it the connection ends
constexpr double partyAtOnce = 512 * 1024;        // of one house: thirty come, and each follows all others
constexpr int streamsAtOnce = 2;                  // of one connection: a game has one, and soon another
constexpr std::chrono::seconds longestPause{35};  // a client that is there says something every 30
constexpr size_t largestQueue = 8 * 1024 * 1024;  // a client that doesn't read is let go
constexpr size_t allQueues = 64 * 1024 * 1024;    // of all clients together; beyond it, whoever reads least is let go

std::string ReadFile(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    if (!file) throw std::runtime_error(path + ": can't be opened");
    std::ostringstream text;
    text << file.rdbuf();
    return text.str();
}

std::shared_ptr<grpc::ServerCredentials> Encrypted(const std::string& key, const std::string& certificate) {
    grpc::SslServerCredentialsOptions options;
    options.pem_key_cert_pairs.push_back({ReadFile(key), ReadFile(certificate)});
    return grpc::SslServerCredentials(options);
}

std::shared_ptr<grpc::ServerCredentials> Credentials(const LobbySettings& settings) {
    if (settings.certificate.empty()) {
        if (!PelLobbyGRpcStub::IsOwnMachine(settings.listen) && !settings.plainText)
            throw std::runtime_error(settings.listen + " needs a certificate: tokens would travel in clear");
        return grpc::InsecureServerCredentials();
    }
    return Encrypted(settings.key, settings.certificate);
}

/// What a stranger sent, fit for one line of a log.
std::string Printable(const std::string& text) {
    std::string printable = text.substr(0, 40);
    for (char& letter : printable)
        if (letter < ' ' || letter > '~') letter = '?';
    return printable;
}

/// The database may be full or in use for a while. Nothing of that may leave a session's callbacks.
void LogFailure(const std::exception& failure) { std::cerr << "lobby: " << failure.what() << std::endl; }

/// As much of the buffer as a request may have; its header comes first.
std::string FirstBytes(const grpc::ByteBuffer& buffer) {
    std::vector<grpc::Slice> slices;
    std::string bytes;
    if (buffer.Dump(&slices).ok())
        for (const grpc::Slice& slice : slices)
            bytes.append(reinterpret_cast<const char*>(slice.begin()),
                         std::min(slice.size(), largestRequest - bytes.size()));
    return bytes;
}

}  // namespace

/// One client's stream. It carries raw bytes, so that a damaged request can be answered instead of ending the stream.
class LobbySession : public grpc::ServerBidiReactor<grpc::ByteBuffer, grpc::ByteBuffer> {
public:
    LobbySession(LobbyServer& server, grpc::CallbackServerContext& context)
        : connection(context.peer()),
          address(connection.substr(0, connection.rfind(':'))),
          server(server),
          context(context) {
        server.Opened(*this);
        StartRead(&incoming);
    }

    const std::string connection;  // address and port
    const std::string address;

    // Guarded by the server's lock.
    std::string aid, token;  // for whom the stream spoke last, and by what right
    std::chrono::steady_clock::time_point lastRequest = std::chrono::steady_clock::now();

    void Send(const example::LobbyResponse& response, int64_t chatMessage = 0) {
        const std::string bytes = response.SerializeAsString();
        const grpc::Slice slice(bytes);
        std::lock_guard guard(lock);
        if (finishing) return;
        if (queued > largestQueue) return Cut();
        queued += bytes.size();
        server.unread += bytes.size();
        outgoing.push_back({grpc::ByteBuffer(&slice, 1), chatMessage});
        if (outgoing.size() == 1) StartWrite(&outgoing.front().bytes);
    }

    size_t Unread() {
        std::lock_guard guard(lock);
        return queued;
    }

    /// Ends the stream at once: a polite end would wait for the client to read.
    void Cut() { context.TryCancel(); }

    void OnReadDone(bool ok) override {
        if (ok) {
            // Read before the server's lock is taken: a stranger's large frame delays nobody.
            example::LobbyRequest request;
            const bool readable = request.ParseFromString(FirstBytes(incoming));
            server.Receive(*this, request,
                           incoming.Length() > largestRequest ? "the request is too large"
                           : readable                         ? ""
                                                              : "the envelope is damaged");
            StartRead(&incoming);
            return;
        }
        std::lock_guard guard(lock);
        closing = true;
        if (outgoing.empty()) End();
    }

    void OnWriteDone(bool ok) override {
        int64_t chatMessage = 0;
        {
            std::lock_guard guard(lock);
            chatMessage = ok ? outgoing.front().chatMessage : 0;
            queued -= outgoing.front().bytes.Length();
            server.unread -= outgoing.front().bytes.Length();
            outgoing.pop_front();
            if (!ok || (closing && outgoing.empty()))
                End();
            else if (!outgoing.empty() && !finishing)
                StartWrite(&outgoing.front().bytes);
        }
        if (chatMessage != 0) server.Sent(*this, chatMessage);
    }

    void OnDone() override {
        server.unread -= Unread();
        server.Closed(*this);
        delete this;
    }

private:
    struct Outgoing {
        grpc::ByteBuffer bytes;
        int64_t chatMessage;
    };

    void End() {
        if (!std::exchange(finishing, true)) Finish(grpc::Status::OK);
    }

    LobbyServer& server;
    grpc::CallbackServerContext& context;
    grpc::ByteBuffer incoming;
    std::mutex lock;
    std::deque<Outgoing> outgoing;  // the first is being written
    size_t queued = 0;              // their bytes
    bool closing = false;           // the client has said everything
    bool finishing = false;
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
      floods(largestRequest, partyAtOnce) {
    grpc::ServerBuilder builder;
    const auto make = [&](const std::shared_ptr<grpc::ServerCredentials>& credentials) {
        using From = grpc::ServerBuilder::experimental_type::ExternalConnectionType;
        return builder.experimental().AddExternalConnectionAcceptor(From::FROM_FD, credentials);
    };
    auto home = make(Credentials(settings));
    auto network = settings.door.empty() ? nullptr : make(Encrypted(settings.door, settings.door));
    builder.SetMaxReceiveMessageSize(largestFrame);
    builder.AddChannelArgument(GRPC_ARG_MAX_CONCURRENT_STREAMS, streamsAtOnce);
    builder.AddChannelArgument(GRPC_ARG_ENABLE_PER_MESSAGE_DECOMPRESSION, 0);  // a few bytes could become gigabytes
    builder.RegisterService(service.get());
    server = builder.BuildAndStart();
    if (!server) throw std::runtime_error("its certificate can't be used");
    doors.emplace_back(settings.listen, std::move(home), floods);
    if (network) doors.emplace_back("0.0.0.0:" + std::to_string(settings.doorPort), std::move(network), floods);
    watch = std::jthread([this](const std::stop_token& stopped) { Watch(stopped); });
}

LobbyServer::~LobbyServer() {
    watch.request_stop();
    watch.join();
    doors.clear();
    server->Shutdown(std::chrono::system_clock::now());
    server->Wait();
}

int LobbyServer::Port() const { return doors.front().Port(); }
int LobbyServer::DoorPort() const { return doors.size() > 1 ? doors.back().Port() : 0; }

void LobbyServer::Opened(LobbySession& session) {
    std::lock_guard guard(lock);
    streams.insert(&session);
    if (++streamsOf[session.connection] > streamsAtOnce) session.Cut();  // the library lets clients overlook the limit
}

void LobbyServer::Receive(LobbySession& session, const example::LobbyRequest& request, const std::string& problem) {
    std::lock_guard guard(lock);
    session.lastRequest = std::chrono::steady_clock::now();
    std::vector<LobbyPush> pushes;  // sent after the answer, also when that is a refusal
    try {
        if (!problem.empty()) throw LobbyRefusal(ERR_BAD_REQ, problem);
        Serve(session, request, pushes);
    } catch (const LobbyRefusal& refusal) {
        Refuse(session, request, refusal.code, refusal.what());
    } catch (const std::exception& failure) {
        LogFailure(failure);
        Refuse(session, request, ERR_STORAGE, "the lobby can't do this now");
    }
    Send(pushes);
    EndLongestQueue();
}

/// One stranger may have hundreds of streams, and an answer can be a thousand times as long as its question. The
/// address with most to read gives up its longest queue: the longest of all may be a friend's on a thin line.
void LobbyServer::EndLongestQueue() {
    if (unread <= allQueues) return;
    std::map<std::string, size_t> unreadThere;
    for (LobbySession* session : streams) unreadThere[session->address] += session->Unread();
    const auto slowest = std::ranges::max_element(streams, {}, [&](LobbySession* session) {
        return std::pair(unreadThere[session->address], session->Unread());
    });
    (*slowest)->Cut();
}

// Who asks is told by the checked token alone, with every request. So a client whose stream was cut, or whose server
// was started again, goes on where it was.
void LobbyServer::Serve(LobbySession& session, const example::LobbyRequest& request, std::vector<LobbyPush>& pushes) {
    const std::string& aid = request.header().aid();
    const int32_t command = request.body().cmd();
    lobby.CheckToken(aid, request.header().token());
    if (!Speaks(session, aid) && command != pellobby_logout) pushes = Attach(session, aid);
    session.token = request.header().token();

    LobbyAnswer answer = lobby.Answer(aid, command, request.body().payload());
    example::LobbyResponse response;
    response.mutable_header()->set_aid(aid);
    response.mutable_header()->set_rpcid(request.header().rpcid());
    response.mutable_body()->set_cmd(command + 1);
    response.mutable_body()->set_payload(std::move(answer.payload));
    session.Send(response);
    std::ranges::move(answer.pushes, std::back_inserter(pushes));
    if (command == pellobby_logout) Detach(session);
}

void LobbyServer::Refuse(LobbySession& session, const example::LobbyRequest& request, int32_t code,
                         const std::string& why) {
    std::cerr << "lobby: refused command " << request.body().cmd() << " of \"" << Printable(request.header().aid())
              << "\" with " << code << ": " << why << std::endl;
    example::LobbyResponse response;
    response.mutable_header()->set_errorcode(code);
    response.mutable_header()->set_errormsg(why);
    response.mutable_header()->set_rpcid(request.header().rpcid());
    session.Send(response);
}

bool LobbyServer::Speaks(const LobbySession& session, const std::string& aid) const {
    const auto found = sessions.find(aid);
    return found != sessions.end() && found->second == &session;
}

std::vector<LobbyPush> LobbyServer::Attach(LobbySession& session, const std::string& aid) {
    if (session.aid != aid) Detach(session);
    sessions[aid] = &session;
    session.aid = aid;
    return lobby.Arrive(aid);
}

void LobbyServer::Detach(LobbySession& session) {
    const std::string aid = std::exchange(session.aid, "");
    if (!Speaks(session, aid)) return;
    sessions.erase(aid);
    // Two games may share an account, and one of them goes on.
    const auto other = std::ranges::find_if(streams, [&](const LobbySession* stream) {
        return stream->aid == aid && std::chrono::steady_clock::now() - stream->lastRequest < longestPause;
    });
    if (other != streams.end()) sessions[aid] = *other;
    try {
        Send(other != streams.end() ? lobby.Arrive(aid) : lobby.Leave(aid));
    } catch (const std::exception& failure) {
        LogFailure(failure);
    }
}

void LobbyServer::Send(const std::vector<LobbyPush>& pushes) {
    for (const LobbyPush& push : pushes) {
        const auto found = sessions.find(push.aid);
        if (found == sessions.end()) continue;
        example::LobbyResponse response;
        response.mutable_header()->set_aid(push.aid);
        response.mutable_body()->set_cmd(push.method + 1);
        response.mutable_body()->set_payload(push.payload);
        found->second->Send(response, push.chatMessage);
    }
}

void LobbyServer::Sent(LobbySession& session, int64_t chatMessage) {
    std::lock_guard guard(lock);
    if (!Speaks(session, session.aid)) return;
    try {
        Send(lobby.Sent(session.aid, chatMessage));
    } catch (const std::exception& failure) {
        LogFailure(failure);  // what was to follow comes with the client's next stream
    }
}

void LobbyServer::Closed(LobbySession& session) {
    std::lock_guard guard(lock);
    streams.erase(&session);
    if (--streamsOf[session.connection] == 0) streamsOf.erase(session.connection);
    Detach(session);
}

// The network doesn't tell when a client is gone for good, and a token may expire while its owner only listens.
void LobbyServer::Watch(const std::stop_token& stopped) {
    std::unique_lock guard(lock);
    while (!stopped.stop_requested()) {
        const auto now = std::chrono::steady_clock::now();
        for (LobbySession* session : streams) {
            if (now - session->lastRequest > longestSilence) session->Cut();
            if (session->aid.empty()) continue;
            try {
                lobby.CheckToken(session->aid, session->token);
            } catch (const LobbyRefusal& refusal) {
                Detach(*session);
                Refuse(*session, {}, refusal.code, refusal.what());
            } catch (const std::exception& failure) {
                LogFailure(failure);
                break;  // it would say the same of each
            }
        }
        wake.wait_for(guard, stopped, std::chrono::seconds(1), [] { return false; });
    }
}

}  // namespace brawl
