/*
 * Checks how the client behind UmboPelLobby and UmboPelLobbyCallback handles logins, replies,
 * errors and lost sessions, using a gRPC server in the same process. Each test gives
 * FakeLobbyServer a function that answers requests, starts a session with StartLogin, and passes
 * UmboPelLobby::Update to WaitUntil to drive the client. The results are read from the callbacks
 * and from the lines and counters in FakeSocialHost. The server's functions run on gRPC threads,
 * so flags that a test changes while the server runs are atomic. Registered callbacks outlive a
 * test, so what they write to is static.
 */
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

// Owns the host for one test. The host is a member, so it exists before the constructor body runs
// and is destroyed only after the destructor body has ended the session.
class LobbyCommandLayer : public testing::Test {
protected:
    // The timing is static and thus shared by all streams of the client. It is set here, before a
    // test can start a session, so that polling doesn't slow the tests down.
    LobbyCommandLayer() {
        PelLobbyGRpcStub::timing = {.pauseAfterWrite = 1ms, .pollInterval = 1ms, .pollIntervalAfterFailure = 50ms};
    }
    // UnInit must run while the host is still registered, because the client logs through it.
    // Resetting the timing restores the defaults for tests outside this fixture. Servers are
    // locals of the test bodies, so they are already gone at this point.
    ~LobbyCommandLayer() override {
        UmboPelLobby::UnInit();
        PelLobbyGRpcStub::timing = {};
    }

    // May be called again while a session exists; it then begins a new one.
    // LoggingOutEndsTheSession searches the log for the literals "token" and "sauth", so change
    // them in both places or that check loses its meaning.
    void StartLogin(const FakeLobbyServer& server) {
        UmboPelLobby::Start(server.GetAddress(), "a1", "token", "sauth", 0, false);
        UmboPelLobby::StartPelLobbyLogin();
    }

    FakeSocialHost host;
};

// Counts the logins that the client logged, whether or not the server answered them. The log grows
// over all sessions of a test, so tests that need the count of one session clear logLines first.
int CountLogins(const FakeSocialHost& host) {
    return static_cast<int>(std::ranges::count_if(host.logLines, [](const std::string& line) {
        return line.find("---->>PelLobbyCmdMethod=pellobby_login") != std::string::npos;
    }));
}

// Searches the whole log, so a line from an earlier session also counts. Clear logLines before
// waiting for the end of another session.
bool HasSessionEnded(const FakeSocialHost& host) {
    return std::ranges::any_of(
        host.logLines, [](const std::string& line) { return line.find("Client UnInit!") != std::string::npos; });
}

}  // namespace

TEST_F(LobbyCommandLayer, RequestsBeforeStartAreIgnored) {
    UmboPelLobby::PelLobbyGetUser("a2", [](const google::protobuf::Message&) { ADD_FAILURE(); });
    UmboPelLobby::Update();
    EXPECT_TRUE(host.logLines.empty());
}

