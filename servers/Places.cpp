#include "servers/Places.h"

#include <linux/tcp.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <map>
#include <string>
#include <utility>
#include <vector>

namespace brawl {

namespace {

constexpr rlim_t mostFiles = 2000;  // of them 1,500 guests; the lobby takes some 130 KB for each
constexpr size_t fromOneAddress = 40;
constexpr int inARow = 100;                            // come in before those who are here already have their turn
constexpr int established = 1, closeWait = 8;          // TCP states; in the second one the client only receives
constexpr std::chrono::hours forSayingNothing{1};      // so much longer counts the silence of who hasn't spoken at all
constexpr std::chrono::milliseconds betweenLooks{50};  // what a fast network brings meanwhile fits into memory
constexpr std::chrono::seconds untilBack{1};           // for who was let go
constexpr double lookingPerSecond = 0.1, lookingAtOnce = 0.05;  // seconds that it may take to look at all guests

struct Guest {
    int file;
    std::string address;
    std::chrono::milliseconds silence;
    uint64_t said;     // bytes
    size_t place = 0;  // among those of the address; the liveliest has the first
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

/// Guests are open files to the system, and a usual terminal allows 1,024 of them. Sets that limit if it may: nobody
/// comes in unseen.
size_t HowManyFiles() {
    static const size_t most = [] {
        rlimit files{};
        getrlimit(RLIMIT_NOFILE, &files);
        files.rlim_cur = std::min(files.rlim_max, mostFiles);
        setrlimit(RLIMIT_NOFILE, &files);
        return files.rlim_cur;
    }();
    return most;
}

/// The others are the server's own, and for those who have come since it looked last, or are on their way out.
size_t HowManyMayCome() { return HowManyFiles() * 3 / 4; }

/// Who is connected. The system knows, whichever library holds the connection.
std::vector<Guest> Guests() {
    std::vector<pollfd> files(HowManyFiles());
    for (size_t i = 0; i < files.size(); ++i) files[i].fd = static_cast<int>(i);
    poll(files.data(), files.size(), 0);  // tells at once which of them are open
    std::vector<Guest> guests;
    for (const auto& [file, events, found] : files) {
        if (found & POLLNVAL) continue;
        tcp_info state{};
        socklen_t size = sizeof state;
        if (getsockopt(file, IPPROTO_TCP, TCP_INFO, &state, &size) == 0 &&
            (state.tcpi_state == established || state.tcpi_state == closeWait))
            guests.push_back({file, AddressOf(file), std::chrono::milliseconds(state.tcpi_last_data_recv),
                              state.tcpi_bytes_received});
    }
    return guests;
}

/// Unless somebody else has come in by the same file meanwhile.
void LetGo(const Guest& guest) {
    if (AddressOf(guest.file) == guest.address) shutdown(guest.file, SHUT_RDWR);
}

}  // namespace

Places::Places(std::chrono::milliseconds patience, size_t most)
    : patience(patience), most(std::min(most, HowManyMayCome())) {}

std::vector<int> Places::LetIn(int listener) {
    std::vector<int> guests;
    for (int i = 0; i < inARow; ++i) {
        const int guest = accept4(listener, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC);
        if (guest < 0) {
            if (errno == EAGAIN) break;
            ShareOut();  // there are no files left
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
            break;
        }
        if (MayStay(guest))
            guests.push_back(guest);
        else
            close(guest);
    }
    return guests;
}

void Places::Welcome(int listener, const std::stop_token& closed, const std::function<bool(int guest)>& receive) {
    std::vector<pollfd> waiting;
    while (!closed.stop_requested()) {
        pollfd door{.fd = listener, .events = POLLIN, .revents = 0};
        poll(&door, 1, waiting.empty() && !hasUnseen ? -1 : 10);
        for (const int guest : LetIn(listener))
            waiting.push_back({.fd = guest, .events = POLLIN | POLLRDHUP, .revents = 0});
        if (hasUnseen) Look();  // or too many would stay when nobody comes after them
        poll(waiting.data(), waiting.size(), 0);
        std::erase_if(waiting, [&](const pollfd& guest) {
            if (guest.revents == 0) return false;
            if (guest.revents == POLLIN) return receive(guest.fd);
            close(guest.fd);
            return true;
        });
    }
    for (const pollfd& guest : waiting) close(guest.fd);
}

void Places::ShareOut(int newcomer) {
    std::vector<Guest> guests = Guests();
    for (Guest& guest : guests)  // who has just come in has had no time to speak
        if (guest.said == 0 && guest.file != newcomer) guest.silence += forSayingNothing;
    std::ranges::sort(guests, {}, &Guest::silence);
    taken.clear();
    for (Guest& guest : guests) guest.place = ++taken[guest.address];
    std::ranges::stable_sort(guests, {}, &Guest::place);
    share = guests.size() > most ? std::clamp<size_t>(guests[most].place - 1, 1, fromOneAddress) : fromOneAddress;
    for (size_t i = 0; i < guests.size(); ++i) {
        const Guest& guest = guests[i];
        if (i < most && (guest.place <= fromOneAddress || guest.silence <= patience)) continue;
        LetGo(guest);
        --taken[guest.address];
    }
}

bool Places::Look(int newcomer) {
    if (!looking.Allows(lastLook, lookingPerSecond, lookingAtOnce)) return false;
    const auto begun = std::chrono::steady_clock::now();
    ShareOut(newcomer);
    const std::chrono::duration<double> took = std::chrono::steady_clock::now() - begun;
    lastLook = std::min(took.count(), lookingAtOnce);  // or it would never look again
    hasUnseen = false;
    return true;
}

bool Places::MayStay(int newcomer) {
    const std::string address = AddressOf(newcomer);
    if (Look(newcomer)) return taken[address] <= fromOneAddress;
    if (taken[address] >= share) return false;
    ++taken[address];
    hasUnseen = true;
    return true;
}

void ExpectWords(int listener) {
    const int seconds = 10;  // then they come in all the same
    setsockopt(listener, IPPROTO_TCP, TCP_DEFER_ACCEPT, &seconds, sizeof seconds);
}

void LetAllGo(int port) {
    for (const Guest& guest : Guests()) {
        sockaddr_in own{};
        socklen_t size = sizeof own;
        getsockname(guest.file, reinterpret_cast<sockaddr*>(&own), &size);
        if (ntohs(own.sin_port) == port) LetGo(guest);
    }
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
            if (recently[guest.address].Allows(static_cast<double>(guest.said), perSecond, atOnce)) continue;
            LetGo(guest);
            const std::lock_guard guard(mutex);
            lately[guest.address] = std::chrono::steady_clock::now();
        }
    }
}

bool FloodGuard::MayEnter(int newcomer) {
    const std::lock_guard guard(mutex);
    const auto found = lately.find(AddressOf(newcomer));
    return found == lately.end() || std::chrono::steady_clock::now() - found->second > untilBack;
}

}  // namespace brawl
