#include <cstdlib>
#include <exception>
#include <iostream>

#include "servers/StopSignal.h"
#include "servers/sdk/SdkService.h"

// sdk_service FOLDER [PORT]: serves until it is told to stop.
int main(int count, char** arguments) try {
    if (count < 2 || count > 3) {
        std::cerr << "usage: sdk_service FOLDER [PORT], for example servers/sdk\n";
        return 2;
    }
    const brawl::StopSignal stop;
    const brawl::SdkService service(arguments[1], count == 3 ? std::atoi(arguments[2]) : 8091);
    std::cout << "sdk: listening on port " << service.Port() << std::endl;
    stop.Wait();
    return 0;
} catch (const std::exception& problem) {
    std::cerr << "sdk: " << problem.what() << std::endl;
    return 1;
}
