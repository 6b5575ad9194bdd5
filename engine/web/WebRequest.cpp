#include "engine/web/WebRequest.h"

namespace brawl::engine {

std::string EscapePath(std::string_view path) {
    constexpr std::string_view kPlain = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789-._~/";
    constexpr const char* kDigits = "0123456789ABCDEF";
    std::string escaped;
    for (unsigned char byte : path) {
        if (kPlain.find(char(byte)) != std::string_view::npos)
            escaped += char(byte);
        else
            (escaped += '%') += {kDigits[byte >> 4], kDigits[byte & 15]};
    }
    return escaped;
}

}  // namespace brawl::engine
