#pragma once
#include <map>
#include <string>
#include <vector>

#include "game/sdk/JavaClass.h"

namespace brawl::Tovakit::Ventrel3d {

class QoOrderInfo;
class QueryRankInfo;
class ShareInfo;

/// The one way to the publisher's SDK. Each operation is one call beside the program, by class and method; it keeps
/// nothing. What takes the SDK longer comes back as an answer to SdkV3dCallbackMessage. Failures reach the caller.
class SdkV3d {
public:
    // Start, login, the SDK's own views
    static void init();
    static void initSuccess(const std::string& method);
    static void SetSdkV3dInited();
    /// The name of the scene object that takes the answers.
    static void setCallbackModule(const std::string& module);
    static void setDebugMode(bool v);
    static void handleOnPause();
    static void handleOnResume();
    static void qoLogin();
    static void qoLogout();
    static bool hasLogin();
    static int getAuthType();
    static void qoGameLoginSuccess();
    static void qoGuestBind();
    static void qoDoSdkRealNameRegister();
    static void qoAntiAddiction(const std::string& accessToken);
    static void qoSetGenTokenResponse(const std::string& json);
    static void qoOpenManager();
    static void qoOpenPauseView();
    static void qoOpenExitView();
    static void exit();
    static void qoSetFloatBtnVisible(bool v);
    static void setSdk(const std::string& sdk);

    // Properties, user information, features: the names stand in ConstProp
    static std::string getPropStr(const std::string& prop);
    static void setPropStr(const std::string& prop, const std::string& val);
    static int getPropInt(const std::string& prop, int defaultVal);
    static void setPropInt(const std::string& prop, int val);
    static void resetCommonProp();
    static void setUserInfo(const std::string& prop, const std::string& val);
    static std::string getUserInfo(const std::string& prop);
    static void qoUpLoadUserInfo();
    static bool hasFeature(const std::string& feature);

    // Channels
    static std::string getChannel();
    static std::string getPlatform();
    static std::string getAppChannel();
    static std::string getUdid();
    static std::string getSDKVersion(const std::string& channel);
    static std::string getChannelByImsi();
    static std::string getPayChannel();
    static std::string getPayChannelByPid(const std::string& pid);

    // Products and orders
    static void regProduct(const std::string& pId, const std::string& pName, float pPrice, int eRatio);
    static void regProduct(const std::string& pId, const std::string& pName, float pPrice, int eRatio,
                           const std::map<std::string, std::string>& sdkPids);
    static void qoCheckOrder(const std::string& pID, const std::string& pDesc, const std::string& currency, int pNum,
                             const std::string& serverID);
    static void qoCheckOrder(const std::string& pid, const std::string& orderId, const std::string& orderEtc,
                             const std::string& userData);
    static void qoCheckOrder(const QoOrderInfo& order);
    static void qoConsume(const QoOrderInfo& order);
    /// An SDK that can't tell about products makes the scripts hear of it at once.
    static void qoQuerySkuDetails(const std::string& item_type, const std::string& skus);
    static std::vector<QoOrderInfo> getCheckedOrders();
    static void removeCheckedOrders(const std::string& OrderID);

    // Friends, ranks, sharing
    static void qoApplyFriend(const std::string& accountId);
    static void qoQueryFriendList();
    static void qoQueryFriendListInGame();
    static void qoQueryAvailablesInvitees();
    static void qoQueryMyAccount();
    static void qoQueryRank(const QueryRankInfo& queryRank);
    static void qoUpdateRank(const std::string& rankType, double score);
    static void qoShare(const ShareInfo& shareInfo);
    static void qoShowDaren();
    static void qoIsDarenUpdated();

    // Further functions, pages, notices
    /// A JSON object whose "methodId" names the function.
    static void qoExtendFunc(const std::string& jsonStr);
    static void qoShowWeb(const std::string& url);
    static void qoOpenWebView(const std::string& url);
    static void qoShowCompactView(int state, const std::string& uid, const std::string& url);
    static void qoShowIosCompactView(const std::string& url, int state);
    static void qoCollectEvent(const std::string& eventId);
    static void qoGetAnnouncementInfo();
    static bool qoHasNotification();

    // Review of texts
    static void qoEnvInitSdk(const std::string& gameId, const std::string& secretKey, const std::string& host);
    static void qoEnvShowLog(bool b);
    static std::string qoReviewNickname(const std::string& nickName);
    static std::string qoReviewWords(const std::string& level, const std::string& channel, const std::string& content);

    // Permissions, tips, reports
    /// Whether the player has granted the permissions that the program needs; no script runs before.
    static bool IsGrantSuccess();
    static void OpenPermissionActive();
    static void ShowSecTips(const std::string& title, const std::string& Content, const std::string& confirm,
                            const std::string& cancle);
    static void SendReport(const std::string& json);
    static void SendReportLog(const std::string& json);

    // The device
    static std::string getAppVersion();
    static std::string getNativeLanguage();
    static std::string GetIMEI();
    static std::string GetCountryZipCode();
    static std::string GetISP();
    static bool IsRoot();
    static std::string GetBundleId();
    static std::string GetNetworkState();
    static std::string GetMacAddress();
    static std::string GetIdfa();

    // Attribution; AttributionEvents decides whether it is sent
    static void Login();
    static void CreateRole();
    static void Purchase(const std::string& money);
    static void TraceEvent(const std::string& type_, const std::string& data);

    // The calls behind all of them: to the SDK object, or to a static method of any class
    using Arguments = std::vector<JavaValue>;
    static void callSdkApi(const std::string& apiName, const Arguments& args);
    static std::string callSdkApiReturnString(const std::string& apiName, const Arguments& args);
    static int callSdkApiReturnInt(const std::string& apiName, const Arguments& args);
    static bool callSdkApiReturnBool(const std::string& apiName, const Arguments& args);
    static void callRawSdkApi(const std::string& className, const std::string& apiName, const Arguments& args);
    static std::string callRawSdkApiReturnString(const std::string& className, const std::string& apiName,
                                                 const Arguments& args);
    static bool callRawSdkApiReturnBool(const std::string& className, const std::string& apiName,
                                        const Arguments& args);
    static void log(const std::string& msg);
};

}  // namespace brawl::Tovakit::Ventrel3d
