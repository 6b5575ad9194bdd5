#pragma once
#include <string>

#include "engine/types/Script.h"

namespace brawl {

/// What the game wants to know of the device.
class SCRIPT DeviceInfo {
public:
    /// Whether something cuts into the screen; false until the SDK has said so.
    SCRIPT static bool get_isNotchscreen();
    SCRIPT static void set_isNotchscreen(bool to);
    SCRIPT static std::string get_deviceName();
    SCRIPT static int get_screenWidth();   ///< of the long side
    SCRIPT static int get_screenHeight();  ///< of the short side

    /// Whether an app is there to share with; also true when nobody knows.
    SCRIPT static bool isInstallSocialA();
    SCRIPT static bool isInstallSocialB();
    SCRIPT static bool isInstallMessengerA();
    SCRIPT static bool isInstallMessengerB();
    SCRIPT static bool isInstallMicroblog();

private:
    static bool HasPlatform(const std::string& name);

    static bool mIsNotchScreen;
    static std::string s_deviceName;
};

}  // namespace brawl
