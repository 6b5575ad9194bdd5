#pragma once
#include <cstdint>
#include <memory>
#include <string>

#include "engine/canvas/Image.h"
#include "engine/script/LuaValue.h"
#include "engine/types/Callback.h"
#include "engine/types/Script.h"
#include "game/social_ui/core/UmboUIManager.h"

namespace brawl {

class UmboChat;
class UmboFriends;
class UmboManager;
class UmboTeam;
class UmboUser;
class UmboUserProfile;

namespace Umbo::Interface {

/// Functions of the lobby client for the game and its scripts. Most of them do nothing while the player isn't logged
/// in.
class SCRIPT UmboAPI {
public:
    static void Initialize(const std::string& gameId);
    /// Connects to the lobby server and logs in. "url" consists of a host and a port, for example "127.0.0.1:5011". The
    /// header of each request contains the session value and the role, but our own servers ignore them.
    SCRIPT static void Start(const std::string& url, const std::string& accountId, const std::string& token,
                             const std::string& sessionValue, int32_t role, bool useTLS);
    static void Update();
    static void Shutdown();
    SCRIPT static void Logout();
    SCRIPT static bool UmboHasAuth();

    // Each of these functions replaces the callback that was set before.
    /// The callback is called when the session was lost, or when the login has failed. Its argument is whether the
    /// player had been logged in.
    SCRIPT static void SetReloginCallback(engine::Callback<bool> callback);
    SCRIPT static void SetAuthCallback(engine::Callback<> callback);
    SCRIPT static void SetProfileUpdateCallback(engine::Callback<> callback);
    /// The callback gets the id of the player's team, or an empty text if the player is in no team. It is called after
    /// the login, and when the team or its members change.
    SCRIPT static void SetTeamChangeCallback(engine::Callback<std::string> callback);

    static void ReloginCallback(bool hasLogin);
    static void AuthCallback();
    static void ProfileUpdateCallback();
    static void TeamChangeCallback(const std::string& teamId);

    SCRIPT static std::shared_ptr<UmboManager> get_Instance();
    SCRIPT static std::shared_ptr<UmboUser> GetUmboUser();
    SCRIPT static std::shared_ptr<UmboFriends> GetUmboFriend();
    SCRIPT static std::shared_ptr<UmboChat> GetUmboChat();
    SCRIPT static std::shared_ptr<UmboTeam> GetUmboTeam();

    SCRIPT static std::shared_ptr<UmboUserProfile> GetMyProfile();
    SCRIPT static void SetUserNickName(const std::string& nickName);
    SCRIPT static std::string GetUserExtraContent();
    SCRIPT static void SetUserExtraContent(const std::string& extraJson);

    SCRIPT static bool IsFollow(const std::string& accountId);
    SCRIPT static void AddFollow(const std::string& accountId);
    SCRIPT static void UnFollow(const std::string& accountId);
    SCRIPT static bool HasTeam();
    SCRIPT static void TeamLeave();

    SCRIPT static void OpenMainPanel();
    SCRIPT static void ShowUmboUserPanel(const std::string& accountId);

    // --- The social interface. These functions also work without a login.
    SCRIPT static engine::Ref<UmboUIManager> get_UIManager();
    SCRIPT static void SetLanguage(int32_t languageIndex);
    /// Sets the texts of the interface. "data" maps text keys to LangItems.
    SCRIPT static void SetLanguageConfig(engine::LuaTable data);
    SCRIPT static void SetNotchscreen(bool isNotchscreen);
    // These functions show a user's portrait, gender or nation in an image. An unknown name doesn't change the image.
    SCRIPT static void SetIcon(engine::Ref<engine::Image> image, const std::string& icon);
    SCRIPT static void SetGender(engine::Ref<engine::Image> image, const std::string& gender);
    SCRIPT static void SetNation(engine::Ref<engine::Image> image, const std::string& nation);

    // --- Only for external scripts and patches
    SCRIPT static void SetNoticeCallback(engine::Callback<std::string> callback);  ///< has no effect
};

}  // namespace Umbo::Interface
}  // namespace brawl
