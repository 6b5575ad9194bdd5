#pragma once

#include <string>
#include <vector>

namespace brawl {

/// The log of the social layer: the host's log with a tag at the start of each line.
class UmboLogger {
public:
    static void LogDebug(std::string text);
    /// "{0}" stands for the first argument.
    static void LogFormat(const std::string& format, const std::vector<std::string>& arguments);
    static void LogError(std::string text);
};

}  // namespace brawl
