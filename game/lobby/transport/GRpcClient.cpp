/*
 * Sends lobby commands over one two-way stream and hands the answers to PelLobbyResponseCallback.
 * CallRpcStreamMethod packs the arguments and a copy of the login header into a task for the stub,
 * and Update later fetches the responses, which pass through DoStreamResponse and Dispatch. Init
 * must run before the first call, because it creates both the header and the stub. Update has to
 * be called regularly, since it also sends the keep-alives.
 */
#include "game/lobby/transport/GRpcClient.h"

#include <google/protobuf/message.h>

#include <charconv>
#include <cmath>
#include <exception>
#include <limits>

#include "example/example.pb.h"
#include "game/lobby/SocialHost.h"
#include "game/lobby/UmboLogger.h"
#include "game/lobby/transport/PelLobbyGRpcStub.h"
#include "game/lobby/transport/PelLobbyPayLoad.h"
#include "game/lobby/transport/PelLobbyResponseCallback.h"

namespace brawl::Tovakit {

namespace {

// Accepts the text only if all of it is a number in range: "12" gives 12, but "12a" stops early
// and gives 0. A missing id also gives 0, without a log entry.
int64_t ParseRpcId(const std::string& text) {
    if (text.empty()) return 0;
    int64_t rpcId = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), rpcId);
    if (error == std::errc() && end == text.data() + text.size()) return rpcId;
    UmboLogger::LogError("The lobby has sent a response with an invalid rpcid");
    return 0;
}

/// Returns a time in seconds since 1970, rounded to the nearest second.
int64_t ToUnixSeconds(std::chrono::system_clock::time_point time) {
    return std::llrint(std::nearbyint(std::chrono::duration<double>(time.time_since_epoch()).count()));
}

}  // namespace

GRpcClient::GRpcClient()
    : gRPCKeepAliveInterval(static_cast<int32_t>(PelLobbyGRpcStub::timing.keepAliveInterval.count())) {}
GRpcClient::~GRpcClient() {}

void GRpcClient::Init(const std::string& serverAddress, const std::string& accountId, int32_t role,
                      const std::string& token, const std::string& sessionValue, bool useTLS) {
    UpdateUserInfo(accountId, role, token, sessionValue);
    _stub = std::make_shared<PelLobbyGRpcStub>(serverAddress, useTLS);
}

// The header is copied into each task, so a new token applies from the next call on, while tasks
// already handed to the stub keep the old one.
void GRpcClient::UpdateUserInfo(const std::string& accountId, int32_t role, const std::string& token,
                                const std::string& sessionValue) {
    _aId = accountId;
    _role = role;
    _token = token;
    _sauth = sessionValue;
    _reqHeader = std::make_unique<example::LobbyRequestHeader>();
    _reqHeader->set_aid(accountId);
    _reqHeader->set_role(role);
    _reqHeader->set_token(token);
    _reqHeader->set_sauth(sessionValue);
}

int64_t GRpcClient::CallRpcStreamMethod(PelLobbyCmdMethod command, const LobbyArguments& arguments) {
    std::unique_ptr<google::protobuf::Message> message;
    try {
        // True selects the request message of the command; Dispatch passes false for the response
        // message.
        message = PelLobbyPayLoad::ParseFrom(command, true, arguments);
    } catch (const std::exception& error) {
        PelLobbyResponseCallback::ErrorCallback(
            PelLobbyCallbackStatus::ClientGRpcParamsError, 0,
            std::string("PELlobby CallRpcStreamMethod reflection error!") + error.what(), -1);
        // The caller gets -1, the same id that the error callback has just received, and nothing
        // is sent.
        return -1;
    }
    // Keep-alives share the id 0 and use up no number; other commands get ids from 1 upwards.
    const int64_t rpcId = command == pellobby_keepalive ? 0 : getNextRpcId();
    PelLobbyGRpcTask task;
    *task.req.mutable_header() = *_reqHeader;
    task.req.mutable_body()->set_cmd(command);
    task.req.mutable_body()->set_payload(message->SerializeAsString());
    task.rpcid = std::to_string(rpcId);
    UmboLogger::LogDebug(PelLobbyTrafficLine("---->>", command, rpcId));
    _stub->BiStreamCall(std::move(task));
    return rpcId;
}

