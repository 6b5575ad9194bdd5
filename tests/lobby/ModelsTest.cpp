/*
 * Drives the friends, chat, team and profile objects of the lobby client and checks the state that
 * results. Most data enters through the static functions of UmboPelLobbyCallback, which update
 * objects that belong to one shared UmboManager. The fixture therefore logs in as "me" before each
 * test and resets the manager afterwards. Tests that need answers to requests start a local server
 * and run Update while they wait. Time is moved with host.clockOffset instead of real delays.
 */
#include <gmock/gmock.h>

#include "chat/chat.pb.h"
#include "common/common.pb.h"
#include "game/lobby/core/UmboManager.h"
#include "game/lobby/core/UmboPelLobby.h"
#include "game/lobby/core/UmboPelLobbyCallback.h"
#include "game/lobby/models/UmboChat.h"
#include "game/lobby/models/UmboFriends.h"
#include "game/lobby/models/UmboSettings.h"
#include "game/lobby/models/UmboTeam.h"
#include "game/lobby/models/UmboUser.h"
#include "game/lobby/transport/PelLobbyGRpcStub.h"
#include "relation/relation.pb.h"
#include "team/team.pb.h"
#include "tests/lobby/LobbyFixtures.h"
#include "user/user.pb.h"

using namespace brawl;
using testing::ElementsAre;
using Lobby = UmboPelLobbyCallback;

namespace {

// The relation is seen from the user "me": RELATION_FOLLOW means that "me" follows this account,
// RELATION_FAN that the account follows "me", and RELATION_BIFOLLOW both.
common::ClientInfo MakeUser(const std::string& accountId, common::RelationType relation = common::RELATION_NONE,
                            bool isOnline = true) {
    common::ClientInfo info;
    info.set_aid(accountId);
    info.set_name("Name of " + accountId);
    info.set_is_online(isOnline);
    info.mutable_relation()->set_is_confirmed(true);
    info.mutable_relation()->set_relation(relation);
    (*info.mutable_games())["brawlweave"].set_game_id("brawlweave");
    return info;
}

// Makes a list of one user from a pointer to it and the pointer behind it. The callers pass a
// named variable, which exists longer than the list.
LobbyUsers MakeList(const common::ClientInfo& user) { return {&user, &user + 1}; }

common::Team MakeTeam(const std::string& id, const std::vector<std::string>& members) {
    common::Team team;
    team.set_teamid(id);
    for (const std::string& accountId : members) team.add_members(accountId);
    return team;
}

// The time stays at zero, so a test that depends on the order by time must set it.
chat::ChannelMessage MakeMessage(const std::string& id, const std::string& poster, const std::string& text,
                                 common::MessageType type = common::MESSAGE_TEXT) {
    chat::ChannelMessage message;
    message.set_messageid(id);
    message.set_poster(poster);
    message.set_message(text);
    message.set_messagetype(type);
    return message;
}

/// Tests the modules of the lobby client. Most tests need no server, because they call the functions for replies and
/// notifications directly.
class LobbyModels : public testing::Test {
protected:
    // The members below are already initialized when this body runs, so the manager exists before
    // the login reply arrives.
    LobbyModels() { ReceiveLoginReply(MakeUser("me")); }
    ~LobbyModels() override {
        // The client must be shut down while the server still exists, because members are
        // destroyed only after this body. The timing is static and would otherwise carry over into
        // the next test, as would the state of the manager.
        if (server) lobby->Shutdown();
        Tovakit::PelLobbyGRpcStub::timing = {};
        lobby->OnPelLobbyRelogin(true);
    }

    // The second call announces the job whose batches bring the followed users.
    // ReceiveFollowedUsers uses the same id, "job".
    void ReceiveLoginReply(const common::ClientInfo& me) {
        Lobby::OnPelLobbyLogin(&me);
        Lobby::OnPelLobbyGetAllFollows("job");
    }

    void ReceiveFollowedUsers(const std::vector<common::ClientInfo>& users) {
        relation::C_GET_ALL_FOLLOW_BATCH batch;
        batch.set_batchjobid("job");
        for (const auto& info : users) *batch.add_users() = info;
        Lobby::OnPelLobbyPushAllFollowBatch(batch);
    }

