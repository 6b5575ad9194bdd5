/*
 * Puts a tag in front of each message and hands it to the current SocialHost, which has separate
 * calls for information and errors.
 */
#include "game/lobby/UmboLogger.h"

#include "game/lobby/SocialHost.h"
#include "game/lobby/UmboText.h"

namespace brawl {

void UmboLogger::LogDebug(std::string text) { SocialHost::GetCurrent().Log(text.insert(0, "[UMBO][INFO]")); }

void UmboLogger::LogFormat(const std::string& format, const std::vector<std::string>& arguments) {
    LogDebug(UmboText::Format(format, arguments));
}

void UmboLogger::LogError(std::string text) { SocialHost::GetCurrent().LogError(text.insert(0, "[UMBO][ERROR]")); }

}  // namespace brawl
