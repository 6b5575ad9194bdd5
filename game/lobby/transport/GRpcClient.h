#pragma once

#include <chrono>
#include <cstdint>
#include <memory>
#include <string>

#include "game/lobby/messages/LobbyValue.h"
#include "game/lobby/transport/PelLobbyCommands.h"

namespace example {
class LobbyRequestHeader;
class LobbyResponse;
}  // namespace example

namespace brawl::Tovakit {

class PelLobbyGRpcStub;
struct PelLobbyGRpcResponse;

/// The part of the lobby's connection that runs on the main thread. It turns commands with arguments into requests, and
/// passes the received responses to PelLobbyResponseCallback once per frame.
class GRpcClient {
public:
    GRpcClient();
    ~GRpcClient();

    /// Opens the stream to a server, for example "127.0.0.1:5011". If there was an earlier stream, call UnInit first.
    void Init(const std::string& serverAddress, const std::string& accountId, int32_t role, const std::string& token,
              const std::string& sessionValue, bool useTLS);

    /// Sets the account and its token for all following requests.
    void UpdateUserInfo(const std::string& accountId, int32_t role, const std::string& token,
                        const std::string& sessionValue);

    /// Sends a request and returns its rpc id, which the reply will contain. The id of a keep-alive is 0. If the
    /// arguments don't fit the request, this function calls the error handlers and returns -1.
    int64_t CallRpcStreamMethod(PelLobbyCmdMethod command, const LobbyArguments& arguments);

    /// Handles the received responses, and sends a keep-alive if necessary. Must be called once per frame.
    void Update();
    void DoStreamResponse(const PelLobbyGRpcResponse& response);

    void UnInit();

    /// Returns when a lost connection was last restored. Requests that were unanswered at that time may be lost.
    std::chrono::system_clock::time_point get_reconnectTime() const;

    int64_t getNextRpcId();

    /// Returns the text with an upper-case first letter. For example, "channelId" becomes "ChannelId".
    static std::string FirstLetterToUpper(std::string text);

private:
    void Dispatch(const example::LobbyResponse& response, int64_t rpcId);
    void KeepAlive();

    std::shared_ptr<PelLobbyGRpcStub> _stub;
    std::string _aId;
    int32_t _role = 0;
    std::string _token;
    std::string _sauth;
    // Header with the account and token, which is copied into each request.
    std::unique_ptr<example::LobbyRequestHeader> _reqHeader;
    int64_t _rpcId = 0;
    std::chrono::system_clock::time_point reconnectTime{};
    int64_t gRPCKeepAliveReqTime = 0;  // seconds since 1970
    int32_t gRPCKeepAliveInterval;     // seconds
};

}  // namespace brawl::Tovakit
