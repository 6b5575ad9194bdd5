#pragma once

#include <chrono>
#include <cstdint>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "game/lobby/core/UmboPelLobbyCallback.h"
#include "game/lobby/messages/LobbyValue.h"
#include "game/lobby/transport/PelLobbyCommands.h"

namespace brawl {

namespace Tovakit {
class GRpcClient;
}

/// Sends the requests of the lobby client, and receives all replies and notifications. If the session is lost, this
/// class logs in again.
///
/// Requests before Start are ignored. If a request has a handler, the handler is called with the reply to this request.
class UmboPelLobby {
public:
    using RpcHandler = UmboPelLobbyCallback::RpcHandler;

    /// Sets the id of this game in the lobby.
    static void Init(const std::string& ownGameId);

    /// Opens the connection. Call StartPelLobbyLogin next.
    static void Start(const std::string& serverAddress, const std::string& accountId, const std::string& token,
                      const std::string& sessionValue, int32_t role, bool useTLS);
    static void StartPelLobbyLogin();

    /// Handles the received messages. Must be called once per frame.
    static void Update();

    /// Asks the lobby to end the session. The connection is closed when the reply arrives.
    static void PelLobbyLogout();
    static void UnInit();
    static void Relogin();
    static void EndSession();

    static bool get_HasLogin();
    static const std::string& get_GameId();
    static bool get_HasInit();
    /// Returns whether the connection was lost and restored after this moment. In that case, answers and notifications
    /// of the lobby may be lost.
    static bool WasReconnectedAfter(std::chrono::system_clock::time_point moment);

    static void PelLobbyUpdateUser(const std::string& name, const std::string& icon, const std::string& nation,
                                   const std::string& intro, const LobbyArguments& config, const std::string& gender);
    static void PelLobbyUpdateUserExtra(const std::string& extra);
    static void PelLobbyGetUser(const std::string& accountId, RpcHandler handler);
    static void PelLobbyUpdateRelation(const std::string& accountId, bool remove, RpcHandler handler);
    static void PelLobbyGetPagedFans(int32_t cursor, int32_t limit);
    static void PelLobbyGetPagedFollows(int32_t cursor, int32_t limit);
    static void PelLobbyRecommendUser(int32_t cursor, int32_t count);
    static void PelLobbyFuzzyQueryUser(const std::string& searchText, int32_t cursor, int32_t count);
    static void PelLobbyGetAllFollows(int32_t batchSize, RpcHandler handler);
    static void PelLobbyChatCreatePrivateChannel(const std::string& accountId, RpcHandler handler);
    static void PelLobbyChatGetChannelInfo(const std::string& channelId, int64_t beforeTime, RpcHandler handler);
    static void PelLobbyChatSendMessage(const std::string& channelId, const std::string& message, int32_t type,
                                        RpcHandler handler, std::function<void()> onRefused);
    static void PelLobbyChatReadMessage(const std::string& accountId, const std::string& channelId, RpcHandler handler);
    static void PelLobbyTeamCreate(RpcHandler handler);
    static void PelLobbyTeamInvite(const std::string& teamId, const std::string& accountId, RpcHandler handler);
    static void PelLobbyTeamGetInfo(const std::string& teamId, RpcHandler handler);
    static void PelLobbyTeamJoinTeam(const std::string& teamId, const std::string& inviteId);
    static void PelLobbyTeamLeaveTeam(const std::string& teamId, RpcHandler handler);
    static void PelLobbyTeamAskJoin(const std::string& teamId, const std::string& accountId, RpcHandler handler);
    static void PelLobbyTeamAcceptJoin(const std::string& teamId, const std::string& enquireId,
                                       const std::string& accountId);

