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

/// The panels that OpenUI can open.
enum class UmboPanelType : int32_t {
    UmboPanelTypeMain = 0,
    PersonalPanel = 1,
};

/// The core of the lobby client. It controls the session from login to logout, and contains the modules for the local
/// user, friends, chats and teams. The only instance exists until the program ends, and is used for all sessions.
class SCRIPT UmboManager {
public:
    UmboManager();
    SCRIPT static std::shared_ptr<UmboManager> get_Instance();

    /// Creates the modules. "gameId" is the id of this game in the lobby. The second call logs an error and returns
    /// false.
    bool Initialize(const std::string& gameId);
    bool get_IsInitialized() const;

    /// Connects to the lobby and logs in. Does nothing if the player is already logged in.
    void Start(const std::string& serverAddress, const std::string& accountId, const std::string& token,
               const std::string& sessionValue, int32_t role, bool useTLS);
    /// Receives and sends the messages of all modules. Must be called once per frame.
    void Update();
    void Logout();
    void Shutdown();
    SCRIPT bool get_HasLogin() const;

    /// Called when the session was lost, or when the login has failed. "hasLogin" is whether the player had been logged
    /// in.
    void OnPelLobbyRelogin(bool hasLogin);

    /// Opens a panel. Only the personal panel needs an account id: that of the user to show.
    void OpenUI(UmboPanelType panelType, const std::string& accountId);

    void RpcChangeName(const std::string& newName);
    void RpcChangeIcon(const std::string& newIcon);
    void RpcChangeIntro(const std::string& newIntro);
    void RpcChangeNation(const std::string& newNation);
    void RpcChangeGender(const std::string& newGender);
    /// Changes a privacy setting, see SettingKey. If "isRefused" is true, the player refuses these messages from now
    /// on.
    void RpcChangeSetting(const std::string& settingKey, bool isRefused);

    std::string GetUserExtraContent() const;
    void SetUserExtraContent(const std::string& extraJson);
    void SetUserNickName(const std::string& nickName);

    // These functions add a callback, which can't be removed later.
    void SetReloginCallback(std::function<void(bool)> callback);
    void SetLoginCallback(std::function<void()> callback);
    void SetProfileUpdateCallback(std::function<void()> callback);
    void SetTeamChangeCallback(std::function<void(const std::string&)> callback);

    SCRIPT const std::string& GetMyAid() const;
    SCRIPT std::shared_ptr<UmboUserProfile> GetMyProfile() const;
    SCRIPT std::shared_ptr<UmboUser> get_UmboUser() const;
    SCRIPT std::shared_ptr<UmboFriends> get_UmboFriend() const;
    SCRIPT std::shared_ptr<UmboChat> get_UmboChat() const;
    SCRIPT std::shared_ptr<UmboTeam> get_UmboTeam() const;

    Listeners<bool> ActionRelogin;  ///< argument: whether the player had been logged in

private:
    void AddLobbyCallbacks();
    void DeleteSessionData();

    bool is_initialized_ = false;
    std::shared_ptr<UmboUser> user_;
    std::shared_ptr<UmboFriends> friends_;
    std::shared_ptr<UmboChat> chat_;
    std::shared_ptr<UmboTeam> team_;
};

}  // namespace brawl
