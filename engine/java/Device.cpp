/*
 * Reads facts about the machine from the system and passes pages and texts to the desktop through
 * SDL.
 */
#include "engine/java/Device.h"

#include <SDL.h>

#include <cctype>
#include <cstdlib>
#include <fstream>

#include "engine/scene/Application.h"

namespace brawl::engine {

std::string Device::get_model() {
    // If the file can't be opened, `getline` leaves the text empty, and the result is "PC".
    std::ifstream file("/sys/devices/virtual/dmi/id/product_name");
    std::string model;
    std::getline(file, model);
    return model.empty() ? "PC" : model;
}

std::string Device::get_language() {
    SDL_Locale* locales = SDL_GetPreferredLocales();
    std::string language = "en";
    if (locales && locales->language) {
        language = locales->language;
        if (locales->country) language += std::string("_") + locales->country;
    }
    // The list is one allocation that the caller must free. Its strings were copied before, and
    // null is allowed here.
    SDL_free(locales);
    return language;
}

bool Device::OpenPage(const std::string& url) {
    const bool isPage = url.starts_with("https://") || url.starts_with("http://");
    // Rejects spaces and control characters anywhere in the address. Without the cast, a negative
    // `char` would be undefined behavior in `isgraph`.
    for (char letter : url)
        if (!std::isgraph(static_cast<unsigned char>(letter))) return false;
    return isPage && !Application::get_options().headless && SDL_OpenURL(url.c_str()) == 0;
}

bool Device::CopyText(const std::string& text) { return SDL_SetClipboardText(text.c_str()) == 0; }

}  // namespace brawl::engine
