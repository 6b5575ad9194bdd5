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

    /// Opens a page in the player's browser. Only web pages, and never in a run without a window; false when nothing
    /// opened.
    static bool OpenPage(const std::string& url);
    /// Puts a text where the player can paste it from.
    static bool CopyText(const std::string& text);
};

}  // namespace brawl::engine
