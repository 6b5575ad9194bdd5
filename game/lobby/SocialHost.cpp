#include "game/lobby/SocialHost.h"

#include <algorithm>

#include "game/lobby/UmboText.h"

namespace brawl {

namespace {

SocialHost* used = nullptr;

}  // namespace

SocialHost::SocialHost() {}
SocialHost::~SocialHost() {}

SocialHost& SocialHost::Current() {
    static SocialHost silent;
    return used ? *used : silent;
}

void SocialHost::Use(SocialHost* host) { used = host; }

std::string SocialHost::Text(int key, const std::vector<std::string>& arguments) {
    return UmboText::English(key, arguments);
}

void SocialHost::CreateInterface() {}
void SocialHost::OpenPanel(const std::string& name, const std::shared_ptr<UmboUserProfile>& profile) {}
void SocialHost::CloseOtherPanel(const std::vector<std::string>& ignored) {}
void SocialHost::RenewSession() {}
void SocialHost::RefreshRedDot() {}
void SocialHost::Log(const std::string& line) {}
void SocialHost::LogError(const std::string& line) {}

std::chrono::system_clock::time_point SocialHost::Now() { return std::chrono::system_clock::now(); }

std::chrono::system_clock::time_point SocialHost::TimeOf(int64_t number, int64_t perSecond) {
    constexpr int64_t last = 100LL * 365 * 86400;
    const int64_t sound = std::clamp<int64_t>(number, 0, last * perSecond);
    return std::chrono::system_clock::time_point(std::chrono::milliseconds(sound * 1000 / perSecond));
}

std::string SocialHost::Certificate(const std::string& address) { return {}; }
bool SocialHost::AllowsPlainText() { return false; }

}  // namespace brawl
