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

/// Accepts connections and limits their number, both in total and for each IP address. An address may have 40, because
/// all players in a house often share one. If there are too many in total, clients of the addresses with the most
/// connections are disconnected: first those that have never sent anything, then those that have been silent longest.
class ConnectionLimiter {
public:
    /// A client that has sent something within the last `activityWindow` keeps its connection when others with the same
    /// address connect.
    explicit ConnectionLimiter(std::chrono::milliseconds activityWindow = {}, size_t maxConnections = SIZE_MAX);

    /// Accepts up to 100 waiting connections and returns those that may stay. Checking all connections is slow, so it
    /// takes a tenth of the time at most. In between, new connections are only counted by address.
    std::vector<int> AcceptWaitingClients(int listener);

    /// Accepts connections until `stop` is requested, and passes each one to `handle` when its first data has
    /// arrived. If `handle` returns false, it is called again a moment later. Clients that disconnect before cost
    /// almost nothing.
    void AcceptUntilStopped(int listener, const std::stop_token& stop,
                            const std::function<bool(int connection)>& handle);

private:
    void DisconnectSurplusClients(int newConnection = -1);
    /// Calls `DisconnectSurplusClients`, or returns false if that has taken too much time lately.
    bool TryDisconnectSurplusClients(int newConnection = -1);
    bool MayStay(int newConnection);

    const std::chrono::milliseconds activityWindow;
    const size_t maxConnections;
    std::map<std::string, size_t> connectionsByAddress;
    size_t limitPerAddress = 0;            // depends on the number of all connections
    RateLimiter checkTime;                 // limits the seconds spent in DisconnectSurplusClients
    double lastCheckSeconds = 0;           // duration of the last DisconnectSurplusClients
    bool hasUncheckedConnections = false;  // some were accepted since the last DisconnectSurplusClients
};

/// Makes the system hold back new connections until the client has sent something, so that silent clients cost no time.
void DeferAccept(int listener);

/// Disconnects all clients that are connected to this port.
void DisconnectAll(int port);

/// Limits how many bytes each IP address may send while this object exists. An address that sends more loses its
/// busiest connections. This is for libraries like gRPC, which store a whole request before they check its size.
class TrafficLimiter {
public:
    TrafficLimiter(double bytesPerSecond, double burstBytes);

    /// Returns false for a second after a client with the same address was disconnected: it is probably the same
    /// client.
    bool MayConnect(int newConnection);

private:
    void CheckTraffic(const std::stop_token& stop);

    const double bytesPerSecond, burstBytes;
    std::mutex mutex;
    std::map<std::string, std::chrono::steady_clock::time_point> lastDisconnected;  // by address
    std::jthread thread;
};

}  // namespace brawl
