#include <google/protobuf/stubs/logging.h>

#include <csignal>
#include <exception>
#include <iostream>

#include "servers/lobby/LobbyServer.h"

// lobby_server SETTINGS: serves until it is told to stop.
int main(int count, char** arguments) try {
    if (count != 2) {
        std::cerr << "usage: lobby_server SETTINGS, for example servers/lobby/lobby.json\n";
        return 2;
    }
    // Blocked before any thread starts, so that only the wait below receives them.
    sigset_t stop;
    sigemptyset(&stop);
    sigaddset(&stop, SIGINT);
    sigaddset(&stop, SIGTERM);
    pthread_sigmask(SIG_BLOCK, &stop, nullptr);

    google::protobuf::SetLogHandler(nullptr);  // damaged requests have a line of our own in the log
    const brawl::LobbyServer server(brawl::LobbySettings::Read(arguments[1]));
    std::cout << "lobby: listening on port " << server.Port() << std::endl;
    int signal = 0;
    sigwait(&stop, &signal);
    return 0;
} catch (const std::exception& problem) {
    std::cerr << "lobby: " << problem.what() << std::endl;
    return 1;
}
