#pragma once
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>

namespace brawl::Network {

/// Makes a connection fit for a fight, on both ends: a punch doesn't wait for the next one, and a line that was dead
/// for 20 seconds ends, also when nobody had anything to say.
inline void PrepareLine(int socket) {
    auto set = [socket](int level, int option, int value) { setsockopt(socket, level, option, &value, sizeof(value)); };
    constexpr int kSilence = 20000;  // milliseconds
    set(IPPROTO_TCP, TCP_NODELAY, 1);
    set(IPPROTO_TCP, TCP_USER_TIMEOUT, kSilence);
    set(SOL_SOCKET, SO_KEEPALIVE, 1);
    set(IPPROTO_TCP, TCP_KEEPIDLE, 5);
    set(IPPROTO_TCP, TCP_KEEPINTVL, 5);
}

}  // namespace brawl::Network
