#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace brawl::engine {

/// A request to a web server. Only "url" is required.
struct WebRequest {
    using Headers = std::vector<std::pair<std::string, std::string>>;

    std::string url;  // address that begins with http or https, or with file for a local file
    std::string method = "GET";
    Headers headers;
    std::string body;   // data for POST and PUT, sent without changes
    std::string range;  // "1000-": everything from byte 1000; "0-99": the first hundred bytes

    /// Called with each received part of the body. If this is set, the body isn't stored in memory.
    std::function<void(std::string_view)> onData;

    // Maximum size of a stored body; a larger one ends the transfer with an error.
    size_t maxBodyBytes = size_t{4} << 20;
    int timeoutSeconds = 30;  // the transfer fails after so many seconds without receiving or sending data; 0: no limit

    // Accepts any certificate, for the first contact with a server. Such a request can't contain secrets.
    bool acceptAnyCertificate = false;

    bool allowLocalFiles = false;  // allows "file:" addresses. Only set this if the address doesn't come from outside
};

/// Encodes a path for use in a web address: "2 Materials.dat" becomes "2%20Materials.dat".
std::string EscapePath(std::string_view path);

}  // namespace brawl::engine