    // The change says what the other user did, and the relation in info is the result. After
    // UNFOLLOW, RELATION_FOLLOW thus means that "me" still follows a user who no longer follows
    // back.
    void ReceiveRelationChange(const common::ClientInfo& info, relation::RelationChange change) {
        relation::C_ON_RELATION_UPDATE update;
        *update.mutable_user() = info;
        update.set_changeinfo(change);
        Lobby::OnPelLobbyPushUpdateRelation(update);
    }

    // The team is the complete new state and not a difference, so a member who isn't in it has
    // left.
    void ReceiveTeamChange(const common::Team& team) {
        team::C_ON_TEAMCHANGE change;
        *change.mutable_team() = team;
        Lobby::OnPelLobbyTeamChangePush(change);
    }

    /// Starts a server that answers requests with this function, and logs in to this server.
    void StartServer(const std::function<example::LobbyResponse(const example::LobbyRequest&)>& answer) {
        // The server must run before Start, which needs its address, and the short pause must be
        // set before the client begins to write. The login reply is then repeated directly, so
        // that each test continues with the same profile of "me".
        server = std::make_unique<FakeLobbyServer>(AnswerEachRequestWith(answer));
        Tovakit::PelLobbyGRpcStub::timing = {.pauseAfterWrite = std::chrono::milliseconds(1)};
        lobby->Start(server->GetAddress(), "me", "token", "", 0, false);
        ASSERT_TRUE(WaitUntil([&] { return lobby->get_HasLogin(); }, [&] { lobby->Update(); }));
        ReceiveLoginReply(MakeUser("me"));
    }

    // Keeps the order of the list, so that tests can check the sorting too.
    std::vector<std::string> GetFollowedIds() {
        std::vector<std::string> aids;
        for (const auto& user : friends->GetFollowsList()) aids.push_back(user->get_ID());
        return aids;
    }

    FakeSocialHost host;
    // Stays null in tests that don't call StartServer, which the destructor uses to decide about
    // the shutdown.
    std::unique_ptr<FakeLobbyServer> server;
    // The instance is shared by all tests in the process, so only the first fixture initializes
    // it.
    static std::shared_ptr<UmboManager> GetInitializedManager() {
        const auto manager = UmboManager::get_Instance();
        if (!manager->get_IsInitialized()) manager->Initialize("brawlweave");
        return manager;
    }
    // Members are initialized in the order of their declaration. The three below are read from
    // lobby and must stay after it.
    std::shared_ptr<UmboManager> lobby = GetInitializedManager();
    std::shared_ptr<UmboFriends> friends = lobby->get_UmboFriend();
    std::shared_ptr<UmboChat> chat = lobby->get_UmboChat();
    std::shared_ptr<UmboTeam> team = lobby->get_UmboTeam();
};

}  // namespace

TEST_F(LobbyModels, FriendsAreListedFirstWhileBothFollowEachOther) {
    // Being online counts more than being a friend: "away" is a friend but offline, and so comes
    // after "known", who is online and only followed.
    ReceiveFollowedUsers({MakeUser("away", common::RELATION_BIFOLLOW, false),
                          MakeUser("known", common::RELATION_FOLLOW), MakeUser("friend", common::RELATION_BIFOLLOW)});
    EXPECT_THAT(GetFollowedIds(), ElementsAre("friend", "known", "away"));

    ReceiveRelationChange(MakeUser("known", common::RELATION_BIFOLLOW), relation::FOLLOW);
    EXPECT_TRUE(friends->CheckIsFriend("known"));
    ReceiveRelationChange(MakeUser("known", common::RELATION_FOLLOW), relation::UNFOLLOW);
    EXPECT_TRUE(friends->CheckIsFollow("known"));
    EXPECT_FALSE(friends->CheckIsFriend("known"));
    ReceiveRelationChange(MakeUser("away", common::RELATION_FOLLOW), relation::UNFOLLOW);
    EXPECT_FALSE(friends->CheckIsFriend("away")) << "this must also work for a fan who isn't in the list yet";

    // A change of the online status carries the relation too, and must update it even without a
    // separate notification.
    const auto noLongerAFriend = MakeUser("friend", common::RELATION_FOLLOW);
    Lobby::OnPelLobbyUserOnlineStatusChange(&noLongerAFriend);
    EXPECT_FALSE(friends->CheckIsFriend("friend"));
}

