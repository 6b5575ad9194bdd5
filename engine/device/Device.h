#pragma once
#include <string>

#include "engine/types/Callback.h"
#include "engine/types/Script.h"

namespace brawl::engine {

/// Information about the computer, and functions of its desktop such as the clipboard.
class SCRIPT Device {
public:
    SCRIPT static std::string get_model();
    /// Returns the language of the player's system, for example "zh_TW" or "en".
    SCRIPT static std::string get_language();
    SCRIPT static std::string get_system();  ///< for example "Linux 6.1.0 Debian GNU/Linux 12 (bookworm)"
    SCRIPT static std::string get_processor();
    SCRIPT static int get_processorCount();
    SCRIPT static int get_processorFrequency();  ///< in MHz; 0 if unknown
    /// Returns the name of the graphics card, or an empty string if no window is open.
    SCRIPT static std::string get_graphics();
    /// Returns the computer's first IPv4 address in a network, or an empty string if there is none.
    SCRIPT static std::string get_address();
    /// Returns whether an IPv4 address such as "192.168.0.9" belongs to this computer.
    SCRIPT static bool IsOwnAddress(const std::string& ipAddress);
    /// Looks up the IPv4 address of a computer in the background. `computerName` is a name such as "annas-pc.local".
    /// Calls `done` with the address, or with an empty string if the system can't find the computer.
    SCRIPT static void LookUpAddress(const std::string& computerName, Callback<std::string> done);

    /// Opens a web page in the player's browser. Returns false if `url` doesn't begin with http or https, if it
    /// contains spaces or non-ASCII characters, if the game runs without a window, or if there is no browser.
    static bool OpenWebPage(const std::string& url);
    /// Copies a text to the clipboard. Returns false if this fails.
    static bool CopyToClipboard(const std::string& text);
};

}  // namespace brawl::engine
