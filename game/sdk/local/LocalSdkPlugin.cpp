#include <unistd.h>

#include <nlohmann/json.hpp>

#include "engine/console/Log.h"
#include "engine/device/Device.h"
#include "engine/scene/Message.h"
#include "engine/scene/Time.h"
#include "engine/store/Settings.h"
#include "game/framework/boot/GameEntry.h"
#include "game/framework/resources/ResourceComponent.h"
#include "game/sdk/local/CrashReports.h"
#include "game/sdk/local/LocalSdk.h"
#include "game/sdk/local/LocalService.h"
#include "game/sdk/local/TextReview.h"

// Implements the smaller Java classes of the SDK: the game's plug-in, information about the device, crash reports, and
// the filter for offensive texts.

namespace brawl {

using engine::Device;
using engine::Log;
using engine::Settings;
using Text = std::string;

namespace {

void SendEvent(const Text& type, const Text& data) {
    if (LocalService::token.empty()) return;  // the account service refuses events without a token
    LocalService::SendRequest("POST", "/events", {{"type", type}, {"data", data}}, nullptr);
}

/// Returns whether the player has granted the permissions. A PC needs none, so they are granted immediately. For tests,
/// the setting "GrantPermissionsAfter" delays this by some seconds, and a negative value denies the permissions.
bool ArePermissionsGranted() {
    const float delay = Settings::GetFloat("GrantPermissionsAfter");
    return delay >= 0 && engine::Time::get_unscaledTime() >= delay;
}

}  // namespace

void LocalSdk::DeclarePluginClasses() {
    JavaMethods plugin;
    plugin.Add("init", [this] { ConnectToService(); })
        .Add("SetSdkV3dInited", [] {})
        .Add("callbackSuccess", [](Text) {})
        .Add("SetGenTokenResponse",
             // Opens the help page from the settings. By default, there is none.
             [](Text) { Device::OpenWebPage(Settings::GetString("HelpPage")); })
        .Add("qoCheckOrder", [this](Text product, Text desc, Text currency,
                                    int count) { OrderProduct(product, desc, currency, count); })
        .Add("qoQuerySkuDetails", [this](Text, Text ids) { RequestProducts(ids); })
        .Add("qoOpenWebView", [](Text url) { Device::OpenWebPage(url); })
        .Add("qoShowCompactView", [](int, Text, Text url) { Device::OpenWebPage(url); })
        .Add("qoHasNotification", [] { return false; })
        .Add("IsGrantSuccess", ArePermissionsGranted)
        .Add("OpenPermissionActive", [] { return Text(); })
        .Add("ShowSecTips", [](Text title, Text text, Text, Text) { Log::Info("{}: {}", title, text); })
        .Add("SendReport", [](Text json) { SendEvent("report", json); })
        .Add("SendReportLog", [](Text json) { SendEvent("log", json); });
    JavaClass::DeclareClass("com.tessaly.tovakit.ovakit4VentrelPlugin.AndroidPlugin", std::move(plugin));
    JavaClass::DeclareClass("com.tessaly.tovakit.ovakit4VentrelPlugin.AttributionEvents",
                            JavaMethods()
                                .Add("Login", [] { SendEvent("login", ""); })
                                .Add("CreateRole", [] { SendEvent("role", ""); })
                                .Add("Purchase", [](Text money) { SendEvent("purchase", money); })
                                .Add("TraceEvent", [](Text type, Text data) { SendEvent(type, data); }));
}

void LocalSdk::DeclareDeviceClasses() {
    JavaMethods device;
    device.Add("getAppVersion", [] { return GameEntry::Resource ? GameEntry::Resource->get_Version() : Text(); })
        .Add("getNativeLanguage", [] { return Device::get_language(); })
        .Add("getBundleId", [] { return Text("brawlweave"); })
        .Add("getNetworkState", [] { return Text("wifi"); })
        .Add("isRoot", [] { return geteuid() == 0; });
    // Return empty texts for everything that could identify this computer.
    for (const char* secret : {"getIMEI", "getCountryZipCode", "getISP", "getMacAddress"})
        device.Add(secret, [] { return Text(); });
    JavaClass::DeclareClass("com.tessaly.tovakit.ovakit4VentrelPlugin.DevicesInfo", std::move(device));

    const JavaObject activity = std::make_shared<const JavaMethods>();
    JavaClass::DeclareClass("com.ventrel3d.player.VentrelPlayer",
                            JavaMethods().Add("currentActivity", [activity] { return activity; }));
    JavaClass::DeclareClass(
        "com.corvale.ventrelplugins.PermissionGranter", JavaMethods().Add("grantPermission", [](JavaObject, int, bool) {
            engine::Message::Post("AndroidPermissionGranter", "PermissionRequestCallbackInternal",
                                  ArePermissionsGranted() ? "PERMISSION_GRANTED" : "PERMISSION_DENIED");
        }));
    JavaClass::DeclareClass(
        "com.tessaly.environment.EnvManager",
        JavaMethods()
            .Add("initSDK", [](JavaObject, Text, Text, Text) {})
            .Add("enableLog", [](bool) {})
            .Add("reviewNicknameV2", [](Text name) { return TextReview::HideOffensiveWords(name); })
            .Add("reviewWordsV2", [](Text, Text, Text text) { return TextReview::HideOffensiveWords(text); }));
    JavaMethods reports;
    reports.Add("setProjectInfo", [](Text, Text) {})
        .Add("setVersion",
             [](Text engine, Text content) { CrashReports::AddDetail("version", engine + " " + content); })
        .Add("setUserInfo", [](Text, Text uid, Text) { CrashReports::AddDetail("player", uid); })
        .Add("postUserInfo", [](Text, Text uid, Text, Text) { return CrashReports::AddDetail("player", uid); })
        .Add("postUserInfo", [](Text uid, Text, Text) { return CrashReports::AddDetail("player", uid); });
    for (const char* kind : {"postScriptDump", "postV3d", "postMessage"})
        reports.Add(kind, [](Text title, Text text) { return CrashReports::WriteReportFile(title, text); });
    JavaClass::DeclareClass("com.tessaly.faultwren.Faultwren4V3D", std::move(reports));
}

namespace {

// Declare the Java classes before main() begins, because the game needs them from the start.
const bool areClassesDeclared = (LocalSdk::DeclareAllClasses(), true);

}  // namespace

}  // namespace brawl
