#include "engine/web/WebClient.h"

#include <gmock/gmock.h>
#include <httplib.h>

#include <atomic>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <thread>

#include "servers/HttpListener.h"
#include "servers/SelfSignedCertificate.h"

namespace brawl::engine {
namespace {

using testing::HasSubstr;
using testing::IsEmpty;

class TestServer {
public:
    TestServer() {
        server.set_keep_alive_max_count(1);  // otherwise, stopping the server waits for idle connections
        server.Get("/hello", [](const auto&, auto& answer) {
            answer.set_header("X-Color", "red");
            answer.set_content("hello", "text/plain");
        });
        server.Get("/bytes",
                   [](const auto&, auto& answer) { answer.set_content(CreateTestData(), "application/x-data"); });
        server.Get("/broken", [](const auto&, auto& answer) {
            answer.set_content_provider(1000, "application/x-data", [](size_t, size_t, httplib::DataSink& sink) {
                sink.write("half", 4);
                return false;  // closes the connection
            });
        });
        server.Get("/secret", [](const auto& request, auto& answer) {
            answer.set_content("[" + request.get_header_value("Authorization") + "]", "text/plain");
        });
        server.Post("/echo", [](const auto& request, auto& answer) {
            answer.status = 201;
            answer.set_content(request.get_header_value("Authorization") + "|" + request.body, "text/plain");
        });
        server.Post("/moved", [](const auto&, auto& answer) { answer.set_redirect("/hello"); });
        port = server.bind_to_any_port("127.0.0.1");
        thread = std::thread([this] { server.listen_after_bind(); });
        while (!server.is_running()) std::this_thread::yield();
    }

    ~TestServer() {
        server.stop();
        thread.join();
    }

    std::string GetUrl(const std::string& path) const { return "http://127.0.0.1:" + std::to_string(port) + path; }

    static std::string CreateTestData() {
        std::string bytes(3'000'000, '\0');
        for (size_t i = 0; i < bytes.size(); i++) bytes[i] = char(i * 7 % 251);
        return bytes;
    }

    httplib::Server server;
    int port = 0;
    std::thread thread;
};

class WebClientTest : public testing::Test {
protected:
    /// Sends a request and updates the client until the answer has arrived.
    std::shared_ptr<WebTransfer> SendAndWait(WebRequest request) {
        bool called = false;
        auto transfer = client.Start(std::move(request), [&](WebTransfer&) { called = true; });
        UpdateClientUntil([&] { return called; });
        return transfer;
    }

