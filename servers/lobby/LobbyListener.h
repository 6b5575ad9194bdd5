#pragma once

#include <grpcpp/server_builder.h>

#include <memory>
#include <string>
#include <thread>

#include "servers/ConnectionLimiter.h"

namespace brawl {

/// Accepts connections on one port and passes them to gRPC. gRPC's own listener isn't used for two reasons: it doesn't
/// limit the connections of an address, and it stops for ever when the process has too many open files.
class LobbyListener {
public:
    using Acceptor = grpc::experimental::ExternalConnectionAcceptor;

    /// `address` is for example "127.0.0.1:5011". Port 0 selects a free port. Throws std::runtime_error if the address
    /// can't be used.
    LobbyListener(const std::string& address, std::unique_ptr<Acceptor> acceptor, TrafficLimiter& trafficLimiter);
    ~LobbyListener();
    LobbyListener(const LobbyListener&) = delete;
    LobbyListener& operator=(const LobbyListener&) = delete;

    int Port() const;

private:
    bool PassToGrpc(int connection);

    std::unique_ptr<Acceptor> acceptor;
    TrafficLimiter& trafficLimiter;
    int listener = -1;
    std::jthread thread;
};

}  // namespace brawl
