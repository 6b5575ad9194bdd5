/*
 * Connects the lobby code to this game's interface, scripts, log and settings by implementing
 * SocialHost. The panel functions do nothing while there is no UmboUIManager.
 */
#include "game/social_ui/api/UmboHost.h"

#include "engine/console/Log.h"
#include "engine/store/Settings.h"
#include "game/framework/lua/CSCallback.h"
#include "game/sdk/local/LocalService.h"
#include "game/social_ui/core/UmboUIManager.h"

namespace brawl {

UmboHost& UmboHost::Get() {
    // Created on the first call and kept until the program ends, so a stored pointer to it stays
    // valid.
    static UmboHost host;
    return host;
}

std::string UmboHost::GetText(int key, const std::vector<std::string>& arguments) {
    // Without an interface, the text comes from the base class.
    return UmboUIManager::get_Instance() ? UmboUIManager::GetTextFormatByKey(key, arguments)
                                         : SocialHost::GetText(key, arguments);
}

void UmboHost::CreateSocialUI() { UmboUIManager::Create(); }

void UmboHost::OpenPanel(const std::string& name, const std::shared_ptr<UmboUserProfile>& profile) {
    if (Ref<UmboUIManager> manager = UmboUIManager::get_Instance())
        manager->OpenPanel(name, profile ? std::any(profile) : std::any());
}

void UmboHost::CloseOtherPanel(const std::vector<std::string>& keptPanels) {
    if (Ref<UmboUIManager> manager = UmboUIManager::get_Instance()) manager->CloseOtherPanel(keptPanels);
}

void UmboHost::RenewSession() { CSCallback::CallIfDefined("OnLobbySessionEnded"); }

void UmboHost::RefreshRedDot() {
    if (Ref<UmboUIManager> manager = UmboUIManager::get_Instance()) manager->RefreshRedDot.Fire();
}

// The line is passed as an argument, not as the format, so braces in it are printed as they are.
void UmboHost::Log(const std::string& line) { engine::Log::Info("{}", line); }
void UmboHost::LogError(const std::string& line) { engine::Log::Error("{}", line); }

std::string UmboHost::GetCertificate(const std::string& serverAddress) {
    return LocalService::GetCertificate(serverAddress);
}

bool UmboHost::AllowsUnencryptedConnections() { return engine::Settings::GetInt("LobbyPlainText") != 0; }

}  // namespace brawl
