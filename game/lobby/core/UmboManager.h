#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>

#include "engine/types/Script.h"
#include "game/lobby/Listeners.h"

namespace brawl {

class UmboChat;
class UmboFriends;
class UmboTeam;
class UmboUser;
class UmboUserProfile;

/// What OpenUI opens.
enum class UmboPanelType : int32_t {
    UmboPanelTypeMain = 0,
    PersonalPanel = 1,
};

/// The core of the social framework: owns what is known of users, talks and teams, and leads from login to logout.
/// Lives as long as the program; a new session fills it again.
class SCRIPT UmboManager {
public:
    UmboManager();
    SCRIPT static std::shared_ptr<UmboManager> get_Instance();

    /// gid is this game's id in the lobby. False, with a line in the log, the second time.
    bool Initialize(const std::string& gid);
    bool get_IsInitialized() const;

    /// Connects and logs in; does nothing while logged in.
    void Start(const std::string& server_url, const std::string& aid, const std::string& token,
               const std::string& sauth, int32_t role, bool useTLS);
    /// Once per frame.
    void Update();
    void Logout();
    void Shutdown();
    SCRIPT bool get_HasLogin() const;

    /// The session was lost, and the next login is under way.
    void OnPelLobbyRelogin(bool hasLogin);

    /// The personal panel takes the account id of the user to show.
    void OpenUI(UmboPanelType panel_type, const std::string& arg);

    void RpcChangeName(const std::string& new_name);
    void RpcChangeIcon(const std::string& new_icon);
    void RpcChangeIntro(const std::string& new_intro);
    void RpcChangeNation(const std::string& new_nation);
    void RpcChangeGender(const std::string& new_gender);
    /// isOpen is what the profile keeps: whether the user refuses what the key names.
    void RpcChangeSetting(const std::string& setting_key, bool isOpen);

    std::string GetUserExtraContent() const;
    void SetUserExtraContent(const std::string& extraJson);
    void SetUserNickName(const std::string& nickName);

    // Each adds a listener for good.
    void SetReloginCallback(std::function<void(bool)> listener);
    void SetLoginCallback(std::function<void()> listener);
    void SetProfileUpdateCallback(std::function<void()> listener);
    void SetTeamChangeCallback(std::function<void(const std::string&)> listener);

    SCRIPT const std::string& GetMyAid() const;
    SCRIPT std::shared_ptr<UmboUserProfile> GetMyProfile() const;
    SCRIPT std::shared_ptr<UmboUser> get_UmboUser() const;
    SCRIPT std::shared_ptr<UmboFriends> get_UmboFriend() const;
    SCRIPT std::shared_ptr<UmboChat> get_UmboChat() const;
    SCRIPT std::shared_ptr<UmboTeam> get_UmboTeam() const;

    Listeners<bool> ActionRelogin;  ///< told whether the lost session had been logged in

private:
    void Listen();
    void ForgetSession();

    bool is_initialized_ = false;
    std::shared_ptr<UmboUser> user_;
    std::shared_ptr<UmboFriends> friends_;
    std::shared_ptr<UmboChat> chat_;
    std::shared_ptr<UmboTeam> team_;
};

}  // namespace brawl
