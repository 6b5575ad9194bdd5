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

common::ClientInfo Somebody(const std::string& aid, common::RelationType relation = common::RELATION_NONE,
                            bool isOnline = true) {
    common::ClientInfo info;
    info.set_aid(aid);
    info.set_name("Name of " + aid);
    info.set_is_online(isOnline);
    info.mutable_relation()->set_is_confirmed(true);
    info.mutable_relation()->set_relation(relation);
    (*info.mutable_games())["brawlweave"].set_game_id("brawlweave");
    return info;
}

common::Team Team(const std::string& id, const std::vector<std::string>& members) {
    common::Team team;
    team.set_teamid(id);
    for (const std::string& aid : members) team.add_members(aid);
    return team;
}

chat::ChannelMessage Message(const std::string& id, const std::string& poster, const std::string& text,
                             common::MessageType type = common::MESSAGE_TEXT) {
    chat::ChannelMessage message;
    message.set_messageid(id);
    message.set_poster(poster);
    message.set_message(text);
    message.set_messagetype(type);
    return message;
}

/// Tests the modules of the lobby client. Most tests call the functions for replies and pushes directly, without a
/// server.
class LobbyModels : public testing::Test {
protected:
    LobbyModels() { Login(Somebody("me")); }
    ~LobbyModels() override {
        if (server) lobby->Shutdown();
        Tovakit::PelLobbyGRpcStub::pace = {};
        lobby->OnPelLobbyRelogin(true);
    }

    void Login(const common::ClientInfo& me) {
        Lobby::OnPelLobbyLogin(&me);
        Lobby::OnPelLobbyGetAllFollows("job");
    }

    void Follow(const std::vector<common::ClientInfo>& users) {
        relation::C_GET_ALL_FOLLOW_BATCH batch;
        batch.set_batchjobid("job");
        for (const auto& info : users) *batch.add_users() = info;
        Lobby::OnPelLobbyPushAllFollowBatch(batch);
    }

    void RelationChange(const common::ClientInfo& info, relation::RelationChange change) {
        relation::C_ON_RELATION_UPDATE update;
        *update.mutable_user() = info;
        update.set_changeinfo(change);
        Lobby::OnPelLobbyPushUpdateRelation(update);
    }

    void TeamChange(const common::Team& team) {
        team::C_ON_TEAMCHANGE change;
        *change.mutable_team() = team;
        Lobby::OnPelLobbyTeamChangePush(change);
    }

    /// Starts a server that answers requests with this function, and logs in there.
    void Serve(const std::function<example::LobbyResponse(const example::LobbyRequest&)>& answer) {
        server = std::make_unique<ScriptedServer>(Answering(answer));
        Tovakit::PelLobbyGRpcStub::pace = {.afterWrite = std::chrono::milliseconds(1)};
        lobby->Start(server->Address(), "me", "token", "", 0, false);
        ASSERT_TRUE(Until([&] { return lobby->get_HasLogin(); }, [&] { lobby->Update(); }));
        Login(Somebody("me"));
    }

    std::vector<std::string> Follows() {
        std::vector<std::string> aids;
        for (const auto& user : friends->GetFollowsList()) aids.push_back(user->get_ID());
        return aids;
    }

    RecordingHost host;
    std::unique_ptr<ScriptedServer> server;
    static std::shared_ptr<UmboManager> Initialized() {
        const auto manager = UmboManager::get_Instance();
        if (!manager->get_IsInitialized()) manager->Initialize("brawlweave");
        return manager;
    }
    std::shared_ptr<UmboManager> lobby = Initialized();
    std::shared_ptr<UmboFriends> friends = lobby->get_UmboFriend();
    std::shared_ptr<UmboChat> chat = lobby->get_UmboChat();
    std::shared_ptr<UmboTeam> team = lobby->get_UmboTeam();
};

}  // namespace

