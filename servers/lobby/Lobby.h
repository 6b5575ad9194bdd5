#pragma once

#include <cstdint>
#include <memory>
#include <set>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "chat/chat.pb.h"
#include "common/common.pb.h"
#include "game/lobby/transport/PelLobbyCommands.h"
#include "relation/relation.pb.h"
#include "servers/lobby/LobbyDatabase.h"
#include "servers/lobby/LobbySettings.h"
#include "team/team.pb.h"
#include "user/user.pb.h"
#include "v2/math.pb.h"

namespace brawl {

/// A request that the lobby refuses as a whole, with the code that the client is told.
struct LobbyRefusal : std::runtime_error {
    LobbyRefusal(Tovakit::PelLobbyErrorCode code, const std::string& why);
    Tovakit::PelLobbyErrorCode code;
};

/// Something that an account is told without having asked.
struct LobbyPush {
    std::string aid;
    Tovakit::PelLobbyCmdMethod method;
    std::string payload;
    int64_t chatMessage = 0;  // to be reported to Delivered once it has left
};

struct LobbyAnswer {
    std::string payload;
    std::vector<LobbyPush> pushes;  // to be sent after the answer
};

/// The rules of the lobby: who follows whom, who talks to whom, who plays together. Knows nothing of connections.
/// Whatever a request says about its sender is ignored: the caller is who the checked token says.
/// An answer that was given is in the database. Not safe for several threads at once.
class Lobby {
public:
    explicit Lobby(const LobbySettings& settings);

    /// Throws a refusal when the token isn't the account's, or has expired.
    void CheckToken(const std::string& aid, const std::string& token) const;

    /// Answers a request; throws a refusal.
    LobbyAnswer Answer(const std::string& aid, int32_t command, std::string_view payload);

    /// The account has a new connection: others see it online, and it hears what it missed. A client that logs in
    /// starts with empty lists and would drop the lines of people it doesn't know yet: it hears them a little later,
    /// with the answer to its first real question.
    std::vector<LobbyPush> Arrive(const std::string& aid, bool logsIn);
    std::vector<LobbyPush> Leave(const std::string& aid);

    /// The account has been sent this chat message, and all before it.
    void Delivered(const std::string& aid, int64_t chatMessage);

private:
    using Aids = std::vector<std::string>;

    std::string Dispatch(const std::string& me, int32_t command, std::string_view payload);

    // Users
    user::C_LOGIN_RESPONSE Login(const std::string& me);
    user::C_UPDATE_PROFILE_RESPONSE UpdateProfile(const std::string& me, const user::S_UPDATE_PROFILE_REQUEST& request);
    user::C_GET_USER_RESPONSE GetUser(const std::string& me, const user::S_GET_USER_REQUEST& request);
    user::C_QUERY_USER QueryUsers(const std::string& me, const user::S_QUERY_USER& request);
    user::C_RECOMMEND_USER Recommend(const std::string& me, const user::S_RECOMMEND_USER& request);
    user::C_FUZZY_QUERY_USER Search(const std::string& me, const user::S_FUZZY_QUERY_USER& request);

    // Relations
    relation::C_RELATION_RESPONSE Follow(const std::string& me, const relation::S_RELATION_REQUEST& request);
    relation::C_GET_FANS_RESPONSE Fans(const std::string& me, const relation::S_GET_FANS_REQUEST& request);
    relation::C_GET_FOLLOW_RESPONSE Follows(const std::string& me, const relation::S_GET_FOLLOW_REQUEST& request);
    relation::C_GET_ALL_FOLLOW AllFollows(const std::string& me, const relation::S_GET_ALL_FOLLOW& request);

    // Chat
    chat::C_CREATE_CHANNEL CreateChannel(const std::string& me, const chat::S_CREATE_CHANNEL& request);
    chat::C_CHANNEL_RESPONSE GetChannel(const std::string& me, const chat::S_CHANNEL_REQUEST& request);
    chat::C_CHANNEL_LIST ListChannels(const std::string& me, const chat::S_CHANNEL_LIST& request);
    chat::C_SEND_CHANNEL_MESSAGE SendMessage(const std::string& me, const chat::S_SEND_CHANNEL_MESSAGE& request);
    chat::C_READ_MESSAGE ReadMessages(const std::string& me, const chat::S_READ_MESSAGE& request);

    // Teams
    team::C_CREATE_TEAM CreateTeam(const std::string& me, const team::S_CREATE_TEAM& request);
    team::C_INVITE Invite(const std::string& me, const team::S_INVITE& request);
    team::C_GET_TEAM GetTeam(const team::S_GET_TEAM& request);
    team::C_JOIN_TEAM JoinTeam(const std::string& me, const team::S_JOIN_TEAM& request);
    team::C_LEAVE_TEAM LeaveTeam(const std::string& me, const team::S_LEAVE_TEAM& request);
    team::C_ASK_JOIN AskJoin(const std::string& me, const team::S_ASK_JOIN& request);
    team::C_ACCEPT_JOIN AcceptJoin(const std::string& me, const team::S_ACCEPT_JOIN& request);

    // What several of them need
    void Push(const std::string& aid, Tovakit::PelLobbyCmdMethod method, const google::protobuf::Message& message);
    bool Exists(const std::string& aid);
    Aids AskAids(const std::string& statement, const std::vector<LobbyDatabase::Value>& arguments);
    common::ClientInfo Describe(const std::string& aid, const std::string& viewer);
    void DescribeAll(const Aids& aids, const std::string& viewer,
                     google::protobuf::RepeatedPtrField<common::ClientInfo>* users);
    void TellFollowers(const std::string& aid);
    void PushOnlineCount(const std::string& aid);

    int64_t OpenChannel(Aids members, bool* created = nullptr);
    int64_t MyChannel(const std::string& me, const std::string& channelId);
    chat::ChannelInfo DescribeChannel(int64_t channel, const std::string& viewer);
    chat::ChannelMessage Post(int64_t channel, const std::string& poster, const std::string& text,
                              common::MessageType type);
    void PushChat(const std::string& aid, const chat::ChannelMessage& message);
    void PushMissedChat(const std::string& aid);

    int64_t TeamOf(const std::string& aid);
    common::Team DescribeTeam(int64_t team);
    int32_t WhyNotJoin(int64_t team, const std::string& aid);
    void AddToTeam(int64_t team, const std::string& aid);
    void PushTeamChange(int64_t team, int added, int removed);

    LobbySettings settings;
    LobbyDatabase database;
    std::set<std::string> online;
    std::set<std::string> hearsChat;  // of those online
    std::vector<LobbyPush> pushes;    // of the request being answered
};

}  // namespace brawl
