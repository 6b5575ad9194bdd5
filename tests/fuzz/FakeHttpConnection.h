#pragma once
#include <httplib.h>

#include <algorithm>
#include <string>
#include <string_view>

namespace brawl {

/// A simulated connection to an HTTP server. The server reads `request` from it, and writes its response to `response`.
class FakeHttpConnection : public httplib::Stream {
public:
    explicit FakeHttpConnection(std::string_view request) : unreadRequest(request) {}

    bool is_readable() const override { return true; }
    bool is_writable() const override { return true; }
    ssize_t read(char* buffer, size_t size) override {
        size = unreadRequest.copy(buffer, size);
        unreadRequest.remove_prefix(size);
        return static_cast<ssize_t>(size);
    }
    ssize_t write(const char* data, size_t size) override {
        response.append(data, size);
        return static_cast<ssize_t>(size);
    }
    void get_remote_ip_and_port(std::string& ip, int& port) const override { ip = "10.0.0.2", port = 1; }
    void get_local_ip_and_port(std::string& ip, int& port) const override { ip = "10.0.0.1", port = 2; }
    socket_t socket() const override { return 0; }

    std::string response;

private:
    std::string_view unreadRequest;
};

/// Passes requests directly to an HTTP server, without a network. This class is derived from the server class, because
/// the library's function that processes a request is protected.
class HttpServerAccess : public httplib::Server {
public:
    /// Returns the server's response. `changeRequest` is called after the headers were parsed, and may change the
    /// request.
    static std::string AnswerRequest(httplib::Server& server, std::string_view request,
                                     const std::function<void(httplib::Request&)>& changeRequest) {
        FakeHttpConnection connection(request);
        bool isClosed = false;
        (server.*&HttpServerAccess::process_request)(connection, true, isClosed, changeRequest);
        return connection.response;
    }
};

}  // namespace brawl
