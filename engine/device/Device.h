#pragma once
#include <string>

#include "engine/types/Script.h"

namespace brawl::engine {

/// The machine that the program runs on, and what its desktop does for the player.
class SCRIPT Device {
public:
    SCRIPT static std::string get_model();
    /// Of the player's system, as in "zh_TW" or "en".
    SCRIPT static std::string get_language();
    SCRIPT static std::string get_system();  ///< "Linux 6.1.0 Debian GNU/Linux 12 (bookworm)"
    SCRIPT static std::string get_processor();
    SCRIPT static int get_processorCount();
    SCRIPT static int get_processorFrequency();  ///< MHz; 0 when the machine doesn't tell
    SCRIPT static std::string get_graphics();
    /// The first that its own name stands for; empty when there is none.
    SCRIPT static std::string get_address();
    /// Whether "192.168.0.9" is this machine, in one of its networks.
    SCRIPT static bool HasAddress(const std::string& address);

    /// Opens a page in the player's browser. Only web pages, and never in a run without a window; false when nothing
    /// opened.
    static bool OpenPage(const std::string& url);
    /// Puts a text where the player can paste it from.
    static bool CopyText(const std::string& text);
};

}  // namespace brawl::engine
