#include "game/sdk/SdkV3dCallbackMessage.h"

#include <fmt/format.h>

#include <map>
#include <nlohmann/json.hpp>
#include <set>

#include "engine/console/Log.h"
#include "engine/scene/Application.h"
#include "engine/store/Json.h"
#include "game/framework/lua/CSCallback.h"
#include "game/framework/lua/LuaServiceInterfaces.h"
#include "game/netplay/wire/Cly2SvoRpc.h"
#include "game/sdk/DeviceInfo.h"
#include "game/sdk/SdkV3d.h"
#include "game/sdk/StrictJson.h"
#include "game/sdk/manager/SDKManager.h"
#include "game/sdk/records/QoOrderInfo.h"
#include "game/sdk/records/SocialRecords.h"

namespace brawl::Tovakit::Ventrel3d {

using engine::ReadJson;
using nlohmann::json;

static constexpr auto Text = StrictJson::GetText;

void SdkV3dCallbackMessage::log(const std::string& message) { engine::Log::Info("{}", message); }

void SdkV3dCallbackMessage::LogAnswer(const std::string& type, int code, const std::string& description,
                                      const std::string& text) {
    log(fmt::format("CallbackMessage - {}: code={}, {}={}", type, code, description, text));
}

void SdkV3dCallbackMessage::OnSdkMsgCallback(const std::string& answerJson) {
    using This = SdkV3dCallbackMessage;
    using Data = const json&;
    // Answers of other kinds are ignored.
    static const std::map<std::string_view, void (*)(This&, int code, Data)> kHandlers = {
        {"OnFinishInit", [](This& self, int code, Data data) { self.OnInitFinished(code, data); }},
        {"OnLoginDone", [](This& self, int code, Data data) { self.OnLoginFinished(code, data); }},
        {"onLogoutDone", [](This& self, int code, Data data) { self.OnLogoutFinished(code, data); }},
        {"OnLeaveSdk", [](This& self, int code, Data data) { self.LogAnswer("OnLeaveSdk", code, "msg", Text(data)); }},
        {"OnOrderCheck", [](This& self, int code, Data data) { self.OnOrderStatusReceived(code, data); }},
        {"OnContinue", [](This& self, int code, Data data) { self.LogAnswer("OnContinue", code, "msg", Text(data)); }},
        {"OnExitView", [](This& self, int code, Data data) { self.QuitGame(code, data); }},
        {"OnQueryFriendList", [](This& self, int code, Data data) { self.OnFriendsReceived(code, data); }},
        {"OnQueryFriendListInGame", [](This& self, int code, Data data) { self.OnFriendsInGameReceived(code, data); }},
        {"OnQueryAvailablesInvitees", [](This& self, int code, Data data) { self.OnInviteesReceived(code, data); }},
        {"OnQueryMyAccount", [](This& self, int code, Data data) { self.OnOwnAccountReceived(code, data); }},
        {"OnIsDarenUpdated",
         [](This& self, int code, Data data) { self.LogBooleanAnswer("OnIsDarenUpdated", code, data); }},
        {"OnShare", [](This& self, int code, Data data) { self.OnShareFinished(code, data); }},
        {"OnExtendFuncCall", [](This& self, int code, Data data) { self.OnSdkFunctionAnswered(code, Text(data)); }},
        {"OnWebViewNativeCall", [](This& self, int, Data data) { self.OnWebPageAction(data); }},
        {"OnProtocolFinish", [](This& self, int code, Data data) { self.OnUserAgreementFinished(code, data); }},
        {"OnQuerySkuDetails", [](This& self, int, Data data) { self.OnProductsReceived(data); }},
    };
    log("CallbackMessage - OnGameSdkCallback message: jsonstr=" + StrictJson::MaskSecrets(answerJson));
    const json answer = ReadJson(answerJson);
    const std::string type = Text(StrictJson::GetMember(answer, "callbackType"));
    const int code = StrictJson::GetInteger(StrictJson::GetMember(answer, "code"));
    const json& data = StrictJson::GetMember(answer, "data");
    if (const auto handler = kHandlers.find(type); handler != kHandlers.end()) handler->second(*this, code, data);
}

void SdkV3dCallbackMessage::OnInitFinished(int code, const json& data) {
    LogAnswer("OnFinishInit", code, "msg", Text(data));
    ISDKManager::Get().SDKCallback_FinishInit(code, Text(data));
}

void SdkV3dCallbackMessage::OnLoginFinished(int code, const json& data) {
    LogAnswer("OnLoginDone", code, "msg", StrictJson::MaskSecretsIfJson(Text(data)));
    ISDKManager::Get().SDKCallback_LoginDone(code, Text(data));
}

void SdkV3dCallbackMessage::OnLogoutFinished(int code, const json& data) {
    LogAnswer("OnLogoutDone", code, "msg", Text(data));
    ISDKManager::Get().SDKCallback_LoginOutDone(code, Text(data));
}

void SdkV3dCallbackMessage::QuitGame(int code, const json& data) {
    LogAnswer("OnExitView", code, "msg", Text(data));
    SdkV3d::exit();
    engine::Application::Quit();
}

std::vector<std::shared_ptr<AccountInfo>> SdkV3dCallbackMessage::ReadAccounts(const std::string& type, int code,
                                                                              const json& data) {
    auto accounts = AccountInfo::ListFromJsonData(Text(data));
    LogAnswer(type, code, "FriendList", Text(data));
    return accounts;
}

void SdkV3dCallbackMessage::OnFriendsReceived(int code, const json& data) {
    SDKManager::get_Instance()->OnQueryFriendListCall(code, ReadAccounts("OnQueryFriendList", code, data));
}

void SdkV3dCallbackMessage::OnFriendsInGameReceived(int code, const json& data) {
    SDKManager::get_Instance()->OnQueryFriendListInGameCall(code, ReadAccounts("OnQueryFriendListInGame", code, data));
}

void SdkV3dCallbackMessage::OnInviteesReceived(int code, const json& data) {
    SDKManager::get_Instance()->OnQueryAvailablesInviteesCall(code,
                                                              ReadAccounts("OnQueryAvailablesInvitees", code, data));
}

void SdkV3dCallbackMessage::OnOwnAccountReceived(int code, const json& data) {
    const auto account = AccountInfo::fromJsonData(Text(data));
    LogAnswer("OnQueryMyAccounts", code, "account", Text(data));
    SDKManager::get_Instance()->OnQueryMyAccountCall(code, account);
}

void SdkV3dCallbackMessage::LogBooleanAnswer(const std::string& type, int code, const json& data) {
    LogAnswer(type, code, "msg", StrictJson::GetBool(data) ? "True" : "False");
}

void SdkV3dCallbackMessage::OnShareFinished(int code, const json& data) {
    LogAnswer("OnShare", code, "msg", data.is_null() ? "False" : "True");
    SDKManager::get_Instance()->OnShareResultCall(code, !data.is_null());
}

void SdkV3dCallbackMessage::OnWebPageAction(const json& data) {
    const std::string action = Text(StrictJson::GetMember(ReadJson(Text(data)), "action"));
    SDKManager::get_Instance()->OnWebViewNativeCall(action == "finish");
}

void SdkV3dCallbackMessage::OnUserAgreementFinished(int code, const json& data) {
    SDKManager::get_Instance()->OnProtocolFinishCall(code, StrictJson::GetInteger(data));
}

void SdkV3dCallbackMessage::OnProductsReceived(const json& data) {
    ReadJson(Text(data));  // throws an exception if the text isn't JSON, so that scripts never receive such a text
    SDKManager::get_Instance()->OnQuerySkuDetailsFinished(Text(data));
}

// Passes the state of an order to the scripts. The SDK's statement that an order is paid proves nothing. Before the
// player gets anything for it, the shop must confirm the payment.
void SdkV3dCallbackMessage::OnOrderStatusReceived(int code, const json& data) {
    const QoOrderInfo order = QoOrderInfo::FromJsonData(data);
    log(fmt::format("CallbackMessage - OnOrderCheck: code={} order={} status={}", code, order.orderId,
                    NameOf(order.orderStatus)));
    SDKManager::get_Instance()->OnOrderCheckResultCall(code, static_cast<int>(order.orderStatus), order.orderErrReason);
    if (order.orderStatus != OrderStatus::OS_SDK_CHECK_OK && order.orderStatus != OrderStatus::OS_SDK_CHECKING)
        return log("pay fail");
    log("pay successfully");
    Cly2SvoRpc& rpc = Cly2SvoRpc::get_Instance();
    rpc.get_lua_rpc().OnPaySuccess(rpc.get_conn_id());
}

void SdkV3dCallbackMessage::OnSdkFunctionAnswered(int code, const std::string& answerJson) {
    static const std::set<std::string> kAdEvents = {"onAdLoaded",          "onAdFailedToLoad", "onAdRewarded",
                                                    "onAdOpened",          "onVideoStarted",   "onAdClosed",
                                                    "onAdLeftApplication", "onAdOpenFailed"};
    const std::string loggedText = StrictJson::MaskSecrets(answerJson);
    LogAnswer("OnExtendFuncCall", code, "msg", loggedText);
    const json function = ReadJson(answerJson);
    const std::string functionName = StrictJson::GetText(StrictJson::GetMember(function, "methodId"));
    if (functionName == "shouldAutoLogin") {
        const bool result = StrictJson::GetBool(StrictJson::GetMember(function, "result"));
        log("-------OnExtendFuncCall, lua get:SDKCallbackManager.SDKCallback_GetAutoLoginValue");
        SDKManager::get_Instance()->SetAutoLoginValue(result);
        log("-------OnExtendFuncCall, end");
    } else if (functionName == "getCutoutInfo") {
        DeviceInfo::set_isNotchscreen(StrictJson::GetBool(StrictJson::GetMember(function, "hasCutout")));
    } else if (kAdEvents.contains(functionName)) {
        log("-------OnExtendFuncCall, lua get:CSCallback.OnAdEvent+" + loggedText);
        CSCallback::Get().CallWithoutSelf("OnAdEvent", answerJson);
        log("-------OnExtendFuncCall, end");
    } else if (functionName == "genToken") {
        log("oxbowkit genToken callback");
        CSCallback::Get().CallWithoutSelf("genToken", answerJson);
    } else if (functionName == "onWebClose") {
        log("oxbowkit Destroy");
        CSCallback::Get().CallWithoutSelf("gmDestroy", answerJson);
    }
}

void SdkV3dCallbackMessage::QO_NOTIFICATION_REGISTER(const std::string&) { log("QO_NOTIFICATION_REGISTER"); }

void SdkV3dCallbackMessage::QO_NOTIFICATION_LOGIN(const std::string&) {
    log("QO_NOTIFICATION_LOGIN");
    log("QO_NOTIFICATION_LOGIN\nUID:" + SdkV3d::getPropStr("UIN") + "\nUserName:" + SdkV3d::getPropStr("USR_NAME") +
        "\n");
}

void SdkV3dCallbackMessage::QO_NOTIFICATION_LOGOUT(const std::string&) { log("QO_NOTIFICATION_LOGOUT"); }

void SdkV3dCallbackMessage::QO_NOTIFICATION_CLOSE_MANAGERVIEW(const std::string&) {
    log("QO_NOTIFICATION_CLOSE_MANAGERVIEW");
}

void SdkV3dCallbackMessage::QO_NOTIFICATION_CLOSE_FFVIEW(const std::string&) { log("QO_NOTIFICATION_CLOSE_FFVIEW"); }

void SdkV3dCallbackMessage::QO_NOTIFICATION_CLOSE_PAUSEVIEW(const std::string&) {
    log("QO_NOTIFICATION_CLOSE_PAUSEVIEWR");
}

void SdkV3dCallbackMessage::QO_NOTIFICATION_FINISH_INIT(const std::string&) { log("QO_NOTIFICATION_FINISH_INIT"); }
void SdkV3dCallbackMessage::QO_NOTIFICATION_FINSIH_SHARE(const std::string&) { log("QO_NOTIFICATION_FINSIH_SHARE"); }

void SdkV3dCallbackMessage::QO_NOTIFICATION_OPENWEBVIEWFINISHED(const std::string& text) {
    log("QO_NOTIFICATION_OPENWEBVIEWFINISHED " + StrictJson::MaskSecrets(text));
    const json notice = ReadJson(text);
    const json& data = StrictJson::GetMember(notice, "data");
    const json action = data.is_null() ? json() : StrictJson::GetMember(data, "action");
    SDKManager::get_Instance()->OnWebViewNativeCall(action == "finish");
}

}  // namespace brawl::Tovakit::Ventrel3d
