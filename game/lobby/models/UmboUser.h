#pragma once

#include <chrono>
#include <memory>
#include <string>

#include "engine/types/Script.h"
#include "game/lobby/Listeners.h"
#include "game/lobby/models/IUmboModule.h"
#include "game/lobby/models/UmboUserProfile.h"

namespace user {
class C_GET_USER_RESPONSE;
}

namespace brawl {

class UmboManager;

/// The module for the local user. A change of the profile takes effect immediately, and the whole profile is sent to
/// the lobby.
class SCRIPT UmboUser : public IUmboModule {
public:
    explicit UmboUser(UmboManager* manager);
    void Destroy() override;
    void Update();

    SCRIPT const std::string& get_Aid() const;
    SCRIPT std::string GetMyPlayerID() const;
    SCRIPT std::shared_ptr<UmboUserProfile> GetMyProfile() const;

    SCRIPT void SetName(const std::string& name);
    SCRIPT void SetIcon(const std::string& icon);
    SCRIPT void SetNation(const std::string& nation);
    SCRIPT void SetIntro(const std::string& intro);
    SCRIPT void SetGender(const std::string& gender);
    SCRIPT void SetConfig(const std::string& key, bool isRefused);

    SCRIPT void UpdateFromServer();
    /// Notifies all panels that show the profile. Called by a panel that has saved a change.
    void UpdateProfileAction();

    void OnPelLobbyLogin(const common::ClientInfo* userInfo);
    void OnPelLobbyUpdateUser();
    void OnPelLobbyGetUser(const user::C_GET_USER_RESPONSE& reply);

    Listeners<> ActionLogin;
    Listeners<> ActionProfileUpdate;
    Listeners<const std::string&> ActionSetTeam;  ///< called after the login with the team's id, or an empty text

private:
    void SendProfile();

    std::shared_ptr<UmboUserProfile> my_profile_;
    std::shared_ptr<UmboUserProfile> unconfirmedProfile;  // profile with unconfirmed changes, or null
    int unconfirmedChangeCount = 0;                       // number of unconfirmed changes since the login
    std::chrono::system_clock::time_point waitingSince{};
    std::chrono::seconds confirmationTimeout{};  // time limit for the next confirmation
    UmboManager* manager_;
    std::chrono::system_clock::time_point profileRequestTime{};  // time of the unanswered request for the profile
};

}  // namespace brawl
