// Measures the delay of messages that go through the relay, and the processor time that the relay needs for each match:
// relay_bench RELAY_PROGRAM MESSAGES_FILE [MATCH_COUNT] [SECONDS]
//
// Starts the relay and simulates 100 matches with four players. Each player sends 50 messages per second.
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

static int64_t GetNanoseconds() { return std::chrono::nanoseconds(Clock::now().time_since_epoch()).count(); }

struct Player {
    int socket, fighterId = 0;
    Bytes received;
};

/// Returns the processor time that a process has used so far.
static double GetProcessorSeconds(int processId) {
    std::ifstream file("/proc/" + std::to_string(processId) + "/stat");
    std::string word;
    double ticks = 0;
    for (int i = 1; i <= 15 && file >> word; ++i)
        if (i >= 14) ticks += std::stod(word);  // columns 14 and 15: time in the program and in the kernel
    return ticks / static_cast<double>(sysconf(_SC_CLK_TCK));
}

/// Connects a player to the relay and joins a match. Each match uses its own local address, because the relay limits
/// the number of connections per address.
static Player ConnectPlayer(int port, const MessageTable& table, int matchNumber) {
    Player player{socket(AF_INET, SOCK_STREAM, 0)};
    sockaddr_in own{.sin_family = AF_INET,
                    .sin_addr = {htonl(INADDR_LOOPBACK + 1 + static_cast<uint32_t>(matchNumber))}};
    if (bind(player.socket, reinterpret_cast<sockaddr*>(&own), sizeof(own))) std::perror("bind"), std::exit(1);
    sockaddr_in address{.sin_family = AF_INET, .sin_port = htons(port), .sin_addr = {htonl(INADDR_LOOPBACK)}};
    int on = 1;
    setsockopt(player.socket, IPPROTO_TCP, TCP_NODELAY, &on, sizeof(on));
    if (connect(player.socket, reinterpret_cast<sockaddr*>(&address), sizeof(address)))
        std::perror("connect"), std::exit(1);
    for (const Bytes& message : {table.Encode("Join", 0, {{0, "match " + std::to_string(matchNumber)}, {0, "Ada"}}),
                                 table.Encode("VersionMatches", 0, {{0}})})
        if (send(player.socket, message.data(), message.size(), 0) < 0) std::exit(1);
    return player;
}

/// Reads the messages that a player has received. Messages with the number `timedMessage` contain the time at which
/// they were sent. The function adds the delay of each of these messages, in milliseconds, to `delays`.
static void ReceiveMessages(Player& player, const MessageTable& table, int timedMessage, std::vector<double>& delays) {
    uint8_t buffer[65536];
    ssize_t count = recv(player.socket, buffer, sizeof(buffer), MSG_DONTWAIT);
    if (count <= 0) return;
    int64_t now = GetNanoseconds();
    player.received.insert(player.received.end(), buffer, buffer + count);
    size_t position = 0;
    while (player.received.size() - position >= 4) {
        const uint8_t* frame = player.received.data() + position;
        int headerLength = frame[0] == 0 ? 3 : 4, length = frame[0] == 0 ? frame[2] : frame[2] | frame[3] << 8;
        if (player.received.size() - position < static_cast<size_t>(headerLength + length)) break;
        Network::Reader body{frame + headerLength, length};
        int number = body.Read<uint16_t>(), fighterId = body.Read<uint16_t>();
        if (number == table.GetMessageNumber("Welcome")) player.fighterId = fighterId;
        if (number == timedMessage) {
            uint32_t sentAt = body.Read<uint32_t>();
            delays.push_back((static_cast<uint32_t>(now / 1000) - sentAt) / 1000.0);
        }
        position += static_cast<size_t>(headerLength + length);
    }
    player.received.erase(player.received.begin(), player.received.begin() + static_cast<ptrdiff_t>(position));
}

int main(int count, char** arguments) {
    if (count < 3) return std::puts("usage: relay_bench RELAY_PROGRAM MESSAGES_FILE [MATCH_COUNT] [SECONDS]"), 2;
    int matchCount = count > 3 ? std::atoi(arguments[3]) : 100, seconds = count > 4 ? std::atoi(arguments[4]) : 10;
    int outputPipe[2];
    if (pipe(outputPipe)) return 1;
    int relay = fork();
    if (relay == 0) {
        dup2(outputPipe[1], 1);
        execl(arguments[1], arguments[1], arguments[2], "127.0.0.1:0", nullptr);
        std::_Exit(1);
    }
    char line[200] = {};  // for example "match relay: listening on port 40123"
    if (read(outputPipe[0], line, sizeof(line) - 1) <= 0) return 1;
    int port = std::atoi(std::string(line).substr(std::string(line).rfind(' ')).c_str());

    MessageTable table(arguments[2]);
    int timedMessage = table.GetMessageNumber("SendPlayerFightingState");
    std::vector<double> delays, ignoredDelays;
    std::vector<Player> players;
    std::vector<pollfd> polls;
    for (int i = 0; i < matchCount * 4; ++i) players.push_back(ConnectPlayer(port, table, i / 4));
    for (Player& player : players) polls.push_back({player.socket, POLLIN, 0});
    std::this_thread::sleep_for(std::chrono::milliseconds(300));
    for (Player& player : players) ReceiveMessages(player, table, -1, ignoredDelays);

    // Each player sends 50 messages per second. The players send one after another, so that the messages are spread
    // evenly over time.
    double processorSecondsAtStart = GetProcessorSeconds(relay);
    int64_t start = GetNanoseconds(), end = start + seconds * 1'000'000'000LL, period = 20'000'000;
    int64_t sentCount = 0, playerCount = static_cast<int64_t>(players.size());
    while (GetNanoseconds() < end) {
        while ((GetNanoseconds() - start) * playerCount / period > sentCount) {
            Player& player = players[sentCount++ % playerCount];
            auto time = static_cast<uint32_t>(GetNanoseconds() / 1000);
            Bytes frame = table.Encode("SendPlayerFightingState", player.fighterId, std::vector<MessageValue>(8));
            // Write the current time into the first two arguments. Before them, the message contains the header (3
            // bytes), the message number (2 bytes) and the fighter's id (2 bytes).
            std::memcpy(frame.data() + 7, &time, sizeof(time));
            if (send(player.socket, frame.data(), frame.size(), MSG_NOSIGNAL) < 0)
                return std::puts("the relay has disconnected a player"), 1;
        }
        if (poll(polls.data(), polls.size(), 0) > 0)
            for (size_t i = 0; i < polls.size(); ++i)
                if (polls[i].revents) ReceiveMessages(players[i], table, timedMessage, delays);
    }
    double processorSeconds = GetProcessorSeconds(relay) - processorSecondsAtStart;
    kill(relay, SIGTERM);
    waitpid(relay, nullptr, 0);

    std::sort(delays.begin(), delays.end());
    auto percentile = [&](double part) {
        return delays[static_cast<size_t>(part * static_cast<double>(delays.size() - 1))];
    };
    std::printf("%zu of %lld messages received; delay in ms: median %.2f, 99th percentile %.2f, maximum %.2f\n",
                delays.size(), static_cast<long long>(sentCount * 3), percentile(0.5), percentile(0.99), percentile(1));
    std::printf("processor time of the relay for one match: %.3f %% of a core\n",
                100 * processorSeconds / seconds / matchCount);
}
