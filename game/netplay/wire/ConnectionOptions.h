#pragma once
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>

namespace brawl::Network {

/// Sets the options of a match connection, on the client and the relay: small messages are sent without delay, and a
/// connection that hasn't answered for 20 seconds is closed, even if there was nothing to send.
inline void SetConnectionOptions(int socket) {
    auto set = [socket](int level, int option, int value) { setsockopt(socket, level, option, &value, sizeof(value)); };
    constexpr int kTimeoutMilliseconds = 20000;
    set(IPPROTO_TCP, TCP_NODELAY, 1);
    set(IPPROTO_TCP, TCP_USER_TIMEOUT, kTimeoutMilliseconds);
    set(SOL_SOCKET, SO_KEEPALIVE, 1);
    set(IPPROTO_TCP, TCP_KEEPIDLE, 5);
    set(IPPROTO_TCP, TCP_KEEPINTVL, 5);
}

}  // namespace brawl::Network
