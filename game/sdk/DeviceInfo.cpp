#include "game/sdk/DeviceInfo.h"

#include <algorithm>
#include <map>
#include <string_view>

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

std::string DeviceInfo::GetLanguageName() {
    static const std::map<std::string_view, const char*> kNames{
        {"ar", "Arabic"},    {"bg", "Bulgarian"}, {"ca", "Catalan"},   {"cs", "Czech"},      {"da", "Danish"},
        {"de", "German"},    {"el", "Greek"},     {"en", "English"},   {"es", "Spanish"},    {"et", "Estonian"},
        {"fi", "Finnish"},   {"fr", "French"},    {"he", "Hebrew"},    {"hu", "Hungarian"},  {"id", "Indonesian"},
        {"it", "Italian"},   {"ja", "Japanese"},  {"ko", "Korean"},    {"lt", "Lithuanian"}, {"lv", "Latvian"},
        {"nb", "Norwegian"}, {"nl", "Dutch"},     {"pl", "Polish"},    {"pt", "Portuguese"}, {"ro", "Romanian"},
        {"ru", "Russian"},   {"sk", "Slovak"},    {"sl", "Slovenian"}, {"sv", "Swedish"},    {"th", "Thai"},
        {"tr", "Turkish"},   {"uk", "Ukrainian"}, {"vi", "Vietnamese"}};
    const std::string language = engine::Device::get_language();
    if (language == "zh_TW" || language == "zh_HK" || language == "zh_MO") return "ChineseTraditional";
    if (language.starts_with("zh")) return "ChineseSimplified";
    const auto found = kNames.find(std::string_view(language).substr(0, language.find('_')));
    return found == kNames.end() ? "Unknown" : found->second;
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
