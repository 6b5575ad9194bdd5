/*
 * Supplies the surroundings that the lobby client needs in tests: a host that records what the
 * client reports, and a gRPC server on a local port. A test creates the host first, then a server
 * with a function that handles its streams, and gives the server's address to the client. The Make
 * functions build the replies for that function, and WaitUntil lets the test thread wait for the
 * outcome while driving the client.
 */
#pragma once

#include <grpcpp/grpcpp.h>

#include <atomic>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

#include "example/example.grpc.pb.h"
#include "game/lobby/SocialHost.h"

namespace brawl {

/// Stores the log lines of the lobby client, and gives it a clock that only the test changes.
class FakeSocialHost : public SocialHost {
public:
    // The current host is one global pointer, and the destructor clears it. Have only one host at
    // a time, and end the client's session before destroying it.
    FakeSocialHost() { SocialHost::SetCurrent(this); }
    ~FakeSocialHost() override { SocialHost::SetCurrent(nullptr); }

    // The vectors have no lock, so logging must happen on the thread that reads them.
    void Log(const std::string& line) override { logLines.push_back(line); }
    void LogError(const std::string& line) override { errors.push_back(line); }
    // Only counts the request. A test that wants to continue must start a new session itself.
    void RenewSession() override { ++tokenRequestCount; }
    std::chrono::system_clock::time_point Now() override { return start + clockOffset; }

    std::vector<std::string> logLines, errors;
    int tokenRequestCount = 0;
    std::chrono::milliseconds clockOffset{0};

private:
    const std::chrono::system_clock::time_point start = std::chrono::system_clock::now();
};

/// A lobby server for tests. It calls a function of the test for each stream.
class FakeLobbyServer : public example::Example::Service {
public:
    using Stream = grpc::ServerReaderWriter<example::LobbyResponse, example::LobbyRequest>;

    // With port 0 the system picks a free port, and BuildAndStart stores the chosen one in "port".
    // Pass a fixed port to start a server again at the same address.
    explicit FakeLobbyServer(std::function<void(Stream&)> handleStream, int wantedPort = 0)
        : handleStream(std::move(handleStream)) {
        grpc::ServerBuilder builder;
        builder.AddListeningPort("127.0.0.1:" + std::to_string(wantedPort), grpc::InsecureServerCredentials(), &port);
        builder.RegisterService(this);
        server = builder.BuildAndStart();
    }

    // The deadline has already passed, so running streams are cancelled, Read returns false and
    // the handlers can finish. Wait blocks until they have. Variables that handleStream refers to
    // must be declared before the server, so that they outlive it.
    ~FakeLobbyServer() override {
        server->Shutdown(std::chrono::system_clock::now());
        server->Wait();
    }

    std::string GetAddress() const { return "127.0.0.1:" + std::to_string(port); }

    // Runs on a gRPC thread, possibly for several streams at once. The stream ends as soon as
    // handleStream returns.
    grpc::Status BiStream(grpc::ServerContext*, Stream* stream) override {
        ++streamCount;
        handleStream(*stream);
        return grpc::Status::OK;
    }

    // Returns a copy, so the test can read it while streams store more requests.
    std::vector<example::LobbyRequest> GetStoredRequests() {
        std::lock_guard guard(lock);
        return requests;
    }

    // BiStream doesn't call this; the function given to the server has to.
    void StoreRequest(const example::LobbyRequest& request) {
        std::lock_guard guard(lock);
        requests.push_back(request);
    }

    std::atomic<int> streamCount = 0;
    int port = 0;

private:
    std::function<void(Stream&)> handleStream;
    std::mutex lock;
    std::vector<example::LobbyRequest> requests;
    std::unique_ptr<grpc::Server> server;
};

/// Waits until "condition" returns true, and calls "onWait" repeatedly during this time. Returns false if "condition"
/// is still false after the time limit.
inline bool WaitUntil(
    const std::function<bool()>& condition, const std::function<void()>& onWait = [] {},
    std::chrono::milliseconds timeLimit = std::chrono::seconds(100)) {
    // Uses the real clock, so a stopped host clock can't prevent the timeout. The condition is
    // checked first, so "onWait" isn't called if it is already true.
    const auto end = std::chrono::steady_clock::now() + timeLimit;
    while (!condition()) {
        if (std::chrono::steady_clock::now() > end) return false;
        onWait();
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    return true;
}

inline example::LobbyResponse MakeResponse(int32_t command, const std::string& payload, const std::string& rpcId) {
    example::LobbyResponse response;
    response.mutable_header()->set_rpcid(rpcId);
    response.mutable_body()->set_cmd(command);
    response.mutable_body()->set_payload(payload);
    return response;
}

// Sets the error in the header and leaves the body unset. An empty rpcId makes an error that
// belongs to no request.
inline example::LobbyResponse MakeErrorResponse(int32_t errorCode, const std::string& rpcId) {
    example::LobbyResponse response;
    response.mutable_header()->set_rpcid(rpcId);
    response.mutable_header()->set_errorcode(errorCode);
    return response;
}

// The command of a reply is that of its request plus 1. An empty payload is a valid protobuf
// message with default values, so this can answer different commands.
inline example::LobbyResponse MakeEmptyResponse(const example::LobbyRequest& request) {
    return MakeResponse(request.body().cmd() + 1, "", request.header().rpcid());
}

/// Returns a function for FakeLobbyServer that answers each request of a stream by calling "createResponse".
inline auto AnswerEachRequestWith(std::function<example::LobbyResponse(const example::LobbyRequest&)> createResponse) {
    // Keeps its own copy of the function, because the server calls it after this helper has
    // returned.
    return [createResponse](FakeLobbyServer::Stream& stream) {
        example::LobbyRequest request;
        while (stream.Read(&request)) stream.Write(createResponse(request));
    };
}

}  // namespace brawl
