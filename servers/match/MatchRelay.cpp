#include "servers/match/MatchRelay.h"

#include <arpa/inet.h>
#include <sys/epoll.h>
#include <sys/eventfd.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <cstring>
#include <iostream>
#include <stdexcept>

#include "game/netplay/wire/Line.h"
#include "servers/Name.h"
#include "servers/Places.h"

namespace brawl {

using Network::Bytes;
using Network::Reader;
using Clock = std::chrono::steady_clock;

static constexpr auto kSpeechless = std::chrono::seconds(10);  // a game speaks all the time
static constexpr size_t kLongestFrame = 0x10000 + 4;
static constexpr size_t kMostUnread = 512 * 1024;  // a game that is 20 seconds behind has lost the fight anyway
static constexpr int kMostOnTheWay = 64 * 1024;    // what the system keeps for a client isn't seen here
static constexpr double kMostSaid = 128 * 1024;    // bytes a second, and twice as much at once
static constexpr auto kTimeToJoin = std::chrono::seconds(10);

struct MatchRelay::Client : Player {
    int socket = -1;
    Bytes received, unsent;
    Match* match = nullptr;
    std::string matchName;
    Clock::time_point since = Clock::now(), heard = since;
    Tally said;
    bool lost = false, waits = false;

    ~Client() override { close(socket); }
    void Send(const Bytes& frame) override {
        if (lost) return;
        unsent.insert(unsent.end(), frame.begin(), frame.end());
        if (unsent.size() > kMostUnread) lost = true;
    }
};

static void Check(int result, const char* what) {
    if (result < 0) throw std::runtime_error(std::string(what) + ": " + std::strerror(errno));
}

static sockaddr_in ParseAddress(const std::string& text) {
    size_t colon = text.rfind(':');
    sockaddr_in address{.sin_family = AF_INET};
    if (colon == std::string::npos || inet_pton(AF_INET, text.substr(0, colon).c_str(), &address.sin_addr) != 1)
        throw std::runtime_error("'" + text + "' is no address like 127.0.0.1:5012");
    address.sin_port = htons(static_cast<uint16_t>(std::stoi(text.substr(colon + 1))));
    return address;
}

static void Watch(int poller, int operation, int socket, uint32_t events) {
    epoll_event event{.events = events, .data = {.fd = socket}};
    epoll_ctl(poller, operation, socket, &event);
}

MatchRelay::MatchRelay(const std::string& address, const std::string& messages) : table(messages), places(kSpeechless) {
    sockaddr_in place = ParseAddress(address);
    Check(listener = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0), "socket");
    int on = 1;
    setsockopt(listener, SOL_SOCKET, SO_REUSEADDR, &on, sizeof(on));
    ExpectWords(listener);
    Check(bind(listener, reinterpret_cast<sockaddr*>(&place), sizeof(place)), address.c_str());
    Check(listen(listener, SOMAXCONN), "listen");
    Check(poller = epoll_create1(EPOLL_CLOEXEC), "epoll");
    Check(waker = eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC), "eventfd");
    Watch(poller, EPOLL_CTL_ADD, listener, EPOLLIN);
    Watch(poller, EPOLL_CTL_ADD, waker, EPOLLIN);
}

MatchRelay::~MatchRelay() {
    for (int file : {listener, poller, waker})
        if (file >= 0) close(file);
}

int MatchRelay::Port() const {
    sockaddr_in address{};
    socklen_t size = sizeof(address);
    getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
    return ntohs(address.sin_port);
}

void MatchRelay::Stop() {
    running = false;
    uint64_t one = 1;
    [[maybe_unused]] ssize_t written = write(waker, &one, sizeof(one));
}

void MatchRelay::Run() {
    epoll_event events[256];
    while (running) {
        int count = epoll_wait(poller, events, 256, 1000);
        for (int i = 0; i < count; ++i) {
            int socket = events[i].data.fd;
            if (socket == listener) {
                Accept();
            } else if (auto client = clients.find(socket); client != clients.end()) {
                if (events[i].events & ~EPOLLOUT) Serve(*client->second);
            }
        }
        CloseLost();
        Flush();
    }
}

void MatchRelay::Accept() {
    for (int socket : places.LetIn(listener)) {
        Network::PrepareLine(socket);
        setsockopt(socket, SOL_SOCKET, SO_SNDBUF, &kMostOnTheWay, sizeof(kMostOnTheWay));
        auto client = std::make_unique<Client>();
        client->socket = socket;
        clients[socket] = std::move(client);
        Watch(poller, EPOLL_CTL_ADD, socket, EPOLLIN);
    }
}

