/*
 * Passes lobby replies and notifications on to the rest of the game along two separate paths.
 * Listener lists serve code that wants every event of a kind: an Add method registers an action,
 * and the matching OnPelLobby method fires the list with its arguments unchanged. The table of RPC
 * handlers serves a single request: a handler is registered under its rpcId and leaves the table
 * when the reply or refusal arrives. Neither path triggers the other, so the caller has to run
 * both if both are wanted. All state is static and used without a lock, so registration, dispatch
 * and clearing belong on one thread.
 */
#include "game/lobby/core/UmboPelLobbyCallback.h"

#include <utility>

#include "game/lobby/UmboLogger.h"

namespace brawl {

// The argument types of each list must match its Add and OnPelLobby methods below. Where the type
// is a pointer, the OnPelLobby method forwards it without a null check, so a listener has to be
// ready for null if the caller can pass it. Pointers and references are borrowed: this class takes
// no ownership of the messages behind them.
Listeners<const common::ClientInfo*> UmboPelLobbyCallback::_loginCallback;
Listeners<bool> UmboPelLobbyCallback::_reloginCallback;
Listeners<> UmboPelLobbyCallback::_updateUserCallback;
Listeners<const user::C_GET_USER_RESPONSE&> UmboPelLobbyCallback::_getUserCallback;
Listeners<const relation::C_RELATION_RESPONSE&> UmboPelLobbyCallback::_updateRelationCallback;
Listeners<const common::ClientInfo*> UmboPelLobbyCallback::_userOnlineStatusChangeCallback;
Listeners<int32_t, int32_t, const LobbyUsers&> UmboPelLobbyCallback::_getPageFansCallback;
Listeners<int32_t, int32_t, const LobbyUsers&> UmboPelLobbyCallback::_getPageFollowsCallback;
Listeners<const LobbyUsers&> UmboPelLobbyCallback::_queryUserCallback;
Listeners<int32_t, const LobbyUsers&> UmboPelLobbyCallback::_recommendUserCallback;
Listeners<const relation::C_ON_RELATION_UPDATE&> UmboPelLobbyCallback::_onPushUpdateRelationCallback;
Listeners<int32_t, const LobbyUsers&> UmboPelLobbyCallback::_fuzzyQueryUserCallback;
Listeners<const user::C_GET_ONLINE_FRIEND_COUNT&> UmboPelLobbyCallback::_getOnlineFriendCountCallback;
Listeners<const std::string&> UmboPelLobbyCallback::_getAllFollowsCallback;
Listeners<const relation::C_GET_ALL_FOLLOW_BATCH&> UmboPelLobbyCallback::_getAllFollowBatchPush;
Listeners<const chat::C_CREATE_CHANNEL&> UmboPelLobbyCallback::_chatCreatePrivateChannelCallback;
Listeners<const std::string&, const chat::ChannelInfo*, const LobbyChatMessages&>
    UmboPelLobbyCallback::_chatGetChannelInfoCallback;
Listeners<const chat::C_CHANNEL_LIST&> UmboPelLobbyCallback::_chatGetChannelListCallback;
Listeners<const chat::ChannelMessage*> UmboPelLobbyCallback::_chatSendMessageCallback;
Listeners<const chat::C_READ_MESSAGE&> UmboPelLobbyCallback::_chatReadMessageCallback;
Listeners<const team::C_LEAVE_TEAM&> UmboPelLobbyCallback::_teamLeaveCallback;
Listeners<const team::C_GET_TEAM&> UmboPelLobbyCallback::_teamGetInfoCallback;
Listeners<const common::Team*> UmboPelLobbyCallback::_teamCreateCallback;
Listeners<const team::C_INVITE&> UmboPelLobbyCallback::_teamInviteCallback;
Listeners<const team::C_JOIN_TEAM&> UmboPelLobbyCallback::_teamJoinCallback;
Listeners<const team::C_ASK_JOIN&> UmboPelLobbyCallback::_teamAskJoinCallback;
Listeners<const team::C_ACCEPT_JOIN&> UmboPelLobbyCallback::_teamAcceptJoinCallback;
Listeners<const team::C_ON_TEAMCHANGE&> UmboPelLobbyCallback::_teamChangePush;
Listeners<const team::Invite*> UmboPelLobbyCallback::_teamInvitePush;
Listeners<const team::Enquire*> UmboPelLobbyCallback::_teamEnquirePush;
// Requests that still wait for an answer, with at most one entry per rpcId. An entry leaves
// through HandleResponseRpc, OnRequestRefused or ClearAllRpcCallbackHandle, whichever comes first,
// so at most one of its two callbacks runs.
std::map<int64_t, UmboPelLobbyCallback::RpcCall> UmboPelLobbyCallback::_rpcHandlerMap;

// The action is taken by value and moved into the list, here and in the other Add methods, so a
// caller can hand over a temporary without an extra copy. ClearAllRpcCallbackHandle leaves the
// listener lists alone, so an action added here doesn't have to be added again after that call.
void UmboPelLobbyCallback::AddLoginAction(std::function<void(const common::ClientInfo*)> action) {
    _loginCallback.Add(std::move(action));
}

void UmboPelLobbyCallback::OnPelLobbyLogin(const common::ClientInfo* clientInfo) { _loginCallback.Fire(clientInfo); }

void UmboPelLobbyCallback::AddReloginAction(std::function<void(bool)> action) {
    _reloginCallback.Add(std::move(action));
}

// The flag is handed to the listeners as it comes. These listeners are separate from the login
// listeners, so code that must react to both events has to register twice.
void UmboPelLobbyCallback::OnPelLobbyRelogin(bool hasLogin) { _reloginCallback.Fire(hasLogin); }

void UmboPelLobbyCallback::AddUpdateUserAction(std::function<void()> action) {
    _updateUserCallback.Add(std::move(action));
}

void UmboPelLobbyCallback::OnPelLobbyUpdateUser() { _updateUserCallback.Fire(); }

void UmboPelLobbyCallback::AddGetUserAction(std::function<void(const user::C_GET_USER_RESPONSE&)> action) {
    _getUserCallback.Add(std::move(action));
}

void UmboPelLobbyCallback::OnPelLobbyGetUser(const user::C_GET_USER_RESPONSE& reply) { _getUserCallback.Fire(reply); }

void UmboPelLobbyCallback::AddUpdateRelationAction(std::function<void(const relation::C_RELATION_RESPONSE&)> action) {
    _updateRelationCallback.Add(std::move(action));
}

// Fires for the reply to a relation request. Relation changes that the lobby pushes go through
// OnPelLobbyPushUpdateRelation to another list with another message type.
void UmboPelLobbyCallback::OnPelLobbyUpdateRelation(const relation::C_RELATION_RESPONSE& reply) {
    _updateRelationCallback.Fire(reply);
}

void UmboPelLobbyCallback::AddUserOnlineStatusChangeAction(std::function<void(const common::ClientInfo*)> action) {
    _userOnlineStatusChangeCallback.Add(std::move(action));
}

void UmboPelLobbyCallback::OnPelLobbyUserOnlineStatusChange(const common::ClientInfo* clientInfo) {
    _userOnlineStatusChangeCallback.Fire(clientInfo);
}

void UmboPelLobbyCallback::AddGetPagedFansAction(std::function<void(int32_t, int32_t, const LobbyUsers&)> action) {
    _getPageFansCallback.Add(std::move(action));
}

// Keep the order of nextCursor and count: both are int32_t, so swapping them here or in a listener
// still compiles and silently mixes up the two values. The same holds for
// OnPelLobbyGetPagedFollows.
void UmboPelLobbyCallback::OnPelLobbyGetPagedFans(int32_t nextCursor, int32_t count, const LobbyUsers& users) {
    _getPageFansCallback.Fire(nextCursor, count, users);
}

void UmboPelLobbyCallback::AddGetPagedFollowsAction(std::function<void(int32_t, int32_t, const LobbyUsers&)> action) {
    _getPageFollowsCallback.Add(std::move(action));
}

void UmboPelLobbyCallback::OnPelLobbyGetPagedFollows(int32_t nextCursor, int32_t count, const LobbyUsers& users) {
    _getPageFollowsCallback.Fire(nextCursor, count, users);
}

void UmboPelLobbyCallback::AddQueryUserAction(std::function<void(const LobbyUsers&)> action) {
    _queryUserCallback.Add(std::move(action));
}

void UmboPelLobbyCallback::OnPelLobbyQueryUser(const LobbyUsers& users) { _queryUserCallback.Fire(users); }

void UmboPelLobbyCallback::AddRecommendUserAction(std::function<void(int32_t, const LobbyUsers&)> action) {
    _recommendUserCallback.Add(std::move(action));
}

// Unlike the paged fans and follows, this event carries no count, so listeners have only the
// cursor and the users themselves to work with.
void UmboPelLobbyCallback::OnPelLobbyRecommendUser(int32_t nextCursor, const LobbyUsers& users) {
    _recommendUserCallback.Fire(nextCursor, users);
}

void UmboPelLobbyCallback::AddPushUpdateRelationAction(
    std::function<void(const relation::C_ON_RELATION_UPDATE&)> action) {
    _onPushUpdateRelationCallback.Add(std::move(action));
}

void UmboPelLobbyCallback::OnPelLobbyPushUpdateRelation(const relation::C_ON_RELATION_UPDATE& push) {
    _onPushUpdateRelationCallback.Fire(push);
}

void UmboPelLobbyCallback::AddFuzzyQueryUserAction(std::function<void(int32_t, const LobbyUsers&)> action) {
    _fuzzyQueryUserCallback.Add(std::move(action));
}

void UmboPelLobbyCallback::OnPelLobbyFuzzyQueryUser(int32_t nextCursor, const LobbyUsers& users) {
    _fuzzyQueryUserCallback.Fire(nextCursor, users);
}

void UmboPelLobbyCallback::AddPushOnlineFriendCountAction(
    std::function<void(const user::C_GET_ONLINE_FRIEND_COUNT&)> action) {
    _getOnlineFriendCountCallback.Add(std::move(action));
}

void UmboPelLobbyCallback::OnPelLobbyPushOnlineFriendCount(const user::C_GET_ONLINE_FRIEND_COUNT& push) {
    _getOnlineFriendCountCallback.Fire(push);
}

void UmboPelLobbyCallback::AddGetAllFollowsAction(std::function<void(const std::string&)> action) {
    _getAllFollowsCallback.Add(std::move(action));
}

// Listeners get just the id of the batch job. The batch messages reach a different list through
// OnPelLobbyPushAllFollowBatch, so code that needs both has to register with both.
void UmboPelLobbyCallback::OnPelLobbyGetAllFollows(const std::string& batchJobId) {
    _getAllFollowsCallback.Fire(batchJobId);
}

void UmboPelLobbyCallback::AddPushAllFollowBatchAction(
    std::function<void(const relation::C_GET_ALL_FOLLOW_BATCH&)> action) {
    _getAllFollowBatchPush.Add(std::move(action));
}

void UmboPelLobbyCallback::OnPelLobbyPushAllFollowBatch(const relation::C_GET_ALL_FOLLOW_BATCH& push) {
    _getAllFollowBatchPush.Fire(push);
}

void UmboPelLobbyCallback::AddChatCreatePrivateChannelAction(
    std::function<void(const chat::C_CREATE_CHANNEL&)> action) {
    _chatCreatePrivateChannelCallback.Add(std::move(action));
}

void UmboPelLobbyCallback::OnPelLobbyChatCreatePrivateChannel(const chat::C_CREATE_CHANNEL& reply) {
    _chatCreatePrivateChannelCallback.Fire(reply);
}

void UmboPelLobbyCallback::AddChatGetChannelInfoAction(
    std::function<void(const std::string&, const chat::ChannelInfo*, const LobbyChatMessages&)> action) {
    _chatGetChannelInfoCallback.Add(std::move(action));
}

// The target id travels beside the channel info rather than inside it, so listeners can read it
// even when channelInfo is null.
void UmboPelLobbyCallback::OnPelLobbyChatGetChannelInfo(const std::string& targetAid,
                                                        const chat::ChannelInfo* channelInfo,
                                                        const LobbyChatMessages& messages) {
    _chatGetChannelInfoCallback.Fire(targetAid, channelInfo, messages);
}

void UmboPelLobbyCallback::AddChatGetChannelListAction(std::function<void(const chat::C_CHANNEL_LIST&)> action) {
    _chatGetChannelListCallback.Add(std::move(action));
}

void UmboPelLobbyCallback::OnPelLobbyChatGetChannelList(const chat::C_CHANNEL_LIST& reply) {
    _chatGetChannelListCallback.Fire(reply);
}

void UmboPelLobbyCallback::AddChatSendMessageAction(std::function<void(const chat::ChannelMessage*)> action) {
    _chatSendMessageCallback.Add(std::move(action));
}

void UmboPelLobbyCallback::OnPelLobbyChatSendMessage(const chat::ChannelMessage* message) {
    _chatSendMessageCallback.Fire(message);
}

void UmboPelLobbyCallback::AddChatReadMessageAction(std::function<void(const chat::C_READ_MESSAGE&)> action) {
    _chatReadMessageCallback.Add(std::move(action));
}

void UmboPelLobbyCallback::OnPelLobbyChatReadMessage(const chat::C_READ_MESSAGE& reply) {
    _chatReadMessageCallback.Fire(reply);
}

void UmboPelLobbyCallback::AddTeamLeaveAction(std::function<void(const team::C_LEAVE_TEAM&)> action) {
    _teamLeaveCallback.Add(std::move(action));
}

void UmboPelLobbyCallback::OnPelLobbyTeamLeave(const team::C_LEAVE_TEAM& reply) { _teamLeaveCallback.Fire(reply); }

void UmboPelLobbyCallback::AddTeamGetInfoAction(std::function<void(const team::C_GET_TEAM&)> action) {
    _teamGetInfoCallback.Add(std::move(action));
}

void UmboPelLobbyCallback::OnPelLobbyTeamGetInfo(const team::C_GET_TEAM& reply) { _teamGetInfoCallback.Fire(reply); }

void UmboPelLobbyCallback::AddTeamCreateAction(std::function<void(const common::Team*)> action) {
    _teamCreateCallback.Add(std::move(action));
}

void UmboPelLobbyCallback::OnPelLobbyTeamCreate(const common::Team* team) { _teamCreateCallback.Fire(team); }

void UmboPelLobbyCallback::AddTeamInviteAction(std::function<void(const team::C_INVITE&)> action) {
    _teamInviteCallback.Add(std::move(action));
}

// Fires with the reply to an invite request, while an invite pushed by the lobby arrives as a
// team::Invite through OnPelLobbyTeamInvitePush. The two lists don't share listeners.
void UmboPelLobbyCallback::OnPelLobbyTeamInvite(const team::C_INVITE& reply) { _teamInviteCallback.Fire(reply); }

void UmboPelLobbyCallback::AddTeamJoinAction(std::function<void(const team::C_JOIN_TEAM&)> action) {
    _teamJoinCallback.Add(std::move(action));
}

void UmboPelLobbyCallback::OnPelLobbyTeamJoin(const team::C_JOIN_TEAM& reply) { _teamJoinCallback.Fire(reply); }

void UmboPelLobbyCallback::AddTeamAskJoinAction(std::function<void(const team::C_ASK_JOIN&)> action) {
    _teamAskJoinCallback.Add(std::move(action));
}

void UmboPelLobbyCallback::OnPelLobbyTeamAskJoin(const team::C_ASK_JOIN& reply) { _teamAskJoinCallback.Fire(reply); }

void UmboPelLobbyCallback::AddTeamAcceptJoinAction(std::function<void(const team::C_ACCEPT_JOIN&)> action) {
    _teamAcceptJoinCallback.Add(std::move(action));
}

void UmboPelLobbyCallback::OnPelLobbyTeamAcceptJoin(const team::C_ACCEPT_JOIN& reply) {
    _teamAcceptJoinCallback.Fire(reply);
}

void UmboPelLobbyCallback::AddTeamChangePushAction(std::function<void(const team::C_ON_TEAMCHANGE&)> action) {
    _teamChangePush.Add(std::move(action));
}

void UmboPelLobbyCallback::OnPelLobbyTeamChangePush(const team::C_ON_TEAMCHANGE& push) { _teamChangePush.Fire(push); }

void UmboPelLobbyCallback::AddTeamInvitePushAction(std::function<void(const team::Invite*)> action) {
    _teamInvitePush.Add(std::move(action));
}

void UmboPelLobbyCallback::OnPelLobbyTeamInvitePush(const team::Invite* invite) { _teamInvitePush.Fire(invite); }

void UmboPelLobbyCallback::AddTeamEnquirePushAction(std::function<void(const team::Enquire*)> action) {
    _teamEnquirePush.Add(std::move(action));
}

void UmboPelLobbyCallback::OnPelLobbyTeamEnquirePush(const team::Enquire* enquire) { _teamEnquirePush.Fire(enquire); }

// Must run before the reply is dispatched, since HandleResponseRpc finds nothing for an id that
// isn't registered yet. Without a reply handler nothing is stored, and onRefused is dropped too,
// so a caller that wants to hear of a refusal must also pass a handler.
void UmboPelLobbyCallback::AddRpcCallbackHandle(int64_t rpcId, RpcHandler handler, std::function<void()> onRefused) {
    if (!handler) return;
    // try_emplace keeps an existing entry. If id 7 is registered twice, the first pair of
    // callbacks stays and gets the answer, while the second pair is discarded and the error is
    // logged.
    if (!_rpcHandlerMap.try_emplace(rpcId, RpcCall{std::move(handler), std::move(onRefused)}).second)
        UmboLogger::LogError("UmboPelLobbyCallback.AddRpcCallbackHandle 添加重复的rpcid=" + std::to_string(rpcId));
}

// Remove the handler from the table before the call, because the handler may end the session, which clears the table.
bool UmboPelLobbyCallback::HandleResponseRpc(int64_t rpcId, const google::protobuf::Message& payload) {
    // The extracted node owns the callbacks until this method returns, so the handler survives its
    // own call even if it clears the table. It may also register new requests. A second reply with
    // the same id finds no entry.
    auto entry = _rpcHandlerMap.extract(rpcId);
    // False tells the caller that no handler was waiting for this id, for example because the
    // request was sent without one.
    if (entry.empty()) return false;
    // No check for an empty function is needed, because AddRpcCallbackHandle doesn't store an
    // entry without a reply handler.
    entry.mapped().onReply(payload);
    return true;
}

// Ends a request without a reply: the entry is removed first, then onRefused runs if there is one,
// and the reply handler is destroyed uncalled. An unknown id is ignored.
void UmboPelLobbyCallback::OnRequestRefused(int64_t rpcId) {
    const auto entry = _rpcHandlerMap.extract(rpcId);
    // The test for an empty node must come first, because mapped() may not be used on one.
    // onRefused is optional, and calling an empty std::function would throw.
    if (!entry.empty() && entry.mapped().onRefused) entry.mapped().onRefused();
}

// Drops the waiting requests without calling onReply or onRefused. With three requests open, none
// of their callers hears anything from here, so state that waits for an answer has to be reset
// elsewhere. Replies that come in later for these ids make HandleResponseRpc return false.
void UmboPelLobbyCallback::ClearAllRpcCallbackHandle() { _rpcHandlerMap.clear(); }

}  // namespace brawl