TEST_F(LobbyModels, AFollowedFanIsAFriend) {
    StartServer(MakeEmptyResponse);
    // Takes the profile from the search results, as a user would, and waits until the answer has
    // arrived. The server's answer is empty, so whether "fan" becomes a friend depends on what the
    // client already knows.
    const auto follow = [&] {
        friends->RpcServerAddFollow(friends->GetSearchPlayerData("fan")->GetUserProfile());
        EXPECT_TRUE(WaitUntil([&] { return friends->CheckIsFollow("fan"); }, UmboPelLobby::Update));
    };
    const auto found = MakeUser("fan", common::RELATION_FAN);
    Lobby::OnPelLobbyFuzzyQueryUser(-1, MakeList(found));
    follow();
    EXPECT_TRUE(friends->CheckIsFriend("fan"));

    // The search result still says RELATION_FAN, but this newer change must win when the same user
    // is followed again.
    ReceiveRelationChange(MakeUser("fan"), relation::UNFOLLOW);
    friends->RpcServerUnFollow("fan");
    EXPECT_TRUE(WaitUntil([&] { return !friends->CheckIsFollow("fan"); }, UmboPelLobby::Update));
    follow();
    EXPECT_FALSE(friends->CheckIsFriend("fan")) << "the user is no longer a fan";
}

TEST_F(LobbyModels, NoticesAppearOnlyWhenFollowedUsersComeOnline) {
    std::vector<std::string> notices;
    // The event is static and the function refers to a local vector, so it must be removed before
    // the test ends. The pointer to the fixture serves as the key for this.
    UmboChat::ActionReceiveNotice.Add([&](auto& line) { notices.push_back(line->senderName); }, this);
    ReceiveFollowedUsers({MakeUser("a", common::RELATION_FOLLOW, false)});
    // The first change takes "a" from offline to online and gives a notice. The second changes
    // nothing, and the stranger isn't followed.
    for (const auto& info : {MakeUser("a"), MakeUser("a"), MakeUser("stranger")})
        Lobby::OnPelLobbyUserOnlineStatusChange(&info);
    EXPECT_THAT(notices, ElementsAre("Name of a"));
    UmboChat::ActionReceiveNotice.Remove(this);
}

TEST_F(LobbyModels, SettingsDecideWhichMessagesAreShown) {
    ReceiveFollowedUsers({MakeUser("followed", common::RELATION_FOLLOW)});
    ReceiveRelationChange(MakeUser("fan", common::RELATION_FAN), relation::FOLLOW);
    struct Case {
        const char* poster;
        // The name of a setting that is switched on. In spite of names such as ReceiveChatMessage,
        // true means that these messages are refused.
        std::string refused;
        common::MessageType type;
        const char* text;
        // The text that the conversation must show, or null if the message must be dropped.
        const char* shown;
    };
    // A fan counts as a stranger for ReceiveStrangerMessage, but a user without any relation is
    // dropped under any of these settings. Invitations have a setting of their own and pass when
    // chat messages are refused. Notes about relations appear only if they are readable and report
    // a new follower. Empty texts and the user's own messages add nothing unread.
    const Case cases[] = {
        {"followed", "", common::MESSAGE_TEXT, "hi", "hi"},
        {"fan", "", common::MESSAGE_TEXT, "hi", "hi"},
        {"stranger", "", common::MESSAGE_TEXT, "hi", nullptr},
        {"followed", SettingKey::ReceiveStrangerMessage, common::MESSAGE_TEXT, "hi", "hi"},
        {"fan", SettingKey::ReceiveStrangerMessage, common::MESSAGE_TEXT, "hi", nullptr},
        {"followed", SettingKey::ReceiveChatMessage, common::MESSAGE_TEXT, "hi", nullptr},
        {"followed", "", common::MESSAGE_INVITE, "t1", "invites you to join"},
        {"followed", SettingKey::ReceiveChatMessage, common::MESSAGE_INVITE, "t1", "invites you to join"},
        {"followed", SettingKey::ReceiveOtherInvite, common::MESSAGE_INVITE, "t1", nullptr},
        {"followed", "", common::MESSAGE_RELATION, R"({"delete": false})", "I am now following you."},
        {"followed", "", common::MESSAGE_RELATION, R"({"delete": true})", nullptr},
        {"followed", "", common::MESSAGE_RELATION, "not a record", nullptr},
        {"followed", "", common::MESSAGE_TEXT, "", nullptr},
        {"me", "", common::MESSAGE_TEXT, "hi", nullptr},
    };
    int id = 0;
    for (const Case& testCase : cases) {
        SCOPED_TRACE(++id);
        lobby->GetMyProfile()->SetConfigs({{testCase.refused, true}});
        const auto conversation = chat->GetConversation(testCase.poster);
        // Earlier cases with the same poster leave unread messages behind, so only the difference
        // counts.
        const int unread = conversation->GetUnreadMessageNum();
        const auto message = MakeMessage(std::to_string(id), testCase.poster, testCase.text, testCase.type);
        Lobby::OnPelLobbyChatSendMessage(&message);
        EXPECT_EQ(conversation->GetUnreadMessageNum(), unread + (testCase.shown ? 1 : 0));
        if (testCase.shown) {
            EXPECT_EQ(conversation->GetMessageList().back()->content, testCase.shown);
        }
    }
}

