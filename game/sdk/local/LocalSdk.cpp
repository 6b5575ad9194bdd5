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

// What an answer's code says; 0 is success.
enum { Done = 0, IsAway = 1, IsRefused = 2, IsSomebodyElse = 3 };

int CodeOf(int status) { return status < 0 ? IsSomebodyElse : status == 0 ? IsAway : status == 200 ? Done : IsRefused; }

Text ReasonOf(int status, const json& answer) {
    return status < 0    ? "another machine is where the account service was"
           : status == 0 ? "the account service is away"
                         : answer.value("error", "the account service refused");
}

json Identity() { return {{"device", LocalService::GetDevice()}, {"before", LocalService::GetFormerProof()}}; }

}  // namespace

LocalSdk::LocalSdk() {}

LocalSdk& LocalSdk::Get() {
    static LocalSdk sdk;
    return sdk;
}

void LocalSdk::Declare() {
    Get().DeclareSdk();
    Get().DeclarePlugin();
    Get().DeclareDevice();
}

void LocalSdk::Lack(const Text& what) { Log::Info("this machine's SDK has no {}", what); }

void LocalSdk::Answer(const Text& type, int code, const json& data) const {
    const json answer = {{"callbackType", type}, {"code", code}, {"data", data}};
    engine::Message::Post(module, "OnSdkMsgCallback", answer.dump());
}

void LocalSdk::AnswerFunction(const json& function) const { Answer("OnExtendFuncCall", Done, function.dump()); }

void LocalSdk::DeclareSdk() {
    JavaMethods sdk;
    sdk.Add("getPropStr", [this](Text prop) { return texts[prop]; })
        .Add("setPropStr", [this](Text prop, Text to) { texts[prop] = to; })
        .Add("getPropInt",
             [this](Text prop, int otherwise) { return numbers.contains(prop) ? numbers[prop] : otherwise; })
        .Add("setPropInt", [this](Text prop, int to) { numbers[prop] = to; })
        .Add("resetCommonProp",
             [this] {
                 texts.clear();
                 numbers.clear();
             })
        .Add("setUserInfo", [this](Text prop, Text to) { texts[prop] = to; })
        .Add("getUserInfo", [this](Text prop) { return texts[prop]; })
        .Add("hasFeature", [this](Text feature) { return features.contains(feature); });
    sdk.Add("qoLogin", [this] { Login(); })
        .Add("qoLogout", [this] { Logout(); })
        .Add("hasLogin", [] { return !LocalService::token.empty(); })
        .Add("getAuthType", [] { return LocalService::token.empty() ? 0 : 2; })  // nobody, or a guest
        .Add("qoGameLoginSuccess", [] {})
        .Add("exit", [] { engine::Settings::Save(); })
        .Add("qoExtendFunc", [this](Text function) { Extend(function); });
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
                for (const auto& [key, value] : texts)
                    if (key.starts_with("USERINFO_")) profile[key] = value;
                for (const auto& [key, value] : numbers)
                    if (key.starts_with("USERINFO_")) profile[key] = value;
                LocalService::Ask("POST", "/profile", profile, nullptr);
            })
        .Add("qoUpdateRank",
             [](Text type, double score) {
                 LocalService::Ask("POST", "/scores", {{"type", type}, {"score", score}}, nullptr);
             })
        .Add("qoQueryMyAccount", [this] { AskForAccounts("OnQueryMyAccount", false); })
        .Add("qoQueryFriendList", [this] { AskForAccounts("OnQueryFriendList", false); })
        .Add("qoQueryFriendListInGame", [this] { AskForAccounts("OnQueryFriendListInGame", true); })
        .Add("qoQueryAvailablesInvitees", [this] { AskForAccounts("OnQueryAvailablesInvitees", true); })
        .Add("qoIsDarenUpdated", [this] { Answer("OnIsDarenUpdated", Done, false); });
    sdk.Add("qoShowWeb", [](Text url) { engine::Device::OpenPage(url); })
        .Add("qoShowIosCompactView", [](Text url, int) { engine::Device::OpenPage(url); });
    for (const char* view : {"handleOnPause", "handleOnResume"}) sdk.Add(view, [] {});
    for (const char* missing : {"qoGuestBind", "qoDoSdkRealNameRegister", "qoOpenManager", "qoOpenPauseView",
                                "qoOpenExitView", "qoShowDaren", "qoGetAnnouncementInfo"})
        sdk.Add(missing, [missing] { Lack(missing); });
    for (const char* missing : {"qoAntiAddiction", "qoApplyFriend", "qoCollectEvent"})
        sdk.Add(missing, [missing](Text) { Lack(missing); });
    for (const char* ignored : {"setDebugMode", "qoSetFloatBtnVisible"}) sdk.Add(ignored, [](bool) {});

    const JavaObject object = std::make_shared<const JavaMethods>(std::move(sdk));
    JavaClass::Declare("com.tessaly.tovakit.base.SdkV3d",
                       JavaMethods()
                           .Add("getInst", [object] { return object; })
                           .Add("setCallbackModule", [this](Text to) { module = to; })
                           .Add("qoCheckOrder", [this](Text product, Text, Text) { Order(product, "", "", 1); })
                           .Add("qoCheckOrder",
                                [this](Text order) {
                                    const json wanted = ReadJson(order);
                                    Order(wanted.at("pid"), wanted.at("orderDesc"), "", wanted.at("productCount"));
                                })
                           .Add("qoConsume", [this](Text order) { Consume(ReadJson(order).at("orderId")); })
                           .Add("qoShare", [this](Text share) { Share(share); })
                           .Add("qoQueryRank", [this](Text) { Answer("OnQueryRank", IsRefused, nullptr); }));
    JavaClass::Declare("com.tessaly.tovakit.base.OrderInfo",
                       JavaMethods()
                           .Add("regProduct", [this](Text id, Text, float, int) { products.insert(id); })
                           .Add("regProduct", [this](Text product) { products.insert(ReadJson(product).at("pid")); })
                           .Add("hasProduct", [this](Text id) { return products.contains(id); }));
    const JavaObject manager = std::make_shared<const JavaMethods>(
        JavaMethods().Add("qoHasPlatform", [](Text) { return false; }));  // no messenger's app is on a PC
    JavaClass::Declare("com.tessaly.tovakit.base.SdkMgr", JavaMethods().Add("getInst", [manager] { return manager; }));
}