TEST_F(LobbyModels, FriendsComeFirstAndStayFriendsOnlyWhileBothFollow) {
    Follow({Somebody("away", common::RELATION_BIFOLLOW, false), Somebody("known", common::RELATION_FOLLOW),
            Somebody("friend", common::RELATION_BIFOLLOW)});
    EXPECT_THAT(Follows(), ElementsAre("friend", "known", "away"));

    RelationChange(Somebody("known", common::RELATION_BIFOLLOW), relation::FOLLOW);
    EXPECT_TRUE(friends->CheckIsFriend("known"));
    RelationChange(Somebody("known", common::RELATION_FOLLOW), relation::UNFOLLOW);
    EXPECT_TRUE(friends->CheckIsFollow("known"));
    EXPECT_FALSE(friends->CheckIsFriend("known"));
    RelationChange(Somebody("away", common::RELATION_FOLLOW), relation::UNFOLLOW);
    EXPECT_FALSE(friends->CheckIsFriend("away")) << "no page has shown this fan";

    const auto noLongerAFriend = Somebody("friend", common::RELATION_FOLLOW);
    Lobby::OnPelLobbyUserOnlineStatusChange(&noLongerAFriend);
    EXPECT_FALSE(friends->CheckIsFriend("friend"));
}

TEST_F(LobbyModels, AFanWhoIsFollowedIsAFriend) {
    Serve(EmptyReply);
    const auto follow = [&] {
        friends->RpcServerAddFollow(friends->GetSearchPlayerData("fan")->GetUserProfile());
        EXPECT_TRUE(Until([&] { return friends->CheckIsFollow("fan"); }, UmboPelLobby::Update));
    };
    const auto found = Somebody("fan", common::RELATION_FAN);
    Lobby::OnPelLobbyFuzzyQueryUser(-1, {&found});
    follow();
    EXPECT_TRUE(friends->CheckIsFriend("fan"));

    RelationChange(Somebody("fan"), relation::UNFOLLOW);
    friends->RpcServerUnFollow("fan");
    EXPECT_TRUE(Until([&] { return !friends->CheckIsFollow("fan"); }, UmboPelLobby::Update));
    follow();
    EXPECT_FALSE(friends->CheckIsFriend("fan")) << "the fan has gone meanwhile";
}

TEST_F(LobbyModels, OnlyWhoComesOnlineIsAnnounced) {
    std::vector<std::string> notices;
    UmboChat::ActionReceiveNotice.Add([&](auto& line) { notices.push_back(line->senderName); }, this);
    Follow({Somebody("a", common::RELATION_FOLLOW, false)});
    for (const auto& info : {Somebody("a"), Somebody("a"), Somebody("stranger")})
        Lobby::OnPelLobbyUserOnlineStatusChange(&info);
    EXPECT_THAT(notices, ElementsAre("Name of a"));
    UmboChat::ActionReceiveNotice.Remove(this);
}

TEST_F(LobbyModels, WhoseLinesAreHeard) {
    Follow({Somebody("followed", common::RELATION_FOLLOW)});
    RelationChange(Somebody("fan", common::RELATION_FAN), relation::FOLLOW);
    struct Case {
        const char* poster;
        std::string refused;
        common::MessageType type;
        const char* text;
        const char* shown;
    };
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
    for (const Case& one : cases) {
        SCOPED_TRACE(++id);
        lobby->GetMyProfile()->SetConfigs({{one.refused, true}});
        const auto talk = chat->GetConversation(one.poster);
        const int unread = talk->GetUnreadMessageNum();
        const auto message = Message(std::to_string(id), one.poster, one.text, one.type);
        Lobby::OnPelLobbyChatSendMessage(&message);
        EXPECT_EQ(talk->GetUnreadMessageNum(), unread + (one.shown ? 1 : 0));
        if (one.shown) {
            EXPECT_EQ(talk->GetMessageList().back()->content, one.shown);
        }
    }
}

