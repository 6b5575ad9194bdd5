#pragma once

#include <chrono>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace brawl {

class UmboUserProfile;

/// Everything that the lobby client needs from whoever hosts it: the game, a tool or a test. The defaults show no
/// panels and log nowhere.
class SocialHost {
public:
    SocialHost();
    virtual ~SocialHost();

    /// The host in use; without one a silent host answers. The host must outlive its use.
    static SocialHost& Current();
    static void Use(SocialHost* host);

    /// The text of this key in the player's language, with {0}, {1} ... replaced by the arguments. English by default.
    virtual std::string Text(int key, const std::vector<std::string>& arguments);

    /// Makes the social interface; called once.
    virtual void CreateInterface();

    /// Opens a panel of the social interface; the profile is none for panels that show nobody in particular.
    virtual void OpenPanel(const std::string& name, const std::shared_ptr<UmboUserProfile>& profile);
    virtual void CloseOtherPanel(const std::vector<std::string>& ignored);

    /// The lobby takes the token of somebody who was logged in no longer. Whoever has a new one starts again.
    virtual void RenewSession();

    /// The number of unread messages has changed.
    virtual void RefreshRedDot();

    virtual void Log(const std::string& line);
    virtual void LogError(const std::string& line);

    virtual std::chrono::system_clock::time_point Now();
    /// The moment that a lobby means by such a number, counted from 1970 on; the nearest of 100 years if it means none.
    static std::chrono::system_clock::time_point TimeOf(int64_t number, int64_t perSecond);

    /// By what the lobby at this address is known, as PEM; empty when an authority vouches for it.
    virtual std::string Certificate(const std::string& address);

    /// Whether tokens may travel in clear to another machine. The own machine always may be reached without TLS.
    virtual bool AllowsPlainText();
};

}  // namespace brawl