TEST_F(LobbyModels, MessagesOfFormerFansDoNotStayUnread) {
    // Both rounds use the same message ids, so the first message must become unread again after
    // the conversation was dropped.
    for (const bool isNotified : {true, false}) {  // false: the notification was lost together with the connection
        ReceiveRelationChange(MakeUser("a", common::RELATION_FAN), relation::FOLLOW);
        const auto notice = MakeMessage("1", "a", R"({"delete": false})", common::MESSAGE_RELATION);
        Lobby::OnPelLobbyChatSendMessage(&notice);
        EXPECT_TRUE(chat->HasUnreadMessage());
        // A page of fans without "a" must have the same effect as the notification that "a" no
        // longer follows.
        if (isNotified)
            ReceiveRelationChange(MakeUser("a"), relation::UNFOLLOW);
        else
            Lobby::OnPelLobbyGetPagedFans(-1, 0, {});
        // A message that arrives after the change comes from a stranger now and must not bring the
        // unread mark back.
        const auto late = MakeMessage("2", "a", "hi");
        Lobby::OnPelLobbyChatSendMessage(&late);
        EXPECT_FALSE(chat->HasUnreadMessage());
    }
}

TEST_F(LobbyModels, FansWithUnreadMessagesAreAlwaysListed) {
    // Only the request for a single user gets a real answer. The pages of fans come back empty, so
    // a fan in the list can't come from them. An answer has the number of its request plus 1 and
    // repeats the rpcid.
    StartServer([](const example::LobbyRequest& request) {
        if (request.body().cmd() != Tovakit::pellobby_get_user) return MakeEmptyResponse(request);
        user::C_GET_USER_RESPONSE reply;
        *reply.mutable_client_info() = MakeUser("fan", common::RELATION_FAN);
        return MakeResponse(request.body().cmd() + 1, reply.SerializeAsString(), request.header().rpcid());
    });
    ReceiveRelationChange(MakeUser("fan", common::RELATION_FAN), relation::FOLLOW);
    const auto message = MakeMessage("1", "fan", "hi");
    Lobby::OnPelLobbyChatSendMessage(&message);
    friends->OnOpenFriendUI();  // clears the list, which is loaded again page by page
    EXPECT_EQ(friends->GetFansList().size(), 1u);

    // Once the message is read, nothing keeps the fan in the cleared list.
    chat->GetConversation("fan")->ClearUnreadMessageNum();
    friends->OnOpenFriendUI();
    EXPECT_TRUE(friends->GetFansList().empty());
    // The client no longer knows the relation to this poster. The message can count as unread only
    // after the server's answer says that the poster is a fan, so the test has to wait.
    const auto laterMessage = MakeMessage("2", "fan", "are you there?");
    Lobby::OnPelLobbyChatSendMessage(&laterMessage);
    EXPECT_TRUE(WaitUntil([&] { return chat->HasUnreadMessage(); }, [&] { lobby->Update(); }));
    EXPECT_EQ(friends->GetFansList().size(), 1u);
}