TEST_F(LobbyModels, NothingStaysUnreadOfWhoIsInNoList) {
    RelationChange(Somebody("a", common::RELATION_FAN), relation::FOLLOW);
    const auto notice = Message("1", "a", R"({"delete": false})", common::MESSAGE_RELATION);
    Lobby::OnPelLobbyChatSendMessage(&notice);
    EXPECT_TRUE(chat->HasUnreadMessage());
    RelationChange(Somebody("a"), relation::UNFOLLOW);
    const auto late = Message("2", "a", "hi");
    Lobby::OnPelLobbyChatSendMessage(&late);
    EXPECT_FALSE(chat->HasUnreadMessage());
}

TEST_F(LobbyModels, LinesStandInTheOrderOfTheirTimes) {
    const auto talk = chat->GetConversation("a");
    const auto say = [&](const std::string& id, const std::string& text, int64_t ts) {
        auto message = Message(id, "me", text);
        message.set_ts(ts);
        talk->SetAddChannelMessage(message);
    };
    for (const char* text : {"3", "1", "2", "2b", "4", "1b"}) say(text, text, text[0]);
    say("1", "moved", '5');
    std::string order;
    for (const auto& line : talk->GetMessageList()) order += line->content + " ";
    EXPECT_EQ(order, "1b 2 2b 3 4 moved ");
}

TEST_F(LobbyModels, ANewNameReachesWhoeverShowsIt) {
    Follow({Somebody("a", common::RELATION_FOLLOW)});
    TeamChange(Team("t1", {"me", "a"}));
    const auto talk = chat->GetConversation("a");
    int id = 0;
    const auto expect = [&](const std::string& name) {
        EXPECT_EQ(friends->GetFollowsList()[0]->get_Name(), name);
        EXPECT_EQ(team->GetTeammateData("a")->userProfile->name, name);
        const auto message = Message(std::to_string(++id), "a", "hi");
        Lobby::OnPelLobbyChatSendMessage(&message);
        EXPECT_EQ(talk->GetMessageList().back()->senderName, name);
    };
    common::ClientInfo info = Somebody("a", common::RELATION_FOLLOW);
    info.set_name("Ada");
    Lobby::OnPelLobbyUserOnlineStatusChange(&info);
    expect("Ada");
    info.clear_name();
    Lobby::OnPelLobbyUserOnlineStatusChange(&info);
    expect("Ada");
    info.set_name("Countess");
    Lobby::OnPelLobbyGetPagedFollows(-1, 1, {&info});
    expect("Countess");
}

TEST_F(LobbyModels, WhatTheLobbyRefusesHoldsUpNobody) {
    std::atomic<bool> isFull = true;
    Serve([&](const example::LobbyRequest& request) {
        const std::string& rpcId = request.header().rpcid();
        if (request.body().cmd() == Tovakit::pellobby_chat_create_private_channel) {
            chat::C_CREATE_CHANNEL reply;
            reply.mutable_channelinfo()->set_channelid("c1");
            reply.mutable_channelinfo()->add_uids("a");
            return Response(60, reply.SerializeAsString(), rpcId);
        }
        if (request.body().cmd() != Tovakit::pellobby_chat_send_message) return EmptyReply(request);
        chat::S_SEND_CHANNEL_MESSAGE line;
        line.ParseFromString(request.body().payload());
        if (line.message() == "long" && isFull) return Problem(Tovakit::ERR_SEND_CHANNEL_MESSAGE, rpcId);
        chat::C_SEND_CHANNEL_MESSAGE reply;
        *reply.mutable_message() = Message(rpcId, "me", line.message());
        return Response(56, reply.SerializeAsString(), rpcId);
    });
    const auto unsent = [&] {
        std::vector<std::string> texts;
        for (const auto& line : chat->GetConversation("a")->GetUnsent()) texts.push_back(line->content);
        return texts;
    };
    for (const char* text : {"long", "short", "shorter"}) chat->SendMsg("a", text);
    EXPECT_TRUE(Until([&] { return unsent().size() == 1; }, [&] { lobby->Update(); }));
    EXPECT_THAT(unsent(), ElementsAre("long"));
    isFull = false;
    host.ahead = std::chrono::seconds(20);
    EXPECT_TRUE(Until([&] { return unsent().empty(); }, [&] { lobby->Update(); })) << "it is tried again";
}

