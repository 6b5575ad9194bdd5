#include "servers/match/MatchRelay.h"

#include <arpa/inet.h>
#include <sys/epoll.h>
#include <sys/eventfd.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <cstring>
#include <iostream>
#include <random>
#include <stdexcept>

#include "engine/types/SanitizeText.h"
#include "game/netplay/wire/ConnectionOptions.h"
#include "servers/ConnectionLimiter.h"
#include "servers/ListenAddress.h"

namespace brawl {

using Network::Bytes;
using Network::Reader;
using Clock = std::chrono::steady_clock;

static constexpr auto kActivityWindow = std::chrono::seconds(10);  // a running game sends messages much more often
static constexpr size_t kMaxFrameBytes = 0x10000 + 4;
static constexpr size_t kMaxUnsentBytes = 512 * 1024;  // a client with more is far behind and is disconnected
static constexpr int kSendBufferBytes = 64 * 1024;     // buffer of the operating system, in addition to kMaxUnsentBytes
static constexpr double kMaxBytesPerSecond = 128 * 1024;  // twice as much is allowed at one moment
static constexpr auto kTimeToJoin = std::chrono::seconds(10);

struct MatchRelay::Client : Player {
    int socket = -1;
    Bytes received, unsent;
    Match* match = nullptr;
    std::string matchName, playerName;  // empty until the client asks to join a match
    Clock::time_point connectedAt = Clock::now(), lastReceived = connectedAt;
    RateLimiter receiveLimit;
    // `isLost`: the client must be disconnected. `isWaitingToSend`: the operating system's send buffer is full.
    bool isLost = false, isWaitingToSend = false;

    ~Client() override { close(socket); }
    void Send(const Bytes& message) override {
        if (isLost) return;
        unsent.insert(unsent.end(), message.begin(), message.end());
        if (unsent.size() > kMaxUnsentBytes) isLost = true;
    }
};

static void ThrowIfFailed(int result, const char* functionName) {
    if (result < 0) throw std::runtime_error(std::string(functionName) + ": " + std::strerror(errno));
}

/// Parses an IPv4 address with a port. Throws std::runtime_error if the text is invalid.
static sockaddr_in ParseAddress(const std::string& text) {
    size_t colon = text.rfind(':');
    sockaddr_in address{.sin_family = AF_INET};
    if (colon == std::string::npos || inet_pton(AF_INET, text.substr(0, colon).c_str(), &address.sin_addr) != 1)
        throw std::runtime_error("'" + text + "' isn't an address and port like 127.0.0.1:5012");
    address.sin_port = htons(static_cast<uint16_t>(ParsePort(text.substr(colon + 1))));
    return address;
}

static void SetEpollEvents(int epoll, int operation, int socket, uint32_t events) {
    epoll_event event{.events = events, .data = {.fd = socket}};
    epoll_ctl(epoll, operation, socket, &event);
}

MatchRelay::MatchRelay(const std::string& address, const std::string& messagesFile)
    : table(messagesFile), connectionLimiter(kActivityWindow) {
    sockaddr_in socketAddress = ParseAddress(address);
    ThrowIfFailed(listener = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0), "socket");
    SetListenerOptions(listener);
    if (bind(listener, reinterpret_cast<sockaddr*>(&socketAddress), sizeof(socketAddress)) != 0 ||
        listen(listener, SOMAXCONN) != 0)
        throw std::runtime_error(DescribeListenError(address, errno));
    ThrowIfFailed(epoll = epoll_create1(EPOLL_CLOEXEC), "epoll");
    ThrowIfFailed(wakeEvent = eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC), "eventfd");
    SetEpollEvents(epoll, EPOLL_CTL_ADD, listener, EPOLLIN);
    SetEpollEvents(epoll, EPOLL_CTL_ADD, wakeEvent, EPOLLIN);
}

MatchRelay::~MatchRelay() {
    for (int file : {listener, epoll, wakeEvent})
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
    [[maybe_unused]] ssize_t written = write(wakeEvent, &one, sizeof(one));
}

