#include "game/sdk/DeviceInfo.h"

#include <algorithm>

#include "engine/device/Device.h"
#include "engine/render/Window.h"
#include "game/sdk/JavaClass.h"

namespace brawl {

using engine::Window;

bool DeviceInfo::mIsNotchScreen = false;
std::string DeviceInfo::s_deviceName;

bool DeviceInfo::get_isNotchscreen() { return mIsNotchScreen; }
void DeviceInfo::set_isNotchscreen(bool hasNotch) { mIsNotchScreen = hasNotch; }

std::string DeviceInfo::get_deviceName() {
    if (s_deviceName.empty()) s_deviceName = engine::Device::get_model();
    return s_deviceName;
}

int DeviceInfo::get_screenWidth() { return std::max(Window::get_width(), Window::get_height()); }
int DeviceInfo::get_screenHeight() { return std::min(Window::get_width(), Window::get_height()); }

bool DeviceInfo::isInstallSocialA() { return true; }
bool DeviceInfo::isInstallSocialB() { return true; }
bool DeviceInfo::isInstallMessengerA() { return IsAppInstalled("messenger1"); }
bool DeviceInfo::isInstallMessengerB() { return IsAppInstalled("messenger2"); }
bool DeviceInfo::isInstallMicroblog() { return IsAppInstalled("microblog"); }

bool DeviceInfo::IsAppInstalled(const std::string& appName) {
    try {
        const auto manager = std::get<JavaObject>(JavaClass("com.tessaly.tovakit.base.SdkMgr").Call("getInst"));
        return std::get<bool>(manager->Call("qoHasPlatform", {appName}));
    } catch (const std::exception&) {
        return true;
    }
}

}  // namespace brawl