TEST_F(LobbyModels, LoadingTheFirstFansAgainDoesNotChangeWhichOnesFollow) {
    // Written by the function that answers for the server and read by the test, which may run on
    // different threads.
    std::atomic<int> cursor;
    StartServer([&](const example::LobbyRequest& request) {
        relation::S_GET_FANS_REQUEST page;
        if (request.body().cmd() == Tovakit::pellobby_get_paged_fans && page.ParseFromString(request.body().payload()))
            cursor = page.cursor();
        return MakeEmptyResponse(request);
    });
    // The first argument is the cursor for the next page. After 20 was reached, the first page is
    // requested again and its answer names 10. The next request must still continue at 20, or the
    // client would load fans again that it already has.
    Lobby::OnPelLobbyGetPagedFans(20, 25, {});
    friends->RpcRequestGetPagedFans(true);
    Lobby::OnPelLobbyGetPagedFans(10, 25, {});
    friends->RpcRequestGetPagedFans(false);
    EXPECT_TRUE(WaitUntil([&] { return cursor == 20; }, [&] { lobby->Update(); }));
}

TEST_F(LobbyModels, MessagesAreSortedByTime) {
    const auto conversation = chat->GetConversation("a");
    const auto addMessage = [&](const std::string& id, const std::string& text, int64_t ts) {
        auto message = MakeMessage(id, "me", text);
        message.set_ts(ts);
        conversation->SetAddChannelMessage(message);
    };
    // The character code of the first digit serves as the time, so "2" and "2b" have the same time
    // and keep the order in which they arrived.
    for (const char* text : {"3", "1", "2", "2b", "4", "1b"}) addMessage(text, text, text[0]);
    // A known id replaces the old message instead of adding one. "1" disappears from the front and
    // its new text goes to the end, because '5' is later than '4'.
    addMessage("1", "moved", '5');
    std::string order;
    for (const auto& line : conversation->GetMessageList()) order += line->content + " ";
    EXPECT_EQ(order, "1b 2 2b 3 4 moved ");
}

TEST_F(LobbyModels, ANewNameAppearsInListsTeamsAndChats) {
    ReceiveFollowedUsers({MakeUser("a", common::RELATION_FOLLOW)});
    ReceiveTeamChange(MakeTeam("t1", {"me", "a"}));
    const auto conversation = chat->GetConversation("a");
    int id = 0;
    // Checks the list, the team and a new chat line together, because each of them shows the name
    // in its own way. The id grows so that no message replaces an earlier one.
    const auto expectName = [&](const std::string& name) {
        EXPECT_EQ(friends->GetFollowsList()[0]->get_Name(), name);
        EXPECT_EQ(team->GetTeammateData("a")->userProfile->name, name);
        const auto message = MakeMessage(std::to_string(++id), "a", "hi");
        Lobby::OnPelLobbyChatSendMessage(&message);
        EXPECT_EQ(conversation->GetMessageList().back()->senderName, name);
    };
    common::ClientInfo info = MakeUser("a", common::RELATION_FOLLOW);
    info.set_name("Ada");
    Lobby::OnPelLobbyUserOnlineStatusChange(&info);
    expectName("Ada");
    // An empty name in a status change means that no name was sent, and must not erase the known
    // one.
    info.clear_name();
    Lobby::OnPelLobbyUserOnlineStatusChange(&info);
    expectName("Ada");
    // A page of followed users is another way for a new name to arrive, and must reach the same
    // places.
    info.set_name("Countess");
    Lobby::OnPelLobbyGetPagedFollows(-1, 1, MakeList(info));
    expectName("Countess");
}