void MatchRelay::Run() {
    epoll_event events[256];
    while (running) {
        int count = epoll_wait(epoll, events, 256, 1000);
        for (int i = 0; i < count; ++i) {
            int socket = events[i].data.fd;
            if (socket == listener) {
                AcceptClients();
            } else if (auto client = clients.find(socket); client != clients.end()) {
                if (events[i].events & ~EPOLLOUT) ReceiveDataFrom(*client->second);
            }
        }
        DisconnectInactiveClients();
        SendUnsentData();
    }
}

void MatchRelay::AcceptClients() {
    for (int socket : connectionLimiter.AcceptWaitingClients(listener)) {
        Network::SetConnectionOptions(socket);
        setsockopt(socket, SOL_SOCKET, SO_SNDBUF, &kSendBufferBytes, sizeof(kSendBufferBytes));
        auto client = std::make_unique<Client>();
        client->socket = socket;
        clients[socket] = std::move(client);
        SetEpollEvents(epoll, EPOLL_CTL_ADD, socket, EPOLLIN);
    }
}

void MatchRelay::ReceiveDataFrom(Client& client) {
    uint8_t buffer[16384];
    ssize_t count = recv(client.socket, buffer, sizeof(buffer), 0);
    if (count < 0 && (errno == EAGAIN || errno == EINTR)) return;
    if (count > 0) client.received.insert(client.received.end(), buffer, buffer + count);
    client.lastReceived = Clock::now();
    // Disconnect clients that send too much, because the other games couldn't process all their messages in time.
    bool isValid = count > 0 && client.receiveLimit.Allow(double(count), kMaxBytesPerSecond, 2 * kMaxBytesPerSecond) &&
                   DispatchReceivedMessages(client);
    if (!isValid) Disconnect(client);  // immediately, so that the slot is free if the player reconnects
}

/// Passes all messages that have arrived completely to the client's match. Returns false if the data is invalid.
///
/// Each message begins with a byte for its kind, the same byte inverted as a check, and its length. The length has one
/// byte for kind 0, and two bytes for kind 1.
bool MatchRelay::DispatchReceivedMessages(Client& client) {
    Reader reader{client.received.data(), static_cast<int>(client.received.size())};
    int dispatchedBytes = 0;
    while (reader.Has(3) && !client.isLost) {
        int kind = reader.Read<uint8_t>(), invertedKind = reader.Read<uint8_t>();
        if (kind > 1 || kind != (invertedKind ^ 0xff)) return false;
        if (kind == 1 && !reader.Has(2)) break;
        int length = kind == 0 ? reader.Read<uint8_t>() : reader.Read<uint16_t>();
        if (!reader.Has(length)) break;
        Reader body{reader.data, reader.position + length, reader.position};
        reader.position += length;
        if (!DispatchMessage(client, body, Bytes(reader.data + dispatchedBytes, reader.data + reader.position)))
            return false;
        dispatchedBytes = reader.position;
    }
    client.received.erase(client.received.begin(), client.received.begin() + dispatchedBytes);
    return client.received.size() <= kMaxFrameBytes;
}

/// Reads the arguments of a message from a client that has no fighter yet. Returns nothing if the message is invalid.
std::optional<std::vector<MessageValue>> MatchRelay::DecodeMessageWithoutFighter(int number, Reader body) const {
    if (!body.Has(2)) return {};
    body.Read<uint16_t>();  // skip the fighter's id
    return MessageTable::Decode(*table.FindRule(number), body);
}

bool MatchRelay::DispatchMessage(Client& client, Reader messageBody, const Bytes& completeMessage) {
    if (!messageBody.Has(2)) return false;
    int number = messageBody.Read<uint16_t>();
    if (client.match)
        return number != table.GetMessageNumber("Join") &&
               client.match->ReceiveMessage(client, number, messageBody, completeMessage);
    if (number == table.GetMessageNumber("Join")) return ReceiveJoinRequest(client, messageBody);
    if (number != table.GetMessageNumber("VersionMatches") || client.playerName.empty()) return false;
    auto values = DecodeMessageWithoutFighter(number, messageBody);
    if (!values) return false;
    DisconnectEarlierConnection(static_cast<uint32_t>(values->at(0).number));
    AddClientToMatch(client);
    return true;
}

