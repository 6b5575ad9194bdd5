#pragma once

#include <filesystem>
#include <functional>
#include <string>

#include "engine/types/Script.h"

namespace brawl::LevelEditor {

/// Functions for the paths of maps. Each map has its own folder with the name of the map. All map folders are in one of
/// three parent folders below the player's files.
class SCRIPT Utility {
public:
    static constexpr const char* binFileName = "Level.bin";
    static constexpr const char* bytesFileName = "Level.bytes";
    static constexpr const char* pngFileName = "ScreenShot.png";

    SCRIPT static std::string get_LocalMapsPath();     // maps of the player and built-in maps
    SCRIPT static std::string get_WorkshopMapsPath();  // downloaded maps, with numbers as names
    SCRIPT static std::string get_TempMapsPath();      // drafts, play tests, and maps of online matches

    SCRIPT static std::string GetFilePath(const std::string& path, const std::string& fileName);
    SCRIPT static std::string GetBinFilePath(const std::string& path);
    SCRIPT static std::string GetBytesFilePath(const std::string& path);
    SCRIPT static std::string GetPngFilePath(const std::string& path);

    /// Returns the full path of a map folder. Throws if it isn't inside one of the three parent folders. Functions that
    /// change a map folder must call this first, because the path can contain names from scripts, servers and players.
    static std::filesystem::path GetValidatedMapFolder(const std::string& path);
    /// Creates a map folder if necessary, and calls `writeFiles` to write its files. If `writeFiles` throws, removes
    /// the new folder again, unless it already contains files.
    static void CreateAndFillMapFolder(const std::filesystem::path& folder, const std::function<void()>& writeFiles);
};

}  // namespace brawl::LevelEditor
