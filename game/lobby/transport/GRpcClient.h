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

/// The main thread's side of the lobby transport: turns commands with arguments into queued requests, and hands what
/// has arrived to PelLobbyResponseCallback once per frame.
class GRpcClient {
public:
    GRpcClient();
    ~GRpcClient();

    /// Opens the stream to a server (host:port). An earlier one must be closed with UnInit first.
    void Init(const std::string& target, const std::string& aId, int32_t role, const std::string& token,
              const std::string& sauth, bool useTLS);

    /// Requests made from now on carry this identity.
    void UpdateUserInfo(const std::string& aId, int32_t role, const std::string& token, const std::string& sauth);

    /// Returns the rpc id under which the reply will come: 0 for the keep-alive, -1 when the arguments don't fit the
    /// request; then the error handlers were told and nothing is sent.
    int64_t CallRpcStreamMethod(PelLobbyCmdMethod cmdMethod, const LobbyArguments& data);

    /// Dispatches what has arrived and keeps the session alive.
    void Update();
    void DoStreamResponse(const PelLobbyGRpcResponse& response);

    void UnInit();

    /// When a connection that had been cut was there again. What was unanswered then may be lost.
    std::chrono::system_clock::time_point get_reopenedAt() const;

    int64_t getNextRpcId();

    /// channelId becomes ChannelId.
    static std::string FirstLetterToUpper(std::string text);

private:
    void Dispatch(const example::LobbyResponse& response, int64_t rpcId);
    void KeepAlive();

    std::shared_ptr<PelLobbyGRpcStub> _stub;
    std::string _aId;
    int32_t _role = 0;
    std::string _token;
    std::string _sauth;
    std::unique_ptr<example::LobbyRequestHeader> _reqHeader;  // copied into each request
    int64_t _rpcId = 0;
    std::chrono::system_clock::time_point reopenedAt{};
    int64_t gRPCKeepAliveReqTime = 0;  // seconds since 1970
    int32_t gRPCKeepAliveInterval;     // seconds
};

}  // namespace brawl::Tovakit