    void UpdateClientUntil(const std::function<bool()>& condition) {
        for (int frame = 0; frame < 10'000 && !condition(); frame++) {
            client.Update();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        ASSERT_TRUE(condition());
    }

    TestServer server;
    WebClient client;
};

TEST_F(WebClientTest, ReturnsBodyStatusAndHeaders) {
    auto answer = SendAndWait({.url = server.GetUrl("/hello")});
    EXPECT_TRUE(answer->Succeeded());
    EXPECT_EQ(answer->Status(), 200);
    EXPECT_EQ(answer->StatusLine(), "HTTP/1.1 200 OK");
    EXPECT_EQ(answer->Header("x-color"), "red");
    EXPECT_EQ(answer->Body(), "hello");
}

TEST_F(WebClientTest, AnErrorPageIsACompleteAnswerWithoutError) {
    auto answer = SendAndWait({.url = server.GetUrl("/missing")});
    EXPECT_THAT(answer->Error(), IsEmpty());
    EXPECT_EQ(answer->Status(), 404);
    EXPECT_FALSE(answer->Succeeded());
}

TEST_F(WebClientTest, FailedTransfersHaveAnErrorText) {
    auto refused = SendAndWait({.url = "http://127.0.0.1:1/"});
    EXPECT_THAT(refused->Error(), HasSubstr("connect"));
    EXPECT_EQ(refused->Status(), 0);

    auto cut = SendAndWait({.url = server.GetUrl("/broken")});
    EXPECT_FALSE(cut->Error().empty());
    EXPECT_FALSE(cut->Succeeded());

    auto tooLarge = SendAndWait({.url = server.GetUrl("/bytes"), .maxBodyBytes = 1'000'000});
    EXPECT_THAT(tooLarge->Error(), HasSubstr("larger than 1000000"));
    EXPECT_LE(tooLarge->Body().size(), 1'000'000u);
}

TEST_F(WebClientTest, SendsBodyAndHeadersUnchanged) {
    std::string body = TestServer::CreateTestData();
    auto answer = SendAndWait(
        {.url = server.GetUrl("/echo"), .method = "POST", .headers = {{"Authorization", "token 1"}}, .body = body});
    EXPECT_EQ(answer->Status(), 201);
    EXPECT_TRUE(answer->Body() == "token 1|" + body);
    EXPECT_EQ(answer->BytesSent(), body.size());
}

TEST_F(WebClientTest, ReadsRanges) {
    std::string all = TestServer::CreateTestData();
    auto rest = SendAndWait({.url = server.GetUrl("/bytes"), .range = "1000-"});
    EXPECT_EQ(rest->Status(), 206);
    EXPECT_TRUE(rest->Body() == all.substr(1000));
    EXPECT_EQ(SendAndWait({.url = server.GetUrl("/bytes"), .range = "0-99"})->Body(), all.substr(0, 100));
}

TEST_F(WebClientTest, PassesReceivedPartsToTheCallbackWithProgress) {
    std::string gathered;
    std::shared_ptr<WebTransfer> transfer;
    uint64_t expected = 0;
    transfer = client.Start({.url = server.GetUrl("/bytes"), .onData = [&](std::string_view piece) {
                                 gathered += piece;
                                 EXPECT_EQ(transfer->BytesReceived(), gathered.size());
                                 expected = transfer->BytesExpected();
                             }});
    UpdateClientUntil([&] { return transfer->IsDone(); });
    EXPECT_TRUE(gathered == TestServer::CreateTestData());
    EXPECT_EQ(expected, gathered.size());
    EXPECT_THAT(transfer->Body(), IsEmpty());
}

TEST_F(WebClientTest, DoesNotSendSecretsUnencryptedOrToOtherServers) {
    WebRequest::Headers token = {{"authorization", "token"}};
    EXPECT_EQ(SendAndWait({.url = server.GetUrl("/secret"), .headers = token})->Body(), "[token]");

    // The secret isn't sent to another server after a redirect.
    TestServer other;
    server.server.Get("/elsewhere",
                      [&](const auto&, auto& answer) { answer.set_redirect(other.GetUrl("/secret").c_str()); });
    EXPECT_EQ(SendAndWait({.url = server.GetUrl("/elsewhere"), .headers = token})->Body(), "[]");

    for (const char* url : {"http://example.org/", "http://127.0.0.1.example.org/", "http://127.0.0.1@example.org/"}) {
        EXPECT_THAT(SendAndWait({.url = url, .headers = token})->Error(), HasSubstr("Refused to send a secret")) << url;
    }
}

TEST_F(WebClientTest, AcceptsOnlyTheExpectedCertificate) {
    const auto folder = std::filesystem::temp_directory_path() / ("web_test_listener_" + std::to_string(getpid()));
    std::filesystem::create_directory(folder);
    const std::string own = SelfSignedCertificate(folder / "own.pem").Pem(),
                      other = SelfSignedCertificate(folder / "other").Pem();
    HttpListener listener(folder / "own.pem");
    listener.server->Get("/", [](const auto& request, auto& answer) {
        answer.set_content("for " + request.get_header_value("Authorization"), "text/plain");
    });
    listener.Open("127.0.0.1", 0);
    const std::string url = "https://127.0.0.1:" + std::to_string(listener.Port()) + "/";
    const WebRequest::Headers token = {{"Authorization", "token"}};

    EXPECT_FALSE(SendAndWait({.url = url})->Succeeded()) << "certificates without an authority are rejected";
    EXPECT_EQ(SendAndWait({.url = url, .acceptAnyCertificate = true})->Body(), "for ");
    EXPECT_THAT(SendAndWait({.url = url, .headers = token, .acceptAnyCertificate = true})->Error(),
                HasSubstr("Refused"));
    WebClient::AcceptOnlyCertificate("127.0.0.1", other);
    EXPECT_TRUE(SendAndWait({.url = url, .headers = token})->HasUnexpectedCertificate())
        << "another certificate than the expected one is rejected";
    WebClient::AcceptOnlyCertificate("127.0.0.1", own);
    EXPECT_EQ(SendAndWait({.url = url, .headers = token})->Body(), "for token");
    std::filesystem::remove_all(folder);
}

TEST(HttpListenerTest, ClosesConnectionsOfClientsThatOnlyReceive) {
    auto listener = std::make_unique<HttpListener>();
    listener->server->Get("/endless", [](const auto&, auto& answer) {
        answer.set_content_provider("text/plain",
                                    [](size_t, httplib::DataSink& sink) { return sink.write("more", 4); });
    });
    listener->Open("127.0.0.1", 0);
    httplib::Client client("127.0.0.1", listener->Port());
    const auto deadline = std::chrono::steady_clock::now() + std::chrono::seconds(60);
    std::atomic<bool> isReceiving = false;
    std::jthread download([&] {
        client.Get("/endless", [&](const char*, size_t) {
            if (!isReceiving) {
                send(client.socket(), "unread", 6, MSG_NOSIGNAL);  // makes the web library consider it still open
                shutdown(client.socket(), SHUT_WR);
            }
            isReceiving = true;
            return std::chrono::steady_clock::now() < deadline;
        });
    });
    while (!isReceiving) std::this_thread::yield();
    listener.reset();
    EXPECT_LT(std::chrono::steady_clock::now(), deadline) << "closing doesn't wait until the client disconnects";
}

TEST_F(WebClientTest, AnUploadFailsIfTheServerRedirects) {
    auto answer = SendAndWait({.url = server.GetUrl("/moved"), .method = "POST", .body = "x"});
    EXPECT_EQ(answer->Status(), 302);
    EXPECT_FALSE(answer->Succeeded());
}

TEST_F(WebClientTest, ReadsLocalFilesOnlyWhenAllowed) {
    auto path = std::filesystem::temp_directory_path() / ("web_test_" + std::to_string(getpid()));
    std::ofstream(path) << "local bytes";
    std::string url = "file://" + path.string();
    auto answer = SendAndWait({.url = url, .range = "6-", .allowLocalFiles = true});
    EXPECT_TRUE(answer->Succeeded()) << answer->Error();
    EXPECT_EQ(answer->Body(), "bytes");
    EXPECT_THAT(SendAndWait({.url = url})->Error(), HasSubstr("Refused"));
    std::filesystem::remove(path);
    EXPECT_FALSE(SendAndWait({.url = url, .allowLocalFiles = true})->Succeeded());
}

TEST_F(WebClientTest, CallbacksMayCancelStartAndThrow) {
    std::vector<std::string> calls;
    std::shared_ptr<WebTransfer> cancelled;
    client.Start({.url = "nowhere:"}, [&](WebTransfer&) {
        calls.push_back("first");
        cancelled->Cancel();
        client.Start({.url = "nowhere:"}, [&](WebTransfer&) { calls.push_back("started in a callback"); });
        throw std::runtime_error("callback failed");
    });
    cancelled = client.Start({.url = "nowhere:"}, [&](WebTransfer&) { calls.push_back("cancelled"); });
    client.Start({.url = "nowhere:"}, [&](WebTransfer&) { calls.push_back("last"); });

    EXPECT_THROW(client.Update(), std::runtime_error);
    client.Update();
    EXPECT_THAT(calls, testing::ElementsAre("first", "last", "started in a callback"));
}

}  // namespace
}  // namespace brawl::engine
