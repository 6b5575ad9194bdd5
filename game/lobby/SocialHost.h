#pragma once

#include <chrono>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace brawl {

class UmboUserProfile;

/// Everything that the lobby client needs from the program that runs it: the game, a command-line tool or a test. The
/// functions of this base class show no panels and write no log.
class SocialHost {
public:
    SocialHost();
    virtual ~SocialHost();

    /// Returns the host that was set for the lobby client, or an instance of this base class if there is none.
    static SocialHost& GetCurrent();
    /// Sets the host for the lobby client. It must exist until another host or null is set.
    static void SetCurrent(SocialHost* host);

    /// Returns the text with this key in the player's language, with {0}, {1} … replaced by the arguments. The base
    /// class returns the English text.
    virtual std::string GetText(int key, const std::vector<std::string>& arguments);

    /// Creates the social interface, with its panels for friends, chats and teams. Called once.
    virtual void CreateSocialUI();

    /// Opens a panel of the social interface. "profile" is the user whom the panel shows, or null if it doesn't show a
    /// particular user.
    virtual void OpenPanel(const std::string& name, const std::shared_ptr<UmboUserProfile>& profile);
    virtual void CloseOtherPanel(const std::vector<std::string>& keptPanels);

    /// Called when the lobby no longer accepts the token of a user who was logged in. To log in again, the host must
    /// get a new token.
    virtual void RenewSession();

    /// Updates the red dots that mark unread messages. Called when the number of unread messages has changed.
    virtual void RefreshRedDot();

    virtual void Log(const std::string& line);
    virtual void LogError(const std::string& line);

    /// Returns the current time. This time never goes back, even if the system clock is set back. Otherwise, unsent
    /// messages and logins would wait until the clock has reached the old time again.
    virtual std::chrono::system_clock::time_point Now();
    /// Converts a time that the lobby has sent. "value" counts from 1970, in units such as milliseconds. Invalid times
    /// are limited to the years 1970 to 2069.
    static std::chrono::system_clock::time_point ToTimePoint(int64_t value, int64_t unitsPerSecond);

    /// Returns the certificate (PEM) that the lobby server at this address must have. If the result is empty, any
    /// certificate from a public authority is accepted.
    virtual std::string GetCertificate(const std::string& serverAddress);

    /// Returns whether tokens may be sent to other computers without encryption. Connections to a server on this
    /// computer never need encryption.
    virtual bool AllowsUnencryptedConnections();
};

}  // namespace brawl
