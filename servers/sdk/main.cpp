#include <cstdlib>
#include <exception>
#include <iostream>
#include <string>

#include "servers/StopSignal.h"
#include "servers/sdk/SdkService.h"

// sdk_service FOLDER [PORT] [open]: serves until it is told to stop; "open" lets other machines in as well.
int main(int count, char** arguments) try {
    if (count < 2 || count > 4) {
        std::cerr << "usage: sdk_service FOLDER [PORT] [open], for example servers/sdk\n";
        return 2;
    }
    const brawl::StopSignal stop;
    const brawl::SdkService service(arguments[1], count > 2 ? std::atoi(arguments[2]) : 8091,
                                    count > 3 && std::string(arguments[3]) == "open");
    std::cout << "sdk: listening on port " << service.Port();
    if (service.NetworkPort() != 0) std::cout << ", for other machines on port " << service.NetworkPort();
    std::cout << std::endl;
    stop.Wait();
    return 0;
} catch (const std::exception& problem) {
    std::cerr << "sdk: " << problem.what() << std::endl;
    return 1;
}