// Start and login

void LocalSdk::Start() {
    LocalService::token.clear();  // it may be another service this time
    LocalService::Meet([this](bool isKnown) {
        if (isKnown) return AskForOffer();
        Answer("OnFinishInit", IsAway, ReasonOf(0, {}));
    });
}

void LocalSdk::AskForOffer() {
    LocalService::Ask("POST", "/start", Identity(), [this](int status, const json& offer) {
        if (status != 200) return Answer("OnFinishInit", CodeOf(status), ReasonOf(status, offer));
        features = offer.at("features").get<std::set<Text>>();
        staysIn = offer.at("staysIn");
        texts["LOBBY_URL"] = offer.at("lobby").at("url");
        texts["LOBBY_TLS"] = offer.at("lobby").at("tls") ? "1" : "";
        Answer("OnFinishInit", Done, "ready");
    });
}

void LocalSdk::Login() {
    json who = Identity();
    // Send the name only if the player has chosen a new one. Otherwise, an account that was given back to the player
    // would get the name of the account that the player used in the meantime.
    const Text& name = texts["USR_NAME"];
    who.update({{"channel", texts["AUTH_CHANNEL"]}, {"name", name == accountName ? "" : name}});
    LocalService::Ask("POST", "/login", who, [this](int status, const json& account) {
        if (status != 200) return Answer("OnLoginDone", CodeOf(status), ReasonOf(status, account));
        LocalService::token = account.at("token");
        texts["UIN"] = texts["FULL_UIN"] = account.at("aid");
        texts["USR_NAME"] = accountName = account.at("name");
        texts["SESSION"] = LocalService::token;
        texts["LOGIN_JSON"] = account.dump();
        numbers["LOGIN_STAT"] = 1;
        Answer("OnLoginDone", Done, "signed in as " + texts["USR_NAME"]);
    });
}

