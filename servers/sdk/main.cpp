#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <exception>
#include <iostream>
#include <string>
#include <vector>

#include "servers/ListenAddress.h"
#include "servers/StopSignal.h"
#include "servers/sdk/SdkService.h"

namespace {

constexpr const char* kUsage =
    "sdk_service FOLDER [PORT] [open]        runs the service; with \"open\", other computers can connect\n"
    "sdk_service FOLDER block ACCOUNT        signs a player out and refuses them; \"unblock\" allows them again\n"
    "sdk_service FOLDER give LOST CURRENT    gives the account LOST back to the player who now uses CURRENT\n"
    "FOLDER contains sdk.json, for example servers/sdk. The last two commands also work while the service runs.\n";

/// Runs the command "block", "unblock" or "give". Returns false if the arguments contain no such command.
bool RunAccountCommand(const std::vector<std::string>& arguments) {
    const std::string command = arguments.size() > 2 ? arguments[1] : "";
    if (arguments.size() == 3 && (command == "block" || command == "unblock")) {
        brawl::Accounts(arguments[0]).SetBlocked(arguments[2], command == "block");
        std::cout << "sdk: " << command << "ed the account " << arguments[2] << std::endl;
    } else if (arguments.size() == 4 && command == "give") {
        brawl::Accounts(arguments[0]).RestoreAccount(arguments[2], arguments[3]);
        std::cout << "sdk: gave the account " << arguments[2] << " to the player of " << arguments[3] << std::endl;
    } else {
        return false;
    }
    return true;
}

}  // namespace

int main(int count, char** argumentTexts) try {
    const std::vector<std::string> arguments(argumentTexts + 1, argumentTexts + count);
    // Lock the folder until its files exist, because another service may start at the same moment and create them.
    const int folderLock = arguments.empty() ? -1 : open(arguments[0].c_str(), O_RDONLY | O_CLOEXEC);
    flock(folderLock, LOCK_EX);
    if (RunAccountCommand(arguments)) return 0;
    const bool allowNetwork = arguments.size() > 2;
    if (arguments.empty() || arguments.size() > 3 || (allowNetwork && arguments[2] != "open")) {
        std::cerr << kUsage;
        return 2;
    }
    int port = 8091;
    try {
        if (arguments.size() > 1) port = brawl::ParsePort(arguments[1]);
    } catch (const std::runtime_error& problem) {
        std::cerr << "sdk: " << problem.what() << "\n\n" << kUsage;
        return 2;
    }
    const brawl::StopSignal stop;
    const brawl::SdkService service(arguments[0], port, allowNetwork);
    close(folderLock);
    std::cout << "sdk: listening on port " << service.Port();
    if (service.NetworkPort() != 0) std::cout << ", for other computers on port " << service.NetworkPort();
    std::cout << std::endl;
    stop.Wait();
    return 0;
} catch (const std::exception& problem) {
    std::cerr << "sdk: " << problem.what() << std::endl;
    return 1;
}
