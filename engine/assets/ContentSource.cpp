/*
 * Provides the helpers that content sources share for naming assets and for reading whole files
 * from the disk.
 */
#include "engine/assets/ContentSource.h"

#include <algorithm>
#include <cerrno>
#include <fstream>
#include <system_error>

namespace brawl::engine {

std::string GetContentFileName(std::string_view path) {
    constexpr std::string_view kScripts = "scripts/";
    if (!path.starts_with(kScripts) || !path.ends_with(".lua")) return std::string(path);
    std::string module(path.substr(kScripts.size()));
    // Only the part after "scripts/" is changed, so that this first slash remains.
    std::replace(module.begin(), module.end(), '/', '_');
    return std::string(kScripts) + module + ".bytes";
}

std::string_view RemoveFileExtension(std::string_view file) {
    size_t lastPart = file.rfind('/') + 1;  // 0 if the path contains no "/"
    // Dots in folder names don't count: "a.b/c.lua.bytes" becomes "a.b/c".
    return file.substr(0, file.find('.', lastPart));
}

std::string ReadFile(const std::filesystem::path& path) {
    // Opens the file at its end, so that tellg returns its size. If opening fails, the size is
    // taken as 0, and the read below fails and throws. An empty file is read successfully.
    std::ifstream stream(path, std::ios::binary | std::ios::ate);
    std::string bytes(stream ? static_cast<size_t>(stream.tellg()) : 0, '\0');
    stream.seekg(0);
    if (!stream.read(bytes.data(), static_cast<std::streamsize>(bytes.size())))
        throw std::system_error(errno, std::generic_category(), "Can't read " + path.string());
    return bytes;
}

}  // namespace brawl::engine
