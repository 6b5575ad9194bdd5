#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/script/LuaValue.h"
#include "game/Engine.h"
#include "game/social_ui/core/Lang.h"

namespace brawl {

class UmboUserProfile;

namespace Tovakit::Ventrel3d {
class AccountInfo;
class ShareInfo;
}  // namespace Tovakit::Ventrel3d

/// Through it the scripts sign the player in, sell, share and reach the lobby. They lead; answers come to their tables
/// "SDKCallbackManager" and "CSCallback" once the SDK has them:
///
///     InitSDK → SDKCallback_FinishInit → InitSuccess → SDKCallback_GetAutoLoginValue → SDKLogin or ChannelLogin
///     → SDKCallback_LoginDone → SDKSendOrder → OnOrderCheckResultCall
class SCRIPT SDKManager : public Component {
public:
    using AccountInfo = Tovakit::Ventrel3d::AccountInfo;
    using ShareInfo = Tovakit::Ventrel3d::ShareInfo;

    /// The one manager, made on first use; none after it was destroyed.
    SCRIPT static Ref<SDKManager> get_Instance();

    void Created() override;
    void Destroyed() override;

    // Start and end
    SCRIPT void Init();
    SCRIPT void InitSDK();
    /// The SDK is ready: asks whether the player may come in without a question, and whether the screen has a notch.
    SCRIPT void InitSuccess();
    SCRIPT void InitFailed();
    /// The scripts are about to start anew: nobody hears answers until they call InitSDK again.
    static void EndScripts();
    SCRIPT std::string GetAppChannel();
    SCRIPT void SDKOpenExitView();
    SCRIPT void SDKExit();

    // Login
    SCRIPT void SetAutoLoginValue(bool autoLogin);
    SCRIPT bool GetAutoLoginValue();
    SCRIPT bool IsGetAutoLoginValue();
    /// Does nothing until the answer about the automatic login is there, except on channels that never give one.
    SCRIPT void SDKLogin();
    SCRIPT void ChannelLogin(const std::string& channel);
    SCRIPT void SDKLogout();
    SCRIPT void qoGameLoginSuccess();
    SCRIPT int SdkGetAuthType();

    // Properties and features
    SCRIPT void SdkV3dSetPropStr(const std::string& key, const std::string& value);
    SCRIPT void SdkV3dSetPropInt(const std::string& key, int value);
    SCRIPT std::string SdkV3dGetPropStr(const std::string& key);
    SCRIPT bool SdkV3dHasFeature(const std::string& feature);

    // Orders
    SCRIPT void SdkV3dRegProduct(const std::string& pid, const std::string& pname, float price, int ratio);
    SCRIPT void SDKSendOrder(const std::string& productID, const std::string& productDesc, const std::string& serverid);
    SCRIPT std::string SDKGetOrderCurrency();
    SCRIPT void SDKQuerySkuDetails(const std::string& itemType, const std::string& SkuJson);
    SCRIPT void SDKGetFinishedOrders();
    SCRIPT void SDKClearOrderList();
    SCRIPT void OnOrderCheckResultCall(int code, int order_status, const std::string& orderErrReason);
    SCRIPT void OnQuerySkuDetailsFinished(const std::string& data);

    // Review of what players write
    SCRIPT void qoEnvInitSdk(const std::string& gameId, const std::string& secretKey, const std::string& host);
    SCRIPT void qoEnvShowLog(bool b);
    SCRIPT std::string qoReviewNickname(const std::string& nickName);
    SCRIPT std::string qoReviewWords(const std::string& level, const std::string& channel, const std::string& content);
    /// The text as others may see it.
    SCRIPT std::string ReviewWords(const std::string& content);

    // The player's account in the game
    SCRIPT void UploadUserInfo(const std::string& id, const std::string& name, const std::string& area,
                               const std::string& servername, int level, int serverId, const std::string& aid);

    // Help
    SCRIPT void qoSetRoleId(const std::string& roleid);
    SCRIPT void qoOpenGMPage();
    SCRIPT void qoSetGMProp();
    SCRIPT void qoSetGMLanguageProp(const std::string& lang);
    SCRIPT void qoDestroy();
    SCRIPT void qoSetFloatBtnVisible();
    SCRIPT void qoSetGenTokenResponse(const std::string& token);
    SCRIPT void SDKOpenGMView();

