/*
 * Opens a TCP socket for one address and runs a thread that takes connections from it and hands
 * their descriptors to gRPC, unless the flood check turns them away. The constructor opens the
 * socket before it starts the thread, and the destructor ends the thread before it closes the
 * socket, so the thread doesn't outlive the descriptor it works with.
 */
#include "servers/lobby/LobbyDoor.h"

#include <netdb.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>
#include <stdexcept>
#include <utility>

namespace brawl {

namespace {

constexpr std::chrono::seconds longestSilence{45};  // a client that is there says something every 30

/// Returns -1 when the address can't be used.
int Listen(const std::string& address) {
    // The last colon counts, because an IPv6 host has colons of its own: "[::1]:5011" splits into
    // "[::1]" and "5011".
    const size_t colon = address.rfind(':');
    std::string host = address.substr(0, colon);
    const bool isLong = host.starts_with('[') && host.ends_with(']');  // "[::1]"
    if (isLong) host = host.substr(1, host.size() - 2);
    const addrinfo wanted{.ai_family = isLong ? AF_INET6 : AF_INET, .ai_socktype = SOCK_STREAM};
    addrinfo* found = nullptr;
    if (colon == std::string::npos || getaddrinfo(host.c_str(), &address[colon + 1], &wanted, &found) != 0) return -1;
    const int listener = socket(found->ai_family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    const int yes = 1;
    setsockopt(listener, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
    setsockopt(listener, IPPROTO_TCP, TCP_NODELAY, &yes, sizeof yes);  // its guests inherit this
    ExpectWords(listener);
    const bool isOpen = bind(listener, found->ai_addr, found->ai_addrlen) == 0 && listen(listener, SOMAXCONN) == 0;
    freeaddrinfo(found);
    if (isOpen) return listener;
    close(listener);
    return -1;
}

}  // namespace

LobbyDoor::LobbyDoor(const std::string& address, std::unique_ptr<Lobby> lobby, FloodGuard& floods)
    : lobby(std::move(lobby)), floods(floods), listener(Listen(address)) {
    // An exception here leaves nothing behind: the thread doesn't exist yet, and Listen has closed
    // a socket that it couldn't bind.
    if (listener < 0) throw std::runtime_error(address + " can't be used");
    thread = std::jthread([this](const std::stop_token& closed) {
        Places(longestSilence).Welcome(listener, closed, [this](int guest) { return Receive(guest); });
    });
}

LobbyDoor::~LobbyDoor() {
    thread.request_stop();
    shutdown(listener, SHUT_RDWR);  // wakes it
    // The jthread would join by itself, but only after this body, when the descriptor below is
    // already closed.
    thread.join();
    close(listener);
}

int LobbyDoor::Port() const {
    sockaddr_storage own{};
    socklen_t size = sizeof own;
    // The socket is asked, not the settings, because for port 0 the system chose the number during
    // bind.
    getsockname(listener, reinterpret_cast<sockaddr*>(&own), &size);
    return ntohs(reinterpret_cast<const sockaddr_in&>(own).sin_port);  // in the same place for both families
}

/// Who has said something comes in, unless the address has flooded the lobby just now.
bool LobbyDoor::Receive(int guest) {
    if (!floods.MayEnter(guest)) return false;
    Lobby::NewConnectionParameters connection;
    connection.listener_fd = listener;
    connection.fd = guest;
    lobby->HandleNewConnection(&connection);
    return true;
}

}  // namespace brawl
