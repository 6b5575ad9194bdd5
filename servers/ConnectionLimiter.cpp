#include "servers/ConnectionLimiter.h"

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

constexpr rlim_t kMaxFiles = 2000;  // limits the memory: the lobby needs about 130 KB for each client
constexpr size_t kMaxPerAddress = 40;
constexpr int kMaxAcceptedAtOnce = 100;             // so that existing connections don't wait for long
constexpr int kEstablished = 1, kCloseWait = 8;     // TCP states; CLOSE_WAIT: the client can only receive
constexpr std::chrono::hours kNeverSentPenalty{1};  // added to the silence of clients that have never sent anything
constexpr std::chrono::milliseconds kTrafficInterval{50};  // between checks; short, so that the data fits into memory
constexpr std::chrono::seconds kBlockTime{1};  // how long an address stays blocked after it has sent too much
constexpr double kCheckTimeShare = 0.1, kMaxCheckSeconds = 0.05;  // limit the time for DisconnectSurplusClients

struct Connection {
    int file;  // file descriptor of the socket
    std::string address;
    std::chrono::milliseconds silence;
    uint64_t receivedBytes;
    size_t rank = 0;  // 1 = the most recently active connection of its address
};

/// Returns the client's IP address as raw bytes.
std::string AddressOf(int connection) {
    sockaddr_storage peer{};
    socklen_t size = sizeof peer;
    getpeername(connection, reinterpret_cast<sockaddr*>(&peer), &size);
    const auto& ipv4 = reinterpret_cast<const sockaddr_in&>(peer);
    const auto& ipv6 = reinterpret_cast<const sockaddr_in6&>(peer);
    return peer.ss_family == AF_INET6 ? std::string(reinterpret_cast<const char*>(&ipv6.sin6_addr), sizeof(in6_addr))
                                      : std::string(reinterpret_cast<const char*>(&ipv4.sin_addr), sizeof(in_addr));
}

/// Sets the limit of open files to `kMaxFiles`, or to the highest value that the system allows, and returns it. Each
/// connection is an open file, so the usual limit of 1,024 is too low. A very high limit would slow down
/// `ListConnections`, which checks all possible file descriptors.
size_t MaxOpenFiles() {
    static const size_t limit = [] {
        rlimit files{};
        getrlimit(RLIMIT_NOFILE, &files);
        files.rlim_cur = std::min(files.rlim_max, kMaxFiles);
        setrlimit(RLIMIT_NOFILE, &files);
        return files.rlim_cur;
    }();
    return limit;
}

/// Returns the maximum number of clients: three quarters of the limit of open files. The others are for the server
/// itself and for connections that are being opened or closed.
size_t MaxConnections() { return MaxOpenFiles() * 3 / 4; }

/// Returns the connections to all clients. Checks every open file of the process, because libraries such as gRPC manage
/// some connections themselves.
std::vector<Connection> ListConnections() {
    std::vector<pollfd> files(MaxOpenFiles());
    for (size_t i = 0; i < files.size(); ++i) files[i].fd = static_cast<int>(i);
    poll(files.data(), files.size(), 0);  // returns immediately; marks closed files with POLLNVAL
    std::vector<Connection> connections;
    for (const auto& [file, events, result] : files) {
        if (result & POLLNVAL) continue;
        tcp_info state{};
        socklen_t size = sizeof state;
        if (getsockopt(file, IPPROTO_TCP, TCP_INFO, &state, &size) == 0 &&
            (state.tcpi_state == kEstablished || state.tcpi_state == kCloseWait))
            connections.push_back({file, AddressOf(file), std::chrono::milliseconds(state.tcpi_last_data_recv),
                                   state.tcpi_bytes_received});
    }
    return connections;
}

/// Disconnects a client. Does nothing if the file descriptor now belongs to a client with another
/// address.
void Disconnect(const Connection& connection) {
    if (AddressOf(connection.file) == connection.address) shutdown(connection.file, SHUT_RDWR);
}

}  // namespace

ConnectionLimiter::ConnectionLimiter(std::chrono::milliseconds activityWindow, size_t maxConnections)
    : activityWindow(activityWindow), maxConnections(std::min(maxConnections, MaxConnections())) {}

std::vector<int> ConnectionLimiter::AcceptWaitingClients(int listener) {
    std::vector<int> connections;
    for (int i = 0; i < kMaxAcceptedAtOnce; ++i) {
        const int connection = accept4(listener, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC);
        if (connection < 0) {
            if (errno == EAGAIN) break;
            DisconnectSurplusClients();  // too many files are open
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
            break;
        }
        if (TryAddConnection(connection))
            connections.push_back(connection);
        else
            close(connection);
    }
    return connections;
}

void ConnectionLimiter::AcceptUntilStopped(int listener, const std::stop_token& stop,
                                           const std::function<bool(int connection)>& handler) {
    std::vector<pollfd> waiting;
    while (!stop.stop_requested()) {
        pollfd listening{.fd = listener, .events = POLLIN, .revents = 0};
        poll(&listening, 1, waiting.empty() && !hasUncheckedConnections ? -1 : 10);
        for (const int connection : AcceptWaitingClients(listener))
            waiting.push_back({.fd = connection, .events = POLLIN | POLLRDHUP, .revents = 0});
        // Check the limits even if no further client connects. Otherwise, surplus clients would stay connected.
        if (hasUncheckedConnections) DisconnectSurplusClientsIfTimeAllows();
        poll(waiting.data(), waiting.size(), 0);
        std::erase_if(waiting, [&](const pollfd& connection) {
            if (connection.revents == 0) return false;
            if (connection.revents == POLLIN) return handler(connection.fd);
            close(connection.fd);
            return true;
        });
    }
    for (const pollfd& connection : waiting) close(connection.fd);
}