TEST_F(LobbyCommandLayer, HandlersGetOnlyTheReplyToTheirRequest) {
    // The reply repeats the requested aid, so the test can tell which request a handler's reply
    // belongs to. The aid "unknown" gets an error in the header instead of a reply.
    FakeLobbyServer server(AnswerEachRequestWith([](const example::LobbyRequest& request) {
        user::S_GET_USER_REQUEST parsedRequest;
        parsedRequest.ParseFromString(request.body().payload());
        if (parsedRequest.aid() == "unknown") return MakeErrorResponse(ERR_AID_NOT_FOUND, request.header().rpcid());
        user::C_GET_USER_RESPONSE reply;
        reply.mutable_client_info()->set_aid(parsedRequest.aid());
        return MakeResponse(request.body().cmd() + 1, reply.SerializeAsString(), request.header().rpcid());
    }));
    static std::vector<std::string> received;  // static, because the callback can't be removed after the test
    UmboPelLobbyCallback::AddGetUserAction(
        [](const user::C_GET_USER_RESPONSE& reply) { received.push_back("callback " + reply.client_info().aid()); });
    StartLogin(server);
    // The requests are queued without waiting for the login. The login has id 1, so "b" gets 2,
    // "unknown" 3 and "c" 4, which is why the expected error names rpcId=3.
    for (const char* aid : {"b", "unknown", "c"})
        UmboPelLobby::PelLobbyGetUser(aid, [](const google::protobuf::Message& reply) {
            received.push_back("handler " + static_cast<const user::C_GET_USER_RESPONSE&>(reply).client_info().aid());
        });
    // Two answered requests give two entries each, one from the handler and one from the callback.
    // The handler of a request runs before the general callback.
    ASSERT_TRUE(WaitUntil([] { return received.size() == 4; }, UmboPelLobby::Update));
    EXPECT_THAT(received, ElementsAre("handler b", "callback b", "handler c", "callback c"));
    EXPECT_THAT(
        host.errors,
        ElementsAre("[UMBO][ERROR]OnPelLobbyServerError: status=ServerError, server_error=40001, json=, rpcId=3"));

    // The ids of requests begin with 1 in each session. The handler of the refused request must not receive the reply
    // to the request with the same id in the new session.
    received.clear();
    StartLogin(server);
    UmboPelLobby::PelLobbyGetUser("d", nullptr);
    // In the new session the login has id 1, "d" 2 and "e" 3, so "e" reuses the id of the refused
    // request. A handler left over from the first session would add "handler e" to the list.
    UmboPelLobby::PelLobbyGetUser("e", nullptr);
    ASSERT_TRUE(WaitUntil([] { return received.size() == 2; }, UmboPelLobby::Update));
    EXPECT_THAT(received, ElementsAre("callback d", "callback e"));
}

TEST_F(LobbyCommandLayer, HandlersAreCalledOnceAndMayRemoveAllOthers) {
    int calls = 0;
    // Clears all handlers while it is itself being called. The client must therefore take a
    // handler out of its storage before calling it, or the running function would be destroyed.
    const auto ending = [&](const google::protobuf::Message&) {
        ++calls;
        UmboPelLobbyCallback::ClearAllRpcCallbackHandle();
    };
    UmboPelLobbyCallback::AddRpcCallbackHandle(5, ending);
    // The id 5 is already taken, so this handler is rejected with an error and the first one stays
    // registered.
    UmboPelLobbyCallback::AddRpcCallbackHandle(5, [](const google::protobuf::Message&) { ADD_FAILURE(); });
    EXPECT_THAT(host.errors, ElementsAre(HasSubstr("rpcid=5")));
    user::C_LOGIN_RESPONSE reply;
    EXPECT_TRUE(UmboPelLobbyCallback::HandleResponseRpc(5, reply));
    // The first call used up the handler, so the same id finds nothing and the result is false.
    EXPECT_FALSE(UmboPelLobbyCallback::HandleResponseRpc(5, reply));
    EXPECT_EQ(calls, 1);
}

TEST_F(LobbyCommandLayer, AnExpiredTokenEndsTheSession) {
    std::atomic<bool> isTokenExpired = false;
    FakeLobbyServer server(AnswerEachRequestWith([&](const example::LobbyRequest& request) {
        return isTokenExpired ? MakeErrorResponse(ERR_TOKEN, request.header().rpcid()) : MakeEmptyResponse(request);
    }));
    StartLogin(server);
    ASSERT_TRUE(WaitUntil(UmboPelLobby::get_HasLogin, UmboPelLobby::Update));
    isTokenExpired = true;
    // All three requests are refused with ERR_TOKEN, but the host may be asked for a new token
    // only once.
    for (int i = 0; i < 3; ++i) UmboPelLobby::PelLobbyGetUser("b", nullptr);
    ASSERT_TRUE(WaitUntil([] { return !UmboPelLobby::get_HasLogin(); }, UmboPelLobby::Update));
    // One more update gives refusals that are still waiting a chance to be handled, so that a
    // second token request would show up in the count.
    UmboPelLobby::Update();
    EXPECT_EQ(host.tokenRequestCount, 1);

    StartLogin(server);  // if the lobby refuses the new token, too, the client must not request another one
    // One error comes from the first session, the other from the refused login of the second. The
    // count of token requests must stay at 1.
    ASSERT_TRUE(WaitUntil([&] { return host.errors.size() == 2; }, UmboPelLobby::Update));
    EXPECT_EQ(host.tokenRequestCount, 1);
}

