/*
 * Provides the fallback behaviour for a program that sets no host or overrides just some
 * functions. The clock and the conversion of times are the parts with real logic.
 */
#include "game/lobby/SocialHost.h"

#include <algorithm>

#include "game/lobby/UmboText.h"

namespace brawl {

namespace {

SocialHost* currentHost = nullptr;

}  // namespace

SocialHost::SocialHost() {}
SocialHost::~SocialHost() {}

SocialHost& SocialHost::GetCurrent() {
    static SocialHost defaultHost;
    // The pointer is read at each call, so a change of host takes effect at once.
    return currentHost ? *currentHost : defaultHost;
}

void SocialHost::SetCurrent(SocialHost* host) { currentHost = host; }

std::string SocialHost::GetText(int key, const std::vector<std::string>& arguments) {
    return UmboText::GetEnglishText(key, arguments);
}

void SocialHost::CreateSocialUI() {}
void SocialHost::OpenPanel(const std::string& name, const std::shared_ptr<UmboUserProfile>& profile) {}
void SocialHost::CloseOtherPanel(const std::vector<std::string>& keptPanels) {}
void SocialHost::RenewSession() {}
void SocialHost::RefreshRedDot() {}
void SocialHost::Log(const std::string& line) {}
void SocialHost::LogError(const std::string& line) {}

std::chrono::system_clock::time_point SocialHost::Now() {
    static std::chrono::system_clock::time_point latestTime;
    static std::chrono::system_clock::duration correction{};
    const auto systemTime = std::chrono::system_clock::now();
    // The correction grows but never shrinks. If the last result was 12:00:10 and the clock is set
    // back to 12:00:00, it becomes 10 seconds; at 12:00:01 the result is 12:00:11.
    correction = std::max(correction, latestTime - systemTime);
    return latestTime = systemTime + correction;
}

std::chrono::system_clock::time_point SocialHost::ToTimePoint(int64_t value, int64_t unitsPerSecond) {
    constexpr int64_t kMaxSeconds = 100LL * 365 * 86400;
    // Limiting the value first keeps the multiplication by 1000 within 64 bits for units down to
    // microseconds. Multiplying before dividing keeps fractions: 3 half seconds give 1500 ms.
    const int64_t validValue = std::clamp<int64_t>(value, 0, kMaxSeconds * unitsPerSecond);
    return std::chrono::system_clock::time_point(std::chrono::milliseconds(validValue * 1000 / unitsPerSecond));
}

std::string SocialHost::GetCertificate(const std::string& serverAddress) { return {}; }
bool SocialHost::AllowsUnencryptedConnections() { return false; }

}  // namespace brawl
