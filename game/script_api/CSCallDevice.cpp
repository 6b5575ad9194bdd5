// Implements the functions of CSCall that return information about the device, or call the publisher's SDK.
#include "engine/device/Device.h"
#include "game/script_api/CSCall.h"
#include "game/sdk/DeviceInfo.h"
#include "game/sdk/Faultwren.h"
#include "game/sdk/SdkV3d.h"

namespace brawl {

using engine::Device;
using Tovakit::Ventrel3d::Faultwren;
using Tovakit::Ventrel3d::SdkV3d;

// --- The device

std::string CSCall::GetIp() {
    std::string address = Device::get_address();
    return address.empty() ? "0,0,0,0" : address;
}
std::string CSCall::GetUdid() { return SdkV3d::getUdid(); }
std::string CSCall::GetSdkVersion() { return SdkV3d::getSDKVersion(SdkV3d::getChannel()); }
std::string CSCall::GetAppChannel() { return SdkV3d::getChannel(); }
std::string CSCall::GetMacAddress() { return SdkV3d::GetMacAddress(); }
std::string CSCall::GetNetworkState() { return SdkV3d::GetNetworkState(); }
std::string CSCall::GetIdfa() { return SdkV3d::GetIdfa(); }
std::string CSCall::GetIMEI() { return SdkV3d::GetIMEI(); }
std::string CSCall::GetISP() { return SdkV3d::GetISP(); }
bool CSCall::IsRoot() { return SdkV3d::IsRoot(); }
std::string CSCall::getAppVersion() { return SdkV3d::getAppVersion(); }
std::string CSCall::GetCountryZipCode() { return SdkV3d::GetCountryZipCode(); }
std::string CSCall::GetSdkInfo() { return SdkV3d::getPropStr("LOGIN_JSON"); }
std::string CSCall::GetBundleId() { return SdkV3d::GetBundleId(); }
std::string CSCall::getNativeLanguage() { return DeviceInfo::GetLanguageName(); }
std::string CSCall::GetSysVersion() {
    constexpr std::string_view kSystemName = "Linux";
    std::string system = Device::get_system();
    for (size_t position = 0; (position = system.find(kSystemName, position)) != std::string::npos;)
        system.replace(position, kSystemName.size(), 1, ' ');
    return system;
}
std::string CSCall::GetOperatingSystem() { return Device::get_system(); }
std::string CSCall::GetDeviceModel() { return Device::get_model(); }
std::string CSCall::GetProcessorType() { return Device::get_processor(); }
std::string CSCall::GetProcessorCount() { return std::to_string(Device::get_processorCount()); }
std::string CSCall::GetProcessorFrequency() { return std::to_string(Device::get_processorFrequency()); }
std::string CSCall::GetGraphicsDeviceName() { return Device::get_graphics(); }

// --- The publisher's SDK, and crash reports

void CSCall::QuerySkuDetails(const std::string& itemType, const std::string& productIds) {
    SdkV3d::qoQuerySkuDetails(itemType, productIds);
}
void CSCall::SendReportLog(const std::string& json) { SdkV3d::SendReportLog(json); }
void CSCall::SendReport(const std::string& json) { SdkV3d::SendReport(json); }
void CSCall::OpenPermissionActive() { SdkV3d::OpenPermissionActive(); }
void CSCall::ShowSecTips(const std::string& title, const std::string& content, const std::string& confirmLabel,
                         const std::string& cancelLabel) {
    SdkV3d::ShowSecTips(title, content, confirmLabel, cancelLabel);
}
void CSCall::GrantReadExternalStoragePermission() {}
void CSCall::FaultwrenSetUserInfo(const std::string& serverName, const std::string& userId,
                                  const std::string& userName) {
    Faultwren::setUserInfo(serverName, userId, userName);
}
void CSCall::FaultwrenSetVersion(const std::string& engineVersion, const std::string& contentVersion) {
    Faultwren::setVersion(engineVersion, contentVersion);
}
void CSCall::FaultwrenPostScriptDump(const std::string& title, const std::string& content) {
    Faultwren::postScriptDump(title, content);
}
void CSCall::FaultwrenPostV3d(const std::string& title, const std::string& content) {
    Faultwren::postV3d(title, content);
}
void CSCall::FaultwrenPostMessage(const std::string& title, const std::string& message) {
    Faultwren::postMessage(title, message);
}

}  // namespace brawl
