#include "servers/Door.h"

#include <fcntl.h>
#include <openssl/ssl.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <stdexcept>

#include "servers/Places.h"

namespace brawl {

namespace {

constexpr int64_t largestHead = 32 * 1024;  // of a request: what stands before its body
constexpr size_t atOnce = 256;              // some of them say a letter now and then
constexpr timeval longestWait{.tv_sec = 5, .tv_usec = 0};

/// The library keeps a line however long it is, and as many of them as come. So whoever asks from another machine is
/// counted beneath it: these are the bytes that the guest of this thread may still send.
thread_local int64_t credit = 0;

void Count(int isOurs, int, int kind, const void* record, size_t, SSL* guest, void*) {
    if (isOurs != 0 || kind != SSL3_RT_HEADER) return;
    const auto* header = static_cast<const uint8_t*>(record);
    const int length = header[3] << 8 | header[4];
    credit = SSL_in_init(guest) ? largestHead : credit - length;
    if (credit < 0) SSL_set_shutdown(guest, SSL_RECEIVED_SHUTDOWN);  // as if that had been all
}

/// Called between a request's head and its body. Refuses what no game sends: the library would take a body without a
/// length whole, and packed ones to any size. A form keeps it busy for minutes, and of each range it makes a copy.
httplib::Server::HandlerResponse RefuseOddities(const httplib::Request& request, httplib::Response& response) {
    const auto has = [&](const char* header) { return request.has_header(header); };
    const bool hasBody = request.method != "GET" && request.method != "HEAD" && request.method != "DELETE";
    const int refusal = has("Origin")                                                     ? 403  // a page in a browser
                        : has("Transfer-Encoding") || (hasBody && !has("Content-Length")) ? 411
                        : has("Content-Encoding") || request.is_multipart_form_data()     ? 415
                        : request.ranges.size() > 1                                       ? 416
                                                                                          : 0;
    // Twice, as small records have long frames. The servers say how long a body may be.
    credit = largestHead + 2 * std::min(std::atoll(request.get_header_value("Content-Length").c_str()), 1LL << 40);
    if (refusal == 0) return httplib::Server::HandlerResponse::Unhandled;
    response.status = refusal;
    return httplib::Server::HandlerResponse::Handled;
}

/// The library serves only whom it has let in itself, each in a thread: who knocks some thousand times a second keeps
/// it from everybody else. So guests come in by the house's own way, and go to the library's function for one of them.
/// It is private, and can be named in an explicit instantiation only.
void Serve(httplib::Server& server, socket_t guest);

template <auto Function>
struct Library {
    friend void Serve(httplib::Server& server, socket_t guest) { (server.*Function)(guest); }
};
template struct Library<&httplib::Server::process_and_close_socket>;

std::unique_ptr<httplib::Server> Make(const std::string& certificate) {
    if (certificate.empty()) return std::make_unique<httplib::Server>();
    auto server = std::make_unique<httplib::SSLServer>(certificate.c_str(), certificate.c_str());
    if (server->is_valid()) SSL_CTX_set_msg_callback(server->ssl_context(), Count);
    return server;
}

}  // namespace

Door::Door(const std::string& certificate) : server(Make(certificate)) {
    if (!server->is_valid()) throw std::runtime_error(certificate + " is no certificate with its key");
    server->set_keep_alive_max_count(1);  // who has been answered makes room, and stopping waits for nobody
    server->set_pre_routing_handler(RefuseOddities);
    // By itself, the library lets a second server share the port, and each gets half of the requests.
    server->set_socket_options([this](socket_t socket) {
        listener = socket;
        const int yes = 1;
        setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
        ExpectWords(socket);
    });
}

Door::~Door() {
    if (!thread.joinable()) return;
    thread.request_stop();
    shutdown(listener, SHUT_RDWR);  // wakes it
    // Some never come to an end. A moment is enough for whoever has asked something.
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(1);
    for (; !isEmpty; std::this_thread::sleep_for(std::chrono::milliseconds(10)))
        if (std::chrono::steady_clock::now() > end) LetAllGo(port);
    thread.join();
    close(listener);
}

void Door::Open(const std::string& address, int wanted) {
    port = wanted == 0 ? server->bind_to_any_port(address) : server->bind_to_port(address, wanted) ? wanted : -1;
    if (port < 0) throw std::runtime_error("port " + std::to_string(wanted) + " is taken");
    listen(listener, SOMAXCONN);  // the library lets five wait: who comes in a rush would try again a second later
    fcntl(listener, F_SETFL, O_NONBLOCK);
    thread = std::jthread([this](const std::stop_token& closed) { Welcome(closed); });
}

int Door::Port() const { return port; }

void Door::Welcome(const std::stop_token& closed) {
    httplib::ThreadPool threads(atOnce);
    Places({}, atOnce).Welcome(listener, closed, [&](int guest) {
        fcntl(guest, F_SETFL, 0);  // the library waits in its reads and writes
        setsockopt(guest, SOL_SOCKET, SO_RCVTIMEO, &longestWait, sizeof longestWait);
        setsockopt(guest, SOL_SOCKET, SO_SNDTIMEO, &longestWait, sizeof longestWait);
        threads.enqueue([this, guest] { Serve(*server, guest); });
        return true;
    });
    threads.shutdown();
    isEmpty = true;
}

}  // namespace brawl
