/*
 * Runs the match relay on the given or default address until a signal stops it. Wrong usage ends
 * with exit code 2, an exception with 1.
 */
#include <csignal>
#include <exception>
#include <iostream>

#include "servers/match/MatchRelay.h"

static brawl::MatchRelay* running = nullptr;

// Usage: match_relay MESSAGES [ADDRESS:PORT]. Runs until Ctrl+C or SIGTERM.
int main(int count, char** arguments) try {
    if (count < 2 || count > 3) {
        std::cerr << "usage: match_relay content/scripts/online/messages.lua [127.0.0.1:5012]\n";
        return 2;
    }
    brawl::MatchRelay relay(count > 2 ? arguments[2] : "127.0.0.1:5012", arguments[1]);
    running = &relay;
    // A lambda can be a signal handler only if it captures nothing, so it reaches the relay
    // through `running`, which must be set before this line.
    for (int signal : {SIGINT, SIGTERM}) std::signal(signal, [](int) { running->Stop(); });
    std::cout << "match relay: listening on port " << relay.Port() << std::endl;
    relay.Run();
    return 0;
} catch (const std::exception& problem) {
    std::cerr << "match relay: " << problem.what() << std::endl;
    return 1;
}
