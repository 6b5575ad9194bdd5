#pragma once
#include <cerrno>
#include <charconv>
#include <cstring>
#include <stdexcept>
#include <string>

namespace brawl {

/// Converts the text of a port to a number. Port 0 lets the system choose a free port. Throws std::runtime_error if the
/// text isn't a valid port.
inline int ParsePort(const std::string& text) {
    int port = -1;
    const char* end = text.data() + text.size();
    const auto result = std::from_chars(text.data(), end, port);
    if (result.ec != std::errc() || result.ptr != end || port < 0 || port > 65535)
        throw std::runtime_error("the port must be a number from 1 to 65535, not \"" + text + "\"");
    return port;
}

/// Returns the error message for a server that can't listen on an address, such as "127.0.0.1:5011". `error` is the
/// value of `errno`, or 0 if the address is invalid.
inline std::string DescribeListenError(const std::string& address, int error) {
    std::string message = "can't listen on " + address + ": " + (error == 0 ? "invalid address" : std::strerror(error));
    if (error == EADDRINUSE) message += ". Stop the other program, or choose another port";
    return message;
}

}  // namespace brawl
