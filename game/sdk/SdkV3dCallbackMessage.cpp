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

void SdkV3dCallbackMessage::log(const std::string& msg) { engine::Log::Info("{}", msg); }

void SdkV3dCallbackMessage::Say(const std::string& type, int code, const std::string& what, const std::string& text) {
    log(fmt::format("CallbackMessage - {}: code={}, {}={}", type, code, what, text));
}

void SdkV3dCallbackMessage::OnSdkMsgCallback(const std::string& jsonstr) {
    using This = SdkV3dCallbackMessage;
    using Accounts = std::vector<std::shared_ptr<AccountInfo>>;
    static constexpr auto text = StrictJson::Text;
    const auto manager = [] { return SDKManager::get_Instance(); };
    const auto accounts = [](This& self, const std::string& type, int code, const json& data) -> Accounts {
        const Accounts list = AccountInfo::ListFromJsonData(ReadJson(text(data)));
        self.Say(type, code, "FriendList", text(data));
        return list;
    };
    const auto ignored = [](This&, int, const json&) {};

    // What each kind of answer does. Kinds that aren't here are none of ours.
    static const std::map<std::string, std::function<void(This&, int, const json&)>> kinds = {
        {"OnFinishInit",
         [](This& self, int code, const json& data) {
             self.Say("OnFinishInit", code, "msg", text(data));
             ISDKManager::Get().SDKCallback_FinishInit(code, text(data));
         }},
        {"OnLoginDone",
         [](This& self, int code, const json& data) {
             self.Say("OnLoginDone", code, "msg", StrictJson::Loggable(text(data)));
             ISDKManager::Get().SDKCallback_LoginDone(code, text(data));
         }},
        {"onLogoutDone",
         [](This& self, int code, const json& data) {
             self.Say("OnLogoutDone", code, "msg", text(data));
             ISDKManager::Get().SDKCallback_LoginOutDone(code, text(data));
         }},
        {"OnLeaveSdk", [](This& self, int code, const json& data) { self.Say("OnLeaveSdk", code, "msg", text(data)); }},
        {"OnOrderCheck", [](This& self, int code, const json& data) { self.CheckOrder(code, data); }},
        {"OnContinue", [](This& self, int code, const json& data) { self.Say("OnContinue", code, "msg", text(data)); }},
        {"OnExitView",
         [](This& self, int code, const json& data) {
             self.Say("OnExitView", code, "msg", text(data));
             SdkV3d::exit();
             engine::Application::Quit();
         }},
        {"OnQueryFriendList",
         [=](This& self, int code, const json& data) {
             manager()->OnQueryFriendListCall(code, accounts(self, "OnQueryFriendList", code, data));
         }},
        {"OnQueryFriendListInGame",
         [=](This& self, int code, const json& data) {
             manager()->OnQueryFriendListInGameCall(code, accounts(self, "OnQueryFriendListInGame", code, data));
         }},
        {"OnQueryAvailablesInvitees",
         [=](This& self, int code, const json& data) {
             manager()->OnQueryAvailablesInviteesCall(code, accounts(self, "OnQueryAvailablesInvitees", code, data));
         }},
        {"OnQueryMyAccount",
         [=](This& self, int code, const json& data) {
             const auto account = AccountInfo::fromJsonData(ReadJson(text(data)));
             self.Say("OnQueryMyAccounts", code, "account", text(data));
             manager()->OnQueryMyAccountCall(code, account);
         }},
        {"OnApplyFriend", ignored},
        {"OnIsDarenUpdated",
         [](This& self, int code, const json& data) {
             self.Say("OnIsDarenUpdated", code, "msg", StrictJson::Truth(data) ? "True" : "False");
         }},
        {"OnQueryRank", ignored},
        {"OnShare",
         [=](This& self, int code, const json& data) {
             self.Say("OnShare", code, "msg", data.is_null() ? "False" : "True");
             manager()->OnShareResultCall(code, !data.is_null());
         }},
        {"OnExtendFuncCall", [](This& self, int code, const json& data) { self.ExtendFunction(code, text(data)); }},
        {"OnWebViewNativeCall",
         [=](This&, int, const json& data) {
             manager()->OnWebViewNativeCall(text(StrictJson::Need(ReadJson(text(data)), "action")) == "finish");
         }},
        {"OnProtocolFinish",
         [=](This&, int code, const json& data) { manager()->OnProtocolFinishCall(code, StrictJson::Whole(data)); }},
        {"OnQuerySkuDetails",
         [=](This&, int, const json& data) {
             ReadJson(text(data));
             manager()->OnQuerySkuDetailsFinished(text(data));
         }},
        {"OnAdEvent", ignored},  // these come as further functions
    };

    log("CallbackMessage - OnGameSdkCallback message: jsonstr=" + StrictJson::Masked(jsonstr));
    const json answer = ReadJson(jsonstr);
    const std::string type = text(StrictJson::Need(answer, "callbackType"));
    const int code = StrictJson::Whole(StrictJson::Need(answer, "code"));
    const json& data = StrictJson::Need(answer, "data");
    if (const auto kind = kinds.find(type); kind != kinds.end()) kind->second(*this, code, data);
}

// That an order is paid, or being checked, is the SDK's word alone. Whoever grants goods for it asks the shop first.
void SdkV3dCallbackMessage::CheckOrder(int code, const json& data) {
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

void SdkV3dCallbackMessage::ExtendFunction(int code, const std::string& text) {
    static const std::set<std::string> advertising = {"onAdLoaded",          "onAdFailedToLoad", "onAdRewarded",
                                                      "onAdOpened",          "onVideoStarted",   "onAdClosed",
                                                      "onAdLeftApplication", "onAdOpenFailed"};
    const std::string shown = StrictJson::Masked(text);
    Say("OnExtendFuncCall", code, "msg", shown);
    const json function = ReadJson(text);
    const std::string id = StrictJson::Text(StrictJson::Need(function, "methodId"));
    if (id == "shouldAutoLogin") {
        const bool result = StrictJson::Truth(StrictJson::Need(function, "result"));
        log("-------OnExtendFuncCall, lua get:SDKCallbackManager.SDKCallback_GetAutoLoginValue");
        SDKManager::get_Instance()->SetAutoLoginValue(result);
        log("-------OnExtendFuncCall, end");
    } else if (id == "getCutoutInfo") {
        DeviceInfo::set_isNotchscreen(StrictJson::Truth(StrictJson::Need(function, "hasCutout")));
    } else if (advertising.contains(id)) {
        log("-------OnExtendFuncCall, lua get:CSCallback.OnAdEvent+" + shown);
        CSCallback::Get().CallPlain("OnAdEvent", text);
        log("-------OnExtendFuncCall, end");
    } else if (id == "genToken") {
        log("oxbowkit genToken callback");
        CSCallback::Get().CallPlain("genToken", text);
    } else if (id == "onWebClose") {
        log("oxbowkit Destroy");
        CSCallback::Get().CallPlain("gmDestroy", text);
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
    log("QO_NOTIFICATION_OPENWEBVIEWFINISHED " + StrictJson::Masked(text));
    const json notice = ReadJson(text);
    const json& data = StrictJson::Need(notice, "data");
    const json action = data.is_null() ? json() : StrictJson::Need(data, "action");
    SDKManager::get_Instance()->OnWebViewNativeCall(action == "finish");
}

}  // namespace brawl::Tovakit::Ventrel3d
