#pragma once
#include <map>
#include <string>

namespace brawl {

/// Writes reports about errors into the player's folder "reports". If the player is signed in, the reports are also
/// sent to the account service.
class CrashReports {
public:
    /// Adds a detail to all following reports, for example the version of the game. Returns "value".
    static std::string AddDetail(const std::string& name, const std::string& value);
    /// Writes a report, and returns the name of its file.
    static std::string WriteReportFile(const std::string& title, const std::string& text);

private:
    static std::map<std::string, std::string> details;
};

}  // namespace brawl
