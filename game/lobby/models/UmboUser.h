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

/// The own user. Changes are made here at once and sent as a whole; the lobby's answer brings the profile as it is kept
/// there.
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
    SCRIPT void SetConfig(const std::string& key, bool refused);

    SCRIPT void UpdateFromServer();
    /// For panels that have just saved a change.
    void UpdateProfileAction();

    void OnPelLobbyLogin(const common::ClientInfo* info);
    void OnPelLobbyUpdateUser();
    void OnPelLobbyGetUser(const user::C_GET_USER_RESPONSE& reply);

    Listeners<> ActionLogin;
    Listeners<> ActionProfileUpdate;
    Listeners<const std::string&> ActionSetTeam;  ///< after a login, with the id of the own team or none

private:
    void Save();

    std::shared_ptr<UmboUserProfile> my_profile_;
    std::shared_ptr<UmboUserProfile> unsaved;  // the own one, with changes that the lobby hasn't confirmed
    int unconfirmed = 0;                       // how many, since the login
    std::chrono::system_clock::time_point waitsSince{};
    std::chrono::seconds patience{};  // with the next confirmation
    UmboManager* manager_;
    std::chrono::system_clock::time_point askedAt{};  // what the lobby knows of this user; none once it has answered
};

}  // namespace brawl