TEST_F(LobbyModels, ARefusedMessageDoesNotBlockLaterOnes) {
    // Atomic, because the test changes it while the server's function may read it on another
    // thread.
    std::atomic<bool> isFull = true;
    StartServer([&](const example::LobbyRequest& request) {
        const std::string& rpcId = request.header().rpcid();
        // A conversation needs a channel before its messages can be sent, so the server creates
        // one with "a" as the other member.
        if (request.body().cmd() == Tovakit::pellobby_chat_create_private_channel) {
            chat::C_CREATE_CHANNEL reply;
            reply.mutable_channelinfo()->set_channelid("c1");
            reply.mutable_channelinfo()->add_uids("a");
            return MakeResponse(request.body().cmd() + 1, reply.SerializeAsString(), rpcId);
        }
        if (request.body().cmd() != Tovakit::pellobby_chat_send_message) return MakeEmptyResponse(request);
        chat::S_SEND_CHANNEL_MESSAGE line;
        line.ParseFromString(request.body().payload());
        if (line.message() == "long" && isFull) return MakeErrorResponse(Tovakit::ERR_SEND_CHANNEL_MESSAGE, rpcId);
        chat::C_SEND_CHANNEL_MESSAGE reply;
        *reply.mutable_message() = MakeMessage(rpcId, "me", line.message() == "rude" ? "****" : line.message());
        return MakeResponse(request.body().cmd() + 1, reply.SerializeAsString(), rpcId);
    });
    const auto unsent = [&] {
        std::vector<std::string> texts;
        for (const auto& line : chat->GetConversation("a")->GetUnsentMessages()) texts.push_back(line->content);
        return texts;
    };
    for (const char* text : {"long", "short", "rude"}) chat->SendMsg("a", text);
    EXPECT_TRUE(WaitUntil([&] { return unsent().size() == 1; }, [&] { lobby->Update(); }));
    EXPECT_THAT(unsent(), ElementsAre("long"));
    // The server must accept the message before the clock moves, or the next attempt would be
    // refused as well. The jump of 20 seconds replaces the wait for that attempt.
    isFull = false;
    host.clockOffset = std::chrono::seconds(20);
    EXPECT_TRUE(WaitUntil([&] { return unsent().empty(); }, [&] { lobby->Update(); }))
        << "the refused message must be sent again";
}

// There is no server in this test, so the client can't send the messages.
TEST_F(LobbyModels, MessagesStayUnsentUntilTheLobbyConfirmsThem) {
    ReceiveFollowedUsers({MakeUser("a", common::RELATION_FOLLOW)});
    chat->SendMsg("a", "first");
    chat->SendMsg("a", "second");
    chat->GetTypedText("a") = "typed";
    // A new login of the same account must keep the typed text and the unsent messages.
    lobby->OnPelLobbyRelogin(true);
    ReceiveLoginReply(MakeUser("me"));
    EXPECT_EQ(chat->GetTypedText("a"), "typed");
    const auto conversation = chat->GetConversation("a");
    ASSERT_EQ(conversation->GetUnsentMessages().size(), 2u);
    // The first copy confirms "second" by its text. The repeated copy has the same id and must
    // neither add a line nor confirm "first". The list then holds the confirmed line and the one
    // that is still unsent.
    for (int i = 0; i < 2; ++i) conversation->SetAddChannelMessage(MakeMessage("m1", "me", "second"));
    ASSERT_EQ(conversation->GetUnsentMessages().size(), 1u);
    EXPECT_EQ(conversation->GetUnsentMessages()[0]->content, "first");
    EXPECT_EQ(conversation->GetMessageList().size(), 2u);

    // Another account must not see or send what the previous one has written.
    lobby->OnPelLobbyRelogin(true);
    ReceiveLoginReply(MakeUser("another player on this computer"));
    EXPECT_TRUE(chat->GetConversation("a")->GetUnsentMessages().empty());
    EXPECT_EQ(chat->GetTypedText("a"), "");
}