TEST_F(LobbyCommandLayer, ATokenThatExpiresDuringAnOutageIsRenewed) {
    std::atomic<bool> isSessionLost = false;
    FakeLobbyServer server(AnswerEachRequestWith([&](const example::LobbyRequest& request) {
        if (!isSessionLost) return MakeEmptyResponse(request);
        // The refused request makes the client log in again, and only that login reveals that the
        // token has expired. This session had logged in with its token before, so the client must
        // ask for a new one.
        const bool isLogin = request.body().cmd() == pellobby_login;
        return MakeErrorResponse(isLogin ? ERR_TOKEN : ERR_RECONNECT_FAIL, request.header().rpcid());
    }));
    StartLogin(server);
    ASSERT_TRUE(WaitUntil(UmboPelLobby::get_HasLogin, UmboPelLobby::Update));
    isSessionLost = true;
    UmboPelLobby::PelLobbyGetUser("b", nullptr);
    EXPECT_TRUE(WaitUntil([&] { return host.tokenRequestCount == 1; }, UmboPelLobby::Update));
}

TEST_F(LobbyCommandLayer, AHandlerMayStartANewSession) {
    std::atomic<bool> answered = false;
    FakeLobbyServer server([&](FakeLobbyServer::Stream& stream) {
        example::LobbyRequest request;
        while (stream.Read(&request)) {
            stream.Write(MakeEmptyResponse(request));
            if (request.body().cmd() != pellobby_get_user) continue;
            stream.Write(MakeErrorResponse(ERR_AID_NOT_FOUND, ""));  // this error belongs to the old session
            answered = true;
        }
    });
    StartLogin(server);
    ASSERT_TRUE(WaitUntil(UmboPelLobby::get_HasLogin, UmboPelLobby::Update));
    bool startedAgain = false;
    UmboPelLobby::PelLobbyGetUser("b", [&](const google::protobuf::Message&) {
        StartLogin(server);
        startedAgain = true;
    });
    // Update isn't passed here, so both messages of the server stay unhandled until the next wait.
    ASSERT_TRUE(WaitUntil([&] { return answered.load(); }));
    std::this_thread::sleep_for(100ms);  // so that the client handles both messages in the same frame
    ASSERT_TRUE(WaitUntil([&] { return startedAgain; }, UmboPelLobby::Update));
    // WaitUntil stops right after the update that ran the handler, so the new login can't have
    // been handled yet. A true value would have been left over from the old session.
    EXPECT_FALSE(UmboPelLobby::get_HasLogin());
    ASSERT_TRUE(WaitUntil(UmboPelLobby::get_HasLogin, UmboPelLobby::Update));
    // The error that followed the reply must be dropped with the old session instead of being
    // reported in the new one.
    EXPECT_TRUE(host.errors.empty());
}

TEST_F(LobbyCommandLayer, HandlersIgnoreRepliesOfAnotherType) {
    FakeLobbyServer server(AnswerEachRequestWith([](const example::LobbyRequest& request) {
        const bool asked = request.body().cmd() == pellobby_get_user;
        // Answers the user request with its own id but with the command of another reply. Handlers
        // cast the message to the type they expect, so calling one with this message would be an
        // invalid cast. The callback for the received type must still run.
        return MakeResponse((asked ? pellobby_chat_read_message : request.body().cmd()) + 1, "",
                            request.header().rpcid());
    }));
    static bool received = false;
    UmboPelLobbyCallback::AddChatReadMessageAction([](const chat::C_READ_MESSAGE&) { received = true; });
    StartLogin(server);
    UmboPelLobby::PelLobbyGetUser("b", [](const google::protobuf::Message&) { ADD_FAILURE(); });
    EXPECT_TRUE(WaitUntil([] { return received; }, UmboPelLobby::Update));
}

