#include <gmock/gmock.h>
#include <google/protobuf/message.h>

#include "game/lobby/core/UmboPelLobby.h"
#include "game/lobby/transport/PelLobbyGRpcStub.h"
#include "relation/relation.pb.h"
#include "tests/lobby/LobbyFixtures.h"
#include "user/user.pb.h"

using namespace brawl;
using namespace brawl::Tovakit;
using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

class LobbyCommandLayer : public testing::Test {
protected:
    LobbyCommandLayer() { PelLobbyGRpcStub::pace = {.afterWrite = 1ms, .poll = 1ms, .pollAfterFailure = 50ms}; }
    ~LobbyCommandLayer() override {
        UmboPelLobby::UnInit();
        PelLobbyGRpcStub::pace = {};
    }

    void Start(const ScriptedServer& server) {
        UmboPelLobby::Start(server.Address(), "a1", "token", "sauth", 0, false);
        UmboPelLobby::StartPelLobbyLogin();
    }

    RecordingHost host;
};

int CountLogins(const RecordingHost& host) {
    return static_cast<int>(std::ranges::count_if(host.lines, [](const std::string& line) {
        return line.find("---->>PelLobbyCmdMethod=pellobby_login") != std::string::npos;
    }));
}

}  // namespace

TEST_F(LobbyCommandLayer, NothingHappensBeforeStart) {
    UmboPelLobby::PelLobbyGetUser("a2", [](const google::protobuf::Message&) { ADD_FAILURE(); });
    UmboPelLobby::Update();
    EXPECT_TRUE(host.lines.empty());
}

TEST_F(LobbyCommandLayer, EachRequestsHandlerHearsItsOwnReplyOnce) {
    ScriptedServer server(Answering([](const example::LobbyRequest& request) {
        user::S_GET_USER_REQUEST question;
        question.ParseFromString(request.body().payload());
        if (question.aid() == "unknown") return Problem(40001, request.header().rpcid());
        user::C_GET_USER_RESPONSE reply;
        reply.mutable_client_info()->set_aid(question.aid());
        return Response(request.body().cmd() + 1, reply.SerializeAsString(), request.header().rpcid());
    }));
    static std::vector<std::string> heard;  // static, because the callback can't be removed after the test
    UmboPelLobbyCallback::AddGetUserAction(
        [](const user::C_GET_USER_RESPONSE& reply) { heard.push_back("slot " + reply.client_info().aid()); });
    Start(server);
    for (const char* aid : {"b", "unknown", "c"})
        UmboPelLobby::PelLobbyGetUser(aid, [](const google::protobuf::Message& reply) {
            heard.push_back("own " + static_cast<const user::C_GET_USER_RESPONSE&>(reply).client_info().aid());
        });
    ASSERT_TRUE(Until([] { return heard.size() == 4; }, UmboPelLobby::Update));
    EXPECT_THAT(heard, ElementsAre("own b", "slot b", "own c", "slot c"));
    EXPECT_THAT(
        host.errors,
        ElementsAre("[UMBO][ERROR]OnPelLobbyServerError: status=ServerError, server_error=40001, json=, rpcId=3"));

    // The rpc ids of a new session begin with 1 again. The handler of the refused request must not get the reply to a
    // new one.
    heard.clear();
    Start(server);
    UmboPelLobby::PelLobbyGetUser("d", nullptr);
    UmboPelLobby::PelLobbyGetUser("e", nullptr);
    ASSERT_TRUE(Until([] { return heard.size() == 2; }, UmboPelLobby::Update));
    EXPECT_THAT(heard, ElementsAre("slot d", "slot e"));
}

TEST_F(LobbyCommandLayer, OneShotHandlersMayEndTheSession) {
    int calls = 0;
    const auto ending = [&](const google::protobuf::Message&) {
        ++calls;
        UmboPelLobbyCallback::ClearAllRpcCallbackHandle();
    };
    UmboPelLobbyCallback::AddRpcCallbackHandle(5, ending);
    UmboPelLobbyCallback::AddRpcCallbackHandle(5, [](const google::protobuf::Message&) { ADD_FAILURE(); });
    EXPECT_THAT(host.errors, ElementsAre(HasSubstr("rpcid=5")));
    user::C_LOGIN_RESPONSE reply;
    EXPECT_TRUE(UmboPelLobbyCallback::HandleResponseRpc(5, reply));
    EXPECT_FALSE(UmboPelLobbyCallback::HandleResponseRpc(5, reply));
    EXPECT_EQ(calls, 1);
}

