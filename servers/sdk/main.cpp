#include <cstdlib>
#include <exception>
#include <iostream>
#include <string>
#include <vector>

#include "servers/StopSignal.h"
#include "servers/sdk/SdkService.h"

namespace {

constexpr const char* usage =
    "sdk_service FOLDER [PORT] [open]        serves until it is told to stop; \"open\" lets other machines in\n"
    "sdk_service FOLDER block ACCOUNT        refuses somebody; \"unblock\" ends that\n"
    "sdk_service FOLDER give FORMER PRESENT  gives the former account to whoever plays with the present one\n"
    "FOLDER is servers/sdk, for example. The last two work while the service runs, too.\n";

/// Does what whoever runs the service wants with an account; false when they want something else.
bool ChangeAccount(const std::vector<std::string>& words) {
    const std::string what = words.size() > 2 ? words[1] : "";
    if (words.size() == 3 && (what == "block" || what == "unblock"))
        brawl::Accounts(words[0]).SetBlocked(words[2], what == "block");
    else if (words.size() == 4 && what == "give")
        brawl::Accounts(words[0]).GiveBack(words[2], words[3]);
    else
        return false;
    std::cout << "sdk: done" << std::endl;
    return true;
}

}  // namespace

int main(int count, char** arguments) try {
    const std::vector<std::string> words(arguments + 1, arguments + count);
    if (ChangeAccount(words)) return 0;
    const int port = words.size() > 1 ? std::atoi(words[1].c_str()) : 8091;
    const bool isOpen = words.size() > 2;
    if (words.empty() || words.size() > 3 || (port == 0 && words[1] != "0") || (isOpen && words[2] != "open")) {
        std::cerr << usage;
        return 2;
    }
    const brawl::StopSignal stop;
    const brawl::SdkService service(words[0], port, isOpen);
    std::cout << "sdk: listening on port " << service.Port();
    if (service.NetworkPort() != 0) std::cout << ", for other machines on port " << service.NetworkPort();
    std::cout << std::endl;
    stop.Wait();
    return 0;
} catch (const std::exception& problem) {
    std::cerr << "sdk: " << problem.what() << std::endl;
    return 1;
}