void LocalSdk::Logout() {
    LocalService::Ask("POST", "/logout", json::object(), [this](int status, const json& answer) {
        Answer("onLogoutDone", CodeOf(status), status == 200 ? "signed out" : ReasonOf(status, answer));
    });
    LocalService::token.clear();
    for (const char* key : {"UIN", "FULL_UIN", "USR_NAME", "SESSION", "LOGIN_JSON"}) texts.erase(key);
    numbers["LOGIN_STAT"] = 0;
    staysIn = false;
}

void LocalSdk::Extend(const Text& text) {
    const json function = ReadJson(text);
    const Text id = function.at("methodId");
    if (id == "shouldAutoLogin")
        AnswerFunction({{"methodId", id}, {"result", staysIn}});
    else if (id == "getCutoutInfo")
        AnswerFunction({{"methodId", id}, {"hasCutout", engine::Settings::GetInt("ScreenCutout") != 0}});
    else if (id == "qoOpenGMPage")
        AnswerFunction({{"methodId", "genToken"}});  // the help page opens with the scripts' answer to this
    else
        texts[id] = text;  // settings of the help page
}

// Orders

void LocalSdk::Order(const Text& product, const Text& desc, const Text& currency, int count) {
    const json wanted = {{"product", product}, {"desc", desc}, {"currency", currency}, {"count", count}};
    LocalService::Ask("POST", "/orders", wanted, [this, product](int status, const json& order) {
        if (status != 200 || order.at("orderStatus") != 1) return AnswerOrder(status, order, product);
        LocalService::Ask("GET", "/orders/" + order.at("orderId").get<Text>(), {},
                          [this, product](int status, const json& checked) { AnswerOrder(status, checked, product); });
    });
}

/// The game hears of every order, also when the service didn't take it.
void LocalSdk::AnswerOrder(int status, const json& order, const Text& product) const {
    if (status == 200) return Answer("OnOrderCheck", Done, order);
    const json failed = {
        {"orderId", ""},     {"sdkOrderId", ""}, {"pid", product},   {"productCurrentPrice", -1},
        {"productCount", 1}, {"orderDesc", ""},  {"orderStatus", 3}, {"orderErrReason", ReasonOf(status, order)},
        {"orderEtc", ""}};
    Answer("OnOrderCheck", CodeOf(status), failed);
}

void LocalSdk::Consume(const Text& order) {
    LocalService::Ask("POST", "/orders/" + order + "/consume", json::object(), [order](int status, const json& answer) {
        if (status != 200) Log::Warning("order {} can't be handed over: {}", order, ReasonOf(status, answer));
    });
}

/// The ids come as a list in JSON; without any, all products are meant.
void LocalSdk::AskForProducts(const Text& ids) {
    const json wanted = ids.empty() ? json::array() : ReadJson(ids);
    LocalService::Ask("GET", "/products", {}, [this, wanted](int status, const json& offered) {
        json found = json::array();
        for (const json& product : status == 200 ? offered : json::array())
            if (wanted.empty() || std::find(wanted.begin(), wanted.end(), product.at("id")) != wanted.end())
                found.push_back(
                    {{"productId", product.at("id")}, {"title", product.at("name")}, {"price", product.at("price")}});
        Answer("OnQuerySkuDetails", CodeOf(status), found.dump());
    });
}

// Others

void LocalSdk::AskForAccounts(const Text& type, bool onlyInGame) {
    LocalService::Ask("GET", "/accounts", {}, [=, this](int status, const json& accounts) {
        const bool wantsMe = type == "OnQueryMyAccount";
        json found = json::array();
        for (const json& account : status == 200 ? accounts : json::array())
            if ((account.at("remark") == "me") == wantsMe && (!onlyInGame || account.at("inGame")))
                found.push_back(account);
        if (wantsMe) found = found.empty() ? json::object() : json(found[0]);
        Answer(type, CodeOf(status), found.dump());
    });
}

/// A PC shares by way of its clipboard.
void LocalSdk::Share(const Text& text) {
    const json share = ReadJson(text);
    Text shared;
    for (const char* part : {"title", "text", "link"})
        if (const Text value = share.at(part); !value.empty()) shared += (shared.empty() ? "" : "\n") + value;
    const bool isShared = !shared.empty() && engine::Device::CopyText(shared);
    Answer("OnShare", isShared ? Done : IsRefused, isShared ? json("clipboard") : json());
}

}  // namespace brawl
