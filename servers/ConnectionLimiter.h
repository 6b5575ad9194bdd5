#pragma once
#include <chrono>
#include <cstdint>
#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

#include "servers/RateLimiter.h"

namespace brawl {

/// Accepts connections and limits their number. Each IP address may have 40 connections, because all players in a house
/// often share one address. If there are too many connections in total, this class disconnects clients of the addresses
/// with the most connections: first those that have never sent anything, then those that have been silent longest.
class ConnectionLimiter {
public:
    /// If an address has too many connections, new clients replace silent ones. A client is silent if it has sent
    /// nothing for longer than `activityWindow`.
    explicit ConnectionLimiter(std::chrono::milliseconds activityWindow = {}, size_t maxConnections = SIZE_MAX);

    /// Accepts up to 100 waiting connections, closes those that exceed the limits, and returns the others.
    std::vector<int> AcceptWaitingClients(int listener);

    /// Accepts connections until `stop` is requested. The caller must then also call shutdown(listener), because this
    /// function may be waiting for a client.
    ///
    /// Passes each connection to `handler` when its first data has arrived, because some clients connect and never send
    /// anything. If `handler` returns false, it is called again for this connection a few milliseconds later.
    void AcceptUntilStopped(int listener, const std::stop_token& stop,
                            const std::function<bool(int connection)>& handler);

private:
    void DisconnectSurplusClients(int newConnection = -1);
    /// Calls `DisconnectSurplusClients`, but not if these calls have recently taken more than a tenth of the time.
    /// Returns whether it was called.
    bool DisconnectSurplusClientsIfTimeAllows(int newConnection = -1);
    /// Counts a new connection. Returns false if its address has too many.
    bool TryAddConnection(int newConnection);

    const std::chrono::milliseconds activityWindow;
    const size_t maxConnections;
    std::map<std::string, size_t> connectionsByAddress;
    size_t limitPerAddress = 0;            // connections of each address; low if there are many in total
    RateLimiter checkTime;                 // limits the time spent in DisconnectSurplusClients
    double lastCheckSeconds = 0;           // duration of the last DisconnectSurplusClients
    bool hasUncheckedConnections = false;  // connections were accepted since the last DisconnectSurplusClients
};

/// Sets the options that the listeners of all servers need. Call this function before `bind`.
///
/// - A restarted server can use its port again immediately.
/// - The operating system holds back clients that send nothing, for about 15 seconds. They cost the server no time.
/// - All packets fit through every VPN. Larger ones can disappear on the way without an error.
void SetListenerOptions(int listener);

void DisconnectAllClients(int port);

/// Limits how many bytes per second each IP address may send. If an address sends more, its busiest connections are
/// closed. This protects libraries such as gRPC, which store a whole request before they check its size.
class TrafficLimiter {
public:
    TrafficLimiter(double bytesPerSecond, double burstBytes);

    /// Returns false if a client with the same address was disconnected within the last second because it sent too
    /// much. The new connection is probably from the same client.
    bool MayConnect(int newConnection);

private:
    void LimitTrafficUntilStopped(const std::stop_token& stop);

    const double bytesPerSecond, burstBytes;
    std::mutex mutex;
    std::map<std::string, std::chrono::steady_clock::time_point> lastDisconnected;  // by address
    std::jthread thread;
};

}  // namespace brawl
