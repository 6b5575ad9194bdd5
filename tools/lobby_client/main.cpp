#include <poll.h>
#include <unistd.h>

#include <cstdlib>
#include <iostream>
#include <string>

#include "game/lobby/transport/PelLobbyGRpcStub.h"
#include "tools/lobby_client/LobbyConsole.h"

using namespace std::chrono_literals;

// A lobby client for the terminal: lobby_client SERVER AID [--tls] [--verbose] [--brisk]. AID is the id of an account,
// and the environment variable LOBBY_TOKEN contains its token. With --brisk, the client makes shorter pauses between
// requests, which is too fast for a large server.
int main(int argumentCount, char** arguments) {
    const char* token = std::getenv("LOBBY_TOKEN");
    if (argumentCount < 3 || !token) {
        std::cerr << "usage: LOBBY_TOKEN=... lobby_client SERVER AID [--tls] [--verbose] [--brisk]\n";
        return 2;
    }
    bool tls = false, verbose = false;
    for (int i = 3; i < argumentCount; ++i) {
        tls |= std::string(arguments[i]) == "--tls";
        verbose |= std::string(arguments[i]) == "--verbose";
        if (std::string(arguments[i]) == "--brisk")
            brawl::Tovakit::PelLobbyGRpcStub::timing = {.pauseAfterWrite = 100ms,
                                                        .pollIntervalAfterFailure = 1000ms,
                                                        .maxReopenPause = 1000ms,
                                                        .keepAliveInterval = 2s};
    }

    brawl::LobbyConsole console(std::cout, verbose);
    console.Start(arguments[1], arguments[2], token, tls);
    std::string unreadInput;
    bool acceptsInput = true;
    while (console.Update()) {
        pollfd input{STDIN_FILENO, POLLIN, 0};
        if (poll(&input, acceptsInput ? 1 : 0, 20) <= 0 || !acceptsInput) continue;
        char bytes[4096];
        const ssize_t byteCount = read(STDIN_FILENO, bytes, sizeof bytes);
        unreadInput.append(byteCount > 0 ? std::string(bytes, byteCount) : "\nquit\n");
        for (size_t end; acceptsInput && (end = unreadInput.find('\n')) != std::string::npos;
             unreadInput.erase(0, end + 1))
            acceptsInput = console.ExecuteCommand(unreadInput.substr(0, end));
    }
}
