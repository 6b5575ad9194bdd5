// 100 matches of four players who each tell 50 states a second, against a relay that runs as a program of its own:
// how late a message is, and what one match costs the relay. relay_bench RELAY MESSAGES [MATCHES] [SECONDS]
#include <arpa/inet.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <string>
#include <thread>

#include "servers/match/MessageTable.h"

using namespace brawl;
using Network::Bytes;
using Clock = std::chrono::steady_clock;

static int64_t Now() { return std::chrono::nanoseconds(Clock::now().time_since_epoch()).count(); }

struct Peer {
    int socket, fighter = 0;
    Bytes received;
};

static double CpuSeconds(int process) {
    std::ifstream file("/proc/" + std::to_string(process) + "/stat");
    std::string word;
    double ticks = 0;
    for (int i = 1; i <= 15 && file >> word; ++i)
        if (i >= 14) ticks += std::stod(word);
    return ticks / static_cast<double>(sysconf(_SC_CLK_TCK));
}

/// Each match uses a different address, because the relay limits the connections of an address.
static Peer Connect(int port, const MessageTable& table, int match) {
    Peer peer{socket(AF_INET, SOCK_STREAM, 0)};
    sockaddr_in own{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK + 1 + static_cast<uint32_t>(match))}};
    if (bind(peer.socket, reinterpret_cast<sockaddr*>(&own), sizeof(own))) std::perror("bind"), std::exit(1);
    sockaddr_in address{.sin_family = AF_INET, .sin_port = htons(port), .sin_addr = {htonl(INADDR_LOOPBACK)}};
    int on = 1;
    setsockopt(peer.socket, IPPROTO_TCP, TCP_NODELAY, &on, sizeof(on));
    if (connect(peer.socket, reinterpret_cast<sockaddr*>(&address), sizeof(address)))
        std::perror("connect"), std::exit(1);
    Bytes join = table.Encode("Join", 0, {{0, "match " + std::to_string(match)}, {0, "Ada"}});
    if (send(peer.socket, join.data(), join.size(), 0) < 0) std::exit(1);
    return peer;
}

/// Frames whose number is `state` carry the time of their sending in their first two values.
static void Listen(Peer& peer, const MessageTable& table, int state, std::vector<double>& delays) {
    uint8_t buffer[65536];
    ssize_t count = recv(peer.socket, buffer, sizeof(buffer), MSG_DONTWAIT);
    if (count <= 0) return;
    int64_t now = Now();
    peer.received.insert(peer.received.end(), buffer, buffer + count);
    size_t at = 0;
    while (peer.received.size() - at >= 4) {
        const uint8_t* frame = peer.received.data() + at;
        int head = frame[0] == 0 ? 3 : 4, length = frame[0] == 0 ? frame[2] : frame[2] | frame[3] << 8;
        if (peer.received.size() - at < static_cast<size_t>(head + length)) break;
        Network::Reader body{frame + head, length};
        int number = body.Read<uint16_t>(), fighter = body.Read<uint16_t>();
        if (number == table.GetMessageNumber("Welcome")) peer.fighter = fighter;
        if (number == state) {
            uint32_t sent = body.Read<uint32_t>();
            delays.push_back((static_cast<uint32_t>(now / 1000) - sent) / 1000.0);
        }
        at += static_cast<size_t>(head + length);
    }
    peer.received.erase(peer.received.begin(), peer.received.begin() + static_cast<ptrdiff_t>(at));
}

int main(int count, char** arguments) {
    if (count < 3) return std::puts("relay_bench RELAY MESSAGES [MATCHES] [SECONDS]"), 2;
    int matches = count > 3 ? std::atoi(arguments[3]) : 100, seconds = count > 4 ? std::atoi(arguments[4]) : 10;
    int out[2];
    if (pipe(out)) return 1;
    int relay = fork();
    if (relay == 0) {
        dup2(out[1], 1);
        execl(arguments[1], arguments[1], arguments[2], "127.0.0.1:0", nullptr);
        std::_Exit(1);
    }
    char line[200] = {};
    if (read(out[0], line, sizeof(line) - 1) <= 0) return 1;
    int port = std::atoi(std::string(line).substr(std::string(line).rfind(' ')).c_str());

    MessageTable table(arguments[2]);
    int state = table.GetMessageNumber("SendPlayerFightingState");
    std::vector<double> delays, ignored;
    std::vector<Peer> peers;
    std::vector<pollfd> polls;
    for (int i = 0; i < matches * 4; ++i) peers.push_back(Connect(port, table, i / 4));
    for (Peer& peer : peers) polls.push_back({peer.socket, POLLIN, 0});
    std::this_thread::sleep_for(std::chrono::milliseconds(300));
    for (Peer& peer : peers) Listen(peer, table, -1, ignored);

    // Every player speaks 50 times a second, each at a moment of its own.
    double before = CpuSeconds(relay);
    int64_t start = Now(), end = start + seconds * 1'000'000'000LL, period = 20'000'000;
    int64_t spoken = 0, all = static_cast<int64_t>(peers.size());
    while (Now() < end) {
        while ((Now() - start) * all / period > spoken) {
            Peer& peer = peers[spoken++ % all];
            auto time = static_cast<uint32_t>(Now() / 1000);
            Bytes frame = table.Encode("SendPlayerFightingState", peer.fighter, std::vector<MessageValue>(8));
            std::memcpy(frame.data() + 7, &time, sizeof(time));
            if (send(peer.socket, frame.data(), frame.size(), MSG_NOSIGNAL) < 0)
                return std::puts("a player was thrown out"), 1;
        }
        if (poll(polls.data(), polls.size(), 0) > 0)
            for (size_t i = 0; i < polls.size(); ++i)
                if (polls[i].revents) Listen(peers[i], table, state, delays);
    }
    double cost = CpuSeconds(relay) - before;
    kill(relay, SIGTERM);
    waitpid(relay, nullptr, 0);

    std::sort(delays.begin(), delays.end());
    auto share = [&](double part) {
        return delays[static_cast<size_t>(part * static_cast<double>(delays.size() - 1))];
    };
    std::printf("%zu of %lld messages heard; delay in ms: half %.2f, 99 %% %.2f, longest %.2f\n", delays.size(),
                static_cast<long long>(spoken * 3), share(0.5), share(0.99), share(1));
    std::printf("processor time for one match: %.3f %% of a core\n", 100 * cost / seconds / matches);
}
