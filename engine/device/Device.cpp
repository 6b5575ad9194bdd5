#include "engine/device/Device.h"

#include <SDL.h>
#include <arpa/inet.h>
#include <epoxy/gl.h>
#include <netdb.h>
#include <sys/utsname.h>
#include <unistd.h>

#include <cctype>
#include <cstdlib>
#include <fstream>
#include <thread>

#include "engine/render/Window.h"
#include "engine/scene/Application.h"

namespace brawl::engine {

/// Searches a file for the first line that begins with `begin`. Returns the rest of this line without surrounding
/// spaces, colons, equals signs and quotes.
static std::string FindLine(const char* path, std::string_view begin) {
    std::ifstream file(path);
    for (std::string line; std::getline(file, line);) {
        if (!line.starts_with(begin)) continue;
        constexpr const char* kAround = " \t:=\"";
        size_t first = line.find_first_not_of(kAround, begin.size());
        return first == std::string::npos ? "" : line.substr(first, line.find_last_not_of(kAround) + 1 - first);
    }
    return {};
}

std::string Device::get_model() {
    std::string model = FindLine("/sys/devices/virtual/dmi/id/product_name", "");
    return model.empty() ? "PC" : model;
}

std::string Device::get_system() {
    utsname kernel{};
    uname(&kernel);
    return std::string(kernel.sysname) + " " + kernel.release + " " + FindLine("/etc/os-release", "PRETTY_NAME");
}

std::string Device::get_processor() {
    std::string name = FindLine("/proc/cpuinfo", "model name");
    utsname kernel{};
    uname(&kernel);
    return name.empty() ? kernel.machine : name;
}
int Device::get_processorCount() { return static_cast<int>(std::thread::hardware_concurrency()); }
int Device::get_processorFrequency() { return std::atoi(FindLine("/proc/cpuinfo", "cpu MHz").c_str()); }

std::string Device::get_graphics() {
    const GLubyte* name = Window::get_open() ? glGetString(GL_RENDERER) : nullptr;
    return name ? reinterpret_cast<const char*>(name) : "";
}

std::string Device::get_address() {
    char name[256] = {}, text[NI_MAXHOST] = {};
    gethostname(name, sizeof(name) - 1);
    addrinfo* all = nullptr;
    if (getaddrinfo(name, nullptr, nullptr, &all) != 0) return {};
    for (const addrinfo* one = all; one && !*text; one = one->ai_next)
        if (one->ai_family == AF_INET || one->ai_family == AF_INET6)
            getnameinfo(one->ai_addr, one->ai_addrlen, text, sizeof(text), nullptr, 0, NI_NUMERICHOST);
    freeaddrinfo(all);
    return text;
}

bool Device::HasAddress(const std::string& address) {
    sockaddr_in place{.sin_family = AF_INET};
    if (inet_pton(AF_INET, address.c_str(), &place.sin_addr) != 1) return false;
    const int probe = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    const bool isOwn = bind(probe, reinterpret_cast<const sockaddr*>(&place), sizeof(place)) == 0;
    close(probe);
    return isOwn;
}

std::string Device::get_language() {
    SDL_Locale* locales = SDL_GetPreferredLocales();
    std::string language = "en";
    if (locales && locales->language) {
        language = locales->language;
        if (locales->country) language += std::string("_") + locales->country;
    }
    SDL_free(locales);
    return language;
}

bool Device::OpenPage(const std::string& url) {
    const bool isPage = url.starts_with("https://") || url.starts_with("http://");
    for (char letter : url)
        if (!std::isgraph(static_cast<unsigned char>(letter))) return false;
    return isPage && !Application::get_options().headless && SDL_OpenURL(url.c_str()) == 0;
}

bool Device::CopyText(const std::string& text) { return SDL_SetClipboardText(text.c_str()) == 0; }

}  // namespace brawl::engine
