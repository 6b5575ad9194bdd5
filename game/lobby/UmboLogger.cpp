#include "game/lobby/UmboLogger.h"

#include "game/lobby/SocialHost.h"

namespace brawl {

void UmboLogger::LogDebug(const std::string& text) {
    SocialHost::Current().Log("[UMBO][INFO]" + text);
}

void UmboLogger::LogError(const std::string& text) {
    SocialHost::Current().LogError("[UMBO][ERROR]" + text);
}

}  // namespace brawl
