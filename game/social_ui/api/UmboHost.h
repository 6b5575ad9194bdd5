#pragma once

#include <string>

#include "game/lobby/SocialHost.h"

namespace brawl {

/// Connects the lobby client with the game: its panels, translations, log and settings.
class UmboHost : public SocialHost {
public:
    static UmboHost& Get();

    std::string GetText(int key, const std::vector<std::string>& arguments) override;
    void CreateSocialUI() override;
    void OpenPanel(const std::string& name, const std::shared_ptr<UmboUserProfile>& profile) override;
    void CloseOtherPanel(const std::vector<std::string>& keptPanels) override;
    void RenewSession() override;
    void RefreshRedDot() override;

    void Log(const std::string& line) override;
    void LogError(const std::string& line) override;

    std::string GetCertificate(const std::string& serverAddress) override;

    /// Returns the player's setting "LobbyPlainText". It allows unencrypted connections, for networks that the player
    /// trusts.
    bool AllowsUnencryptedConnections() override;
};

}  // namespace brawl
