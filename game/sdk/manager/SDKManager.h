#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/script/LuaValue.h"
#include "game/Engine.h"

namespace brawl {

class UmboUserProfile;

namespace Tovakit::Ventrel3d {
class AccountInfo;
class ShareInfo;
}  // namespace Tovakit::Ventrel3d

/// Lets scripts use the publisher's SDK and the lobby: signing in, buying, sharing, and friends. The SDK's answers
/// arrive later as calls of functions in the script tables "SDKCallbackManager" and "CSCallback". The usual order of
/// calls (by scripts) and answers is:
///
///     InitSDK → SDKCallback_FinishInit → InitSuccess → SDKCallback_GetAutoLoginValue → SDKLogin or ChannelLogin
///     → SDKCallback_LoginDone → SDKSendOrder → OnOrderCheckResultCall
class SCRIPT SDKManager : public Component {
public:
    using AccountInfo = Tovakit::Ventrel3d::AccountInfo;
    using ShareInfo = Tovakit::Ventrel3d::ShareInfo;

    /// Returns the only SDKManager. The first call creates it. The result is null after it was destroyed.
    SCRIPT static Ref<SDKManager> get_Instance();

    void Created() override;
    void Destroyed() override;

    // Start and end
    SCRIPT void Init();
    SCRIPT void InitSDK();
    /// Called by scripts when the SDK is ready. Asks the SDK whether the player can be signed in automatically, and
    /// whether the screen has a notch.
    SCRIPT void InitSuccess();
    SCRIPT void InitFailed();
    /// Called before the scripts restart. Answers of the SDK are ignored until the scripts call InitSDK again.
    static void RemoveCallbacksAndProducts();
    SCRIPT std::string GetAppChannel();

    // Login
    SCRIPT void SetAutoLoginValue(bool autoLogin);
    SCRIPT bool GetAutoLoginValue();
    SCRIPT bool IsGetAutoLoginValue();
    /// Signs the player in. In most distribution channels, this works only after the SDK has answered whether it can
    /// sign in automatically. If it can't, ChannelLogin must be called instead.
    SCRIPT void SDKLogin();
    SCRIPT void ChannelLogin(const std::string& channel);
    SCRIPT void SDKLogout();
    SCRIPT void qoGameLoginSuccess();

    // Properties
    SCRIPT void SdkV3dSetPropStr(const std::string& key, const std::string& value);
    SCRIPT std::string SdkV3dGetPropStr(const std::string& key);

    // Orders
    SCRIPT void SdkV3dRegProduct(const std::string& productId, const std::string& name, float price, int eRatio);
    SCRIPT void SDKSendOrder(const std::string& productId, const std::string& description, const std::string& serverId);
    SCRIPT std::string SDKGetOrderCurrency();
    SCRIPT void SDKQuerySkuDetails(const std::string& itemType, const std::string& productIdsJson);
    SCRIPT void OnOrderCheckResultCall(int code, int orderStatus, const std::string& errorReason);
    SCRIPT void OnQuerySkuDetailsFinished(const std::string& data);

    // Filter for offensive texts
    SCRIPT std::string qoReviewNickname(const std::string& name);
    SCRIPT std::string qoReviewWords(const std::string& level, const std::string& channel, const std::string& content);

    // Web pages of the SDK
    SCRIPT void qoSetGenTokenResponse(const std::string& token);
    SCRIPT void OnWebViewNativeCall(bool state);

    // Sharing and accounts
    SCRIPT void SDKShare(const std::shared_ptr<ShareInfo>& shareInfo);
    SCRIPT void SDKShare();  ///< shares an example, to test whether sharing works
    SCRIPT void SDKQueryFriendList();
    SCRIPT void OnShareResultCall(int code, bool result);
    /// Called when the SDK has asked the player to accept the user agreement.
    SCRIPT void OnProtocolFinishCall(int code, int state);
    SCRIPT void OnQueryMyAccountCall(int code, const std::shared_ptr<AccountInfo>& account);
    SCRIPT void OnQueryFriendListCall(int code, const std::vector<std::shared_ptr<AccountInfo>>& accounts);
    SCRIPT void OnQueryFriendListInGameCall(int code, const std::vector<std::shared_ptr<AccountInfo>>& accounts);
    SCRIPT void OnQueryAvailablesInviteesCall(int code, const std::vector<std::shared_ptr<AccountInfo>>& accounts);

