#include "game/sdk/manager/SDKManager.h"

#include <nlohmann/json.hpp>

#include "engine/console/Log.h"
#include "game/framework/lua/CSCallback.h"
#include "game/framework/lua/LuaBehaviour.h"
#include "game/framework/lua/LuaServiceInterfaces.h"
#include "game/sdk/DeviceInfo.h"
#include "game/sdk/SdkV3d.h"
#include "game/sdk/SdkV3dCallbackMessage.h"
#include "game/sdk/records/QoOrderInfo.h"

namespace brawl {

using engine::Log;
using namespace Tovakit::Ventrel3d;

namespace {

constexpr const char* kObject = "SDKManager";  // name of the scene object that receives the SDK's answers

void CallSdkFunction(const char* methodId) { SdkV3d::qoExtendFunc(nlohmann::json{{"methodId", methodId}}.dump()); }

}  // namespace

Ref<SDKManager> SDKManager::instance;
bool SDKManager::isDestroy = false;

Ref<SDKManager> SDKManager::get_Instance() {
    if (instance || isDestroy) return instance;
    return Scene::New(kObject)->AddComponent<SDKManager>();
}

void SDKManager::Created() {
    if (instance) return Log::Error("SDKManager awake multiple times");
    instance = this;
    Scene::KeepAcrossScenes(get_object());  // because a destroyed SDKManager is never created again
}

void SDKManager::Destroyed() { isDestroy = true; }

// Start and end

void SDKManager::Init() {}

void SDKManager::InitSDK() {
    if (!GetComponent<SdkV3dCallbackMessage>()) get_object()->AddComponent<SdkV3dCallbackMessage>();
    SendLanguageToSdk();
    SdkV3d::setCallbackModule(kObject);
    Log::Info("====SDKManager Init====");
    SdkV3d::init();
}

void SDKManager::SendLanguageToSdk() {
    const std::string channel = GetAppChannel();
    if (channel == "appchannel" || channel == "tessaly") return;
    const std::string language = DeviceInfo::GetLanguageName();
    const std::string code = language == "ChineseSimplified"    ? "ZH_CN"
                             : language == "ChineseTraditional" ? "ZH_TW"
                             : language == "Japanese"           ? "JA"
                             : language == "Korean"             ? "KO"
                                                                : "EN";
    SdkV3d::setPropStr("LANGUAGE_CODE", code);
}

void SDKManager::InitSuccess() {
    SdkV3d::SetSdkV3dInited();
    if (GetAppChannel() == "common_appchannel") SdkV3d::initSuccess("finishInit");
    isGetAutoLoginValue = false;
    CallSdkFunction("shouldAutoLogin");
    CallSdkFunction("getCutoutInfo");
}

void SDKManager::InitFailed() {}

void SDKManager::RemoveCallbacksAndProducts() {
    QoOrderInfo::RemoveAllProducts();
    if (instance) Scene::Destroy(instance->GetComponent<SdkV3dCallbackMessage>());
}

std::string SDKManager::GetAppChannel() { return SdkV3d::getAppChannel(); }

void SDKManager::SDKOpenExitView() {
    if (SdkV3d::hasFeature("FEATURE_EXIT_VIEW")) return SdkV3d::qoOpenExitView();
    if (CSCallback scripts = CSCallback::Get()) scripts.CallWithoutSelf("OnQuitGame");
}

void SDKManager::SDKExit() { SdkV3d::exit(); }

// Login

void SDKManager::SetAutoLoginValue(bool autoLogin) {
    isAutoLogin = autoLogin;
    isGetAutoLoginValue = true;
    ISDKManager::Get().SDKCallback_GetAutoLoginValue();
}

bool SDKManager::GetAutoLoginValue() { return isAutoLogin; }
bool SDKManager::IsGetAutoLoginValue() { return isGetAutoLoginValue; }

void SDKManager::SDKLogin() {
    const std::string channel = GetAppChannel();
    if (channel == "tessaly" || channel == "app_store") return SdkV3d::qoLogin();
    if (!isGetAutoLoginValue) return;
    Log::Info("----------------------- login_channel {}      isautoLogin = {}", login_channel,
              isAutoLogin ? "True" : "False");
    if (!login_channel.empty() || isAutoLogin) SdkV3d::qoLogin();
}

void SDKManager::ChannelLogin(const std::string& channel) {
    Log::Info("----------------------  CS ChannelLogin   channel = {}", channel);
    SetLoginChannel(channel);
    SDKLogin();
}

// Sets the service that identifies the player. The service "gamecenter" doesn't exist on Android, so "google" replaces
// it.
void SDKManager::SetLoginChannel(const std::string& channel) {
    login_channel = channel == "gamecenter" ? "google" : channel;
    SdkV3d::setPropStr("AUTH_CHANNEL", login_channel);
}

void SDKManager::SDKLogout() { SdkV3d::qoLogout(); }
void SDKManager::qoGameLoginSuccess() { SdkV3d::qoGameLoginSuccess(); }
int SDKManager::SdkGetAuthType() { return SdkV3d::getAuthType(); }

// Properties and features

void SDKManager::SdkV3dSetPropStr(const std::string& key, const std::string& value) { SdkV3d::setPropStr(key, value); }
void SDKManager::SdkV3dSetPropInt(const std::string& key, int value) { SdkV3d::setPropInt(key, value); }
std::string SDKManager::SdkV3dGetPropStr(const std::string& key) { return SdkV3d::getPropStr(key); }
bool SDKManager::SdkV3dHasFeature(const std::string& feature) { return SdkV3d::hasFeature(feature); }

// Orders

void SDKManager::SdkV3dRegProduct(const std::string& productId, const std::string& name, float price, int eRatio) {
    SdkV3d::regProduct(productId, name, price, eRatio);
}

void SDKManager::SDKSendOrder(const std::string& productId, const std::string& description,
                              const std::string& serverId) {
    if (!SdkV3d::hasLogin()) return Log::Info("You hasn't login");
    SdkV3d::qoCheckOrder(productId, description, SDKGetOrderCurrency(), 1, serverId);
}

std::string SDKManager::SDKGetOrderCurrency() { return orderCurrency; }

void SDKManager::SDKQuerySkuDetails(const std::string& itemType, const std::string& productIdsJson) {
    if (!SdkV3d::hasLogin()) return Log::Info("You hasn't login when query sku detail");
    SdkV3d::qoQuerySkuDetails(itemType, productIdsJson);
}

// Logs the finished orders. The receipts are hidden, because they prove a payment, and other people may read the log.
void SDKManager::SDKGetFinishedOrders() {
    std::string orders;
    for (const QoOrderInfo& order : SdkV3d::getCheckedOrders())
        orders += "OrderId:" + order.orderId + "\nreciecpt:" + (order.transactionReceipt.empty() ? "" : "***") + "\n";
    Log::Info("finishedOrders: {}", orders);
}

void SDKManager::SDKClearOrderList() {
    for (const QoOrderInfo& order : SdkV3d::getCheckedOrders()) SdkV3d::removeCheckedOrders(order.orderId);
}

void SDKManager::OnOrderCheckResultCall(int code, int orderStatus, const std::string& errorReason) {
    CSCallback::Get().CallWithoutSelf("OnOrderCheckResultCall", code, orderStatus, errorReason);
}

void SDKManager::OnQuerySkuDetailsFinished(const std::string& data) {
    CSCallback::Get().CallWithoutSelf("OnQuerySkuDetailsFinished", data);
}

}  // namespace brawl
