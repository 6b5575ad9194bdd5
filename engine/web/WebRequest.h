#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace brawl::engine {

/// What to ask a web server for. Only `url` is needed.
struct WebRequest {
    using Headers = std::vector<std::pair<std::string, std::string>>;

    std::string url;  // http, https, or file (a local file read through the same interface, see localFiles)
    std::string method = "GET";
    Headers headers;
    std::string body;   // sent with POST and PUT, byte for byte
    std::string range;  // "1000-" for the rest from byte 1000, "0-99" for the first hundred bytes

    /// Receives the body piece by piece instead of having it gathered in memory.
    std::function<void(std::string_view)> onData;

    size_t largestBody = size_t{4} << 20;  // of a gathered body; more ends the transfer with an error
    int patience = 30;                     // seconds without a byte in either direction before giving up

    bool anyCertificate = false;  // to meet a server for the first time; such a request may carry no secrets

    bool localFiles = false;  // "file:" addresses are refused unless the program itself made them
};

/// A path as it stands in an address: "2 Materials.dat" becomes "2%20Materials.dat".
std::string EscapePath(std::string_view path);

}  // namespace brawl::engine
