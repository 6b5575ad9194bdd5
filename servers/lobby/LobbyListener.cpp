#include "servers/lobby/LobbyListener.h"

#include <netdb.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <stdexcept>
#include <utility>

#include "servers/ListenAddress.h"

namespace brawl {

namespace {

constexpr std::chrono::seconds kActivityWindow{45};  // clients send something every 30 seconds

/// Returns a listening socket. Throws std::runtime_error if the server can't listen on this address.
int OpenListener(const std::string& address) {
    const size_t colon = address.rfind(':');
    std::string host = address.substr(0, colon);
    const bool isIpv6 = host.starts_with('[') && host.ends_with(']');  // such as "[::1]"
    if (isIpv6) host = host.substr(1, host.size() - 2);
    const addrinfo hints{.ai_family = isIpv6 ? AF_INET6 : AF_INET, .ai_socktype = SOCK_STREAM};
    addrinfo* result = nullptr;
    if (colon == std::string::npos) throw std::runtime_error("'" + address + "' isn't an address like 127.0.0.1:5011");
    const std::string port = std::to_string(ParsePort(address.substr(colon + 1)));
    if (getaddrinfo(host.c_str(), port.c_str(), &hints, &result) != 0)
        throw std::runtime_error(DescribeListenError(address, 0));
    const int listener = socket(result->ai_family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    SetListenerOptions(listener);
    const int yes = 1;
    setsockopt(listener, IPPROTO_TCP, TCP_NODELAY, &yes, sizeof yes);  // also applies to accepted connections
    const bool isListening =
        bind(listener, result->ai_addr, result->ai_addrlen) == 0 && listen(listener, SOMAXCONN) == 0;
    const int error = errno;
    freeaddrinfo(result);
    if (isListening) return listener;
    close(listener);
    throw std::runtime_error(DescribeListenError(address, error));
}

}  // namespace

LobbyListener::LobbyListener(const std::string& address, std::unique_ptr<Acceptor> acceptor,
                             TrafficLimiter& trafficLimiter)
    : acceptor(std::move(acceptor)), trafficLimiter(trafficLimiter), listener(OpenListener(address)) {
    thread = std::jthread([this](const std::stop_token& stop) {
        ConnectionLimiter(kActivityWindow).AcceptUntilStopped(listener, stop, [this](int connection) {
            return PassToGrpc(connection);
        });
    });
}

LobbyListener::~LobbyListener() {
    thread.request_stop();
    shutdown(listener, SHUT_RDWR);  // wakes the thread
    thread.join();
    close(listener);
}

int LobbyListener::Port() const {
    sockaddr_storage own{};
    socklen_t size = sizeof own;
    getsockname(listener, reinterpret_cast<sockaddr*>(&own), &size);
    return ntohs(reinterpret_cast<const sockaddr_in&>(own).sin_port);  // has the same offset in sockaddr_in6
}

/// Passes a connection to gRPC. Returns false if a client with the same address has just been disconnected
/// because it sent too much.
bool LobbyListener::PassToGrpc(int connection) {
    if (!trafficLimiter.MayConnect(connection)) return false;
    Acceptor::NewConnectionParameters parameters;
    parameters.listener_fd = listener;
    parameters.fd = connection;
    acceptor->HandleNewConnection(&parameters);
    return true;
}

}  // namespace brawl
