#include "game/sdk/local/LocalSdk.h"

#include <nlohmann/json.hpp>

#include "engine/console/Log.h"
#include "engine/device/Device.h"
#include "engine/scene/Message.h"
#include "engine/store/Json.h"
#include "engine/store/Settings.h"
#include "game/sdk/local/LocalService.h"

namespace brawl {

using engine::Log;
using engine::ReadJson;
using nlohmann::json;
using Text = std::string;

namespace {

// The result codes in the answers to the game. 0 means success.
enum { Success = 0, NoAnswer = 1, Refused = 2, OtherCertificate = 3 };

int GetResultCode(int status) {
    return status < 0 ? OtherCertificate : status == 0 ? NoAnswer : status == 200 ? Success : Refused;
}

Text GetErrorText(int status, const json& answer) {
    return status < 0    ? "a different server answers at this address"
           : status == 0 ? "can't reach the account service"
                         : answer.value("error", "the account service refused the request");
}

/// Returns the secrets by which the account service recognizes this installation.
json GetInstallationSecrets() {
    return {{"device", LocalService::GetInstallationSecret()}, {"before", LocalService::GetOldAccountProof()}};
}

}  // namespace

LocalSdk::LocalSdk() {}

LocalSdk& LocalSdk::Get() {
    static LocalSdk sdk;
    return sdk;
}

void LocalSdk::DeclareAllClasses() {
    Get().DeclareSdkClasses();
    Get().DeclarePluginClasses();
    Get().DeclareDeviceClasses();
}

void LocalSdk::LogMissingFunction(const Text& functionName) {
    Log::Info("The SDK function {} does nothing on this computer", functionName);
}

void LocalSdk::SendAnswer(const Text& answerType, int code, const json& data) const {
    const json answer = {{"callbackType", answerType}, {"code", code}, {"data", data}};
    engine::Message::Post(answerReceiver, "OnSdkMsgCallback", answer.dump());
}

void LocalSdk::SendFunctionAnswer(const json& answer) const { SendAnswer("OnExtendFuncCall", Success, answer.dump()); }

void LocalSdk::DeclareSdkClasses() {
    JavaMethods sdk;
    sdk.Add("getPropStr", [this](Text prop) { return textProperties[prop]; })
        .Add("setPropStr", [this](Text prop, Text value) { textProperties[prop] = value; })
        .Add("getPropInt",
             [this](Text prop, int defaultValue) {
                 return numberProperties.contains(prop) ? numberProperties[prop] : defaultValue;
             })
        .Add("setPropInt", [this](Text prop, int value) { numberProperties[prop] = value; })
        .Add("resetCommonProp",
             [this] {
                 textProperties.clear();
                 numberProperties.clear();
             })
        .Add("setUserInfo", [this](Text prop, Text value) { textProperties[prop] = value; })
        .Add("getUserInfo", [this](Text prop) { return textProperties[prop]; })
        .Add("hasFeature", [this](Text feature) { return features.contains(feature); });
    sdk.Add("qoLogin", [this] { Login(); })
        .Add("qoLogout", [this] { Logout(); })
        .Add("hasLogin", [] { return !LocalService::token.empty(); })
        // The result is 0 if nobody is signed in, and 2 for a guest account.
        .Add("getAuthType", [] { return LocalService::token.empty() ? 0 : 2; })
        .Add("qoGameLoginSuccess", [] {})
        .Add("exit", [] { engine::Settings::Save(); })
        .Add("qoExtendFunc", [this](Text function) { CallSdkFunction(function); });
    sdk.Add("getChannel", [] { return Text("local"); })
        .Add("getPlatform", [] { return Text("pc"); })
        .Add("getAppChannel", [] { return engine::Settings::GetString("SdkAppChannel", "common_appchannel"); })
        .Add("getUdid", [] { return Text(); })
        .Add("getSDKVersion", [](Text) { return Text("1"); })
        .Add("getChannelByImsi", [] { return Text(); })
        .Add("getPayChannel", [] { return Text("test purchase"); })
        .Add("getPayChannelByPid", [](Text) { return Text("test purchase"); });
    sdk.Add("qoUpLoadUserInfo",
            [this] {
                json profile;
                for (const auto& [key, value] : textProperties)
                    if (key.starts_with("USERINFO_")) profile[key] = value;
                for (const auto& [key, value] : numberProperties)
                    if (key.starts_with("USERINFO_")) profile[key] = value;
                LocalService::SendRequest("POST", "/profile", profile, nullptr);
            })
        .Add("qoUpdateRank",
             [](Text type, double score) {
                 LocalService::SendRequest("POST", "/scores", {{"type", type}, {"score", score}}, nullptr);
             })
        .Add("qoQueryMyAccount", [this] { RequestAccounts("OnQueryMyAccount", false); })
        .Add("qoQueryFriendList", [this] { RequestAccounts("OnQueryFriendList", false); })
        .Add("qoQueryFriendListInGame", [this] { RequestAccounts("OnQueryFriendListInGame", true); })
        .Add("qoQueryAvailablesInvitees", [this] { RequestAccounts("OnQueryAvailablesInvitees", true); })
        .Add("qoIsDarenUpdated", [this] { SendAnswer("OnIsDarenUpdated", Success, false); });
    sdk.Add("qoShowWeb", [](Text url) { engine::Device::OpenWebPage(url); })
        .Add("qoShowIosCompactView", [](Text url, int) { engine::Device::OpenWebPage(url); });
    for (const char* view : {"handleOnPause", "handleOnResume"}) sdk.Add(view, [] {});
    for (const char* missing : {"qoGuestBind", "qoDoSdkRealNameRegister", "qoOpenManager", "qoOpenPauseView",
                                "qoOpenExitView", "qoShowDaren", "qoGetAnnouncementInfo"})
        sdk.Add(missing, [missing] { LogMissingFunction(missing); });
    for (const char* missing : {"qoAntiAddiction", "qoApplyFriend", "qoCollectEvent"})
        sdk.Add(missing, [missing](Text) { LogMissingFunction(missing); });
    for (const char* ignored : {"setDebugMode", "qoSetFloatBtnVisible"}) sdk.Add(ignored, [](bool) {});

    const JavaObject object = std::make_shared<const JavaMethods>(std::move(sdk));
    JavaClass::DeclareClass(
        "com.tessaly.tovakit.base.SdkV3d",
        JavaMethods()
            .Add("getInst", [object] { return object; })
            .Add("setCallbackModule", [this](Text value) { answerReceiver = value; })
            .Add("qoCheckOrder", [this](Text product, Text, Text) { OrderProduct(product, "", "", 1); })
            .Add("qoCheckOrder",
                 [this](Text orderJson) {
                     const json request = ReadJson(orderJson);
                     OrderProduct(request.at("pid"), request.at("orderDesc"), "", request.at("productCount"));
                 })
            .Add("qoConsume", [this](Text orderJson) { MarkOrderAsDelivered(ReadJson(orderJson).at("orderId")); })
            .Add("qoShare", [this](Text share) { CopyToClipboard(share); })
            .Add("qoQueryRank", [this](Text) { SendAnswer("OnQueryRank", Refused, nullptr); }));
    JavaClass::DeclareClass(
        "com.tessaly.tovakit.base.OrderInfo",
        JavaMethods()
            .Add("regProduct", [this](Text id, Text, float, int) { products.insert(id); })
            .Add("regProduct", [this](Text product) { products.insert(ReadJson(product).at("pid")); })
            .Add("hasProduct", [this](Text id) { return products.contains(id); }));
    const JavaObject manager = std::make_shared<const JavaMethods>(
        JavaMethods().Add("qoHasPlatform", [](Text) { return false; }));  // these are apps for phones
    JavaClass::DeclareClass("com.tessaly.tovakit.base.SdkMgr",
                            JavaMethods().Add("getInst", [manager] { return manager; }));
}

// Start and login

void LocalSdk::ConnectToService() {
    LocalService::token.clear();  // the player may have chosen another account service
    LocalService::EnsureServiceCertificate([this](bool isKnown) {
        if (isKnown) return RequestServiceSettings();
        SendAnswer("OnFinishInit", NoAnswer, GetErrorText(0, {}));
    });
}

void LocalSdk::RequestServiceSettings() {
    LocalService::SendRequest(
        "POST", "/start", GetInstallationSecrets(), [this](int status, const json& serviceSettings) {
            if (status != 200)
                return SendAnswer("OnFinishInit", GetResultCode(status), GetErrorText(status, serviceSettings));
            features = serviceSettings.at("features").get<std::set<Text>>();
            signsInAutomatically = serviceSettings.at("staysIn");
            textProperties["LOBBY_URL"] = serviceSettings.at("lobby").at("url");
            textProperties["LOBBY_TLS"] = serviceSettings.at("lobby").at("tls") ? "1" : "";
            SendAnswer("OnFinishInit", Success, "ready");
        });
}

void LocalSdk::Login() {
    json loginRequest = GetInstallationSecrets();
    // Rename the account only if the player has chosen a new name. Otherwise, an account that was given back to the
    // player would get the name of the account that the player used in the meantime.
    const Text& name = textProperties["USR_NAME"];
    const Text newName = name == accountName ? "" : name;
    // Store the chosen name, so that the player also gets it on other servers.
    if (!newName.empty()) engine::Settings::SetString("SdkName", newName);
    loginRequest.update({{"channel", textProperties["AUTH_CHANNEL"]},
                         {"name", newName},
                         {"nameForNewAccount", engine::Settings::GetString("SdkName")}});
    LocalService::SendRequest("POST", "/login", loginRequest, [this](int status, const json& account) {
        if (GetResultCode(status) == Refused)
            LocalService::token.clear();  // the account was blocked after the last login
        if (status != 200) return SendAnswer("OnLoginDone", GetResultCode(status), GetErrorText(status, account));
        LocalService::token = account.at("token");
        textProperties["UIN"] = textProperties["FULL_UIN"] = account.at("aid");
        textProperties["USR_NAME"] = accountName = account.at("name");
        textProperties["SESSION"] = LocalService::token;
        textProperties["LOGIN_JSON"] = account.dump();
        numberProperties["LOGIN_STAT"] = 1;
        SendAnswer("OnLoginDone", Success, "signed in as " + textProperties["USR_NAME"]);
    });
}

void LocalSdk::Logout() {
    LocalService::SendRequest("POST", "/logout", json::object(), [this](int status, const json& answer) {
        SendAnswer("onLogoutDone", GetResultCode(status), status == 200 ? "signed out" : GetErrorText(status, answer));
    });
    LocalService::token.clear();
    for (const char* key : {"UIN", "FULL_UIN", "USR_NAME", "SESSION", "LOGIN_JSON"}) textProperties.erase(key);
    numberProperties["LOGIN_STAT"] = 0;
    signsInAutomatically = false;
}

void LocalSdk::CallSdkFunction(const Text& functionJson) {
    const json function = ReadJson(functionJson);
    const Text name = function.at("methodId");
    if (name == "shouldAutoLogin")
        SendFunctionAnswer({{"methodId", name}, {"result", signsInAutomatically}});
    else if (name == "getCutoutInfo")
        SendFunctionAnswer({{"methodId", name}, {"hasCutout", engine::Settings::GetInt("ScreenCutout") != 0}});
    else if (name == "qoOpenGMPage")
        SendFunctionAnswer({{"methodId", "genToken"}});  // scripts answer with a token, then the help page opens
    else
        textProperties[name] = functionJson;  // settings of the help page
}

// Orders

void LocalSdk::OrderProduct(const Text& productId, const Text& description, const Text& currency, int count) {
    const json request = {{"product", productId}, {"desc", description}, {"currency", currency}, {"count", count}};
    LocalService::SendRequest("POST", "/orders", request, [this, productId](int status, const json& orderInfo) {
        if (status != 200 || orderInfo.at("orderStatus") != 1) return SendOrderResult(status, orderInfo, productId);
        LocalService::SendRequest("GET", "/orders/" + orderInfo.at("orderId").get<Text>(), {},
                                  [this, productId](int status, const json& checkedOrder) {
                                      SendOrderResult(status, checkedOrder, productId);
                                  });
    });
}

/// Sends the result of an order to the game, even if the account service has refused it.
void LocalSdk::SendOrderResult(int status, const json& orderInfo, const Text& productId) const {
    if (status == 200) return SendAnswer("OnOrderCheck", Success, orderInfo);
    const json failed = {{"orderId", ""},     {"sdkOrderId", ""},
                         {"pid", productId},  {"productCurrentPrice", -1},
                         {"productCount", 1}, {"orderDesc", ""},
                         {"orderStatus", 3},  {"orderErrReason", GetErrorText(status, orderInfo)},
                         {"orderEtc", ""}};
    SendAnswer("OnOrderCheck", GetResultCode(status), failed);
}

void LocalSdk::MarkOrderAsDelivered(const Text& orderId) {
    LocalService::SendRequest(
        "POST", "/orders/" + orderId + "/consume", json::object(), [orderId](int status, const json& answer) {
            if (status != 200)
                Log::Warning("Can't mark the order {} as delivered: {}", orderId, GetErrorText(status, answer));
        });
}

/// Requests the products with these ids. They are a JSON list; if it is empty, all products are requested.
void LocalSdk::RequestProducts(const Text& productIdsJson) {
    const json productIds = productIdsJson.empty() ? json::array() : ReadJson(productIdsJson);
    LocalService::SendRequest("GET", "/products", {}, [this, productIds](int status, const json& allProducts) {
        json found = json::array();
        for (const json& product : status == 200 ? allProducts : json::array())
            if (productIds.empty() ||
                std::find(productIds.begin(), productIds.end(), product.at("id")) != productIds.end())
                found.push_back(
                    {{"productId", product.at("id")}, {"title", product.at("name")}, {"price", product.at("price")}});
        SendAnswer("OnQuerySkuDetails", GetResultCode(status), found.dump());
    });
}

// Accounts and sharing

/// Requests the accounts of friends, and passes them to the game in an answer of this type. For "OnQueryMyAccount",
/// requests the player's own account instead.
void LocalSdk::RequestAccounts(const Text& answerType, bool onlyInGame) {
    LocalService::SendRequest("GET", "/accounts", {}, [=, this](int status, const json& accounts) {
        const bool wantsMe = answerType == "OnQueryMyAccount";
        json found = json::array();
        for (const json& account : status == 200 ? accounts : json::array())
            if ((account.at("remark") == "me") == wantsMe && (!onlyInGame || account.at("inGame")))
                found.push_back(account);
        if (wantsMe) found = found.empty() ? json::object() : json(found[0]);
        SendAnswer(answerType, GetResultCode(status), found.dump());
    });
}

/// Copies the shared text to the clipboard, because a PC has no common function for sharing.
void LocalSdk::CopyToClipboard(const Text& shareJson) {
    const json share = ReadJson(shareJson);
    Text shared;
    for (const char* part : {"title", "text", "link"})
        if (const Text value = share.at(part); !value.empty()) shared += (shared.empty() ? "" : "\n") + value;
    const bool isShared = !shared.empty() && engine::Device::CopyToClipboard(shared);
    SendAnswer("OnShare", isShared ? Success : Refused, isShared ? json("clipboard") : json());
}

}  // namespace brawl