// There is no server in this test, so the client can't send the messages.
TEST_F(LobbyModels, LinesStayUnsentUntilTheLobbyConfirmsThem) {
    Follow({Somebody("a", common::RELATION_FOLLOW)});
    chat->SendMsg("a", "first");
    chat->SendMsg("a", "second");
    lobby->OnPelLobbyRelogin(true);
    Login(Somebody("me"));
    const auto talk = chat->GetConversation("a");
    ASSERT_EQ(talk->GetUnsent().size(), 2u);
    for (int i = 0; i < 2; ++i) talk->SetAddChannelMessage(Message("m1", "me", "second"));
    ASSERT_EQ(talk->GetUnsent().size(), 1u);
    EXPECT_EQ(talk->GetUnsent()[0]->content, "first");
    EXPECT_EQ(talk->GetMessageList().size(), 2u);

    lobby->OnPelLobbyRelogin(true);
    Login(Somebody("somebody else at this machine"));
    EXPECT_TRUE(chat->GetConversation("a")->GetUnsent().empty());
}

TEST_F(LobbyModels, TeamsFollowWhatTheLobbySays) {
    Follow({Somebody("a", common::RELATION_FOLLOW), Somebody("b", common::RELATION_FOLLOW)});
    const auto teamOf = [&](const std::string& aid) { return friends->GetUserProfile(aid)->get_playingTeamId(); };
    TeamChange(Team("t1", {"me", "a", "b"}));
    EXPECT_EQ(team->GetTeamId(), "t1");
    EXPECT_EQ(team->GetTeamCount(), 3);

    TeamChange(Team("t2", {"stranger"}));
    EXPECT_EQ(teamOf("a"), "t1") << "another team is none of our business";
    RelationChange(Somebody("fan", common::RELATION_FAN), relation::FOLLOW);
    TeamChange(Team("t1", {"me", "a", "b", "fan"}));
    for (int company = 3; const char* mate : {"a", "b", "fan"}) {
        EXPECT_EQ(team->CountCompany(), company--);
        const auto gone = Somebody(mate, common::RELATION_NONE, false);
        Lobby::OnPelLobbyUserOnlineStatusChange(&gone);
    }
    EXPECT_EQ(team->CountCompany(), 0) << "who waits for nobody may go with others";
    TeamChange(Team("t1", {"me", "a"}));
    EXPECT_EQ(teamOf("a"), "t1");
    EXPECT_EQ(teamOf("b"), "");
    TeamChange(Team("t1", {"a"}));
    EXPECT_FALSE(team->HasTeam()) << "somebody took me out";
    EXPECT_EQ(teamOf("a"), "t1");
}

