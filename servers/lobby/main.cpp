#include <google/protobuf/stubs/logging.h>

#include <exception>
#include <iostream>

#include "servers/StopSignal.h"
#include "servers/lobby/LobbyServer.h"

// lobby_server SETTINGS [CERTIFICATE]: serves until it is told to stop; with a certificate other machines, too.
int main(int count, char** arguments) try {
    if (count < 2 || count > 3) {
        std::cerr << "usage: lobby_server SETTINGS [CERTIFICATE], for example servers/lobby/lobby.json\n";
        return 2;
    }
    const brawl::StopSignal stop;
    google::protobuf::SetLogHandler(nullptr);  // damaged requests have a line of our own in the log
    brawl::LobbySettings settings = brawl::LobbySettings::Read(arguments[1]);
    if (count > 2) {
        settings.door = arguments[2];
        settings.accounts.clear();  // everybody can read their tokens
    }
    const brawl::LobbyServer server(settings);
    std::cout << "lobby: listening on port " << server.Port();
    if (server.DoorPort() != 0) std::cout << ", for other machines on port " << server.DoorPort();
    std::cout << std::endl;
    stop.Wait();
    return 0;
} catch (const std::exception& problem) {
    std::cerr << "lobby: " << problem.what() << std::endl;
    return 1;
}
