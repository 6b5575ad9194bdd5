#include "engine/assets/ContentSource.h"

#include <algorithm>

namespace brawl::engine {

std::string ContentName(std::string_view path) {
    constexpr std::string_view kScripts = "scripts/";
    if (!path.starts_with(kScripts) || !path.ends_with(".lua")) return std::string(path);
    std::string module(path.substr(kScripts.size()));
    std::replace(module.begin(), module.end(), '/', '_');
    return std::string(kScripts) + module + ".bytes";
}

std::string_view WithoutEnding(std::string_view file) {
    size_t lastPart = file.rfind('/') + 1;  // 0 when there is none
    return file.substr(0, file.find('.', lastPart));
}

}  // namespace brawl::engine
