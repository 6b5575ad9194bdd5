/*
 * Connects the code that receives lobby messages to the modules that react to them. A module
 * registers a function through one of the Add functions, and the OnPelLobby function of the same
 * name passes it the message later. A handler for a single request takes another path: it is
 * stored under the rpc id of the request and leaves the map with the reply or the refusal. It must
 * be stored before the reply can arrive, because HandleResponseRpc finds only ids that are already
 * there. All state is static, so the whole program shares one set of callbacks.
 */
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "game/lobby/Listeners.h"

namespace google::protobuf {
// Forward declarations are enough, because the messages appear here only as pointers, references
// and template arguments. A source file that reads a message or loops over LobbyUsers must include
// the protobuf headers itself.
class Message;
template <class Element>
class RepeatedPtrField;
}  // namespace google::protobuf
namespace chat {
class C_CHANNEL_LIST;
class C_CREATE_CHANNEL;
class C_READ_MESSAGE;
class ChannelInfo;
class ChannelMessage;
}  // namespace chat
namespace common {
class ClientInfo;
class Team;
}  // namespace common
namespace relation {
class C_GET_ALL_FOLLOW_BATCH;
class C_ON_RELATION_UPDATE;
class C_RELATION_RESPONSE;
}  // namespace relation
namespace team {
class C_ACCEPT_JOIN;
class C_ASK_JOIN;
class C_GET_TEAM;
class C_INVITE;
class C_JOIN_TEAM;
class C_LEAVE_TEAM;
class C_ON_TEAMCHANGE;
class Enquire;
class Invite;
}  // namespace team
namespace user {
class C_GET_ONLINE_FRIEND_COUNT;
class C_GET_USER_RESPONSE;
}  // namespace user

namespace brawl {

using LobbyUsers = google::protobuf::RepeatedPtrField<common::ClientInfo>;
using LobbyChatMessages = google::protobuf::RepeatedPtrField<chat::ChannelMessage>;

/// Passes the replies and notifications of the lobby to the modules. For each kind of message, there is a function that
/// adds a callback (Add…Action) and one that calls all of them (OnPelLobby…). This class also stores the handlers that
/// wait for the reply to one particular request.
///
/// The messages are valid only during the call. A pointer is null if the server has left out this part of its message.
class UmboPelLobbyCallback {
public:
    /// Handles the reply to one particular request.
    using RpcHandler = std::function<void(const google::protobuf::Message& reply)>;

