#pragma once

#include <grpcpp/server_builder.h>

#include <memory>
#include <string>
#include <thread>

#include "servers/Places.h"

namespace brawl {

/// A port by which clients come to the lobby. Left to itself, gRPC closes a port for good once the program has no files
/// left, and lets one machine use them up.
class LobbyDoor {
public:
    using Lobby = grpc::experimental::ExternalConnectionAcceptor;

    /// "127.0.0.1:5011"; port 0 takes a free one. Throws std::runtime_error when it can't be used.
    LobbyDoor(const std::string& address, std::unique_ptr<Lobby> lobby, FloodGuard& floods);
    ~LobbyDoor();
    LobbyDoor(const LobbyDoor&) = delete;
    LobbyDoor& operator=(const LobbyDoor&) = delete;

    int Port() const;

private:
    bool Receive(int guest);

    std::unique_ptr<Lobby> lobby;
    FloodGuard& floods;
    int listener = -1;
    std::jthread thread;
};

}  // namespace brawl
