/*
 * Percent-encodes a path byte by byte and keeps its slashes. An existing "%" is encoded again, so
 * "%20" becomes "%2520".
 */
#include "engine/web/WebRequest.h"

namespace brawl::engine {

std::string EscapePath(std::string_view path) {
    constexpr std::string_view kUnchanged = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789-._~/";
    constexpr const char* kHexDigits = "0123456789ABCDEF";
    std::string escaped;
    // Unsigned, so that bytes above 127 give an index from 0 to 15: "é" in UTF-8 becomes "%C3%A9".
    for (unsigned char byte : path) {
        if (kUnchanged.find(char(byte)) != std::string_view::npos)
            escaped += char(byte);
        else
            (escaped += '%') += {kHexDigits[byte >> 4], kHexDigits[byte & 15]};
    }
    return escaped;
}

}  // namespace brawl::engine
