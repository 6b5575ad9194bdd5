#pragma once

#include <filesystem>
#include <functional>
#include <string>

#include "engine/types/Script.h"

namespace brawl::LevelEditor {

/// Where maps live: a folder each, named after the map, below one of three roots in the player's own files.
class SCRIPT Utility {
public:
    static constexpr const char* binFileName = "Level.bin";
    static constexpr const char* bytesFileName = "Level.bytes";
    static constexpr const char* pngFileName = "ScreenShot.png";

    SCRIPT static std::string get_LocalMapsPath();     // the player's own, and the built-in ones
    SCRIPT static std::string get_WorkshopMapsPath();  // shared by others, named by number
    SCRIPT static std::string get_TempMapsPath();      // play tests

    SCRIPT static std::string GetFilePath(const std::string& path, const std::string& fileName);
    SCRIPT static std::string GetBinFilePath(const std::string& path);
    SCRIPT static std::string GetBytesFilePath(const std::string& path);
    SCRIPT static std::string GetPngFilePath(const std::string& path);

    /// Every operation that changes a map folder goes through here, because names come from scripts, servers and
    /// players. Gives the folder when it lies strictly below one of the three roots, and throws otherwise.
    static std::filesystem::path ResolveMapFolder(const std::string& path);
    /// Writes into a map's folder, which is made when it is missing, and leaves no empty one behind when that fails.
    static void FillMapFolder(const std::filesystem::path& folder, const std::function<void()>& write);
};

}  // namespace brawl::LevelEditor
