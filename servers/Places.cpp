#include "servers/Places.h"

#include <linux/tcp.h>
#include <netinet/in.h>
#include <sys/resource.h>
#include <sys/socket.h>

#include <algorithm>
#include <map>
#include <string>

namespace brawl {

namespace {

constexpr rlim_t mostGuests = 2000;
constexpr rlim_t forTheRest = 64;
constexpr size_t fromOneAddress = 40;
constexpr int established = 1;                     // a connection's state
constexpr std::chrono::hours forSayingNothing{1};  // so much longer counts the silence of who hasn't spoken at all

struct Crowd {
    size_t size = 0;
    int quietest = -1;
    std::chrono::milliseconds silence{-1};
};

std::string AddressOf(int connection) {
    sockaddr_storage peer{};
    socklen_t size = sizeof peer;
    getpeername(connection, reinterpret_cast<sockaddr*>(&peer), &size);
    const auto& four = reinterpret_cast<const sockaddr_in&>(peer);
    const auto& six = reinterpret_cast<const sockaddr_in6&>(peer);
    return peer.ss_family == AF_INET6 ? std::string(reinterpret_cast<const char*>(&six.sin6_addr), sizeof(in6_addr))
                                      : std::string(reinterpret_cast<const char*>(&four.sin_addr), sizeof(in_addr));
}

/// Guests are open files to the system, and a usual terminal allows 1,024 of them. Raises that limit if it may.
size_t HowManyMayCome() {
    rlimit files{};
    getrlimit(RLIMIT_NOFILE, &files);
    files.rlim_cur = std::min(files.rlim_max, std::max(files.rlim_cur, mostGuests + forTheRest));
    setrlimit(RLIMIT_NOFILE, &files);
    return std::min(mostGuests, files.rlim_cur - std::min(files.rlim_cur, forTheRest));
}

}  // namespace

// The system knows who is connected, whichever library holds the connection.
bool ShareOutPlaces(std::chrono::milliseconds patience) {
    static const size_t most = HowManyMayCome();
    std::map<std::string, Crowd> crowds;  // by address; the one without an address is everybody
    for (int file = 0; file < static_cast<int>(most + forTheRest); ++file) {
        tcp_info state{};
        socklen_t size = sizeof state;
        if (getsockopt(file, IPPROTO_TCP, TCP_INFO, &state, &size) != 0 || state.tcpi_state != established) continue;
        std::chrono::milliseconds silence(state.tcpi_last_data_recv);
        if (state.tcpi_bytes_received == 0) silence += forSayingNothing;
        for (const std::string& address : {AddressOf(file), std::string()}) {
            Crowd& crowd = crowds[address];
            ++crowd.size;
            if (silence > crowd.silence) crowd.quietest = file, crowd.silence = silence;
        }
    }
    bool hasRoom = true;
    for (const auto& [address, crowd] : crowds) {
        if (crowd.size <= (address.empty() ? most : fromOneAddress)) continue;
        if (crowd.silence > patience)
            shutdown(crowd.quietest, SHUT_RDWR);
        else
            hasRoom = false;
    }
    return hasRoom;
}

}  // namespace brawl
