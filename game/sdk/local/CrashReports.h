#pragma once
#include <map>
#include <string>

namespace brawl {

/// Reports of errors: a file each in the player's folder "reports". Those of players who are signed in also reach the
/// account service.
class CrashReports {
public:
    /// Something that all further reports are to say.
    static std::string Describe(const std::string& what, const std::string& value);
    /// Returns the file's name.
    static std::string Write(const std::string& title, const std::string& text);

private:
    static std::map<std::string, std::string> facts;
};

}  // namespace brawl