    // This class declares no function that removes a single callback. Whatever an action captures
    // must therefore live as long as the message can still arrive.
    static void AddLoginAction(std::function<void(const common::ClientInfo*)> action);
    static void OnPelLobbyLogin(const common::ClientInfo* clientInfo);
    static void AddReloginAction(std::function<void(bool)> action);
    static void OnPelLobbyRelogin(bool hasLogin);
    static void AddUpdateUserAction(std::function<void()> action);
    static void OnPelLobbyUpdateUser();
    static void AddGetUserAction(std::function<void(const user::C_GET_USER_RESPONSE&)> action);
    static void OnPelLobbyGetUser(const user::C_GET_USER_RESPONSE& reply);
    static void AddUpdateRelationAction(std::function<void(const relation::C_RELATION_RESPONSE&)> action);
    static void OnPelLobbyUpdateRelation(const relation::C_RELATION_RESPONSE& reply);
    static void AddUserOnlineStatusChangeAction(std::function<void(const common::ClientInfo*)> action);
    static void OnPelLobbyUserOnlineStatusChange(const common::ClientInfo* clientInfo);
    static void AddGetPagedFansAction(std::function<void(int32_t, int32_t, const LobbyUsers&)> action);
    // Both numbers are int32_t, so the compiler doesn't notice if they are swapped: the cursor
    // comes first, then the count. The functions for follows have the same signature, so confusing
    // the two pairs compiles as well.
    static void OnPelLobbyGetPagedFans(int32_t nextCursor, int32_t count, const LobbyUsers& users);
    static void AddGetPagedFollowsAction(std::function<void(int32_t, int32_t, const LobbyUsers&)> action);
    static void OnPelLobbyGetPagedFollows(int32_t nextCursor, int32_t count, const LobbyUsers& users);
    static void AddQueryUserAction(std::function<void(const LobbyUsers&)> action);
    static void OnPelLobbyQueryUser(const LobbyUsers& users);
    static void AddRecommendUserAction(std::function<void(int32_t, const LobbyUsers&)> action);
    static void OnPelLobbyRecommendUser(int32_t nextCursor, const LobbyUsers& users);
    static void AddPushUpdateRelationAction(std::function<void(const relation::C_ON_RELATION_UPDATE&)> action);
    static void OnPelLobbyPushUpdateRelation(const relation::C_ON_RELATION_UPDATE& push);
    static void AddFuzzyQueryUserAction(std::function<void(int32_t, const LobbyUsers&)> action);
    static void OnPelLobbyFuzzyQueryUser(int32_t nextCursor, const LobbyUsers& users);
    static void AddPushOnlineFriendCountAction(std::function<void(const user::C_GET_ONLINE_FRIEND_COUNT&)> action);
    static void OnPelLobbyPushOnlineFriendCount(const user::C_GET_ONLINE_FRIEND_COUNT& push);
    static void AddGetAllFollowsAction(std::function<void(const std::string&)> action);
    // Gives the callbacks only the id of a job, as text, and no users. The batches are messages of
    // their own and go through OnPelLobbyPushAllFollowBatch.
    static void OnPelLobbyGetAllFollows(const std::string& batchJobId);
    static void AddPushAllFollowBatchAction(std::function<void(const relation::C_GET_ALL_FOLLOW_BATCH&)> action);
    static void OnPelLobbyPushAllFollowBatch(const relation::C_GET_ALL_FOLLOW_BATCH& push);
    static void AddChatCreatePrivateChannelAction(std::function<void(const chat::C_CREATE_CHANNEL&)> action);
    static void OnPelLobbyChatCreatePrivateChannel(const chat::C_CREATE_CHANNEL& reply);
    static void AddChatGetChannelInfoAction(
        std::function<void(const std::string&, const chat::ChannelInfo*, const LobbyChatMessages&)> action);
    // Only the channel can be null. The messages are a reference, so callbacks can loop over them
    // without a check, even if the list is empty. targetAid is passed separately and so is there
    // even without a channel.
    static void OnPelLobbyChatGetChannelInfo(const std::string& targetAid, const chat::ChannelInfo* channelInfo,
                                             const LobbyChatMessages& messages);
    static void AddChatGetChannelListAction(std::function<void(const chat::C_CHANNEL_LIST&)> action);
    static void OnPelLobbyChatGetChannelList(const chat::C_CHANNEL_LIST& reply);
    static void AddChatSendMessageAction(std::function<void(const chat::ChannelMessage*)> action);
    static void OnPelLobbyChatSendMessage(const chat::ChannelMessage* message);
    static void AddChatReadMessageAction(std::function<void(const chat::C_READ_MESSAGE&)> action);
    static void OnPelLobbyChatReadMessage(const chat::C_READ_MESSAGE& reply);
    static void AddTeamLeaveAction(std::function<void(const team::C_LEAVE_TEAM&)> action);
    static void OnPelLobbyTeamLeave(const team::C_LEAVE_TEAM& reply);
    static void AddTeamGetInfoAction(std::function<void(const team::C_GET_TEAM&)> action);
    static void OnPelLobbyTeamGetInfo(const team::C_GET_TEAM& reply);
    static void AddTeamCreateAction(std::function<void(const common::Team*)> action);
    static void OnPelLobbyTeamCreate(const common::Team* team);
    static void AddTeamInviteAction(std::function<void(const team::C_INVITE&)> action);
    static void OnPelLobbyTeamInvite(const team::C_INVITE& reply);
    static void AddTeamJoinAction(std::function<void(const team::C_JOIN_TEAM&)> action);
    static void OnPelLobbyTeamJoin(const team::C_JOIN_TEAM& reply);
    static void AddTeamAskJoinAction(std::function<void(const team::C_ASK_JOIN&)> action);
    static void OnPelLobbyTeamAskJoin(const team::C_ASK_JOIN& reply);
    static void AddTeamAcceptJoinAction(std::function<void(const team::C_ACCEPT_JOIN&)> action);
    static void OnPelLobbyTeamAcceptJoin(const team::C_ACCEPT_JOIN& reply);
    static void AddTeamChangePushAction(std::function<void(const team::C_ON_TEAMCHANGE&)> action);
    // Takes the whole push, while the two functions below pass on only one part of theirs and so
    // can hand over null.
    static void OnPelLobbyTeamChangePush(const team::C_ON_TEAMCHANGE& push);
    static void AddTeamInvitePushAction(std::function<void(const team::Invite*)> action);
    static void OnPelLobbyTeamInvitePush(const team::Invite* invite);
    static void AddTeamEnquirePushAction(std::function<void(const team::Enquire*)> action);
    static void OnPelLobbyTeamEnquirePush(const team::Enquire* enquire);

