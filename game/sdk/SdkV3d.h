#pragma once
#include <map>
#include <string>
#include <vector>

#include "game/sdk/JavaClass.h"

namespace brawl::Tovakit::Ventrel3d {

class QoOrderInfo;
class QueryRankInfo;
class ShareInfo;

/// Calls the publisher's SDK. Most functions only call one Java method. If an operation takes some time, the SDK sends
/// the result to SdkV3dCallbackMessage later. If a call fails, the caller receives an exception.
class SdkV3d {
public:
    // Start, login, and views of the SDK
    static void init();
    static void initSuccess(const std::string& method);
    static void SetSdkV3dInited();
    /// Sets the name of the scene object that receives the answers of the SDK.
    static void setCallbackModule(const std::string& module);
    static void qoLogin();
    static void qoLogout();
    static bool hasLogin();
    static int getAuthType();
    static void qoGameLoginSuccess();
    static void qoSetGenTokenResponse(const std::string& json);
    static void qoOpenManager();
    static void qoOpenPauseView();
    static void qoOpenExitView();
    static void exit();
    static void qoSetFloatBtnVisible(bool isEnabled);

    // Properties, user information and features. ConstProp contains their names.
    static std::string getPropStr(const std::string& key);
    static void setPropStr(const std::string& key, const std::string& value);
    static void setPropInt(const std::string& key, int value);
    static void qoUpLoadUserInfo();
    static bool hasFeature(const std::string& feature);

    // Channels
    static std::string getChannel();
    static std::string getAppChannel();
    static std::string getUdid();
    static std::string getSDKVersion(const std::string& channel);

    // Products and orders
    static void regProduct(const std::string& productId, const std::string& name, float price, int eRatio);
    static void regProduct(const std::string& productId, const std::string& name, float price, int eRatio,
                           const std::map<std::string, std::string>& shopProductIds);
    static void qoCheckOrder(const std::string& productId, const std::string& description, const std::string& currency,
                             int count, const std::string& serverId);
    static void qoCheckOrder(const std::string& productId, const std::string& orderId, const std::string& orderEtc,
                             const std::string& userData);
    static void qoCheckOrder(const QoOrderInfo& order);
    /// Requests information about products in the shop. If the SDK doesn't support this, the script function
    /// OnQuerySkuDetailsFail is called immediately.
    static void qoQuerySkuDetails(const std::string& itemType, const std::string& productIds);
    static std::vector<QoOrderInfo> getCheckedOrders();
    static void removeCheckedOrders(const std::string& orderId);

    // Friends and sharing
    static void qoQueryFriendList();
    static void qoQueryFriendListInGame();
    static void qoQueryAvailablesInvitees();
    static void qoQueryMyAccount();
    static void qoShare(const ShareInfo& shareInfo);

    // Web pages and other functions
    /// Calls one of the SDK's less common functions. "functionJson" is a JSON object with the name of the function
    /// ("methodId") and its arguments.
    static void qoExtendFunc(const std::string& functionJson);
    static void qoOpenWebView(const std::string& url);
    static void qoShowCompactView(int state, const std::string& uid, const std::string& url);
    static bool qoHasNotification();

    // Filter for offensive texts
    static void qoEnvInitSdk(const std::string& gameId, const std::string& secretKey, const std::string& host);
    static void qoEnvShowLog(bool isEnabled);
    static std::string qoReviewNickname(const std::string& name);
    static std::string qoReviewWords(const std::string& reviewLevel, const std::string& channel,
                                     const std::string& content);

    // Permissions, tips and reports
    /// Returns whether the player has granted the permissions that the game needs. The game starts no script before
    /// that.
    static bool IsGrantSuccess();
    static void OpenPermissionActive();
    static void ShowSecTips(const std::string& title, const std::string& text, const std::string& confirmLabel,
                            const std::string& cancelLabel);
    static void SendReport(const std::string& json);
    static void SendReportLog(const std::string& json);

    // Information about the device
    static std::string getAppVersion();
    static std::string GetIMEI();
    static std::string GetCountryZipCode();
    static std::string GetISP();
    static bool IsRoot();
    static std::string GetBundleId();
    static std::string GetNetworkState();
    static std::string GetMacAddress();
    static std::string GetIdfa();

    // Events for advertisers. Use AttributionEvents to send them, which checks whether there are any advertisers.
    static void Login();
    static void CreateRole();
    static void Purchase(const std::string& price);
    static void TraceEvent(const std::string& eventType, const std::string& data);

    // Calls of Java methods, which the other functions use. The "Raw" functions call a static method of any class, the
    // others a method of the SDK object.
    using Arguments = std::vector<JavaValue>;
    static void callSdkApi(const std::string& methodName, const Arguments& arguments);
    static std::string callSdkApiReturnString(const std::string& methodName, const Arguments& arguments);
    static int callSdkApiReturnInt(const std::string& methodName, const Arguments& arguments);
    static bool callSdkApiReturnBool(const std::string& methodName, const Arguments& arguments);
    static void callRawSdkApi(const std::string& className, const std::string& methodName, const Arguments& arguments);
    static std::string callRawSdkApiReturnString(const std::string& className, const std::string& methodName,
                                                 const Arguments& arguments);
    static bool callRawSdkApiReturnBool(const std::string& className, const std::string& methodName,
                                        const Arguments& arguments);
    static void log(const std::string& message);

    // --- Only for external scripts and patches
    static void setDebugMode(bool isEnabled);
    static void handleOnPause();
    static void handleOnResume();
    static void qoGuestBind();
    static void qoDoSdkRealNameRegister();
    static void qoAntiAddiction(const std::string& accessToken);
    static void setSdk(const std::string& sdk);
    static int getPropInt(const std::string& key, int defaultValue);
    static void resetCommonProp();
    static void setUserInfo(const std::string& key, const std::string& value);
    static std::string getUserInfo(const std::string& key);
    static std::string getPlatform();
    static std::string getChannelByImsi();
    static std::string getPayChannel();
    static std::string getPayChannelByPid(const std::string& productId);
    static void qoConsume(const QoOrderInfo& order);
    static void qoApplyFriend(const std::string& accountId);
    static void qoQueryRank(const QueryRankInfo& queryRank);
    static void qoUpdateRank(const std::string& rankType, double score);
    static void qoShowDaren();
    static void qoIsDarenUpdated();
    static void qoShowWeb(const std::string& url);
    static void qoShowIosCompactView(const std::string& url, int state);
    static void qoCollectEvent(const std::string& eventId);
    static void qoGetAnnouncementInfo();
    static std::string getNativeLanguage();
};

}  // namespace brawl::Tovakit::Ventrel3d