static std::string NameOrDefault(const char* defaultName, const std::string& text) {
    const std::string name = SanitizeText(text, Match::kMaxNameBytes);
    return name.empty() ? defaultName : name;
}

/// Removes surrounding spaces and converts English letters to lower case, so that players find each other even if they
/// write the name of their match differently.
static std::string NormalizeMatchName(std::string name) {
    name.erase(name.find_last_not_of(' ') + 1);
    name.erase(0, name.find_first_not_of(' '));
    for (char& letter : name)
        if (letter >= 'A' && letter <= 'Z') letter += 'a' - 'A';
    return name;
}

/// Sends the list of all messages to a client that wants to join a match. A game of the same version then sends
/// "VersionMatches" and is added to the match. Other games disconnect, and the players in the match don't notice them.
///
/// Each client may only send one request. Otherwise, it could make the relay send this long list all the time.
bool MatchRelay::ReceiveJoinRequest(Client& client, Reader body) {
    if (!client.playerName.empty()) return false;
    auto values = DecodeMessageWithoutFighter(table.GetMessageNumber("Join"), body);
    if (!values) return false;
    client.Send(table.Encode("RelaySpeaks", 0, {{0, table.ListMessageFormats()}}));
    client.matchName = NormalizeMatchName(NameOrDefault("brawl", values->at(0).text));
    client.playerName = NameOrDefault("Somebody", values->at(1).text);
    return true;
}

/// Closes the earlier connection of a returning player, if it is still open. Otherwise, it could keep the player's slot
/// for 20 seconds after a change of the network. `receivedKey` is the key from the earlier connection, or 0.
void MatchRelay::DisconnectEarlierConnection(uint32_t receivedKey) {
    auto earlier = std::find_if(clients.begin(), clients.end(),
                                [&](auto& entry) { return entry.second->returnKey == receivedKey; });
    if (receivedKey != 0 && earlier != clients.end()) Disconnect(*earlier->second);
}

void MatchRelay::AddClientToMatch(Client& client) {
    client.returnKey = std::random_device{}();
    std::unique_ptr<Match>& match = matches[client.matchName];
    if (!match) match = std::make_unique<Match>(table);
    if (!match->AddPlayer(client, client.playerName)) return SendRefusal(client, "Match is full");
    client.match = match.get();
}

/// Sends a client the reason why it can't join. The client stays connected for up to `kTimeToJoin`, so that the message
/// can arrive.
void MatchRelay::SendRefusal(Client& client, const std::string& reason) {
    client.Send(table.Encode("Refused", 0, {{0, reason}}));
}

void MatchRelay::Disconnect(Client& client) {
    if (client.match) {
        client.match->RemovePlayer(client);
        if (client.match->IsEmpty()) matches.erase(client.matchName);
    }
    clients.erase(client.socket);
}

void MatchRelay::DisconnectInactiveClients() {
    auto now = Clock::now();
    for (auto next = clients.begin(); next != clients.end();) {
        Client& client = *next++->second;
        if (!client.match && now - client.connectedAt > kTimeToJoin) client.isLost = true;
        std::optional<int> timeout = client.match ? client.match->InactivityTimeoutSeconds(client) : std::nullopt;
        if (!timeout) client.lastReceived = now;
        if (now - client.lastReceived > std::chrono::seconds(timeout.value_or(0))) client.isLost = true;
        if (client.isLost) Disconnect(client);
    }
}

void MatchRelay::SendUnsentData() {
    for (auto& [socket, client] : clients) {
        if (client->unsent.empty()) continue;
        ssize_t count = send(socket, client->unsent.data(), client->unsent.size(), MSG_NOSIGNAL);
        if (count > 0) client->unsent.erase(client->unsent.begin(), client->unsent.begin() + count);
        if (count < 0 && errno != EAGAIN && errno != EINTR) client->isLost = true;
        if (client->isWaitingToSend != !client->unsent.empty()) {
            client->isWaitingToSend = !client->isWaitingToSend;
            SetEpollEvents(epoll, EPOLL_CTL_MOD, socket, client->isWaitingToSend ? EPOLLIN | EPOLLOUT : EPOLLIN);
        }
    }
}

}  // namespace brawl
