/*
 * Runs the lobby connection as one static session, and turns replies and notifications into calls
 * on UmboPelLobbyCallback. A request goes through Send, which passes it to the client and stores
 * its optional handler under the rpc id. Messages come in during Update; GetHandlers assigns a
 * function to each expected command, which runs the request's handler, where there can be one, and
 * then the general callback. Init sets the game id, Start connects and StartPelLobbyLogin logs in;
 * after that, Update must be called again and again. Relogin restores a lost session from the
 * stored login data, and UnInit ends it.
 */
#include "game/lobby/core/UmboPelLobby.h"

#include <google/protobuf/message.h>

#include <algorithm>
#include <utility>

#include "chat/chat.pb.h"
#include "game/lobby/SocialHost.h"
#include "game/lobby/UmboLogger.h"
#include "game/lobby/transport/GRpcClient.h"
#include "game/lobby/transport/PelLobbyResponseCallback.h"
#include "relation/relation.pb.h"
#include "team/team.pb.h"
#include "user/user.pb.h"

namespace brawl {

using namespace Tovakit;
using Callback = UmboPelLobbyCallback;

// Null until the first Start. UnInit closes the client but keeps the pointer, so a null check
// tells whether a client was ever created, not whether it is connected.
std::shared_ptr<GRpcClient> UmboPelLobby::s_client;
std::string UmboPelLobby::PELLOBBY_SERVER_URL = "127.0.0.1:5011";
std::string UmboPelLobby::selfAid;
std::string UmboPelLobby::gameId;
std::string UmboPelLobby::loginToken;
std::string UmboPelLobby::loginSauth;
int32_t UmboPelLobby::loginRole = 0;
bool UmboPelLobby::serverUseSTL = false;
// True from the login reply until a logout request, Relogin, UnInit or another Start.
bool UmboPelLobby::_hasLogin = false;
// Emptied by a login reply, not by a mere reconnect, so that messages which the lobby repeats
// within a session are recognized.
std::set<std::string> UmboPelLobby::receivedMessageIds;
// Attempts made by Relogin since the last Start or login reply. UnInit leaves the number alone,
// because EndSession reads it afterwards.
int UmboPelLobby::reloginAttempts = 0;
// Set while the next attempt is waiting for its time. Until then, further errors don't schedule
// another one.
std::optional<std::chrono::system_clock::time_point> UmboPelLobby::nextReloginTime;
// True between the logout request and the end of the session. An error or a reconnect in this time
// completes the logout instead of starting a new login.
bool UmboPelLobby::isLoggingOut = false;

namespace {

constexpr std::chrono::seconds kMinReloginDelay{1};
constexpr std::chrono::seconds kMaxReloginDelay{30};

const PelLobbyErrorDelegate kErrorHandler = {
    "UmboPelLobby", [](PelLobbyCallbackStatus status, int32_t code, const std::string& errorText, int64_t rpcId) {
        UmboPelLobby::OnPelLobbyServerError(status, code, errorText, rpcId);
    }};

struct Handler {
    PelLobbyCmdMethod method;
    PelLobbyResponseDelegate delegate;
};

/// Creates the handler for a reply or notification. It calls the function by its name, because patches can replace the
/// function: a stored address would still refer to the old version.
template <void (*function)(UmboPelLobby::Payload, int64_t)>
Handler MakeHandler(PelLobbyCmdMethod method) {
    return {method, {"UmboPelLobby", [](UmboPelLobby::Payload payload, int64_t rpcId) { function(payload, rpcId); }}};
}

const std::vector<Handler>& GetHandlers() {
    using Lobby = UmboPelLobby;
    // Built on the first call and then reused. A new kind of message needs one entry here; Start
    // then adds its delegate and UnInit removes it.
    static const std::vector<Handler> kHandlers = {
        MakeHandler<Lobby::OnPelLobbyServerLogout>(pellobby_logout),
        MakeHandler<Lobby::OnPelLobbyServerLogin>(pellobby_login),
        MakeHandler<Lobby::OnPelLobbyServerUpdateUser>(pellobby_update_user),
        MakeHandler<Lobby::OnPelLobbyServerGetUser>(pellobby_get_user),
        MakeHandler<Lobby::OnPelLobbyServerUpdateRelation>(pellobby_update_relation),
        MakeHandler<Lobby::OnPelLobbyServerOnlineStatusChange>(pellobby_online_status_change),
        MakeHandler<Lobby::OnPelLobbyServerGetPagedFans>(pellobby_get_paged_fans),
        MakeHandler<Lobby::OnPelLobbyServerGetPagedFollows>(pellobby_get_paged_follows),
        MakeHandler<Lobby::OnPelLobbyServerQueryUser>(pellobby_query_user),
        MakeHandler<Lobby::OnPelLobbyServerRecommendUser>(pellobby_recommend_user),
        MakeHandler<Lobby::OnPelLobbyServerPushUpdateRelation>(pellobby_on_update_relation),
        MakeHandler<Lobby::OnPelLobbyServerFuzzyQueryUser>(pellobby_fuzzy_query_user),
        MakeHandler<Lobby::OnPelLobbyPushGetOnlineFriendCount>(pellobby_on_get_online_friend_count),
        MakeHandler<Lobby::OnPelLobbyServerGetAllFollows>(pellobby_get_all_follows),
        MakeHandler<Lobby::OnPelLobbyPushGetAllFollowsBatch>(pellobby_on_get_all_follows),
        MakeHandler<Lobby::OnPelLobbyServerChatCreatePrivateChannel>(pellobby_chat_create_private_channel),
        MakeHandler<Lobby::OnPelLobbyServerChatGetChannelInfo>(pellobby_chat_get_channel_info),
        MakeHandler<Lobby::OnPelLobbyServerChatGetChannelList>(pellobby_chat_get_channel_list),
        MakeHandler<Lobby::OnPelLobbyServerChatSendMessage>(pellobby_chat_send_message),
        MakeHandler<Lobby::OnPelLobbyServerChatReadMessage>(pellobby_chat_read_message),
        MakeHandler<Lobby::OnPelLobbyServerTeamCreate>(pellobby_team_create),
        MakeHandler<Lobby::OnPelLobbyServerTeamInvite>(pellobby_team_invite),
        MakeHandler<Lobby::OnPelLobbyServerTeamGetInfo>(pellobby_team_get_team),
        MakeHandler<Lobby::OnPelLobbyServerTeamJoinTeam>(pellobby_team_join_team),
        MakeHandler<Lobby::OnPelLobbyServerTeamLeaveTeam>(pellobby_team_leave_team),
        MakeHandler<Lobby::OnPelLobbyServerTeamAskJoin>(pellobby_team_ask_join),
        MakeHandler<Lobby::OnPelLobbyServerTeamAcceptJoin>(pellobby_team_accept_join),
        MakeHandler<Lobby::OnPelLobbyPushTeamInvite>(pellobby_team_on_invite),
        MakeHandler<Lobby::OnPelLobbyPushTeamEnquire>(pellobby_team_on_enquire),
        MakeHandler<Lobby::OnPelLobbyPushTeamChange>(pellobby_team_on_change),
    };
    return kHandlers;
}

/// Casts a message to the type that belongs to its command number.
template <class Reply>
const Reply& CastPayload(UmboPelLobby::Payload payload) {
    // Nothing is checked at run time. Reply must be the type of the command under which the
    // calling function is listed in GetHandlers, and payload must not be null.
    return static_cast<const Reply&>(*payload);
}

LobbyList ToLobbyList(const std::vector<std::string>& texts) { return {texts.begin(), texts.end()}; }

}  // namespace

// Session

void UmboPelLobby::Init(const std::string& ownGameId) { gameId = ownGameId; }

void UmboPelLobby::Start(const std::string& serverAddress, const std::string& accountId, const std::string& token,
                         const std::string& sessionValue, int32_t role, bool useTLS) {
    if (s_client) s_client->UnInit();
    // Remove the handlers of old requests. The new client starts at rpc id 1 again, so they would receive the wrong
    // replies.
    Callback::ClearAllRpcCallbackHandle();
    // This event carries a null message. GetHandlers has no entry for sdk_init, so none of the
    // functions listed there receives it.
    PelLobbyResponseCallback::ResponseCallback(sdk_init, nullptr, -1);
    PelLobbyResponseCallback::AddPelLobbyErrorDelegate(kErrorHandler);
    for (const Handler& handler : GetHandlers())
        PelLobbyResponseCallback::AddPelLobbyResponseDelegate(handler.method, handler.delegate);

    // Kept for the whole session, because Relogin connects again without the caller's help.
    PELLOBBY_SERVER_URL = serverAddress;
    selfAid = accountId;
    loginToken = token;
    loginSauth = sessionValue;
    loginRole = role;
    serverUseSTL = useTLS;
    // The state of the previous session has to go. A nextReloginTime left over from it, for
    // example, would make Update restart the new connection.
    _hasLogin = false;
    reloginAttempts = 0;
    nextReloginTime.reset();
    isLoggingOut = false;
    s_client = std::make_shared<GRpcClient>();
    ConnectToServer();
}

void UmboPelLobby::ConnectToServer() {
    s_client->Init(PELLOBBY_SERVER_URL, selfAid, loginRole, loginToken, loginSauth, serverUseSTL);
    LogSessionEvent("Client Init!");
}

// Logs an event of the session. Leaves out the token and the session value, because they are secret.
void UmboPelLobby::LogSessionEvent(const std::string& event) {
    UmboLogger::LogDebug(event + " url=" + PELLOBBY_SERVER_URL + ", aid=" + selfAid +
                         ", tls=" + (serverUseSTL ? "true" : "false"));
}

// Needs no arguments, because ConnectToServer has already given the account and the token to the
// client.
void UmboPelLobby::StartPelLobbyLogin() { Send(pellobby_login, {}); }

void UmboPelLobby::Update() {
    if (!s_client) return;
    // Relogin clears nextReloginTime, so a waiting attempt runs once when its time is reached.
    if (nextReloginTime && SocialHost::GetCurrent().Now() >= *nextReloginTime) Relogin();
    const auto client = s_client;  // keeps the client alive while a handler replaces it by calling Start
    const auto previousReconnectTime = client->get_reconnectTime();
    client->Update();
    // A changed time means that the client reconnected during this update. A client that Start has
    // put in place meanwhile doesn't count, because its login is sent separately.
    const bool wasReconnected = client == s_client && client->get_reconnectTime() != previousReconnectTime;
    // If the login was already answered, there is nothing to repeat. If an attempt is waiting,
    // Relogin will send the login later.
    if (!wasReconnected || _hasLogin || nextReloginTime) return;
    // The connection was interrupted before the lobby answered a login or logout. This answer never arrives.
    if (isLoggingOut)
        UnInit();
    else
        StartPelLobbyLogin();
}

void UmboPelLobby::PelLobbyLogout() {
    // The player counts as logged out at once, but the client stays connected so that the request
    // can be sent and answered. UnInit follows when the reply, an error or a reconnect arrives.
    if (!s_client) return;
    Send(pellobby_logout, {});
    _hasLogin = false;
    isLoggingOut = true;
}

void UmboPelLobby::UnInit() {
    if (s_client) s_client->UnInit();
    // Must come before the account and the address are cleared, because it writes both.
    LogSessionEvent("Client UnInit!");
    selfAid.clear();
    PELLOBBY_SERVER_URL.clear();
    loginToken.clear();
    loginSauth.clear();
    loginRole = 0;
    serverUseSTL = false;
    _hasLogin = false;
    nextReloginTime.reset();
    isLoggingOut = false;
    Callback::ClearAllRpcCallbackHandle();
    PelLobbyResponseCallback::RemovePelLobbyErrorDelegate(kErrorHandler);
    for (const Handler& handler : GetHandlers())
        PelLobbyResponseCallback::RemovePelLobbyResponseDelegate(handler.method, handler.delegate);
}

void UmboPelLobby::Relogin() {
    if (!s_client) return;
    ++reloginAttempts;
    nextReloginTime.reset();
    // Runs while _hasLogin still has its old value: the argument needs it, and listeners that ask
    // get_HasLogin see it too.
    Callback::OnPelLobbyRelogin(_hasLogin);
    _hasLogin = false;
    // Closes just the client. UnInit of this class would also clear the token and the address that
    // ConnectToServer needs.
    s_client->UnInit();
    ConnectToServer();
    StartPelLobbyLogin();
}

// Ends the session after the lobby has refused the token, for example because it was older than a day. If the player
// had been logged in, or the client was already trying to log in again, the host can log in with a new token.
void UmboPelLobby::EndSession() {
    // Saved first, because UnInit sets _hasLogin to false.
    const bool wasLoggedIn = _hasLogin;
    UnInit();
    // Comes after UnInit, so that a listener that calls Start isn't undone by the cleanup.
    Callback::OnPelLobbyRelogin(wasLoggedIn);
    // If the token is refused at the very first login, both conditions are false: the listeners
    // are told, but the host isn't asked for a new session.
    if (wasLoggedIn || reloginAttempts > 0) SocialHost::GetCurrent().RenewSession();
}

// Handles an error of the server or the connection. If the session was lost, the client logs in again immediately.
// Further attempts wait longer and longer, so that a server that refuses every login isn't flooded with requests.
void UmboPelLobby::OnPelLobbyServerError(PelLobbyCallbackStatus status, int32_t errorCode, const std::string& errorText,
                                         int64_t rpcId) {
    if (isLoggingOut) return UnInit();  // the lobby also logs the player out when the connection is closed
    UmboLogger::LogError("OnPelLobbyServerError: status=" + PelLobbyStatusName(status) + ", server_error=" +
                         std::to_string(errorCode) + ", json=" + errorText + ", rpcId=" + std::to_string(rpcId));
    // Relogin would send the same token again, so the session ends here instead.
    if (errorCode == ERR_TOKEN) return EndSession();
    Callback::OnRequestRefused(rpcId);
    // Before the login, each error means that the lobby has refused it, for example because the server's disk is full.
    const bool needsLogin = status == PelLobbyCallbackStatus::NeedReLogin || !_hasLogin;
    // A waiting attempt already covers further errors, so they neither change its time nor add
    // attempts.
    if (!needsLogin || nextReloginTime) return;
    if (reloginAttempts == 0) {
        Relogin();
    } else {
        // The delay doubles: after 1 attempt it is 1 s, then 2, 4, 8 and 16 s, and from 6 attempts
        // on it is 32 s, cut to 30. The limit of 5 keeps the shift from growing with the number of
        // attempts.
        const auto delay = kMinReloginDelay * (1 << std::min(reloginAttempts - 1, 5));
        nextReloginTime = SocialHost::GetCurrent().Now() + std::min<std::chrono::seconds>(delay, kMaxReloginDelay);
    }
}

bool UmboPelLobby::get_HasLogin() { return _hasLogin; }

const std::string& UmboPelLobby::get_GameId() { return gameId; }

bool UmboPelLobby::get_HasInit() { return s_client != nullptr; }

bool UmboPelLobby::WasReconnectedAfter(std::chrono::system_clock::time_point moment) {
    // False without a client, and also if both times are equal. A caller can use it to find out
    // whether the connection was interrupted after a request was sent.
    return s_client && moment < s_client->get_reconnectTime();
}

// Requests

void UmboPelLobby::Send(PelLobbyCmdMethod command, const LobbyArguments& arguments, RpcHandler handler,
                        std::function<void()> onRefused) {
    // Without a client the request is dropped, and neither handler nor onRefused is called.
    if (!s_client) return;
    // An empty handler stays empty. Wrapped in the lambda, it would look callable and throw when
    // the reply comes.
    if (handler) {
        // Ignore replies of the wrong type, which a faulty server could send, because the handler casts the reply.
        const auto* expectedType = FindPelLobbyCommand(command)->reply->GetDescriptor();
        // The capture takes over the old function before the assignment replaces it. Comparing
        // pointers is enough, since a generated message type has one descriptor.
        handler = [expectedType, handler = std::move(handler)](const google::protobuf::Message& reply) {
            if (reply.GetDescriptor() == expectedType) handler(reply);
        };
    }
    const int64_t rpcId = s_client->CallRpcStreamMethod(command, arguments);
    // The id is known only after the call. The reply functions below pass it to HandleResponseRpc,
    // and OnPelLobbyServerError passes it to OnRequestRefused.
    Callback::AddRpcCallbackHandle(rpcId, std::move(handler), std::move(onRefused));
}

void UmboPelLobby::PelLobbyUpdateUser(const std::string& name, const std::string& icon, const std::string& nation,
                                      const std::string& intro, const LobbyArguments& config,
                                      const std::string& gender) {
    // Sends all six fields each time, also those that the caller didn't want to change.
    Send(pellobby_update_user, {{"Name", name},
                                {"Icon", icon},
                                {"NationalArea", nation},
                                {"Intro", intro},
                                {"Config", config},
                                {"Gender", gender}});
}

void UmboPelLobby::PelLobbyUpdateUserExtra(const std::string& extra) { Send(pellobby_update_user, {{"Extra", extra}}); }

void UmboPelLobby::PelLobbyGetUser(const std::string& accountId, RpcHandler handler) {
    Send(pellobby_get_user, {{"Aid", accountId}}, std::move(handler));
}

void UmboPelLobby::PelLobbyUpdateRelation(const std::string& accountId, bool remove, RpcHandler handler) {
    // One command serves both directions: with "remove" false the player follows the account, with
    // true the player unfollows it.
    Send(pellobby_update_relation,
         {{"Aid", selfAid}, {"Target", accountId}, {"Ts", 0}, {"Weight", 0}, {"Delete", remove}}, std::move(handler));
}

void UmboPelLobby::PelLobbyGetPagedFans(int32_t cursor, int32_t limit) {
    Send(pellobby_get_paged_fans, {{"Aid", selfAid}, {"Cursor", cursor}, {"Limit", limit}});
}

void UmboPelLobby::PelLobbyGetPagedFollows(int32_t cursor, int32_t limit) {
    Send(pellobby_get_paged_follows, {{"Aid", selfAid}, {"Cursor", cursor}, {"Limit", limit}});
}

void UmboPelLobby::PelLobbyQueryUser(const std::string& accountId) {
    // Otherwise the request would contain a list with one empty id.
    if (accountId.empty()) return;
    Send(pellobby_query_user, {{"Aids", LobbyList{accountId}}});
}

void UmboPelLobby::PelLobbyRecommendUser(int32_t cursor, int32_t count) {
    Send(pellobby_recommend_user, {{"Cursor", cursor}, {"Limit", count}});
}

void UmboPelLobby::PelLobbyFuzzyQueryUser(const std::string& searchText, int32_t cursor, int32_t count) {
    Send(pellobby_fuzzy_query_user, {{"Q", searchText}, {"Cursor", cursor}, {"Limit", count}});
}

void UmboPelLobby::PelLobbyGetAllFollows(int32_t batchSize, RpcHandler handler) {
    // The reply carries the id of a job; the follows themselves arrive in separate notifications,
    // see OnPelLobbyPushGetAllFollowsBatch.
    Send(pellobby_get_all_follows, {{"BatchSize", batchSize}}, std::move(handler));
}

void UmboPelLobby::PelLobbyChatCreatePrivateChannel(const std::string& accountId, RpcHandler handler) {
    Send(pellobby_chat_create_private_channel, {{"Aid", selfAid}, {"Targets", LobbyList{accountId}}},
         std::move(handler));
}

void UmboPelLobby::PelLobbyChatCreateTeamChannel(const std::vector<std::string>& accountIds, RpcHandler handler) {
    // The same command as for a private chat, but with a list of targets. The reply therefore also
    // arrives in OnPelLobbyServerChatCreatePrivateChannel.
    Send(pellobby_chat_create_private_channel, {{"Aid", selfAid}, {"Targets", ToLobbyList(accountIds)}},
         std::move(handler));
}

void UmboPelLobby::PelLobbyChatGetChannelInfo(const std::string& channelId, int64_t beforeTime, RpcHandler handler) {
    Send(pellobby_chat_get_channel_info, {{"Aid", selfAid}, {"ChannelId", channelId}, {"BeforeTime", beforeTime}},
         std::move(handler));
}

void UmboPelLobby::PelLobbyChatGetChannelList(int32_t cursor, int32_t limit) {
    Send(pellobby_chat_get_channel_list, {{"Aid", selfAid}, {"Cursor", cursor}, {"Limit", limit}});
}

void UmboPelLobby::PelLobbyChatSendMessage(const std::string& channelId, const std::string& message, int32_t type,
                                           RpcHandler handler, std::function<void()> onRefused) {
    // onRefused lets the sender react to an error of this request. OnPelLobbyServerError doesn't
    // get that far during a logout or with ERR_TOKEN, because it returns earlier.
    Send(pellobby_chat_send_message,
         {{"Aid", selfAid}, {"ChannelId", channelId}, {"Message", message}, {"Ts", 0}, {"MessageType", type}},
         std::move(handler), std::move(onRefused));
}

void UmboPelLobby::PelLobbyChatReadMessage(const std::string& accountId, const std::string& channelId,
                                           RpcHandler handler) {
    Send(pellobby_chat_read_message, {{"Aid", accountId}, {"ChannelId", channelId}}, std::move(handler));
}

void UmboPelLobby::PelLobbyTeamCreate(RpcHandler handler) {
    // The local player becomes the leader, and the team is limited to four users.
    Send(pellobby_team_create, {{"LeaderAid", selfAid}, {"MaxUser", 4}, {"GameId", gameId}}, std::move(handler));
}

void UmboPelLobby::PelLobbyTeamInvite(const std::string& teamId, const std::string& accountId, RpcHandler handler) {
    Send(pellobby_team_invite, {{"TeamId", teamId}, {"Aid", accountId}}, std::move(handler));
}

void UmboPelLobby::PelLobbyTeamGetInfo(const std::string& teamId, RpcHandler handler) {
    Send(pellobby_team_get_team, {{"TeamId", teamId}}, std::move(handler));
}

void UmboPelLobby::PelLobbyTeamJoinTeam(const std::string& teamId, const std::string& inviteId) {
    // Takes no handler, because the reply function doesn't look for one; the result goes to the
    // callback for team joins.
    Send(pellobby_team_join_team, {{"TeamId", teamId}, {"GameId", gameId}, {"InviteId", inviteId}});
}

void UmboPelLobby::PelLobbyTeamLeaveTeam(const std::string& teamId, RpcHandler handler) {
    Send(pellobby_team_leave_team, {{"TeamId", teamId}}, std::move(handler));
}

void UmboPelLobby::PelLobbyTeamAskJoin(const std::string& teamId, const std::string& accountId, RpcHandler handler) {
    Send(pellobby_team_ask_join, {{"TeamId", teamId}, {"ToAid", accountId}}, std::move(handler));
}

void UmboPelLobby::PelLobbyTeamAcceptJoin(const std::string& teamId, const std::string& enquireId,
                                          const std::string& accountId) {
    Send(pellobby_team_accept_join, {{"EnquireId", enquireId}, {"TeamId", teamId}, {"Aid", accountId}});
}

// GetHandlers has no entry for the replies to this request and the next one, so no function of
// this class receives them.
void UmboPelLobby::PelLobbyServerMathSum(int32_t a, int32_t b) { Send(pellobby_math_sum, {{"A", a}, {"B", b}}); }

void UmboPelLobby::PelLobbyServerMathFibonacci(int32_t size) { Send(pellobby_math_fibonacci, {{"Size", size}}); }

// Replies and notifications

void UmboPelLobby::OnPelLobbyServerLogin(Payload payload, int64_t rpcId) {
    const auto& reply = CastPayload<user::C_LOGIN_RESPONSE>(payload);
    // Set before the callback below, so that listeners already find the player logged in and can,
    // for example, open panels.
    _hasLogin = true;
    receivedMessageIds.clear();
    reloginAttempts = 0;
    nextReloginTime.reset();
    // Null stands for a reply without user data. Without this test, protobuf would return a
    // default message that looks like a user with empty fields.
    Callback::OnPelLobbyLogin(reply.has_client_info() ? &reply.client_info() : nullptr);
}

void UmboPelLobby::OnPelLobbyServerLogout(Payload payload, int64_t rpcId) { UnInit(); }

void UmboPelLobby::OnPelLobbyServerUpdateUser(Payload payload, int64_t rpcId) { Callback::OnPelLobbyUpdateUser(); }

void UmboPelLobby::OnPelLobbyServerGetUser(Payload payload, int64_t rpcId) {
    // The handler of the request runs first, then the general callback. Each command whose request
    // accepts a handler has to make this call, or the handler would never run. Error codes aren't
    // filtered here, so a handler must check them itself, as UmboManager::OpenUI does.
    Callback::HandleResponseRpc(rpcId, *payload);
    Callback::OnPelLobbyGetUser(CastPayload<user::C_GET_USER_RESPONSE>(payload));
}

void UmboPelLobby::OnPelLobbyServerUpdateRelation(Payload payload, int64_t rpcId) {
    Callback::HandleResponseRpc(rpcId, *payload);
    Callback::OnPelLobbyUpdateRelation(CastPayload<relation::C_RELATION_RESPONSE>(payload));
}

void UmboPelLobby::OnPelLobbyServerOnlineStatusChange(Payload payload, int64_t rpcId) {
    const auto& reply = CastPayload<user::C_ONLINE_STATUS>(payload);
    Callback::OnPelLobbyUserOnlineStatusChange(reply.has_client_info() ? &reply.client_info() : nullptr);
}

void UmboPelLobby::OnPelLobbyServerGetPagedFans(Payload payload, int64_t rpcId) {
    const auto& reply = CastPayload<relation::C_GET_FANS_RESPONSE>(payload);
    // A reply with an error code isn't passed on, so listeners receive only successful results.
    // The same holds for the follows, queries, recommendations and searches below.
    if (reply.errorcode() != 0) return;
    Callback::OnPelLobbyGetPagedFans(reply.data().next_cursor(), reply.data().count(), reply.data().users());
}

void UmboPelLobby::OnPelLobbyServerGetPagedFollows(Payload payload, int64_t rpcId) {
    const auto& reply = CastPayload<relation::C_GET_FOLLOW_RESPONSE>(payload);
    if (reply.errorcode() != 0) return;
    Callback::OnPelLobbyGetPagedFollows(reply.data().next_cursor(), reply.data().count(), reply.data().users());
}

void UmboPelLobby::OnPelLobbyServerQueryUser(Payload payload, int64_t rpcId) {
    const auto& reply = CastPayload<user::C_QUERY_USER>(payload);
    if (reply.errorcode() != 0) return;
    Callback::OnPelLobbyQueryUser(reply.users());
}

void UmboPelLobby::OnPelLobbyServerRecommendUser(Payload payload, int64_t rpcId) {
    const auto& reply = CastPayload<user::C_RECOMMEND_USER>(payload);
    if (reply.errorcode() != 0) return;
    Callback::OnPelLobbyRecommendUser(reply.next_cursor(), reply.users());
}

void UmboPelLobby::OnPelLobbyServerPushUpdateRelation(Payload payload, int64_t rpcId) {
    Callback::OnPelLobbyPushUpdateRelation(CastPayload<relation::C_ON_RELATION_UPDATE>(payload));
}

void UmboPelLobby::OnPelLobbyServerFuzzyQueryUser(Payload payload, int64_t rpcId) {
    const auto& reply = CastPayload<user::C_FUZZY_QUERY_USER>(payload);
    if (reply.errorcode() != 0) return;
    Callback::OnPelLobbyFuzzyQueryUser(reply.next_cursor(), reply.users());
}

void UmboPelLobby::OnPelLobbyPushGetOnlineFriendCount(Payload payload, int64_t rpcId) {
    Callback::OnPelLobbyPushOnlineFriendCount(CastPayload<user::C_GET_ONLINE_FRIEND_COUNT>(payload));
}

void UmboPelLobby::OnPelLobbyServerGetAllFollows(Payload payload, int64_t rpcId) {
    Callback::HandleResponseRpc(rpcId, *payload);
    Callback::OnPelLobbyGetAllFollows(CastPayload<relation::C_GET_ALL_FOLLOW>(payload).batchjobid());
}

void UmboPelLobby::OnPelLobbyPushGetAllFollowsBatch(Payload payload, int64_t rpcId) {
    Callback::OnPelLobbyPushAllFollowBatch(CastPayload<relation::C_GET_ALL_FOLLOW_BATCH>(payload));
}

void UmboPelLobby::OnPelLobbyServerChatCreatePrivateChannel(Payload payload, int64_t rpcId) {
    Callback::HandleResponseRpc(rpcId, *payload);
    Callback::OnPelLobbyChatCreatePrivateChannel(CastPayload<chat::C_CREATE_CHANNEL>(payload));
}

void UmboPelLobby::OnPelLobbyServerChatGetChannelInfo(Payload payload, int64_t rpcId) {
    Callback::HandleResponseRpc(rpcId, *payload);
    const auto& reply = CastPayload<chat::C_CHANNEL_RESPONSE>(payload);
    Callback::OnPelLobbyChatGetChannelInfo(reply.aid(), reply.has_channelinfo() ? &reply.channelinfo() : nullptr,
                                           reply.messages());
}

void UmboPelLobby::OnPelLobbyServerChatGetChannelList(Payload payload, int64_t rpcId) {
    Callback::OnPelLobbyChatGetChannelList(CastPayload<chat::C_CHANNEL_LIST>(payload));
}

void UmboPelLobby::OnPelLobbyServerChatSendMessage(Payload payload, int64_t rpcId) {
    // Comes before the duplicate check, because the sender waits for its reply even if the message
    // is already known.
    Callback::HandleResponseRpc(rpcId, *payload);
    const auto& reply = CastPayload<chat::C_SEND_CHANNEL_MESSAGE>(payload);
    // Without a message in the reply, message() returns a default one with an empty id. That
    // passes the check, and the callback receives null.
    if (!TryStoreMessageId(reply.message())) return;
    Callback::OnPelLobbyChatSendMessage(reply.has_message() ? &reply.message() : nullptr);
}

// Stores the id of a chat message. Returns false if the message was already received. After a lost connection, the
// lobby repeats all messages that may not have arrived.
bool UmboPelLobby::TryStoreMessageId(const chat::ChannelMessage& message) {
    // For an id that is already stored, insert returns false as its second value: "m1" is new once
    // and then known. An empty id isn't stored, or the second message without an id would be lost.
    return message.messageid().empty() || receivedMessageIds.insert(message.messageid()).second;
}

void UmboPelLobby::OnPelLobbyServerChatReadMessage(Payload payload, int64_t rpcId) {
    Callback::HandleResponseRpc(rpcId, *payload);
    Callback::OnPelLobbyChatReadMessage(CastPayload<chat::C_READ_MESSAGE>(payload));
}

void UmboPelLobby::OnPelLobbyServerTeamCreate(Payload payload, int64_t rpcId) {
    Callback::HandleResponseRpc(rpcId, *payload);
    const auto& reply = CastPayload<team::C_CREATE_TEAM>(payload);
    Callback::OnPelLobbyTeamCreate(reply.has_team() ? &reply.team() : nullptr);
}

void UmboPelLobby::OnPelLobbyServerTeamInvite(Payload payload, int64_t rpcId) {
    Callback::HandleResponseRpc(rpcId, *payload);
    Callback::OnPelLobbyTeamInvite(CastPayload<team::C_INVITE>(payload));
}

void UmboPelLobby::OnPelLobbyServerTeamGetInfo(Payload payload, int64_t rpcId) {
    Callback::HandleResponseRpc(rpcId, *payload);
    Callback::OnPelLobbyTeamGetInfo(CastPayload<team::C_GET_TEAM>(payload));
}

void UmboPelLobby::OnPelLobbyServerTeamJoinTeam(Payload payload, int64_t rpcId) {
    // The join request stores no handler, so the callback alone gets the result.
    // OnPelLobbyServerTeamAcceptJoin works in the same way.
    Callback::OnPelLobbyTeamJoin(CastPayload<team::C_JOIN_TEAM>(payload));
}

void UmboPelLobby::OnPelLobbyServerTeamLeaveTeam(Payload payload, int64_t rpcId) {
    Callback::HandleResponseRpc(rpcId, *payload);
    Callback::OnPelLobbyTeamLeave(CastPayload<team::C_LEAVE_TEAM>(payload));
}

void UmboPelLobby::OnPelLobbyServerTeamAskJoin(Payload payload, int64_t rpcId) {
    Callback::HandleResponseRpc(rpcId, *payload);
    Callback::OnPelLobbyTeamAskJoin(CastPayload<team::C_ASK_JOIN>(payload));
}

void UmboPelLobby::OnPelLobbyServerTeamAcceptJoin(Payload payload, int64_t rpcId) {
    Callback::OnPelLobbyTeamAcceptJoin(CastPayload<team::C_ACCEPT_JOIN>(payload));
}

void UmboPelLobby::OnPelLobbyPushTeamInvite(Payload payload, int64_t rpcId) {
    const auto& reply = CastPayload<team::C_ON_INVITE>(payload);
    Callback::OnPelLobbyTeamInvitePush(reply.has_invite() ? &reply.invite() : nullptr);
}

void UmboPelLobby::OnPelLobbyPushTeamEnquire(Payload payload, int64_t rpcId) {
    const auto& reply = CastPayload<team::C_ON_ENQUIRE>(payload);
    Callback::OnPelLobbyTeamEnquirePush(reply.has_enquire() ? &reply.enquire() : nullptr);
}

void UmboPelLobby::OnPelLobbyPushTeamChange(Payload payload, int64_t rpcId) {
    // Unlike the two notifications above, this one is passed on whole, so a listener gets a
    // reference and needs no null check.
    Callback::OnPelLobbyTeamChangePush(CastPayload<team::C_ON_TEAMCHANGE>(payload));
}

}  // namespace brawl