void MatchRelay::Serve(Client& client) {
    uint8_t buffer[16384];
    ssize_t count = recv(client.socket, buffer, sizeof(buffer), 0);
    if (count < 0 && (errno == EAGAIN || errno == EINTR)) return;
    if (count > 0) client.received.insert(client.received.end(), buffer, buffer + count);
    client.heard = Clock::now();
    // Whoever floods a match would make the others fall behind.
    bool isSound = count > 0 && client.said.Allows(double(count), kMostSaid, 2 * kMostSaid) && Dispatch(client);
    if (!isSound) Close(client);  // at once: who comes back in the same moment takes their own place
}

/// Whole frames only; false when one is none.
bool MatchRelay::Dispatch(Client& client) {
    Reader reader{client.received.data(), static_cast<int>(client.received.size())};
    int done = 0;
    while (reader.Has(3) && !client.lost) {
        int kind = reader.Read<uint8_t>(), check = reader.Read<uint8_t>();
        if (kind > 1 || kind != (check ^ 0xff)) return false;
        if (kind == 1 && !reader.Has(2)) break;
        int length = kind == 0 ? reader.Read<uint8_t>() : reader.Read<uint16_t>();
        if (!reader.Has(length)) break;
        Reader body{reader.data, reader.position + length, reader.position};
        reader.position += length;
        if (!Take(client, body, Bytes(reader.data + done, reader.data + reader.position))) return false;
        done = reader.position;
    }
    client.received.erase(client.received.begin(), client.received.begin() + done);
    return client.received.size() <= kLongestFrame;
}

bool MatchRelay::Take(Client& client, Reader body, const Bytes& frame) {
    if (!body.Has(2)) return false;
    int number = body.Read<uint16_t>();
    if (client.match) return number != table.NumberOf("Join") && client.match->Receive(client, number, body, frame);
    return number == table.NumberOf("Join") && Join(client, body);
}

static std::string NameOr(const char* otherwise, const std::string& chosen) {
    const std::string name = TidyName(chosen, Match::kLongestName);
    return name.empty() ? otherwise : name;
}

/// Friends tell each other the name of their match, and write it as they like.
static std::string Plain(std::string name) {
    name.erase(name.find_last_not_of(' ') + 1);
    name.erase(0, name.find_first_not_of(' '));
    for (char& letter : name)
        if (letter >= 'A' && letter <= 'Z') letter += 'a' - 'A';
    return name;
}

bool MatchRelay::Join(Client& client, Reader body) {
    if (!body.Has(2)) return false;
    body.Read<uint16_t>();  // has no fighter yet
    auto values = MessageTable::Read(*table.Find(table.NumberOf("Join")), body);
    if (!values) return false;
    client.Send(table.Write("RelaySpeaks", 0, {{0, table.Describe()}}));
    client.matchName = Plain(NameOr("brawl", values->at(0).text));
    std::unique_ptr<Match>& match = matches[client.matchName];
    if (!match) match = std::make_unique<Match>(table);
    if (!match->Join(client, NameOr("Somebody", values->at(1).text))) {
        Refuse(client, "This match is full");
        return true;
    }
    client.match = match.get();
    return true;
}

/// Stays for the answer, and until it leaves or is too late to join.
void MatchRelay::Refuse(Client& client, const std::string& why) { client.Send(table.Write("Refused", 0, {{0, why}})); }

void MatchRelay::Close(Client& client) {
    if (client.match) {
        client.match->Leave(client);
        if (client.match->IsEmpty()) matches.erase(client.matchName);
    }
    clients.erase(client.socket);
}

void MatchRelay::CloseLost() {
    auto now = Clock::now();
    for (auto next = clients.begin(); next != clients.end();) {
        Client& client = *next++->second;
        if (!client.match && now - client.since > kTimeToJoin) client.lost = true;
        std::optional<int> silence = client.match ? client.match->LongestSilence(client) : std::nullopt;
        if (!silence) client.heard = now;
        if (now - client.heard > std::chrono::seconds(silence.value_or(0))) client.lost = true;
        if (client.lost) Close(client);
    }
}

void MatchRelay::Flush() {
    for (auto& [socket, client] : clients) {
        if (client->unsent.empty()) continue;
        ssize_t count = send(socket, client->unsent.data(), client->unsent.size(), MSG_NOSIGNAL);
        if (count > 0) client->unsent.erase(client->unsent.begin(), client->unsent.begin() + count);
        if (count < 0 && errno != EAGAIN && errno != EINTR) client->lost = true;
        if (client->waits != !client->unsent.empty()) {
            client->waits = !client->waits;
            Watch(poller, EPOLL_CTL_MOD, socket, client->waits ? EPOLLIN | EPOLLOUT : EPOLLIN);
        }
    }
}

}  // namespace brawl