    // The SDK's views
    SCRIPT void ShowCompactView(int state, const std::string& uid, const std::string& url);
    SCRIPT void OpenWebView(const std::string& url);
    SCRIPT void OnWebViewNativeCall(bool state);
    SCRIPT void SDKOpenPauseView();
    SCRIPT void SDKOpenManager();
    SCRIPT bool HasUserManager();
    SCRIPT bool HasNotification();
    SCRIPT bool SDKHasNotification();
    SCRIPT void SDKShowFloatBtn();
    SCRIPT void SDKHideFloatBtn();

    // Sharing and accounts
    SCRIPT void SDKShare(const std::shared_ptr<ShareInfo>& info);
    SCRIPT void SDKShare();
    SCRIPT void SDKQueryMyAccount();
    SCRIPT void SDKQueryFriendList();
    SCRIPT void SDKQueryFriendListInGame();
    SCRIPT void SDKQueryAvailablesInvitees();
    SCRIPT void OnShareResultCall(int code, bool result);
    SCRIPT void OnProtocolFinishCall(int code, int state);
    SCRIPT void OnQueryMyAccountCall(int code, const std::shared_ptr<AccountInfo>& info);
    SCRIPT void OnQueryFriendListCall(int code, const std::vector<std::shared_ptr<AccountInfo>>& infos);
    SCRIPT void OnQueryFriendListInGameCall(int code, const std::vector<std::shared_ptr<AccountInfo>>& infos);
    SCRIPT void OnQueryAvailablesInviteesCall(int code, const std::vector<std::shared_ptr<AccountInfo>>& infos);

    // The lobby
    SCRIPT void UmboLoginStart(const std::string& url, const std::string& aid, const std::string& token,
                               const std::string& sauth, int role, bool useTLS);
    SCRIPT void UmboLogout();
    SCRIPT void SetUmboLanguage(int language_index);
    /// Other texts for the social interface until a language is chosen again; what isn't translated is English.
    SCRIPT void SetUmboLanguageConfig(engine::LuaTable data);  ///< LangItems by their keys
    SCRIPT bool UmboHasAuth();
    SCRIPT std::string UmboUserID();
    SCRIPT std::string UmboUserName();
    SCRIPT std::string UmboUserIcon();
    SCRIPT std::string UmboUserNation();
    SCRIPT std::string UmboUserGender();
    SCRIPT std::string UmboUserTeamId();
    SCRIPT std::shared_ptr<UmboUserProfile> UmboGetUserProfile(const std::string& aid);
    SCRIPT std::shared_ptr<UmboUserProfile> UmboGetTeamUserProfile(const std::string& aid);
    SCRIPT bool UmboIsFollow(const std::string& umbo_id);
    SCRIPT void UmboAddFollow(const std::string& umbo_id);
    SCRIPT void UmboUnFollow(const std::string& umbo_id);
    SCRIPT void UmboBatchAddFollows(const std::vector<std::string>& umbo_ids);
    SCRIPT void UmboUpdateUserNickName(const std::string& nickName);
    SCRIPT std::string UmboGetUserExtraContent();
    SCRIPT void UmboUpdateUserExtra(const std::string& extraJson);
    SCRIPT bool HasUmboTeam();
    SCRIPT void UmboTeamLeave();
    SCRIPT void OpenUmboMainPanel();
    SCRIPT void ShowUmboUserPanel(const std::string& umbo_id);

private:
    void SetLanguageCode();
    void SetLoginChannel(const std::string& channel);
    void UmboUserLoginCallLua();
    void UmboUserProfileUpdateCallLua();
    void UmboTeamChangeCallLua(const std::string& teamId);

    static Ref<SDKManager> instance;
    static bool isDestroy;
    bool isAutoLogin = false;
    bool isGetAutoLoginValue = false;
    std::string orderCurrency = "CNY";
    std::string login_channel;
};

}  // namespace brawl
