#pragma once

#include <string>

namespace brawl {

/// The log of the social layer: the host's log with a tag at the start of each line.
class UmboLogger {
public:
    static void LogDebug(std::string text);
    static void LogError(std::string text);
};

}  // namespace brawl