TEST_F(LobbyCommandLayer, ATokenThatRanOutEndsTheSession) {
    std::atomic<bool> isOver = false;
    ScriptedServer server(Answering([&](const example::LobbyRequest& request) {
        return isOver ? Problem(ERR_TOKEN, request.header().rpcid()) : EmptyReply(request);
    }));
    Start(server);
    ASSERT_TRUE(Until(UmboPelLobby::get_HasLogin, UmboPelLobby::Update));
    isOver = true;
    for (int i = 0; i < 3; ++i) UmboPelLobby::PelLobbyGetUser("b", nullptr);
    ASSERT_TRUE(Until([] { return !UmboPelLobby::get_HasLogin(); }, UmboPelLobby::Update));
    UmboPelLobby::Update();
    EXPECT_EQ(host.renewals, 1);

    Start(server);  // if the lobby refuses the new token, too, the client must not request another one
    ASSERT_TRUE(Until([&] { return host.errors.size() == 2; }, UmboPelLobby::Update));
    EXPECT_EQ(host.renewals, 1);
}

TEST_F(LobbyCommandLayer, AHandlerMayStartANewSession) {
    std::atomic<bool> answered = false;
    ScriptedServer server([&](ScriptedServer::Stream& stream) {
        example::LobbyRequest request;
        while (stream.Read(&request)) {
            stream.Write(EmptyReply(request));
            if (request.body().cmd() != pellobby_get_user) continue;
            stream.Write(Problem(40001, ""));  // this error belongs to the old session
            answered = true;
        }
    });
    Start(server);
    ASSERT_TRUE(Until(UmboPelLobby::get_HasLogin, UmboPelLobby::Update));
    bool startedAgain = false;
    UmboPelLobby::PelLobbyGetUser("b", [&](const google::protobuf::Message&) {
        Start(server);
        startedAgain = true;
    });
    ASSERT_TRUE(Until([&] { return answered.load(); }));
    std::this_thread::sleep_for(100ms);  // so that the client handles both messages in the same frame
    ASSERT_TRUE(Until([&] { return startedAgain; }, UmboPelLobby::Update));
    EXPECT_FALSE(UmboPelLobby::get_HasLogin());
    ASSERT_TRUE(Until(UmboPelLobby::get_HasLogin, UmboPelLobby::Update));
    EXPECT_TRUE(host.errors.empty());
}

TEST_F(LobbyCommandLayer, AReplyOfAnotherKindReachesNoHandler) {
    ScriptedServer server(Answering([](const example::LobbyRequest& request) {
        const bool asked = request.body().cmd() == pellobby_get_user;
        return Response((asked ? pellobby_chat_read_message : request.body().cmd()) + 1, "", request.header().rpcid());
    }));
    static bool heard = false;
    UmboPelLobbyCallback::AddChatReadMessageAction([](const chat::C_READ_MESSAGE&) { heard = true; });
    Start(server);
    UmboPelLobby::PelLobbyGetUser("b", [](const google::protobuf::Message&) { ADD_FAILURE(); });
    EXPECT_TRUE(Until([] { return heard; }, UmboPelLobby::Update));
}

