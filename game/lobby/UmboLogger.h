#pragma once

#include <string>
#include <vector>

namespace brawl {

/// Writes messages of the lobby client to the host's log. Each line begins with a tag.
class UmboLogger {
public:
    static void LogDebug(std::string text);
    /// Writes a line in which {0}, {1} … are replaced by the arguments.
    static void LogFormat(const std::string& format, const std::vector<std::string>& arguments);
    static void LogError(std::string text);
};

}  // namespace brawl
