#include <google/protobuf/stubs/logging.h>

#include <exception>
#include <iostream>

#include "servers/StopSignal.h"
#include "servers/lobby/LobbyServer.h"

// Usage: lobby_server SETTINGS [CERTIFICATE]. Runs until Ctrl+C or SIGTERM. With a certificate, other computers can
// connect, too.
int main(int count, char** arguments) try {
    if (count < 2 || count > 3) {
        std::cerr << "usage: lobby_server SETTINGS [CERTIFICATE], for example servers/lobby/lobby.json\n";
        return 2;
    }
    const brawl::StopSignal stop;
    google::protobuf::SetLogHandler(nullptr);  // the lobby itself logs invalid requests
    brawl::LobbySettings settings = brawl::LobbySettings::Read(arguments[1]);
    if (count > 2) {
        settings.networkCertificate = arguments[2];
        settings.accounts.clear();  // everybody can read their tokens in the settings file
    }
    const brawl::LobbyServer server(settings);
    std::cout << "lobby: listening on port " << server.Port();
    if (server.NetworkPort() != 0) std::cout << ", for other computers on port " << server.NetworkPort();
    std::cout << std::endl;
    stop.Wait();
    return 0;
} catch (const std::exception& problem) {
    std::cerr << "lobby: " << problem.what() << std::endl;
    return 1;
}
