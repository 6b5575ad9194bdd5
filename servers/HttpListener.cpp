#include "servers/HttpListener.h"

#include <fcntl.h>
#include <openssl/ssl.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <cstdlib>
#include <stdexcept>

#include "servers/ConnectionLimiter.h"
#include "servers/ListenAddress.h"

namespace brawl {

namespace {

constexpr int64_t kMaxHeaderBytes = 32 * 1024;  // includes the request line
constexpr size_t kMaxConnections = 256;         // each needs a thread; many, because some clients are slow
constexpr timeval kSocketTimeout{.tv_sec = 5, .tv_usec = 0};

/// Number of bytes that this thread's client may still send. This limits the headers of HTTPS requests, because the
/// HTTP library accepts headers of any length. Requests without encryption aren't limited, because they normally come
/// from this computer.
thread_local int64_t remainingBytes = 0;

/// Called by OpenSSL for each TLS record. Subtracts the length of received records from `remainingBytes`, and ends the
/// connection if the client has sent too much.
void CountReceivedBytes(int isSent, int, int contentType, const void* record, size_t, SSL* connection, void*) {
    if (isSent != 0 || contentType != SSL3_RT_HEADER) return;
    const auto* header = static_cast<const uint8_t*>(record);
    const int length = header[3] << 8 | header[4];
    remainingBytes = SSL_in_init(connection) ? kMaxHeaderBytes : remainingBytes - length;
    // End the connection: the HTTP library now behaves as if the client had closed it.
    if (remainingBytes < 0) SSL_set_shutdown(connection, SSL_RECEIVED_SHUTDOWN);
}

/// Called by the HTTP library when it has read the headers of a request, but not the body. Refuses requests from web
/// pages. Also refuses requests that the game never sends and that can use much memory or time:
///
/// - bodies of unknown length
/// - compressed bodies, because they can expand to any size
/// - forms, because parsing them can take minutes
/// - requests for several ranges, because each range is copied
httplib::Server::HandlerResponse RefuseUnusualRequests(const httplib::Request& request, httplib::Response& response) {
    const auto has = [&](const char* header) { return request.has_header(header); };
    const bool hasBody = request.method != "GET" && request.method != "HEAD" && request.method != "DELETE";
    const int refusal = has("Origin")                                                     ? 403  // sent by a web page
                        : has("Transfer-Encoding") || (hasBody && !has("Content-Length")) ? 411
                        : has("Content-Encoding") || request.is_multipart_form_data()     ? 415
                        : request.ranges.size() > 1                                       ? 416
                                                                                          : 0;
    // Receive at most twice the length of the body, because small TLS records have a large overhead. The length itself
    // needs no check here: the HTTP library refuses bodies that are too long.
    remainingBytes =
        kMaxHeaderBytes + 2 * std::min(std::atoll(request.get_header_value("Content-Length").c_str()), 1LL << 40);
    if (refusal == 0) return httplib::Server::HandlerResponse::Unhandled;
    response.status = refusal;
    return httplib::Server::HandlerResponse::Handled;
}

/// Reads and answers the request of one connection. This calls a private function of the HTTP library, because the
/// public functions also accept the connections and don't limit them. A client that connects thousands of times per
/// second could then lock out all others.
///
/// `PrivateFunction` makes the call possible: C++ allows access to private members in explicit template instantiations.
void HandleConnection(httplib::Server& server, socket_t connection);

template <auto Function>
struct PrivateFunction {
    friend void HandleConnection(httplib::Server& server, socket_t connection) { (server.*Function)(connection); }
};
template struct PrivateFunction<&httplib::Server::process_and_close_socket>;

/// Returns the OpenSSL settings of a server. The HTTP library calls them `tls_context`, and old versions `ssl_context`.
/// This function is a template, so that only the call that exists is compiled.
template <class Server>
SSL_CTX* GetTlsContext(const Server& server) {
    if constexpr (requires { server.tls_context(); })
        return static_cast<SSL_CTX*>(server.tls_context());
    else
        return server.ssl_context();
}

std::unique_ptr<httplib::Server> MakeServer(const std::string& certificate) {
    if (certificate.empty()) return std::make_unique<httplib::Server>();
    auto server = std::make_unique<httplib::SSLServer>(certificate.c_str(), certificate.c_str());
    if (server->is_valid()) SSL_CTX_set_msg_callback(GetTlsContext(*server), CountReceivedBytes);
    return server;
}

}  // namespace

HttpListener::HttpListener(const std::string& certificate) : server(MakeServer(certificate)) {
    if (!server->is_valid()) throw std::runtime_error(certificate + " must contain a certificate and its private key");
    server->set_keep_alive_max_count(1);  // one request per connection, so that idle clients don't occupy threads
    server->set_pre_routing_handler(RefuseUnusualRequests);
    // Replace the library's default option SO_REUSEPORT. With this option, a second server could use the same port and
    // would get half of the requests.
    server->set_socket_options([this](socket_t socket) {
        listener = socket;
        SetListenerOptions(socket);
    });
}

HttpListener::~HttpListener() {
    if (!thread.joinable()) return;
    thread.request_stop();
    shutdown(listener, SHUT_RDWR);  // wakes the thread
    // Give running requests one second to finish, then disconnect their clients, because some requests would never end.
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(1);
    for (; !isFinished; std::this_thread::sleep_for(std::chrono::milliseconds(10)))
        if (std::chrono::steady_clock::now() > end) DisconnectAllClients(port);
    thread.join();
    close(listener);
}

void HttpListener::Open(const std::string& address, int wantedPort) {
    errno = 0;
    port = wantedPort == 0                             ? server->bind_to_any_port(address)
           : server->bind_to_port(address, wantedPort) ? wantedPort
                                                       : -1;
    if (port < 0) {
        // If the address is invalid, the library doesn't call bind(), and `errno` has no meaning.
        const bool isValidAddress = errno == EADDRINUSE || errno == EADDRNOTAVAIL || errno == EACCES;
        throw std::runtime_error(
            DescribeListenError(address + ":" + std::to_string(wantedPort), isValidAddress ? errno : 0));
    }
    listen(listener, SOMAXCONN);  // the library lets only 5 clients wait; others would retry after a second
    fcntl(listener, F_SETFL, O_NONBLOCK);
    thread = std::jthread([this](const std::stop_token& stop) { AcceptConnections(stop); });
}

int HttpListener::Port() const { return port; }

void HttpListener::AcceptConnections(const std::stop_token& stop) {
    httplib::ThreadPool threads(kMaxConnections);
    ConnectionLimiter({}, kMaxConnections).AcceptUntilStopped(listener, stop, [&](int connection) {
        fcntl(connection, F_SETFL, 0);  // the library needs blocking reads and writes
        setsockopt(connection, SOL_SOCKET, SO_RCVTIMEO, &kSocketTimeout, sizeof kSocketTimeout);
        setsockopt(connection, SOL_SOCKET, SO_SNDTIMEO, &kSocketTimeout, sizeof kSocketTimeout);
        threads.enqueue([this, connection] { HandleConnection(*server, connection); });
        return true;
    });
    threads.shutdown();
    isFinished = true;
}

}  // namespace brawl
