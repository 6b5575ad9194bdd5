/*
 * Tests the lobby client against fake servers inside the same process. Requests go from GRpcClient
 * over a stream to the server, and answers come back through the static registry of
 * PelLobbyResponseCallback, whose handlers append a line to the fixture's list of received events.
 * Tests repeat Update while they wait, so that answers reach the handlers. The timings and the
 * handlers are static, so the fixture sets them before a test and resets them afterwards. Tests
 * that need other timings change them before the action that depends on them.
 */
#include <gmock/gmock.h>
#include <google/protobuf/message.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include "game/lobby/transport/GRpcClient.h"
#include "game/lobby/transport/PelLobbyGRpcStub.h"
#include "game/lobby/transport/PelLobbyManager.h"
#include "game/lobby/transport/PelLobbyResponseCallback.h"
#include "tests/lobby/LobbyFixtures.h"
#include "user/user.pb.h"
#include "v2/math.pb.h"

using namespace brawl;
using namespace brawl::Tovakit;
using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

// The time limit for actions that must not wait for the end of a pause. It is long enough for a busy computer, but
// shorter than the pauses in these tests.
constexpr auto kMaxSecondsWithoutPause = 20s;

class LobbyTransport : public testing::Test {
protected:
    // Short pauses keep the tests fast. Fields of timing that aren't named here return to their
    // defaults, so values from an earlier test don't remain.
    LobbyTransport() {
        PelLobbyGRpcStub::timing = {.pauseAfterWrite = 1ms, .pollInterval = 1ms, .pollIntervalAfterFailure = 50ms};
        PelLobbyResponseCallback::AddPelLobbyErrorDelegate(errorHandler);
        for (PelLobbyCmdMethod method : {pellobby_login, pellobby_math_sum})
            PelLobbyResponseCallback::AddPelLobbyResponseDelegate(method, MakeReplyHandler(method));
    }

    // The registry outlives the fixture and the handlers capture this, so they must be removed
    // here. Clients are local variables of the tests and are already destroyed at this point.
    ~LobbyTransport() override {
        PelLobbyGRpcStub::timing = {};
        PelLobbyResponseCallback::RemovePelLobbyErrorDelegate(errorHandler);
        for (PelLobbyCmdMethod method : {pellobby_login, pellobby_math_sum})
            PelLobbyResponseCallback::RemovePelLobbyResponseDelegate(method, MakeReplyHandler(method));
    }

    // The destructor builds a second delegate to remove the first one. Lambdas can't be compared,
    // so the two must match by their name and by the object pointer, which is left out here.
    PelLobbyResponseDelegate MakeReplyHandler(PelLobbyCmdMethod method) {
        return {"test", [this, method](const google::protobuf::Message*, int64_t rpcId) {
                    received.push_back(PelLobbyCommandName(method) + " " + std::to_string(rpcId));
                }};
    }

    int ConnectAndStopServer(GRpcClient& client);

    FakeSocialHost host;
    // One line per event: "command rpcId" for a reply, such as "pellobby_login 7", or "status code
    // rpcId" for an error, such as "ServerError 40021 8".
    std::vector<std::string> received;
    PelLobbyErrorDelegate errorHandler = {
        "test", [this](PelLobbyCallbackStatus status, int32_t code, const std::string&, int64_t rpcId) {
            received.push_back(PelLobbyStatusName(status) + " " + std::to_string(code) + " " + std::to_string(rpcId));
        }};
};

/// Reads all requests of a stream, and answers the requests that ask for a sum.
void AnswerSumRequests(FakeLobbyServer& server, FakeLobbyServer::Stream& stream) {
    example::LobbyRequest request;
    // Read fails when the stream ends, which also ends this function and thereby the server's side
    // of the stream.
    while (stream.Read(&request)) {
        server.StoreRequest(request);
        // Other commands, such as keep-alives, are stored but get no answer, so they add nothing
        // to the received events.
        if (request.body().cmd() != pellobby_math_sum) continue;
        v2::S_SUM numbers;
        numbers.ParseFromString(request.body().payload());
        v2::C_SUM sum;
        sum.set_r(numbers.a() + numbers.b());
        // The command of a response is the command of its request plus one. The id is sent back
        // unchanged so that the handler can report which request was answered.
        stream.Write(MakeResponse(pellobby_math_sum + 1, sum.SerializeAsString(), request.header().rpcid()));
    }
}

