/*
 * Starts a map server from the command line and keeps it alive until a stop signal; leaving `main`
 * closes its listeners, then releases the folder lock.
 */
#include <exception>
#include <iostream>

#include "servers/ListenAddress.h"
#include "servers/StopSignal.h"
#include "servers/maps/MapStore.h"

// Usage: map_store [FOLDER] [PORT] [ADDRESS] [CERTIFICATE]. Runs until Ctrl+C or SIGTERM.
int main(int count, char** arguments) try {
    // Without the check for '-', an argument such as "--help" would create a folder with that
    // name.
    if (count > 5 || (count > 1 && arguments[1][0] == '-')) {
        std::cerr << "usage: map_store [FOLDER] [PORT] [ADDRESS] [CERTIFICATE]\n"
                     "Default: map_store maps 8090 127.0.0.1\n";
        return 2;
    }
    const brawl::StopSignal stop;
    const brawl::MapStore store(count > 1 ? arguments[1] : "maps", count > 2 ? brawl::ParsePort(arguments[2]) : 8090,
                                count > 3 ? arguments[3] : "127.0.0.1", count > 4 ? arguments[4] : "");
    // With port 0, this shows the port that was actually selected.
    std::cout << "maps: listening on " << store.Url("/maps") << std::endl;
    stop.Wait();
    return 0;
} catch (const std::exception& problem) {
    std::cerr << "maps: " << problem.what() << std::endl;
    return 1;
}
