/*
 * Builds the paths of map folders and their files, and guards changes to them. Code that writes a
 * map first gets its folder from GetValidatedMapFolder and then passes it to
 * CreateAndFillMapFolder.
 */
#include "game/editor/files/Utility.h"

#include <stdexcept>

#include "engine/scene/Application.h"
#include "engine/store/SafePath.h"

namespace brawl::LevelEditor {

std::string Utility::get_LocalMapsPath() { return engine::Application::get_persistentPath() + "/CustomLevels/"; }
std::string Utility::get_WorkshopMapsPath() { return engine::Application::get_persistentPath() + "/WorkshopLevels/"; }
std::string Utility::get_TempMapsPath() { return engine::Application::get_persistentPath() + "/TempLevels/"; }

std::string Utility::GetFilePath(const std::string& path, const std::string& fileName) {
    return path.ends_with('/') ? path + fileName : path + "/" + fileName;
}

std::string Utility::GetBinFilePath(const std::string& path) { return GetFilePath(path, binFileName); }
std::string Utility::GetBytesFilePath(const std::string& path) { return GetFilePath(path, bytesFileName); }
std::string Utility::GetPngFilePath(const std::string& path) { return GetFilePath(path, pngFileName); }

std::filesystem::path Utility::GetValidatedMapFolder(const std::string& path) {
    if (!path.empty()) {
        // A relative path is completed with the current directory. The first parent folder that
        // accepts the path decides the result, and an empty path goes straight to the exception.
        std::string full = std::filesystem::absolute(path).string();
        for (const std::string& root : {get_LocalMapsPath(), get_WorkshopMapsPath(), get_TempMapsPath()}) {
            if (auto folder = engine::ResolvePathBelow(root, full)) return *folder;
        }
    }
    throw std::runtime_error("\"" + path + "\" isn't inside a folder for maps");
}

void Utility::CreateAndFillMapFolder(const std::filesystem::path& folder, const std::function<void()>& writeFiles) {
    // Returns true only if the folder didn't exist before, so an existing folder is never removed
    // below.
    bool isNew = std::filesystem::create_directories(folder);
    try {
        writeFiles();
    } catch (...) {
        std::error_code ignored;
        // `remove` deletes only an empty folder. The error code keeps a failure here from
        // replacing the original exception.
        if (isNew) std::filesystem::remove(folder, ignored);
        throw;
    }
}

}  // namespace brawl::LevelEditor