TEST_F(LobbyCommandLayer, RepliesWithAnErrorAreIgnored) {
    FakeLobbyServer server(AnswerEachRequestWith([](const example::LobbyRequest& request) {
        relation::S_GET_FANS_REQUEST parsedRequest;
        parsedRequest.ParseFromString(request.body().payload());
        relation::C_GET_FANS_RESPONSE reply;
        // This error is inside the payload, while MakeErrorResponse puts it into the header.
        // Cursor 0 gets an error and cursor 10 gets none.
        reply.set_errorcode(parsedRequest.cursor() == 0 ? ERR_AID_NOT_FOUND : 0);
        reply.mutable_data()->set_next_cursor(parsedRequest.cursor());
        return MakeResponse(request.body().cmd() + 1, reply.SerializeAsString(), request.header().rpcid());
    }));
    static std::vector<int> cursors;
    UmboPelLobbyCallback::AddGetPagedFansAction(
        [](int32_t next, int32_t, const LobbyUsers&) { cursors.push_back(next); });
    StartLogin(server);
    UmboPelLobby::PelLobbyGetPagedFans(0, 10);
    UmboPelLobby::PelLobbyGetPagedFans(10, 10);
    ASSERT_TRUE(WaitUntil([] { return !cursors.empty(); }, UmboPelLobby::Update));
    // The refused reply is sent first and would have added 0 before the 10.
    EXPECT_THAT(cursors, ElementsAre(10));
}

TEST_F(LobbyCommandLayer, ALostSessionCausesOneNewLogin) {
    std::atomic<bool> isSessionLost = false;
    FakeLobbyServer server([&](FakeLobbyServer::Stream& stream) {
        example::LobbyRequest request;
        while (stream.Read(&request)) {
            // The exchange resets the flag, so the loss is reported for one request only and the
            // following login succeeds. Two errors are sent for it, one with the request's id and
            // one without, and together they may cause just one login.
            if (isSessionLost.exchange(false)) {
                stream.Write(MakeErrorResponse(ERR_RECONNECT_FAIL, request.header().rpcid()));
                stream.Write(MakeErrorResponse(ERR_RECONNECT_FAIL, ""));
            } else {
                stream.Write(MakeEmptyResponse(request));
            }
        }
    });
    static std::vector<bool> relogins;
    UmboPelLobbyCallback::AddReloginAction([](bool hasLogin) { relogins.push_back(hasLogin); });
    StartLogin(server);
    ASSERT_TRUE(WaitUntil(UmboPelLobby::get_HasLogin, UmboPelLobby::Update));
    isSessionLost = true;
    UmboPelLobby::PelLobbyGetUser("b", nullptr);
    ASSERT_TRUE(WaitUntil([] { return !relogins.empty(); }, UmboPelLobby::Update));
    ASSERT_TRUE(WaitUntil(UmboPelLobby::get_HasLogin, UmboPelLobby::Update));
    EXPECT_THAT(relogins, ElementsAre(true));
    EXPECT_EQ(CountLogins(host), 2);
}

TEST_F(LobbyCommandLayer, UnknownMessagesDuringTheLoginDontCauseMoreLogins) {
    FakeLobbyServer server([](FakeLobbyServer::Stream& stream) {
        example::LobbyRequest request;
        while (stream.Read(&request)) {
            // The unknown message arrives before the real answer, while the client is still
            // waiting for its login. It may cause one more login, but the same message during that
            // second login must not cause a third.
            stream.Write(MakeResponse(987654, "?", request.header().rpcid()));
            stream.Write(MakeEmptyResponse(request));
        }
    });
    StartLogin(server);
    ASSERT_TRUE(
        WaitUntil([&] { return UmboPelLobby::get_HasLogin() && CountLogins(host) == 2; }, UmboPelLobby::Update));
    // Moves the clock far enough that a login still scheduled for later would be sent by the next
    // update.
    host.clockOffset += 1min;
    UmboPelLobby::Update();
    EXPECT_EQ(CountLogins(host), 2);
}

