#include "servers/Places.h"

#include <linux/tcp.h>
#include <netinet/in.h>
#include <sys/resource.h>
#include <sys/socket.h>

#include <algorithm>
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "servers/Tally.h"

namespace brawl {

namespace {

constexpr rlim_t mostGuests = 2000;
constexpr rlim_t forTheRest = 64;
constexpr size_t fromOneAddress = 40;
constexpr int established = 1;                         // a connection's state
constexpr std::chrono::hours forSayingNothing{1};      // so much longer counts the silence of who hasn't spoken at all
constexpr std::chrono::milliseconds betweenLooks{50};  // what a fast network brings meanwhile fits into memory
constexpr std::chrono::seconds untilBack{1};           // for who was let go

struct Guest {
    int file;
    std::chrono::milliseconds silence;
    uint64_t said;  // bytes
};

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
    static const size_t most = [] {
        rlimit files{};
        getrlimit(RLIMIT_NOFILE, &files);
        files.rlim_cur = std::min(files.rlim_max, std::max(files.rlim_cur, mostGuests + forTheRest));
        setrlimit(RLIMIT_NOFILE, &files);
        return std::min(mostGuests, files.rlim_cur - std::min(files.rlim_cur, forTheRest));
    }();
    return most;
}

/// Who is connected. The system knows, whichever library holds the connection.
std::vector<Guest> Guests() {
    std::vector<Guest> guests;
    for (int file = 0; file < static_cast<int>(HowManyMayCome() + forTheRest); ++file) {
        tcp_info state{};
        socklen_t size = sizeof state;
        if (getsockopt(file, IPPROTO_TCP, TCP_INFO, &state, &size) == 0 && state.tcpi_state == established)
            guests.push_back({file, std::chrono::milliseconds(state.tcpi_last_data_recv), state.tcpi_bytes_received});
    }
    return guests;
}

}  // namespace

bool ShareOutPlaces(std::chrono::milliseconds patience) {
    const std::vector<Guest> guests = Guests();
    // Who has come in just now has had no time to speak.
    int newcomer = -1;
    std::chrono::milliseconds sinceComing = forSayingNothing;
    for (const Guest& guest : guests)
        if (guest.said == 0 && guest.silence < sinceComing) newcomer = guest.file, sinceComing = guest.silence;

    std::map<std::string, Crowd> crowds;  // by address; the one without an address is everybody
    for (const Guest& guest : guests) {
        const auto silence = guest.silence + (guest.said == 0 ? forSayingNothing : std::chrono::hours(0));
        for (const std::string& address : {AddressOf(guest.file), std::string()}) {
            Crowd& crowd = crowds[address];
            ++crowd.size;
            if (guest.file != newcomer && silence > crowd.silence) crowd.quietest = guest.file, crowd.silence = silence;
        }
    }
    bool hasRoom = true;
    for (const auto& [address, crowd] : crowds) {
        if (crowd.size <= (address.empty() ? HowManyMayCome() : fromOneAddress)) continue;
        if (crowd.silence > patience)
            shutdown(crowd.quietest, SHUT_RDWR);
        else
            hasRoom = false;
    }
    return hasRoom;
}

FloodGuard::FloodGuard(double perSecond, double atOnce)
    : perSecond(perSecond), atOnce(atOnce), thread([this](const std::stop_token& ended) { Watch(ended); }) {}

void FloodGuard::Watch(const std::stop_token& ended) {
    std::map<int, uint64_t> before;         // what each had said, by file
    std::map<std::string, Tally> recently;  // and all of one address
    for (; !ended.stop_requested(); std::this_thread::sleep_for(betweenLooks)) {
        std::vector<Guest> guests = Guests();
        for (Guest& guest : guests) {
            const uint64_t said = std::exchange(before[guest.file], guest.said);
            if (said <= guest.said) guest.said -= said;  // or else it is somebody new
        }
        // Whoever says little is heard before the loud ones of the same house.
        std::ranges::sort(guests, {}, &Guest::said);
        for (const Guest& guest : guests) {
            const std::string address = AddressOf(guest.file);
            if (recently[address].Allows(static_cast<double>(guest.said), perSecond, atOnce)) continue;
            shutdown(guest.file, SHUT_RDWR);
            const std::lock_guard guard(mutex);
            lately[address] = std::chrono::steady_clock::now();
        }
    }
}

bool FloodGuard::MayEnter(int newcomer) {
    const std::lock_guard guard(mutex);
    const auto found = lately.find(AddressOf(newcomer));
    return found == lately.end() || std::chrono::steady_clock::now() - found->second > untilBack;
}

}  // namespace brawl