TEST_F(LobbyModels, TheLobbyCanChangeTheTeam) {
    ReceiveFollowedUsers({MakeUser("a", common::RELATION_FOLLOW), MakeUser("b", common::RELATION_FOLLOW)});
    const auto teamOf = [&](const std::string& accountId) {
        return friends->GetUserProfile(accountId)->get_playingTeamId();
    };
    team::Invite invite;
    invite.set_fromaid("a");
    Lobby::OnPelLobbyTeamInvitePush(&invite);
    ReceiveTeamChange(MakeTeam("t1", {"me", "a", "b"}));
    EXPECT_FALSE(team->HasValidInviteFrom("a")) << "both are already in the same team";
    EXPECT_EQ(team->GetTeamId(), "t1");
    EXPECT_EQ(team->GetTeamCount(), 3);

    // This team contains neither "me" nor a known teammate, so it must be ignored.
    ReceiveTeamChange(MakeTeam("t2", {"stranger"}));
    EXPECT_EQ(teamOf("a"), "t1") << "changes of another team must not affect this one";
    ReceiveRelationChange(MakeUser("fan", common::RELATION_FAN), relation::FOLLOW);
    ReceiveTeamChange(MakeTeam("t1", {"me", "a", "b", "fan"}));
    // The user isn't counted, so the team of four starts with 3. Each round checks the number
    // first and then takes one member offline: 3, 2, 1, and 0 after the loop.
    for (int company = 3; const char* mate : {"a", "b", "fan"}) {
        EXPECT_EQ(team->CountOnlineTeammates(), company--);
        const auto gone = MakeUser(mate, common::RELATION_NONE, false);
        Lobby::OnPelLobbyUserOnlineStatusChange(&gone);
    }
    EXPECT_EQ(team->CountOnlineTeammates(), 0) << "members who are offline must not count";
    // "b" is missing from the new list and must lose the team id, while "a" keeps it.
    ReceiveTeamChange(MakeTeam("t1", {"me", "a"}));
    EXPECT_EQ(teamOf("a"), "t1");
    EXPECT_EQ(teamOf("b"), "");
    ReceiveTeamChange(MakeTeam("t1", {"a"}));
    EXPECT_FALSE(team->HasTeam()) << "the lobby has removed the user from the team";
    EXPECT_EQ(teamOf("a"), "t1");
}

TEST_F(LobbyModels, InvitationsAndRequestsExpireOrCanBeIgnored) {
    team::Invite invite;
    invite.set_fromaid("a");
    // The smallest and the largest times stand for a clock that is far behind or ahead. The
    // invitation must be valid on arrival in both cases, so its end is measured with the client's
    // own clock.
    for (const int64_t lobbyTime : {int64_t{1}, std::numeric_limits<int64_t>::max()}) {
        invite.set_validuntil(lobbyTime);
        Lobby::OnPelLobbyTeamInvitePush(&invite);
        EXPECT_TRUE(team->GetInvite("a")->IsValidTime()) << "the clock of the lobby may be wrong";
    }
    // After a minute, the invitation can be neither accepted nor ignored, and both calls report
    // this with false.
    host.clockOffset += std::chrono::seconds(60);
    EXPECT_FALSE(team->RpcTeamJoin("a"));
    EXPECT_FALSE(team->IgnoreTeamInvite("a"));

    std::vector<std::string> tips;
    UmboChat::ActionShowTips.Add([&](const std::string& tip) { tips.push_back(tip); }, this);
    team::C_JOIN_TEAM refusal;
    refusal.set_errorcode(Tovakit::ERR_TEAMID_NOT_FOUND);
    // The message waits for the answer to the request to join. A refusal must discard it, so it
    // has to be scheduled again before the second answer, which has no error and sends it.
    team->ScheduleMessageAfterJoining("inviter", "I'm in");
    Lobby::OnPelLobbyTeamJoin(refusal);
    EXPECT_THAT(tips, ElementsAre("Unable to find team")) << "the user who sent the invitation may have left the team";
    EXPECT_TRUE(chat->GetConversation("inviter")->GetMessageList().empty());
    team->ScheduleMessageAfterJoining("inviter", "I'm in");
    Lobby::OnPelLobbyTeamJoin({});
    EXPECT_EQ(chat->GetConversation("inviter")->GetMessageList().size(), 1u);
    UmboChat::ActionShowTips.Remove(this);

    team::Enquire enquire;
    enquire.set_enquireid("e1");
    enquire.set_aid("a");
    Lobby::OnPelLobbyTeamEnquirePush(&enquire);
    EXPECT_TRUE(team->IgnoreTeamAskJoin("a"));
    EXPECT_FALSE(team->IgnoreTeamAskJoin("a")) << "the request was already ignored";
    // Ignoring applies to the id of the request and not to the user: "e1" stays ignored when it is
    // repeated, but "e2" from the same user is a new request.
    Lobby::OnPelLobbyTeamEnquirePush(&enquire);
    EXPECT_FALSE(team->HasValidEnquireFrom("a")) << "an ignored request must stay ignored when the lobby repeats it";
    enquire.set_enquireid("e2");
    Lobby::OnPelLobbyTeamEnquirePush(&enquire);
    EXPECT_TRUE(team->HasValidEnquireFrom("a"));
}