// Handles the received responses. A handler can end the session or log in again. In that case, the other responses are
// ignored, because they belong to the old session.
void GRpcClient::Update() {
    // This copy keeps the stub alive during the loop, even if a handler calls Init and thereby
    // replaces _stub.
    const std::shared_ptr<PelLobbyGRpcStub> stub = _stub;
    if (stub) {
        // Send a keep-alive immediately, because the server doesn't know whose stream this is before the first request.
        if (stub->TakeReconnectedFlag()) {
            gRPCKeepAliveReqTime = 0;
            reconnectTime = SocialHost::GetCurrent().Now();
        }
        for (const PelLobbyGRpcResponse& response : stub->GetResponses()) {
            if (stub->IsClosed()) break;
            // Caught for each response, so that one failing handler doesn't stop the remaining
            // ones.
            try {
                DoStreamResponse(response);
            } catch (const std::exception& error) {
                UmboLogger::LogError(std::string("Error while handling a response of the lobby: ") + error.what());
            }
        }
    }
    // Works with _stub and not with the copy above, so after a new login in a handler it serves
    // the new stream.
    KeepAlive();
}

void GRpcClient::KeepAlive() {
    if (!_stub || _stub->IsClosed()) return;
    const int64_t now = ToUnixSeconds(SocialHost::GetCurrent().Now());
    // Sends only when more than the interval has passed: with an interval of 30 and a last request
    // at 100, the next one leaves at 131. A request time of 0 makes the difference the whole time
    // since 1970, which forces a request.
    if (now - gRPCKeepAliveReqTime <= gRPCKeepAliveInterval) return;
    CallRpcStreamMethod(pellobby_keepalive, {});
    gRPCKeepAliveReqTime = now;
}

// An error code takes precedence over a body. Answers to keep-alives end here, since nobody waits
// for them.
void GRpcClient::DoStreamResponse(const PelLobbyGRpcResponse& response) {
    const example::LobbyResponseHeader& header = response.resp.header();
    const int64_t rpcId = ParseRpcId(header.rpcid());
    if (header.errorcode() != 0) {
        const bool needsLogin = header.errorcode() == ERR_RECONNECT_FAIL;
        // Must precede the callback, which may log in again; KeepAlive at the end of the same
        // Update then sends at once if the stream is open.
        if (needsLogin) gRPCKeepAliveReqTime = 0;
        PelLobbyResponseCallback::ErrorCallback(
            needsLogin ? PelLobbyCallbackStatus::NeedReLogin : PelLobbyCallbackStatus::ServerError, header.errorcode(),
            header.errormsg(), rpcId);
    } else if (!response.resp.has_body()) {
        PelLobbyResponseCallback::ErrorCallback(PelLobbyCallbackStatus::ServerError, 0,
                                                R"({"msg":"PELlobby DoStreamResponse error: Body is null"})", rpcId);
    } else if (response.resp.body().cmd() != pellobby_keepalive + 1) {
        Dispatch(response.resp, rpcId);
    }
}

void GRpcClient::Dispatch(const example::LobbyResponse& response, int64_t rpcId) {
    // A response carries the number of its request plus one, so 18 answers command 17. The
    // subtraction is done in 64 bits so that it can't overflow.
    const auto command = static_cast<PelLobbyCmdMethod>(int64_t{response.body().cmd()} - 1);
    std::unique_ptr<google::protobuf::Message> message;
    try {
        message = PelLobbyPayLoad::ParseFrom(command, false, response.body().payload());
    } catch (const std::exception& error) {
        PelLobbyResponseCallback::ErrorCallback(
            PelLobbyCallbackStatus::ServerError, 0,
            std::string(R"({"msg":"PELlobby DoStreamResponse Reflection Error!"};)") + error.what(), rpcId);
        return;
    }
    // The message is still owned here and is deleted on return, so a handler must not keep the
    // pointer.
    PelLobbyResponseCallback::ResponseCallback(command, message.get(), rpcId);
}

void GRpcClient::UnInit() {
    // The closed stub stays in _stub, which is why Update and KeepAlive ask IsClosed as well as
    // testing for null.
    if (_stub) _stub->UnInit();
}

std::chrono::system_clock::time_point GRpcClient::get_reconnectTime() const { return reconnectTime; }

int64_t GRpcClient::getNextRpcId() {
    // Starts again at 1 after the largest value, which avoids overflow and keeps 0 and -1 free for
    // their special uses.
    if (_rpcId == std::numeric_limits<int64_t>::max()) _rpcId = 0;
    return ++_rpcId;
}

std::string GRpcClient::FirstLetterToUpper(std::string text) {
    // Changes only the letters a to z, independently of the locale: "getUser" becomes "GetUser".
    if (!text.empty() && text[0] >= 'a' && text[0] <= 'z') text[0] = static_cast<char>(text[0] - 'a' + 'A');
    return text;
}

}  // namespace brawl::Tovakit
