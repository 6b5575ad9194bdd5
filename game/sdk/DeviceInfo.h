#pragma once
#include <string>

#include "engine/types/Script.h"

namespace brawl {

class SCRIPT DeviceInfo {
public:
    /// Returns whether the screen has a notch. The result is false until the SDK has reported one.
    SCRIPT static bool get_isNotchscreen();
    SCRIPT static void set_isNotchscreen(bool hasNotch);
    /// Returns the language of the system, for example "German" or "ChineseSimplified".
    static std::string GetLanguageName();

    // --- Only for external scripts and patches
    SCRIPT static std::string get_deviceName();
    SCRIPT static int get_screenWidth();   ///< length of the longer side, in pixels
    SCRIPT static int get_screenHeight();  ///< length of the shorter side, in pixels

    /// These functions return whether an app for sharing is installed. If this is unknown, they return true.
    SCRIPT static bool isInstallSocialA();
    SCRIPT static bool isInstallSocialB();
    SCRIPT static bool isInstallMessengerA();
    SCRIPT static bool isInstallMessengerB();
    SCRIPT static bool isInstallMicroblog();

private:
    static bool IsAppInstalled(const std::string& appName);

    static bool mIsNotchScreen;
    static std::string s_deviceName;
};

}  // namespace brawl