// The server answers each login with an error. The client must try again, but it must not send too many logins.
TEST_F(LobbyCommandLayer, PausesBetweenRefusedLoginsBecomeLonger) {
    for (const int32_t errorCode : {ERR_RECONNECT_FAIL, ERR_STORAGE}) {
        FakeLobbyServer server(AnswerEachRequestWith([&](const example::LobbyRequest& request) {
            return MakeErrorResponse(errorCode, request.header().rpcid());
        }));
        host.logLines.clear();
        StartLogin(server);
        // The clock of the host stands still during this wait, so the second login can't be the
        // result of a pause that ran out.
        ASSERT_TRUE(WaitUntil([&] { return CountLogins(host) == 2; }, UmboPelLobby::Update))
            << "the second login must follow immediately";
        int logins = 2;
        for (const std::chrono::milliseconds pause : {1s, 2s, 4s}) {
            // The clock may only move after the refusal was handled, because the pause starts
            // then. The errors aren't cleared between the passes, so the test compares with the
            // previous count.
            const size_t refusals = host.errors.size();
            ASSERT_TRUE(WaitUntil([&] { return host.errors.size() > refusals; }, UmboPelLobby::Update));
            // Checks both sides of the limit. For the pause of 2s, there are still 3 logins after
            // 1999ms, and the fourth follows with the last millisecond.
            host.clockOffset += pause - 1ms;
            UmboPelLobby::Update();
            EXPECT_EQ(CountLogins(host), logins);
            host.clockOffset += 1ms;
            UmboPelLobby::Update();
            EXPECT_EQ(CountLogins(host), ++logins);
        }
    }
}

TEST_F(LobbyCommandLayer, LoginAndLogoutAreFinishedAfterTheirAnswerWasLost) {
    std::atomic<int> unansweredCommand = pellobby_login;
    FakeLobbyServer server([&](FakeLobbyServer::Stream& stream) {
        example::LobbyRequest request;
        while (stream.Read(&request)) {
            if (request.body().cmd() == unansweredCommand) {
                // Only the first such command is dropped, so the client succeeds when it sends the
                // command again on a new stream.
                unansweredCommand = 0;
                return;  // ends the stream
            }
            stream.Write(MakeEmptyResponse(request));
        }
    });
    // Pauses between attempts follow the clock of the host, so it has to move here. At 1ms per
    // round of at least 5ms, a pause of 1s takes about 5s, well within the time limit of
    // WaitUntil.
    const auto updateAndAdvanceClock = [&] {
        UmboPelLobby::Update();
        host.clockOffset += 1ms;
    };
    StartLogin(server);
    ASSERT_TRUE(WaitUntil(UmboPelLobby::get_HasLogin, updateAndAdvanceClock));
    unansweredCommand = pellobby_logout;
    UmboPelLobby::PelLobbyLogout();
    EXPECT_TRUE(WaitUntil([&] { return HasSessionEnded(host); }, updateAndAdvanceClock));
}

TEST_F(LobbyCommandLayer, LoggingOutEndsTheSession) {
    for (const bool hasLostSession : {false, true}) {  // true: the lobby was restarted, and doesn't know the session
        FakeLobbyServer server(AnswerEachRequestWith([&](const example::LobbyRequest& request) {
            // Elsewhere ERR_RECONNECT_FAIL leads to a new login. As the answer to a logout it must
            // end the session instead, so the count of logins stays at 1.
            const bool isUnknownSession = hasLostSession && request.body().cmd() == pellobby_logout;
            return isUnknownSession ? MakeErrorResponse(ERR_RECONNECT_FAIL, request.header().rpcid())
                                    : MakeEmptyResponse(request);
        }));
        host.logLines.clear();
        StartLogin(server);
        ASSERT_TRUE(WaitUntil(UmboPelLobby::get_HasLogin, UmboPelLobby::Update));
        UmboPelLobby::PelLobbyLogout();
        // The state changes as soon as the logout is requested, before an answer can be handled.
        EXPECT_FALSE(UmboPelLobby::get_HasLogin());
        EXPECT_TRUE(WaitUntil([&] { return HasSessionEnded(host); }, UmboPelLobby::Update));
        EXPECT_EQ(CountLogins(host), 1);
    }
    // The credentials given to Start must not appear in the log.
    for (const std::string& line : host.logLines) {
        EXPECT_THAT(line, testing::Not(HasSubstr("token")));
        EXPECT_THAT(line, testing::Not(HasSubstr("sauth")));
    }
}
