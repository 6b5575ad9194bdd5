/*
 * Collects facts about the computer from Linux system files, system calls, SDL and OpenGL, and
 * offers a few desktop functions. Nothing is cached, so each call asks the system again.
 * LookUpAddress splits its work: a detached thread waits for the name server, while a routine
 * polls for the result and hands it to the callback.
 */
#include "engine/device/Device.h"

#include <SDL.h>
#include <arpa/inet.h>
#include <epoxy/gl.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <netdb.h>
#include <sys/utsname.h>
#include <unistd.h>

#include <cctype>
#include <chrono>
#include <cstdlib>
#include <fstream>
#include <future>
#include <thread>
#include <utility>

#include "engine/render/Window.h"
#include "engine/scene/Application.h"
#include "engine/scene/Routines.h"

namespace brawl::engine {

/// Searches a file for the first line that begins with `beginning`. Returns the rest of this line without surrounding
/// spaces, colons, equals signs and quotes.
static std::string FindLineInFile(const char* fileName, std::string_view beginning) {
    // If the file can't be opened, the loop ends at once and the result is empty.
    std::ifstream file(fileName);
    for (std::string line; std::getline(file, line);) {
        if (!line.starts_with(beginning)) continue;
        constexpr const char* kIgnoredCharacters = " \t:=\"";
        // For the beginning "cpu MHz", the line "cpu MHz : 2400.000" gives "2400.000". Only the
        // ends are trimmed, so spaces inside the value stay.
        size_t first = line.find_first_not_of(kIgnoredCharacters, beginning.size());
        return first == std::string::npos ? ""
                                          : line.substr(first, line.find_last_not_of(kIgnoredCharacters) + 1 - first);
    }
    return {};
}

std::string Device::get_model() {
    // Every line begins with the empty string, so this returns the first line of the file.
    std::string model = FindLineInFile("/sys/devices/virtual/dmi/id/product_name", "");
    return model.empty() ? "PC" : model;
}

std::string Device::get_system() {
    utsname kernel{};
    uname(&kernel);
    return std::string(kernel.sysname) + " " + kernel.release + " " + FindLineInFile("/etc/os-release", "PRETTY_NAME");
}

std::string Device::get_processor() {
    std::string name = FindLineInFile("/proc/cpuinfo", "model name");
    utsname kernel{};
    uname(&kernel);
    // Some processors, such as many ARM ones, have no "model name" line. The architecture, for
    // example "aarch64", replaces it.
    return name.empty() ? kernel.machine : name;
}
int Device::get_processorCount() { return static_cast<int>(std::thread::hardware_concurrency()); }
// atoi stops at the decimal point, so "2400.137" becomes 2400, and an empty string becomes 0.
int Device::get_processorFrequency() { return std::atoi(FindLineInFile("/proc/cpuinfo", "cpu MHz").c_str()); }

std::string Device::get_graphics() {
    // glGetString needs an OpenGL context, so it is only called while a window is open.
    const GLubyte* name = Window::get_isOpen() ? glGetString(GL_RENDERER) : nullptr;
    return name ? reinterpret_cast<const char*>(name) : "";
}

std::string Device::get_address() {
    ifaddrs* addresses = nullptr;
    if (getifaddrs(&addresses) != 0) return {};
    char text[INET_ADDRSTRLEN] = {};
    // Ends as soon as `text` is filled, so the first match wins. Interfaces without an address
    // have a null `ifa_addr`. NI_NUMERICHOST asks for the digits instead of a host name.
    for (const ifaddrs* address = addresses; address && !*text; address = address->ifa_next)
        if (address->ifa_addr && address->ifa_addr->sa_family == AF_INET && !(address->ifa_flags & IFF_LOOPBACK))
            getnameinfo(address->ifa_addr, sizeof(sockaddr_in), text, sizeof(text), nullptr, 0, NI_NUMERICHOST);
    freeifaddrs(addresses);
    return text;
}

bool Device::IsOwnAddress(const std::string& ipAddress) {
    // The port stays 0, which lets the system choose a free one. So a port that is already in use
    // can't make bind fail.
    sockaddr_in socketAddress{.sin_family = AF_INET};
    if (inet_pton(AF_INET, ipAddress.c_str(), &socketAddress.sin_addr) != 1) return false;
    const int testSocket = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    // A socket can only be bound to an address of this computer.
    const bool isOwn = bind(testSocket, reinterpret_cast<const sockaddr*>(&socketAddress), sizeof(socketAddress)) == 0;
    close(testSocket);
    return isOwn;
}

/// Returns the IPv4 address of a computer, or an empty string if the system can't find it. This can take some seconds.
static std::string WaitForAddress(const std::string& computerName) {
    // Only IPv4 is requested, because the buffer below has just enough space for such an address.
    const addrinfo wanted{.ai_family = AF_INET, .ai_socktype = SOCK_STREAM};
    addrinfo* found = nullptr;
    if (getaddrinfo(computerName.c_str(), nullptr, &wanted, &found) != 0) return {};
    char text[INET_ADDRSTRLEN] = {};
    getnameinfo(found->ai_addr, found->ai_addrlen, text, sizeof(text), nullptr, 0, NI_NUMERICHOST);
    freeaddrinfo(found);
    return text;
}

// Checks once per frame without blocking, so `done` runs in the routine and not on the search
// thread. The parameters are values, because the coroutine outlives the call that started it.
static Routine CallWhenFound(std::future<std::string> address, Callback<std::string> done) {
    while (address.wait_for(std::chrono::seconds(0)) != std::future_status::ready) co_await NextFrame{};
    done(address.get());
}

void Device::LookUpAddress(const std::string& computerName, Callback<std::string> done) {
    // Copies the name, because the caller's string may be gone before the thread has finished.
    std::packaged_task<std::string()> search([computerName] { return WaitForAddress(computerName); });
    // The future must be taken before `search` is moved into the thread.
    Routines::Start(CallWhenFound(search.get_future(), std::move(done)), {});
    std::thread(std::move(search)).detach();  // so that the game can end while a name server doesn't answer
}

std::string Device::get_language() {
    SDL_Locale* locales = SDL_GetPreferredLocales();
    std::string language = "en";
    if (locales && locales->language) {
        language = locales->language;
        if (locales->country) language += std::string("_") + locales->country;
    }
    // SDL allocates the whole list as one block, so a single call frees it, and `language` must be
    // copied before.
    SDL_free(locales);
    return language;
}

bool Device::OpenWebPage(const std::string& url) {
    const bool isWebAddress = url.starts_with("https://") || url.starts_with("http://");
    // isgraph is undefined for negative values, which the bytes of non-ASCII characters can have
    // without the cast.
    for (char character : url)
        if (!std::isgraph(static_cast<unsigned char>(character))) return false;
    return isWebAddress && !Application::get_options().headless && SDL_OpenURL(url.c_str()) == 0;
}

bool Device::CopyToClipboard(const std::string& text) { return SDL_SetClipboardText(text.c_str()) == 0; }

}  // namespace brawl::engine