    // Handlers for the replies and notifications of the lobby
    using Payload = const google::protobuf::Message*;
    static void OnPelLobbyServerError(Tovakit::PelLobbyCallbackStatus status, int32_t errorCode,
                                      const std::string& errorText, int64_t rpcId);
    static void OnPelLobbyServerLogin(Payload payload, int64_t rpcId);
    static void OnPelLobbyServerLogout(Payload payload, int64_t rpcId);
    static void OnPelLobbyServerUpdateUser(Payload payload, int64_t rpcId);
    static void OnPelLobbyServerGetUser(Payload payload, int64_t rpcId);
    static void OnPelLobbyServerUpdateRelation(Payload payload, int64_t rpcId);
    static void OnPelLobbyServerOnlineStatusChange(Payload payload, int64_t rpcId);
    static void OnPelLobbyServerGetPagedFans(Payload payload, int64_t rpcId);
    static void OnPelLobbyServerGetPagedFollows(Payload payload, int64_t rpcId);
    static void OnPelLobbyServerQueryUser(Payload payload, int64_t rpcId);
    static void OnPelLobbyServerRecommendUser(Payload payload, int64_t rpcId);
    static void OnPelLobbyServerPushUpdateRelation(Payload payload, int64_t rpcId);
    static void OnPelLobbyServerFuzzyQueryUser(Payload payload, int64_t rpcId);
    static void OnPelLobbyPushGetOnlineFriendCount(Payload payload, int64_t rpcId);
    static void OnPelLobbyServerGetAllFollows(Payload payload, int64_t rpcId);
    static void OnPelLobbyPushGetAllFollowsBatch(Payload payload, int64_t rpcId);
    static void OnPelLobbyServerChatCreatePrivateChannel(Payload payload, int64_t rpcId);
    static void OnPelLobbyServerChatGetChannelInfo(Payload payload, int64_t rpcId);
    static void OnPelLobbyServerChatGetChannelList(Payload payload, int64_t rpcId);
    static void OnPelLobbyServerChatSendMessage(Payload payload, int64_t rpcId);
    static void OnPelLobbyServerChatReadMessage(Payload payload, int64_t rpcId);
    static void OnPelLobbyServerTeamCreate(Payload payload, int64_t rpcId);
    static void OnPelLobbyServerTeamInvite(Payload payload, int64_t rpcId);
    static void OnPelLobbyServerTeamGetInfo(Payload payload, int64_t rpcId);
    static void OnPelLobbyServerTeamJoinTeam(Payload payload, int64_t rpcId);
    static void OnPelLobbyServerTeamLeaveTeam(Payload payload, int64_t rpcId);
    static void OnPelLobbyServerTeamAskJoin(Payload payload, int64_t rpcId);
    static void OnPelLobbyServerTeamAcceptJoin(Payload payload, int64_t rpcId);
    static void OnPelLobbyPushTeamInvite(Payload payload, int64_t rpcId);
    static void OnPelLobbyPushTeamEnquire(Payload payload, int64_t rpcId);
    static void OnPelLobbyPushTeamChange(Payload payload, int64_t rpcId);

    // --- Only for external scripts and patches
    static void PelLobbyQueryUser(const std::string& accountId);
    static void PelLobbyChatCreateTeamChannel(const std::vector<std::string>& accountIds, RpcHandler handler);
    static void PelLobbyChatGetChannelList(int32_t cursor, int32_t limit);
    static void PelLobbyServerMathSum(int32_t a, int32_t b);
    static void PelLobbyServerMathFibonacci(int32_t size);

private:
    static void Send(Tovakit::PelLobbyCmdMethod command, const LobbyArguments& arguments, RpcHandler handler = nullptr,
                     std::function<void()> onRefused = nullptr);
    static void ConnectToServer();
    static void LogSessionEvent(const std::string& event);
    static bool TryStoreMessageId(const chat::ChannelMessage& message);

    static std::shared_ptr<Tovakit::GRpcClient> s_client;
    static std::string PELLOBBY_SERVER_URL;
    static std::string selfAid;
    static std::string gameId;
    static std::string loginToken;
    static std::string loginSauth;
    static int32_t loginRole;
    static bool serverUseSTL;
    static bool _hasLogin;
    static std::set<std::string> receivedMessageIds;  // ids of the chat messages that were received since the login

    static int reloginAttempts;  // attempts since the last successful login
    static std::optional<std::chrono::system_clock::time_point> nextReloginTime;  // empty: no attempt is scheduled
    static bool isLoggingOut;  // a logout was requested, and the lobby hasn't answered yet
};

}  // namespace brawl