void ConnectionLimiter::DisconnectSurplusClients(int newConnection) {
    std::vector<Connection> connections = ListConnections();
    // A client that has never sent anything counts as silent for a long time, unless it has just connected.
    for (Connection& connection : connections)
        if (connection.receivedBytes == 0 && connection.file != newConnection) connection.silence += kNeverSentPenalty;
    std::ranges::sort(connections, {}, &Connection::silence);
    connectionsByAddress.clear();
    for (Connection& connection : connections) connection.rank = ++connectionsByAddress[connection.address];
    std::ranges::stable_sort(connections, {}, &Connection::rank);
    limitPerAddress = connections.size() > maxConnections
                          ? std::clamp<size_t>(connections[maxConnections].rank - 1, 1, kMaxPerAddress)
                          : kMaxPerAddress;
    for (size_t i = 0; i < connections.size(); ++i) {
        const Connection& connection = connections[i];
        if (i < maxConnections && (connection.rank <= kMaxPerAddress || connection.silence <= activityWindow)) continue;
        Disconnect(connection);
        --connectionsByAddress[connection.address];
    }
}

bool ConnectionLimiter::DisconnectSurplusClientsIfTimeAllows(int newConnection) {
    if (!checkTime.Allow(lastCheckSeconds, kCheckTimeShare, kMaxCheckSeconds)) return false;
    const auto begun = std::chrono::steady_clock::now();
    DisconnectSurplusClients(newConnection);
    const std::chrono::duration<double> took = std::chrono::steady_clock::now() - begun;
    lastCheckSeconds = std::min(took.count(), kMaxCheckSeconds);  // `Allow` would always refuse a larger amount
    hasUncheckedConnections = false;
    return true;
}

bool ConnectionLimiter::TryAddConnection(int newConnection) {
    const std::string address = AddressOf(newConnection);
    if (DisconnectSurplusClientsIfTimeAllows(newConnection)) return connectionsByAddress[address] <= kMaxPerAddress;
    if (connectionsByAddress[address] >= limitPerAddress) return false;
    ++connectionsByAddress[address];
    hasUncheckedConnections = true;
    return true;
}

void SetListenerOptions(int listener) {
    auto set = [listener](int level, int option, int value) {
        setsockopt(listener, level, option, &value, sizeof value);
    };
    set(SOL_SOCKET, SO_REUSEADDR, 1);
    // Linux rounds this up to 15 seconds. Then the server gets the connection even if the client has sent nothing.
    set(IPPROTO_TCP, TCP_DEFER_ACCEPT, 10);
    set(IPPROTO_TCP, TCP_MAXSEG, 1200);  // bytes of data; with the headers, a packet has 1,240 bytes
}

void DisconnectAllClients(int port) {
    for (const Connection& connection : ListConnections()) {
        sockaddr_in own{};
        socklen_t size = sizeof own;
        getsockname(connection.file, reinterpret_cast<sockaddr*>(&own), &size);
        if (ntohs(own.sin_port) == port) Disconnect(connection);
    }
}

TrafficLimiter::TrafficLimiter(double bytesPerSecond, double burstBytes)
    : bytesPerSecond(bytesPerSecond),
      burstBytes(burstBytes),
      thread([this](const std::stop_token& stop) { LimitTrafficUntilStopped(stop); }) {}

void TrafficLimiter::LimitTrafficUntilStopped(const std::stop_token& stop) {
    std::map<int, uint64_t> previousBytes;        // received until the last check, by file descriptor
    std::map<std::string, RateLimiter> limiters;  // by address
    for (; !stop.stop_requested(); std::this_thread::sleep_for(kTrafficInterval)) {
        std::vector<Connection> connections = ListConnections();
        for (Connection& connection : connections) {
            const uint64_t previous = std::exchange(previousBytes[connection.file], connection.receivedBytes);
            // Subtract the bytes that were counted in the last check. If a connection has received fewer bytes than
            // that, it is new and has the file descriptor of a closed connection.
            if (previous <= connection.receivedBytes) connection.receivedBytes -= previous;
        }
        // Count the connections with little data first, so that one busy connection doesn't use up the limit of its
        // address.
        std::ranges::sort(connections, {}, &Connection::receivedBytes);
        for (const Connection& connection : connections) {
            if (limiters[connection.address].Allow(static_cast<double>(connection.receivedBytes), bytesPerSecond,
                                                   burstBytes))
                continue;
            Disconnect(connection);
            const std::lock_guard guard(mutex);
            lastDisconnected[connection.address] = std::chrono::steady_clock::now();
        }
    }
}

bool TrafficLimiter::MayConnect(int newConnection) {
    const std::lock_guard guard(mutex);
    const auto found = lastDisconnected.find(AddressOf(newConnection));
    return found == lastDisconnected.end() || std::chrono::steady_clock::now() - found->second > kBlockTime;
}

}  // namespace brawl
