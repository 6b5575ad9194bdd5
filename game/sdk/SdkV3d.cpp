#include "game/sdk/SdkV3d.h"

#include "engine/console/Log.h"
#include "game/framework/lua/CSCallback.h"
#include "game/sdk/StrictJson.h"
#include "game/sdk/records/QoOrderInfo.h"
#include "game/sdk/records/SocialRecords.h"

namespace brawl::Tovakit::Ventrel3d {

namespace {

constexpr const char* SDK_JAVA_CLASS = "com.tessaly.tovakit.base.SdkV3d";
constexpr const char* SDK_INIT_CLASS = "com.tessaly.tovakit.ovakit4VentrelPlugin.AndroidPlugin";
constexpr const char* SDK_ATTRIBUTION_CLASS = "com.tessaly.tovakit.ovakit4VentrelPlugin.AttributionEvents";
constexpr const char* SDK_DEVICEINFO_CLASS = "com.tessaly.tovakit.ovakit4VentrelPlugin.DevicesInfo";
constexpr const char* SDK_ENV_NAMAGER_CLASS = "com.tessaly.environment.EnvManager";

/// Returns the result of a call, or an empty value if it has another type.
template <class Result>
Result GetResult(const JavaValue& value) {
    const Result* result = std::get_if<Result>(&value);
    return result ? *result : Result();
}

JavaValue CallSdk(const std::string& methodName, const SdkV3d::Arguments& arguments) {
    const auto sdk = GetResult<JavaObject>(JavaClass(SDK_JAVA_CLASS).Call("getInst"));
    if (!sdk) throw JavaError("the Java method getInst must return the SDK object");
    return sdk->Call(methodName, arguments);
}

/// Sends a record to the SDK as JSON. Signatures and receipts are hidden in the log.
void SendRecord(const std::string& methodName, const std::string& json) {
    SdkV3d::log(StrictJson::MaskSecrets(json));
    SdkV3d::callRawSdkApi(SDK_JAVA_CLASS, methodName, {json});
}

}  // namespace

// Start, login, and views of the SDK

void SdkV3d::init() { callRawSdkApi(SDK_INIT_CLASS, "init", {}); }
void SdkV3d::initSuccess(const std::string& method) { callRawSdkApi(SDK_INIT_CLASS, "callbackSuccess", {method}); }
void SdkV3d::SetSdkV3dInited() { callRawSdkApi(SDK_INIT_CLASS, "SetSdkV3dInited", {}); }
void SdkV3d::setCallbackModule(const std::string& module) {
    callRawSdkApi(SDK_JAVA_CLASS, "setCallbackModule", {module});
}
void SdkV3d::setDebugMode(bool isEnabled) { callSdkApi("setDebugMode", {isEnabled}); }
void SdkV3d::handleOnPause() { callSdkApi("handleOnPause", {}); }
void SdkV3d::handleOnResume() { callSdkApi("handleOnResume", {}); }
void SdkV3d::qoLogin() { callSdkApi("qoLogin", {}); }
void SdkV3d::qoLogout() { callSdkApi("qoLogout", {}); }
bool SdkV3d::hasLogin() { return callSdkApiReturnBool("hasLogin", {}); }
int SdkV3d::getAuthType() { return callSdkApiReturnInt("getAuthType", {}); }
void SdkV3d::qoGameLoginSuccess() { callSdkApi("qoGameLoginSuccess", {}); }
void SdkV3d::qoGuestBind() { callSdkApi("qoGuestBind", {}); }
void SdkV3d::qoDoSdkRealNameRegister() { callSdkApi("qoDoSdkRealNameRegister", {}); }
void SdkV3d::qoAntiAddiction(const std::string& accessToken) { callSdkApi("qoAntiAddiction", {accessToken}); }
void SdkV3d::qoSetGenTokenResponse(const std::string& json) {
    callRawSdkApi(SDK_INIT_CLASS, "SetGenTokenResponse", {json});
}
void SdkV3d::qoOpenManager() { callSdkApi("qoOpenManager", {}); }
void SdkV3d::qoOpenPauseView() { callSdkApi("qoOpenPauseView", {}); }
void SdkV3d::qoOpenExitView() { callSdkApi("qoOpenExitView", {}); }
void SdkV3d::exit() { callSdkApi("exit", {}); }
void SdkV3d::qoSetFloatBtnVisible(bool isEnabled) { callSdkApi("qoSetFloatBtnVisible", {isEnabled}); }
void SdkV3d::setSdk(const std::string& sdk) {}

// Properties, user information and features. ConstProp contains their names.

std::string SdkV3d::getPropStr(const std::string& key) { return callSdkApiReturnString("getPropStr", {key}); }
void SdkV3d::setPropStr(const std::string& key, const std::string& value) { callSdkApi("setPropStr", {key, value}); }
int SdkV3d::getPropInt(const std::string& key, int defaultValue) {
    return callSdkApiReturnInt("getPropInt", {key, defaultValue});
}
void SdkV3d::setPropInt(const std::string& key, int value) { callSdkApi("setPropInt", {key, value}); }
void SdkV3d::resetCommonProp() { callSdkApi("resetCommonProp", {}); }
void SdkV3d::setUserInfo(const std::string& key, const std::string& value) { callSdkApi("setUserInfo", {key, value}); }
std::string SdkV3d::getUserInfo(const std::string& key) { return callSdkApiReturnString("getUserInfo", {key}); }
void SdkV3d::qoUpLoadUserInfo() { callSdkApi("qoUpLoadUserInfo", {}); }
bool SdkV3d::hasFeature(const std::string& feature) { return callSdkApiReturnBool("hasFeature", {feature}); }

// Channels

std::string SdkV3d::getChannel() { return callSdkApiReturnString("getChannel", {}); }
std::string SdkV3d::getPlatform() { return callSdkApiReturnString("getPlatform", {}); }
std::string SdkV3d::getAppChannel() { return callSdkApiReturnString("getAppChannel", {}); }
std::string SdkV3d::getUdid() { return callSdkApiReturnString("getUdid", {}); }
std::string SdkV3d::getSDKVersion(const std::string& channel) {
    return callSdkApiReturnString("getSDKVersion", {channel});
}
std::string SdkV3d::getChannelByImsi() { return callSdkApiReturnString("getChannelByImsi", {}); }
std::string SdkV3d::getPayChannel() { return callSdkApiReturnString("getPayChannel", {}); }
std::string SdkV3d::getPayChannelByPid(const std::string& productId) {
    return callSdkApiReturnString("getPayChannelByPid", {productId});
}

// Products and orders

void SdkV3d::regProduct(const std::string& productId, const std::string& name, float price, int eRatio) {
    QoOrderInfo::regProduct(productId, name, price, eRatio);
}
void SdkV3d::regProduct(const std::string& productId, const std::string& name, float price, int eRatio,
                        const std::map<std::string, std::string>& shopProductIds) {
    QoOrderInfo::regProduct(productId, name, price, eRatio, shopProductIds);
}
void SdkV3d::qoCheckOrder(const std::string& productId, const std::string& description, const std::string& currency,
                          int count, const std::string& serverId) {
    callRawSdkApi(SDK_INIT_CLASS, "qoCheckOrder", {productId, description, currency, count});
}
void SdkV3d::qoCheckOrder(const std::string& productId, const std::string& orderId, const std::string& orderEtc,
                          const std::string& userData) {
    callRawSdkApi(SDK_JAVA_CLASS, "qoCheckOrder", {productId, orderId, orderEtc});
}
void SdkV3d::qoCheckOrder(const QoOrderInfo& order) { SendRecord("qoCheckOrder", order.ToJsonData()); }
void SdkV3d::qoConsume(const QoOrderInfo& order) { SendRecord("qoConsume", order.ToJsonData()); }
void SdkV3d::qoQuerySkuDetails(const std::string& itemType, const std::string& productIds) {
    if (hasFeature("FEATURE_HAS_QUERYSKUDETAILS"))
        callRawSdkApi(SDK_INIT_CLASS, "qoQuerySkuDetails", {itemType, productIds});
    else
        CSCallback::Get().CallWithoutSelf("OnQuerySkuDetailsFail");
}
std::vector<QoOrderInfo> SdkV3d::getCheckedOrders() { return {}; }
void SdkV3d::removeCheckedOrders(const std::string& orderId) {}

// Friends, rankings and sharing

void SdkV3d::qoApplyFriend(const std::string& accountId) { callSdkApi("qoApplyFriend", {accountId}); }
void SdkV3d::qoQueryFriendList() { callSdkApi("qoQueryFriendList", {}); }
void SdkV3d::qoQueryFriendListInGame() { callSdkApi("qoQueryFriendListInGame", {}); }
void SdkV3d::qoQueryAvailablesInvitees() { callSdkApi("qoQueryAvailablesInvitees", {}); }
void SdkV3d::qoQueryMyAccount() { callSdkApi("qoQueryMyAccount", {}); }
void SdkV3d::qoQueryRank(const QueryRankInfo& queryRank) { SendRecord("qoQueryRank", queryRank.ToJsonData()); }
void SdkV3d::qoUpdateRank(const std::string& rankType, double score) { callSdkApi("qoUpdateRank", {rankType, score}); }
void SdkV3d::qoShare(const ShareInfo& shareInfo) { SendRecord("qoShare", shareInfo.ToJsonData()); }
void SdkV3d::qoShowDaren() { callSdkApi("qoShowDaren", {}); }
void SdkV3d::qoIsDarenUpdated() { callSdkApi("qoIsDarenUpdated", {}); }

// Other functions, web pages and announcements

void SdkV3d::qoExtendFunc(const std::string& functionJson) { callSdkApi("qoExtendFunc", {functionJson}); }
void SdkV3d::qoShowWeb(const std::string& url) { callSdkApi("qoShowWeb", {url}); }
void SdkV3d::qoOpenWebView(const std::string& url) { callRawSdkApi(SDK_INIT_CLASS, "qoOpenWebView", {url}); }
void SdkV3d::qoShowCompactView(int state, const std::string& uid, const std::string& url) {
    log("------------------------ android  CS ShowCompactView ------------------------- ");
    callRawSdkApi(SDK_INIT_CLASS, "qoShowCompactView", {state, uid, url});
}
void SdkV3d::qoShowIosCompactView(const std::string& url, int state) {
    callSdkApi("qoShowIosCompactView", {url, state});
}
void SdkV3d::qoCollectEvent(const std::string& eventId) { callSdkApi("qoCollectEvent", {eventId}); }
void SdkV3d::qoGetAnnouncementInfo() { callSdkApi("qoGetAnnouncementInfo", {}); }
bool SdkV3d::qoHasNotification() { return callRawSdkApiReturnBool(SDK_INIT_CLASS, "qoHasNotification", {}); }

// Filter for offensive texts

void SdkV3d::qoEnvInitSdk(const std::string& gameId, const std::string& secretKey, const std::string& host) {
    const JavaValue activity = JavaClass("com.ventrel3d.player.VentrelPlayer").Call("currentActivity");
    callRawSdkApi(SDK_ENV_NAMAGER_CLASS, "initSDK", {activity, gameId, secretKey, host});
}
void SdkV3d::qoEnvShowLog(bool isEnabled) { callRawSdkApi(SDK_ENV_NAMAGER_CLASS, "enableLog", {isEnabled}); }
std::string SdkV3d::qoReviewNickname(const std::string& name) {
    return callRawSdkApiReturnString(SDK_ENV_NAMAGER_CLASS, "reviewNicknameV2", {name});
}
std::string SdkV3d::qoReviewWords(const std::string& reviewLevel, const std::string& channel,
                                  const std::string& content) {
    return callRawSdkApiReturnString(SDK_ENV_NAMAGER_CLASS, "reviewWordsV2", {reviewLevel, channel, content});
}

// Permissions, tips and reports

bool SdkV3d::IsGrantSuccess() { return callRawSdkApiReturnBool(SDK_INIT_CLASS, "IsGrantSuccess", {}); }
void SdkV3d::OpenPermissionActive() { callRawSdkApiReturnString(SDK_INIT_CLASS, "OpenPermissionActive", {}); }
void SdkV3d::ShowSecTips(const std::string& title, const std::string& text, const std::string& confirmLabel,
                         const std::string& cancelLabel) {
    callRawSdkApi(SDK_INIT_CLASS, "ShowSecTips", {title, text, confirmLabel, cancelLabel});
}
void SdkV3d::SendReport(const std::string& json) { callRawSdkApi(SDK_INIT_CLASS, "SendReport", {json}); }
void SdkV3d::SendReportLog(const std::string& json) { callRawSdkApi(SDK_INIT_CLASS, "SendReportLog", {json}); }

// Information about the device

std::string SdkV3d::getAppVersion() { return callRawSdkApiReturnString(SDK_DEVICEINFO_CLASS, "getAppVersion", {}); }
std::string SdkV3d::getNativeLanguage() {
    return callRawSdkApiReturnString(SDK_DEVICEINFO_CLASS, "getNativeLanguage", {});
}
std::string SdkV3d::GetIMEI() { return callRawSdkApiReturnString(SDK_DEVICEINFO_CLASS, "getIMEI", {}); }
std::string SdkV3d::GetCountryZipCode() {
    return callRawSdkApiReturnString(SDK_DEVICEINFO_CLASS, "getCountryZipCode", {});
}
std::string SdkV3d::GetISP() { return callRawSdkApiReturnString(SDK_DEVICEINFO_CLASS, "getISP", {}); }
bool SdkV3d::IsRoot() { return callRawSdkApiReturnBool(SDK_DEVICEINFO_CLASS, "isRoot", {}); }
std::string SdkV3d::GetBundleId() { return callRawSdkApiReturnString(SDK_DEVICEINFO_CLASS, "getBundleId", {}); }
std::string SdkV3d::GetNetworkState() { return callRawSdkApiReturnString(SDK_DEVICEINFO_CLASS, "getNetworkState", {}); }
std::string SdkV3d::GetMacAddress() { return callRawSdkApiReturnString(SDK_DEVICEINFO_CLASS, "getMacAddress", {}); }
std::string SdkV3d::GetIdfa() { return "idfa"; }

// Events for advertisers. Use AttributionEvents to send them, which checks whether there are any advertisers.

void SdkV3d::Login() { callRawSdkApi(SDK_ATTRIBUTION_CLASS, "Login", {}); }
void SdkV3d::CreateRole() { callRawSdkApi(SDK_ATTRIBUTION_CLASS, "CreateRole", {}); }
void SdkV3d::Purchase(const std::string& price) { callRawSdkApi(SDK_ATTRIBUTION_CLASS, "Purchase", {price}); }
void SdkV3d::TraceEvent(const std::string& eventType, const std::string& data) {
    callRawSdkApi(SDK_ATTRIBUTION_CLASS, "TraceEvent", {eventType, data});
}

// Calls of Java methods, which the functions above use

void SdkV3d::log(const std::string& message) { engine::Log::Info("{}", message); }

void SdkV3d::callSdkApi(const std::string& methodName, const Arguments& arguments) {
    log("callSdkApi Ventrel3D " + methodName + " calling...");
    CallSdk(methodName, arguments);
}

std::string SdkV3d::callSdkApiReturnString(const std::string& methodName, const Arguments& arguments) {
    log("callSdkApiReturnString Ventrel3D " + methodName + " calling...");
    return GetResult<std::string>(CallSdk(methodName, arguments));
}

int SdkV3d::callSdkApiReturnInt(const std::string& methodName, const Arguments& arguments) {
    log("callSdkApiReturnInt Ventrel3D " + methodName + " calling...");
    return GetResult<int32_t>(CallSdk(methodName, arguments));
}

bool SdkV3d::callSdkApiReturnBool(const std::string& methodName, const Arguments& arguments) {
    log("callSdkApiReturnBool Ventrel3D " + methodName + " calling...");
    return GetResult<bool>(CallSdk(methodName, arguments));
}

void SdkV3d::callRawSdkApi(const std::string& className, const std::string& methodName, const Arguments& arguments) {
    log("Ventrel3D callRawSdkApi " + className + " " + methodName + " calling...");
    JavaClass(className).Call(methodName, arguments);
}

std::string SdkV3d::callRawSdkApiReturnString(const std::string& className, const std::string& methodName,
                                              const Arguments& arguments) {
    log("callRawSdkApiReturnString Ventrel3D " + methodName + " calling...");
    return GetResult<std::string>(JavaClass(className).Call(methodName, arguments));
}

bool SdkV3d::callRawSdkApiReturnBool(const std::string& className, const std::string& methodName,
                                     const Arguments& arguments) {
    log("callRawSdkApiReturnBool Ventrel3D " + methodName + " calling...");
    return GetResult<bool>(JavaClass(className).Call(methodName, arguments));
}

}  // namespace brawl::Tovakit::Ventrel3d