TEST_F(LobbyModels, AnAnswerAfterTheLogoutDoesNotReachTheNextAccount) {
    // The page of fans arrives between the logout and the next login, and so belongs to the old
    // session. The server adds no fans of its own, so any fan in the list would come from that
    // page.
    lobby->Logout();
    const auto fan = MakeUser("fan", common::RELATION_FAN);
    Lobby::OnPelLobbyGetPagedFans(-1, 1, MakeList(fan));
    StartServer(MakeEmptyResponse);
    EXPECT_TRUE(friends->GetFansList().empty());
}

TEST_F(LobbyModels, AnOldAnswerDoesNotUndoChanges) {
    const auto answer = [&](const common::ClientInfo& info) {
        user::C_GET_USER_RESPONSE reply;
        *reply.mutable_client_info() = info;
        Lobby::OnPelLobbyGetUser(reply);
    };
    common::ClientInfo me = MakeUser("me");
    me.set_fans_count(3);
    // Two changes are now unconfirmed, and each OnPelLobbyUpdateUser confirms one of them. After
    // the first, the answer must not undo the setting, although it still supplies values such as
    // the number of fans. After the second, nothing is pending and the answer replaces the name
    // too.
    lobby->RpcChangeName("Ada");
    lobby->RpcChangeSetting(SettingKey::ReceiveChatMessage, true);
    Lobby::OnPelLobbyUpdateUser();  // the lobby confirms the new name, and so the client requests the profile
    answer(me);
    EXPECT_TRUE(lobby->GetMyProfile()->GetConfigValue(SettingKey::ReceiveChatMessage));
    EXPECT_EQ(lobby->GetMyProfile()->fansCount, 3);
    Lobby::OnPelLobbyUpdateUser();
    answer(me);
    EXPECT_EQ(lobby->GetMyProfile()->name, "Name of me")
        << "without unconfirmed changes, the lobby's profile must be used";
}

TEST_F(LobbyModels, ProfilesAreReadFromTheLobbysData) {
    EXPECT_FALSE(UmboUserProfile().get_IsReceiveStrangerMessage())
        << "all settings of an unknown user must be refusals";
    // An entry that is missing from a loaded profile means permission, unlike in the empty profile
    // above. Only ReceiveOtherInvite is set to true here, which refuses invitations.
    common::ClientInfo info = MakeUser("a");
    (*info.mutable_config())[SettingKey::ReceiveOtherInvite] = true;
    info.set_extra(R"({"nickName": "Ace"})");
    (*info.mutable_games())["another"].set_game_id("another");
    (*info.mutable_games())["zzz"].set_game_id("zzz");
    // The other two games sort before and after "brawlweave", so choosing simply the first or last
    // entry of the map would give a wrong result.
    UmboUserProfile profile;
    profile.UpdateProfileFromClientInfo(&info);
    EXPECT_EQ(profile.GetViewName(), "Name of a(Ace)");
    EXPECT_EQ(profile.gender, "Secret");
    EXPECT_EQ(profile.get_playingGameId(), "brawlweave");
    EXPECT_TRUE(profile.get_IsReceiveStrangerMessage());
    EXPECT_FALSE(profile.get_IsReceiveOtherInvite());
    // Unreadable extra data must leave the previous nickname in place.
    info.set_extra("{damaged");
    profile.UpdateProfileFromClientInfo(&info);
    EXPECT_EQ(profile.extra.nickName, "Ace");

    // Times are rounded down and shown in one unit: one millisecond less than an hour is still 59
    // minutes, and 7199 seconds are 1 hour without the remaining 59 minutes.
    for (const auto& [milliseconds, text] :
         {std::pair{3'599'999, "59m"}, {3'600'000, "1h"}, {7'199'000, "1h"}, {7'200'000, "2h"}}) {
        common::Game game;
        game.set_play_time(milliseconds);
        EXPECT_EQ(Umbo::GameEntry(game).GetPlayTimeContent(), text);
    }
}