TEST_F(LobbyModels, InvitationsExpire) {
    team::Invite invite;
    invite.set_fromaid("a");
    for (const int64_t seconds : {int64_t{60}, std::numeric_limits<int64_t>::max() / 2}) {
        invite.set_validuntil(std::chrono::duration_cast<std::chrono::seconds>(host.Now().time_since_epoch()).count() +
                              seconds);
        Lobby::OnPelLobbyTeamInvitePush(&invite);
        EXPECT_TRUE(team->GetInvite("a")->IsValidTime());
    }
    invite.set_validuntil(1);
    Lobby::OnPelLobbyTeamInvitePush(&invite);
    EXPECT_FALSE(team->RpcTeamJoin("a"));
    EXPECT_FALSE(team->IgnoreTeamInvite("a"));

    std::vector<std::string> tips;
    UmboChat::ActionShowTips.Add([&](const std::string& tip) { tips.push_back(tip); }, this);
    team::C_JOIN_TEAM refusal;
    refusal.set_errorcode(Tovakit::ERR_TEAMID_NOT_FOUND);
    team->AnswerOnceTogether("inviter", "I'm in");
    Lobby::OnPelLobbyTeamJoin(refusal);
    EXPECT_THAT(tips, ElementsAre("Unable to find team")) << "who invited has gone over to another one";
    EXPECT_TRUE(chat->GetConversation("inviter")->GetMessageList().empty());
    team->AnswerOnceTogether("inviter", "I'm in");
    Lobby::OnPelLobbyTeamJoin({});
    EXPECT_EQ(chat->GetConversation("inviter")->GetMessageList().size(), 1u);
    UmboChat::ActionShowTips.Remove(this);

    team::Enquire enquire;
    enquire.set_enquireid("e1");
    enquire.set_aid("a");
    enquire.set_validuntil(std::numeric_limits<int64_t>::max() / 2);
    Lobby::OnPelLobbyTeamEnquirePush(&enquire);
    EXPECT_TRUE(team->IgnoreTeamAskJoin("a"));
    EXPECT_FALSE(team->IgnoreTeamAskJoin("a")) << "it was answered";
    Lobby::OnPelLobbyTeamEnquirePush(&enquire);
    EXPECT_FALSE(team->HasValidEnquire("a")) << "the lobby only tells again what still waits for it";
    enquire.set_enquireid("e2");
    Lobby::OnPelLobbyTeamEnquirePush(&enquire);
    EXPECT_TRUE(team->HasValidEnquire("a"));
}

TEST_F(LobbyModels, AnAnswerFromBeforeUndoesNoChange) {
    const auto answer = [&](const common::ClientInfo& info) {
        user::C_GET_USER_RESPONSE reply;
        *reply.mutable_client_info() = info;
        Lobby::OnPelLobbyGetUser(reply);
    };
    common::ClientInfo me = Somebody("me");
    me.set_fans_count(3);
    lobby->RpcChangeName("Ada");
    lobby->RpcChangeSetting(SettingKey::ReceiveChatMessage, true);
    Lobby::OnPelLobbyUpdateUser();  // the lobby confirms the new name, and so the client requests the profile
    answer(me);
    EXPECT_TRUE(lobby->GetMyProfile()->GetConfigValue(SettingKey::ReceiveChatMessage));
    EXPECT_EQ(lobby->GetMyProfile()->fansCount, 3);
    Lobby::OnPelLobbyUpdateUser();
    answer(me);
    EXPECT_EQ(lobby->GetMyProfile()->name, "Name of me") << "the lobby's word counts when nothing is under way";
}

TEST_F(LobbyModels, ProfilesReadWhatTheyAreTold) {
    EXPECT_FALSE(UmboUserProfile().get_IsReceiveStrangerMessage()) << "who isn't known yet refuses everything";
    common::ClientInfo info = Somebody("a");
    (*info.mutable_config())[SettingKey::ReceiveOtherInvite] = true;
    info.set_extra(R"({"nickName": "Ace"})");
    (*info.mutable_games())["another"].set_game_id("another");
    (*info.mutable_games())["zzz"].set_game_id("zzz");
    UmboUserProfile profile;
    profile.UpdateProfileFromClientInfo(&info);
    EXPECT_EQ(profile.GetViewName(), "Name of a(Ace)");
    EXPECT_EQ(profile.gender, "Secret");
    EXPECT_EQ(profile.get_playingGameId(), "brawlweave");
    EXPECT_TRUE(profile.get_IsReceiveStrangerMessage());
    EXPECT_FALSE(profile.get_IsReceiveOtherInvite());
    info.set_extra("{damaged");
    profile.UpdateProfileFromClientInfo(&info);
    EXPECT_EQ(profile.extra.nickName, "Ace");

    for (const auto& [milliseconds, text] :
         {std::pair{3'599'999, "59m"}, {3'600'000, "1h"}, {7'199'000, "1h"}, {7'200'000, "2h"}}) {
        common::Game game;
        game.set_play_time(milliseconds);
        EXPECT_EQ(Umbo::GameEntry(game).GetPlayTimeContent(), text);
    }
}