TEST_F(LobbyCommandLayer, RepliesWithAnErrorReachNoList) {
    ScriptedServer server(Answering([](const example::LobbyRequest& request) {
        relation::S_GET_FANS_REQUEST question;
        question.ParseFromString(request.body().payload());
        relation::C_GET_FANS_RESPONSE reply;
        reply.set_errorcode(question.cursor() == 0 ? 40001 : 0);
        reply.mutable_data()->set_next_cursor(question.cursor());
        return Response(request.body().cmd() + 1, reply.SerializeAsString(), request.header().rpcid());
    }));
    static std::vector<int> cursors;
    UmboPelLobbyCallback::AddGetPagedFansAction(
        [](int32_t next, int32_t, const LobbyUsers&) { cursors.push_back(next); });
    Start(server);
    UmboPelLobby::PelLobbyGetPagedFans(0, 10);
    UmboPelLobby::PelLobbyGetPagedFans(10, 10);
    ASSERT_TRUE(Until([] { return !cursors.empty(); }, UmboPelLobby::Update));
    EXPECT_THAT(cursors, ElementsAre(10));
}

TEST_F(LobbyCommandLayer, ALostSessionIsOpenedAgainOnce) {
    std::atomic<bool> lost = false;
    ScriptedServer server([&](ScriptedServer::Stream& stream) {
        example::LobbyRequest request;
        while (stream.Read(&request)) {
            if (lost.exchange(false)) {
                stream.Write(Problem(40010, request.header().rpcid()));
                stream.Write(Problem(40010, ""));
            } else {
                stream.Write(EmptyReply(request));
            }
        }
    });
    static std::vector<bool> relogins;
    UmboPelLobbyCallback::AddReloginAction([](bool hasLogin) { relogins.push_back(hasLogin); });
    Start(server);
    ASSERT_TRUE(Until(UmboPelLobby::get_HasLogin, UmboPelLobby::Update));
    lost = true;
    UmboPelLobby::PelLobbyGetUser("b", nullptr);
    ASSERT_TRUE(Until([] { return !relogins.empty(); }, UmboPelLobby::Update));
    ASSERT_TRUE(Until(UmboPelLobby::get_HasLogin, UmboPelLobby::Update));
    EXPECT_THAT(relogins, ElementsAre(true));
    EXPECT_EQ(CountLogins(host), 2);
}

// The server answers each login with an error that requires a new login. The client must not flood it with logins.
TEST_F(LobbyCommandLayer, RefusedLoginsAreRepeatedLessAndLessOften) {
    ScriptedServer server(
        Answering([](const example::LobbyRequest& request) { return Problem(40010, request.header().rpcid()); }));
    Start(server);
    ASSERT_TRUE(Until([&] { return CountLogins(host) == 2; }, UmboPelLobby::Update)) << "the first follows at once";
    int logins = 2;
    for (const std::chrono::milliseconds pause : {1s, 2s, 4s}) {
        const size_t refusals = host.errors.size();
        ASSERT_TRUE(Until([&] { return host.errors.size() > refusals; }, UmboPelLobby::Update));
        host.ahead += pause - 1ms;
        UmboPelLobby::Update();
        EXPECT_EQ(CountLogins(host), logins);
        host.ahead += 1ms;
        UmboPelLobby::Update();
        EXPECT_EQ(CountLogins(host), ++logins);
    }
}

TEST_F(LobbyCommandLayer, LoggingOutEndsTheSession) {
    for (const bool isLost : {false, true}) {  // true: the lobby was restarted, and doesn't know the session
        ScriptedServer server(Answering([&](const example::LobbyRequest& request) {
            const bool isForgotten = isLost && request.body().cmd() == pellobby_logout;
            return isForgotten ? Problem(40010, request.header().rpcid()) : EmptyReply(request);
        }));
        host.lines.clear();
        Start(server);
        ASSERT_TRUE(Until(UmboPelLobby::get_HasLogin, UmboPelLobby::Update));
        UmboPelLobby::PelLobbyLogout();
        EXPECT_FALSE(UmboPelLobby::get_HasLogin());
        const auto isOver = [](const std::string& line) { return line.find("Client UnInit!") != std::string::npos; };
        EXPECT_TRUE(Until([&] { return std::ranges::any_of(host.lines, isOver); }, UmboPelLobby::Update));
        EXPECT_EQ(CountLogins(host), 1);
    }
    for (const std::string& line : host.lines) {
        EXPECT_THAT(line, testing::Not(HasSubstr("token")));
        EXPECT_THAT(line, testing::Not(HasSubstr("sauth")));
    }
}