    // The lobby
    SCRIPT void UmboLoginStart(const std::string& url, const std::string& accountId, const std::string& token,
                               const std::string& sessionValue, int role, bool useTLS);
    SCRIPT void UmboLogout();
    SCRIPT bool UmboHasAuth();
    SCRIPT std::string UmboUserName();
    SCRIPT std::string UmboUserNation();
    SCRIPT std::string UmboUserTeamId();
    SCRIPT void OpenUmboMainPanel();

    // --- Only for external scripts and patches

    // Exit, login, properties and orders
    SCRIPT void SDKOpenExitView();
    SCRIPT void SDKExit();
    SCRIPT int SdkGetAuthType();
    SCRIPT void SdkV3dSetPropInt(const std::string& key, int value);
    SCRIPT bool SdkV3dHasFeature(const std::string& feature);
    SCRIPT void SDKGetFinishedOrders();  ///< writes the finished orders to the log
    SCRIPT void SDKClearOrderList();

    // Filter for offensive texts
    SCRIPT void qoEnvInitSdk(const std::string& gameId, const std::string& secretKey, const std::string& host);
    SCRIPT void qoEnvShowLog(bool isEnabled);
    /// Returns the text without offensive words, as it may be shown to other players.
    SCRIPT std::string ReviewWords(const std::string& content);

    // The player's account in the game
    SCRIPT void UploadUserInfo(const std::string& id, const std::string& name, const std::string& area,
                               const std::string& serverName, int level, int serverId, const std::string& accountId);

    // Help pages
    SCRIPT void qoSetRoleId(const std::string& roleId);
    SCRIPT void qoOpenGMPage();
    SCRIPT void qoSetGMProp();
    SCRIPT void qoSetGMLanguageProp(const std::string& language);
    SCRIPT void qoDestroy();
    SCRIPT void qoSetFloatBtnVisible();  ///< hides the floating button of the help page
    SCRIPT void SDKOpenGMView();

    // Views of the SDK
    SCRIPT void ShowCompactView(int state, const std::string& uid, const std::string& url);
    SCRIPT void OpenWebView(const std::string& url);
    SCRIPT void SDKOpenPauseView();
    SCRIPT void SDKOpenManager();
    SCRIPT bool HasUserManager();
    SCRIPT bool HasNotification();
    SCRIPT bool SDKHasNotification();
    SCRIPT void SDKShowFloatBtn();
    SCRIPT void SDKHideFloatBtn();

    // Accounts
    SCRIPT void SDKQueryMyAccount();
    SCRIPT void SDKQueryFriendListInGame();
    SCRIPT void SDKQueryAvailablesInvitees();

    // The lobby
    SCRIPT void SetUmboLanguage(int languageIndex);
    /// Replaces the texts of the social interface until another language is chosen. "data" maps text keys to LangItems.
    /// Texts without a translation are shown in English.
    SCRIPT void SetUmboLanguageConfig(engine::LuaTable data);
    SCRIPT std::string UmboUserID();
    SCRIPT std::string UmboUserIcon();
    SCRIPT std::string UmboUserGender();
    SCRIPT std::shared_ptr<UmboUserProfile> UmboGetUserProfile(const std::string& accountId);
    SCRIPT std::shared_ptr<UmboUserProfile> UmboGetTeamUserProfile(const std::string& accountId);
    SCRIPT bool UmboIsFollow(const std::string& accountId);
    SCRIPT void UmboAddFollow(const std::string& accountId);
    SCRIPT void UmboUnFollow(const std::string& accountId);
    SCRIPT void UmboBatchAddFollows(const std::vector<std::string>& accountIds);
    SCRIPT void UmboUpdateUserNickName(const std::string& name);
    SCRIPT std::string UmboGetUserExtraContent();
    SCRIPT void UmboUpdateUserExtra(const std::string& extraJson);
    SCRIPT bool HasUmboTeam();
    SCRIPT void UmboTeamLeave();
    SCRIPT void ShowUmboUserPanel(const std::string& accountId);

private:
    void SendLanguageToSdk();
    void SetLoginChannel(const std::string& channel);
    void UmboUserLoginCallLua();
    void UmboUserProfileUpdateCallLua();
    void UmboTeamChangeCallLua(const std::string& teamId);

    static Ref<SDKManager> instance;
    static bool isDestroy;             // true after the SDKManager was destroyed
    bool isAutoLogin = false;          // true: the SDK can sign the player in automatically
    bool isGetAutoLoginValue = false;  // true: the SDK has sent the value of `isAutoLogin`
    std::string orderCurrency = "CNY";
    std::string login_channel;
};

}  // namespace brawl