/// Waits until a client tries to connect to this port, on which no server is running.
void WaitForConnectionAttempt(int port) {
    const int listener = socket(AF_INET, SOCK_STREAM, 0), yes = 1;
    // A server has just used this port, and its old connections could otherwise make bind fail.
    setsockopt(listener, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
    sockaddr_in address{.sin_family = AF_INET, .sin_port = htons(static_cast<uint16_t>(port)), .sin_addr = {}};
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    EXPECT_EQ(bind(listener, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
    EXPECT_EQ(listen(listener, 1), 0);
    // Blocks until the client connects, then closes the connection without an answer, so this
    // attempt fails too.
    close(accept(listener, nullptr, nullptr));
    // Frees the port, so that a test can start a new server on it.
    close(listener);
}

/// Connects the client to a server, stops the server, and waits until the client tries to reconnect. Returns the port.
int LobbyTransport::ConnectAndStopServer(GRpcClient& client) {
    int port = 0;
    {
        FakeLobbyServer server([&](FakeLobbyServer::Stream& stream) { AnswerSumRequests(server, stream); });
        port = server.port;
        client.Init(server.GetAddress(), "a1", 0, "", "", false);
        // This request takes id 1, so the requests that a test makes afterwards start at 2.
        client.CallRpcStreamMethod(pellobby_math_sum, {});
        // The reply proves that the stream worked before the server stops. Without it, the test
        // would cover a failed first connection instead of a lost one.
        EXPECT_TRUE(WaitUntil([&] { return !received.empty(); }, [&] { client.Update(); }));
        received.clear();
    }
    // The server was destroyed at the end of the block above. An attempt to connect shows that the
    // client has noticed the loss.
    WaitForConnectionAttempt(port);
    return port;
}

// Keep-alives depend on time and on calls of Update, so tests that compare ids leave them out.
std::vector<std::string> GetRpcIdsWithoutKeepAlives(const std::vector<example::LobbyRequest>& requests) {
    std::vector<std::string> ids;
    for (const auto& request : requests)
        if (request.body().cmd() != pellobby_keepalive) ids.push_back(request.header().rpcid());
    return ids;
}

}  // namespace

// Responses are passed directly to DoStreamResponse, so neither a server nor Init is needed.
TEST_F(LobbyTransport, ResponsesArePassedToTheirHandlers) {
    example::LobbyResponse noHeader = MakeResponse(pellobby_login + 1, "", "");
    noHeader.clear_header();
    example::LobbyResponse noBody = MakeResponse(pellobby_login + 1, "", "4");
    noBody.clear_body();
    // An id that is missing, isn't a number or exceeds 64 bits becomes 0, and the reply is still
    // delivered. A missing body, an unreadable payload or an unknown command is reported as
    // ServerError with code 0 and keeps its id. The answer to a keep-alive causes no event.
    const std::pair<example::LobbyResponse, std::vector<std::string>> cases[] = {
        {MakeResponse(pellobby_login + 1, "", "7"), {"pellobby_login 7"}},
        {noHeader, {"pellobby_login 0"}},
        {MakeResponse(pellobby_login + 1, "", "seven"), {"pellobby_login 0"}},
        {MakeResponse(pellobby_login + 1, "", "99999999999999999999"), {"pellobby_login 0"}},
        {MakeResponse(pellobby_keepalive + 1, "", "0"), {}},
        {noBody, {"ServerError 0 4"}},
        {MakeResponse(pellobby_login + 1, "\x12\x05", "5"), {"ServerError 0 5"}},
        {MakeResponse(12345, "", "6"), {"ServerError 0 6"}},
        {MakeErrorResponse(ERR_TOKEN, "8"), {"ServerError 40021 8"}},
        {MakeErrorResponse(ERR_RECONNECT_FAIL, "9"), {"NeedReLogin 40010 9"}},
    };
    GRpcClient client;
    for (const auto& [response, expected] : cases) {
        received.clear();
        client.DoStreamResponse({PelLobbyCallbackStatus::OK, response});
        EXPECT_EQ(received, expected) << response.ShortDebugString();
    }
}

TEST_F(LobbyTransport, HandlersAreAddedOnceAndMayRemoveThemselves) {
    int calls = 0;
    PelLobbyResponseDelegate handler;
    // The variable is declared before this assignment so that the lambda can capture it and pass
    // the delegate to its own removal. This changes the list of handlers while they are being
    // called.
    handler = {"once", [&](const google::protobuf::Message*, int64_t) {
                   ++calls;
                   PelLobbyResponseCallback::RemovePelLobbyResponseDelegate(pellobby_get_user, handler);
               }};
    const int other = 0;
    // It has the same name as the first handler but another object pointer, so it counts as a
    // different handler. Just the address of the object matters.
    PelLobbyResponseDelegate sameFunctionOtherObject = {
        "once", [&](const google::protobuf::Message*, int64_t) { calls += 10; }, &other};
    PelLobbyResponseCallback::AddPelLobbyResponseDelegate(pellobby_get_user, handler);
    PelLobbyResponseCallback::AddPelLobbyResponseDelegate(pellobby_get_user, handler);
    PelLobbyResponseCallback::AddPelLobbyResponseDelegate(pellobby_get_user, sameFunctionOtherObject);
    PelLobbyResponseCallback::ResponseCallback(pellobby_get_user, nullptr, 1);
    // The second addition of the same handler has no effect: 1 + 10 = 11. With a duplicate, the
    // sum would be higher.
    EXPECT_EQ(calls, 11);
    PelLobbyResponseCallback::ResponseCallback(pellobby_get_user, nullptr, 1);
    // The first handler has removed itself, so this round adds 10.
    EXPECT_EQ(calls, 21);
    // The lambda refers to local variables and must not stay in the registry after the test.
    PelLobbyResponseCallback::RemovePelLobbyResponseDelegate(pellobby_get_user, sameFunctionOtherObject);
}

TEST_F(LobbyTransport, RequestsAreSentInOrderAndAnswered) {
    FakeLobbyServer server([&](FakeLobbyServer::Stream& stream) { AnswerSumRequests(server, stream); });
    GRpcClient client;
    client.Init(server.GetAddress(), "a1", 3, "token", "", false);
    // Sends the keep-alive with id 0 that is expected as requests[0] below.
    client.Update();
    for (int i = 1; i <= 5; ++i) EXPECT_EQ(client.CallRpcStreamMethod(pellobby_math_sum, {{"A", i}, {"B", 1}}), i);
    // Field names are case-sensitive, so "a" is unknown. The call returns -1 and the error handler
    // runs immediately, without an Update.
    EXPECT_EQ(client.CallRpcStreamMethod(pellobby_math_sum, {{"a", 1}}), -1);
    EXPECT_THAT(received, ElementsAre("ClientGRpcParamsError 0 -1"));
    received.clear();

    ASSERT_TRUE(WaitUntil([&] { return received.size() == 5; }, [&] { client.Update(); }));
    EXPECT_THAT(received, ElementsAre("pellobby_math_sum 1", "pellobby_math_sum 2", "pellobby_math_sum 3",
                                      "pellobby_math_sum 4", "pellobby_math_sum 5"));
    const auto requests = server.GetStoredRequests();
    EXPECT_EQ(requests[0].ShortDebugString(),
              R"(header { aid: "a1" role: 3 token: "token" rpcid: "0" } body { cmd: 27 })");
    EXPECT_THAT(GetRpcIdsWithoutKeepAlives(requests), ElementsAre("1", "2", "3", "4", "5"));
    // The token is sent in the header of a request, but must not appear in the log.
    for (const std::string& line : host.logLines) EXPECT_THAT(line, testing::Not(HasSubstr("token")));
}

TEST_F(LobbyTransport, KeepAlivesAreSentEvery30Seconds) {
    FakeLobbyServer server([&](FakeLobbyServer::Stream& stream) { AnswerSumRequests(server, stream); });
    GRpcClient client;
    client.Init(server.GetAddress(), "a1", 0, "", "", false);
    // The interval counts from the last keep-alive, not from multiples of 30 seconds: one is sent
    // at 32 s, so 60 s is too early (28 s later) and 64 s is late enough.
    for (const auto& [clockOffset, expected] : {std::pair{0s, 1u}, {29s, 1u}, {32s, 2u}, {60s, 2u}, {64s, 3u}}) {
        host.clockOffset = clockOffset;
        client.Update();
        // The second call must not send another keep-alive for the same interval.
        client.Update();
        ASSERT_TRUE(WaitUntil([&] { return server.GetStoredRequests().size() >= expected; }));
        // The wait above ends as soon as enough requests have arrived. This pause gives a surplus
        // one time to show up.
        std::this_thread::sleep_for(30ms);
        EXPECT_EQ(server.GetStoredRequests().size(), expected) << clockOffset.count();
    }
}

TEST_F(LobbyTransport, AnErrorInAHandlerDoesNotAffectOtherResponses) {
    const PelLobbyResponseDelegate failing = {
        "failing", [](const google::protobuf::Message*, int64_t) { throw std::runtime_error("broken"); }};
    PelLobbyResponseCallback::AddPelLobbyResponseDelegate(pellobby_get_user, failing);
    // The failing response is written first, so when the login reply arrives, the exception has
    // already been thrown and caught.
    FakeLobbyServer server([](FakeLobbyServer::Stream& stream) {
        stream.Write(MakeResponse(pellobby_get_user + 1, "", "1"));
        stream.Write(MakeResponse(pellobby_login + 1, "", "2"));
        example::LobbyRequest request;
        // Keeps the stream open. If the function returned, the client would open a new stream and
        // get both responses again.
        while (stream.Read(&request)) {
        }
    });
    GRpcClient client;
    client.Init(server.GetAddress(), "a1", 0, "", "", false);
    EXPECT_TRUE(WaitUntil([&] { return !received.empty(); }, [&] { client.Update(); }));
    EXPECT_THAT(received, ElementsAre("pellobby_login 2"));
    EXPECT_THAT(host.errors, ElementsAre(HasSubstr("broken")));
    PelLobbyResponseCallback::RemovePelLobbyResponseDelegate(pellobby_get_user, failing);
}

// The client makes requests while no server is running. When the server starts, each request must arrive once and in
// the right order.
TEST_F(LobbyTransport, RequestsWaitUntilTheServerIsBack) {
    // A long pause after a failure gives the test time to queue all requests and start the server
    // before the next attempt to write.
    PelLobbyGRpcStub::timing.pollIntervalAfterFailure = 2500ms;
    GRpcClient client;
    const int port = ConnectAndStopServer(client);
    for (int i = 0; i < 3; ++i) client.CallRpcStreamMethod(pellobby_math_sum, {});
    // The last request is made later than the others, when the client has had time to start on
    // them. It must still arrive after them.
    std::this_thread::sleep_for(300ms);
    client.CallRpcStreamMethod(pellobby_math_sum, {});

    FakeLobbyServer server([&](FakeLobbyServer::Stream& stream) { AnswerSumRequests(server, stream); }, port);
    auto countArrived = [&] { return GetRpcIdsWithoutKeepAlives(server.GetStoredRequests()).size(); };
    ASSERT_TRUE(WaitUntil([&] { return countArrived() >= 4; }));
    // Leaves time for duplicates to arrive before the ids are compared.
    std::this_thread::sleep_for(50ms);
    EXPECT_THAT(GetRpcIdsWithoutKeepAlives(server.GetStoredRequests()), ElementsAre("2", "3", "4", "5"));
    // Requests that waited for the new stream are marked as reconnecting. The mark is gone for the
    // request that follows on the same stream.
    for (const auto& request : server.GetStoredRequests()) EXPECT_TRUE(request.header().reconnect());
    client.CallRpcStreamMethod(pellobby_math_sum, {});
    ASSERT_TRUE(WaitUntil([&] { return countArrived() == 5; }));
    // Update isn't called after the restart, so the last stored request is the one just made and
    // not a keep-alive.
    EXPECT_FALSE(server.GetStoredRequests().back().header().reconnect());
}

TEST_F(LobbyTransport, RequestsContinueAsSoonAsThereIsANewStream) {
    // This is 60 s, while the test waits for 20 s at most. It passes just if a new stream ends the
    // pause early.
    PelLobbyGRpcStub::timing.pollIntervalAfterFailure = 3 * kMaxSecondsWithoutPause;
    PelLobbyGRpcStub::timing.minReopenPause = 300ms;  // writing fails during this time
    FakeLobbyServer server([&](FakeLobbyServer::Stream& stream) {
        // The first stream reads one request and ends without storing it, so a stored request
        // proves that a later stream is in use.
        if (server.streamCount > 1) return AnswerSumRequests(server, stream);
        example::LobbyRequest request;
        stream.Read(&request);
    });
    GRpcClient client;
    client.Init(server.GetAddress(), "a1", 0, "", "", false);
    // WaitUntil repeats this call, so requests are also made while there is no usable stream.
    const auto ask = [&] { client.CallRpcStreamMethod(pellobby_math_sum, {}); };
    EXPECT_TRUE(WaitUntil([&] { return !server.GetStoredRequests().empty(); }, ask, kMaxSecondsWithoutPause));
}

TEST_F(LobbyTransport, FourFailuresInARowRequireANewLogin) {
    GRpcClient client;
    ConnectAndStopServer(client);
    client.CallRpcStreamMethod(pellobby_math_sum, {});
    EXPECT_TRUE(WaitUntil([&] { return !received.empty(); }, [&] { client.Update(); }));
    // The event has id 0 because it concerns the connection and not a single request.
    EXPECT_THAT(received, ElementsAre("NeedReLogin 40010 0"));
    const auto start = std::chrono::steady_clock::now();
    client.UnInit();
    EXPECT_LT(std::chrono::steady_clock::now() - start, kMaxSecondsWithoutPause)
        << "closing must not wait for the server";
}

TEST_F(LobbyTransport, AnUnreachableServerIsReported) {
    // Replaces the default limit for the first stream, so that the failure is reported quickly.
    PelLobbyGRpcStub::timing.firstStreamTimeout = 1ms;
    GRpcClient client;
    client.Init("127.0.0.1:1", "a1", 0, "", "", false);
    client.CallRpcStreamMethod(pellobby_math_sum, {});
    EXPECT_TRUE(WaitUntil([&] { return !received.empty(); }, [&] { client.Update(); }));
    EXPECT_THAT(received, ElementsAre("NeedReLogin 40010 0"));
}

// The server ends each stream immediately. The client must not keep the processor busy with opening new ones.
TEST_F(LobbyTransport, PausesBetweenEmptyStreamsBecomeLonger) {
    FakeLobbyServer server([](FakeLobbyServer::Stream&) {});
    const auto start = std::chrono::steady_clock::now();
    // The stub opens streams by itself. Neither a client nor a request is needed.
    PelLobbyGRpcStub stub(server.GetAddress(), false);
    // Seven streams have six pauses between them, together 630 ms. The limit of 600 ms below is
    // slightly lower.
    ASSERT_TRUE(WaitUntil([&] { return server.streamCount >= 7; }));
    EXPECT_GT(std::chrono::steady_clock::now() - start, 600ms) << "the pauses must be 10 + 20 + 40 + 80 + 160 + 320 ms";
}

TEST_F(LobbyTransport, ClosingDoesNotWaitForThePauseAfterAWrite) {
    FakeLobbyServer server([&](FakeLobbyServer::Stream& stream) { AnswerSumRequests(server, stream); });
    // The pause is 60 s, three times the limit, so UnInit must interrupt it to pass.
    PelLobbyGRpcStub::timing = {.pauseAfterWrite = 3 * kMaxSecondsWithoutPause};
    GRpcClient client;
    client.Init(server.GetAddress(), "a1", 0, "", "", false);
    client.CallRpcStreamMethod(pellobby_math_sum, {});
    ASSERT_TRUE(
        WaitUntil([&] { return server.GetStoredRequests().size() == 1; }));  // the writing thread is in its pause now
    const auto start = std::chrono::steady_clock::now();
    client.UnInit();
    EXPECT_LT(std::chrono::steady_clock::now() - start, kMaxSecondsWithoutPause);
    // After UnInit, a request is dropped without an error, and the server's count stays at 1.
    client.CallRpcStreamMethod(pellobby_math_sum, {});
    std::this_thread::sleep_for(50ms);
    EXPECT_EQ(server.GetStoredRequests().size(), 1u);
}

TEST_F(LobbyTransport, PelLobbyManagerSendsRequestsAndGetsReplies) {
    PelLobbyManager::PelLobbyServerMathSum(1, 2);  // ignored, because Init wasn't called yet
    FakeLobbyServer server([&](FakeLobbyServer::Stream& stream) { AnswerSumRequests(server, stream); });
    // The address and the player's id are static settings that must be set before Init.
    PelLobbyManager::PELLOBBY_SERVER_URL = server.GetAddress();
    PelLobbyManager::selfAid = "a1";
    PelLobbyManager::Init();
    PelLobbyManager::PelLobbyServerMathSum(1, 2);
    EXPECT_TRUE(WaitUntil([&] { return !received.empty(); }, [] { PelLobbyManager::Update(); }));
    // The id is 1, so the call before Init didn't use up an id.
    EXPECT_THAT(received, ElementsAre("pellobby_math_sum 1"));
    EXPECT_THAT(host.logLines[0], HasSubstr("<<----PelLobbyCmdMethod=sdk_init, rpcid=-1"));
    // The manager is static, so its connection would otherwise outlive the local server and the
    // fixture.
    PelLobbyManager::UnInit();
}