    /// Stores the handler for the reply with this rpc id, and a function that is called if the lobby refuses the
    /// request. If the id already has a handler, the old one stays, and an error is logged.
    static void AddRpcCallbackHandle(int64_t rpcId, RpcHandler handler, std::function<void()> onRefused = nullptr);

    /// Calls the handler that waits for this reply, and removes it. Returns false if there is none.
    static bool HandleResponseRpc(int64_t rpcId, const google::protobuf::Message& payload);

    /// Removes the handler of a request that the lobby has refused, and calls the function "onRefused" that was stored
    /// with it.
    static void OnRequestRefused(int64_t rpcId);
    // Concerns all waiting handlers, while a reply or a refusal removes just one. A handler whose
    // request gets neither would otherwise stay in the map, together with everything it captures.
    static void ClearAllRpcCallbackHandle();

private:
    // Keeps both outcomes of a request in one entry, so that they are removed together. A reply
    // and a refusal each take the entry away, so at most one of the two functions runs.
    struct RpcCall {
        // Receives the reply as the protobuf base class. The code that stores the handler must
        // know which message type answers its request, and cast to it.
        RpcHandler onReply;
        // Is empty if the caller gave no function, because the parameter defaults to nullptr.
        // Calling an empty std::function throws std::bad_function_call, so test it first.
        std::function<void()> onRefused;
    };

    // The template arguments of a list are the parameters of its actions, so both must change
    // together. C++ doesn't fix the order in which the globals of different source files are
    // constructed, so don't add callbacks from the initializer of a global.
    static Listeners<const common::ClientInfo*> _loginCallback;
    static Listeners<bool> _reloginCallback;
    static Listeners<> _updateUserCallback;
    static Listeners<const user::C_GET_USER_RESPONSE&> _getUserCallback;
    static Listeners<const relation::C_RELATION_RESPONSE&> _updateRelationCallback;
    static Listeners<const common::ClientInfo*> _userOnlineStatusChangeCallback;
    static Listeners<int32_t, int32_t, const LobbyUsers&> _getPageFansCallback;
    static Listeners<int32_t, int32_t, const LobbyUsers&> _getPageFollowsCallback;
    static Listeners<const LobbyUsers&> _queryUserCallback;
    static Listeners<int32_t, const LobbyUsers&> _recommendUserCallback;
    static Listeners<const relation::C_ON_RELATION_UPDATE&> _onPushUpdateRelationCallback;
    static Listeners<int32_t, const LobbyUsers&> _fuzzyQueryUserCallback;
    // Belongs to AddPushOnlineFriendCountAction, as the argument type shows, although the name
    // says "get" and not "push".
    static Listeners<const user::C_GET_ONLINE_FRIEND_COUNT&> _getOnlineFriendCountCallback;
    static Listeners<const std::string&> _getAllFollowsCallback;
    static Listeners<const relation::C_GET_ALL_FOLLOW_BATCH&> _getAllFollowBatchPush;
    static Listeners<const chat::C_CREATE_CHANNEL&> _chatCreatePrivateChannelCallback;
    static Listeners<const std::string&, const chat::ChannelInfo*, const LobbyChatMessages&>
        _chatGetChannelInfoCallback;
    static Listeners<const chat::C_CHANNEL_LIST&> _chatGetChannelListCallback;
    static Listeners<const chat::ChannelMessage*> _chatSendMessageCallback;
    static Listeners<const chat::C_READ_MESSAGE&> _chatReadMessageCallback;
    static Listeners<const team::C_LEAVE_TEAM&> _teamLeaveCallback;
    static Listeners<const team::C_GET_TEAM&> _teamGetInfoCallback;
    static Listeners<const common::Team*> _teamCreateCallback;
    static Listeners<const team::C_INVITE&> _teamInviteCallback;
    static Listeners<const team::C_JOIN_TEAM&> _teamJoinCallback;
    static Listeners<const team::C_ASK_JOIN&> _teamAskJoinCallback;
    static Listeners<const team::C_ACCEPT_JOIN&> _teamAcceptJoinCallback;
    static Listeners<const team::C_ON_TEAMCHANGE&> _teamChangePush;
    static Listeners<const team::Invite*> _teamInvitePush;
    static Listeners<const team::Enquire*> _teamEnquirePush;
    // Holds at most one entry for each rpc id. Adding an entry leaves references to the others
    // valid, but removing one destroys its functions. A handler that may still be running must
    // therefore be moved out of its entry before the entry is removed.
    static std::map<int64_t, RpcCall> _rpcHandlerMap;
};

}  // namespace brawl
