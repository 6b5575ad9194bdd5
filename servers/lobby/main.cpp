#include <google/protobuf/stubs/logging.h>

#include <exception>
#include <iostream>

#include "servers/StopSignal.h"
#include "servers/lobby/LobbyServer.h"

// lobby_server SETTINGS: serves until it is told to stop.
int main(int count, char** arguments) try {
    if (count != 2) {
        std::cerr << "usage: lobby_server SETTINGS, for example servers/lobby/lobby.json\n";
        return 2;
    }
    const brawl::StopSignal stop;
    google::protobuf::SetLogHandler(nullptr);  // damaged requests have a line of our own in the log
    const brawl::LobbyServer server(brawl::LobbySettings::Read(arguments[1]));
    std::cout << "lobby: listening on port " << server.Port() << std::endl;
    stop.Wait();
    return 0;
} catch (const std::exception& problem) {
    std::cerr << "lobby: " << problem.what() << std::endl;
    return 1;
}
