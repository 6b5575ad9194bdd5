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

/// The door through which the game and its scripts reach the lobby. While nobody is logged in, most of it does nothing.
class SCRIPT UmboAPI {
public:
    static void Initialize(const std::string& gid);
    /// Connects to `url`, a host and its port, and logs in.
    SCRIPT static void Start(const std::string& url, const std::string& aid, const std::string& token,
                             const std::string& sauth, int32_t role, bool useTLS);
    static void Update();
    static void Shutdown();
    SCRIPT static void Logout();
    SCRIPT static bool UmboHasAuth();

    // One callback each; another takes its place.
    SCRIPT static void SetReloginCallback(engine::Callback<bool> callback);  ///< whether the lost session was logged in
    SCRIPT static void SetAuthCallback(engine::Callback<> callback);
    SCRIPT static void SetProfileUpdateCallback(engine::Callback<> callback);
    SCRIPT static void SetTeamChangeCallback(engine::Callback<std::string> callback);  ///< told the new team's id
    /// Told every line that others write and every short notice, where no panel shows them.
    SCRIPT static void SetNoticeCallback(engine::Callback<std::string> callback);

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

    SCRIPT static bool IsFollow(const std::string& umbo_id);
    SCRIPT static void AddFollow(const std::string& umbo_id);
    SCRIPT static void UnFollow(const std::string& umbo_id);
    SCRIPT static bool HasTeam();
    SCRIPT static void TeamLeave();

    SCRIPT static void OpenMainPanel();
    SCRIPT static void ShowUmboUserPanel(const std::string& umbo_id);

    // --- The interface, also for who isn't logged in
    SCRIPT static engine::Ref<UmboUIManager> get_UIManager();
    SCRIPT static void SetLanguage(int32_t language_index);
    SCRIPT static void SetLanguageConfig(engine::LuaTable data);  ///< LangItems by their keys
    SCRIPT static void SetNotchscreen(bool isNotchscreen);
    // What profiles show. A name that isn't listed leaves the picture as it is.
    SCRIPT static void SetIcon(engine::Ref<engine::Image> image, const std::string& icon);
    SCRIPT static void SetGender(engine::Ref<engine::Image> image, const std::string& gender);
    SCRIPT static void SetNation(engine::Ref<engine::Image> image, const std::string& nation);
};

}  // namespace Umbo::Interface
}  // namespace brawl
