#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/render/Texture.h"
#include "engine/scene/Component.h"
#include "engine/types/Callback.h"
#include "game/editor/files/CustomLevel.h"
#include "game/editor/files/WorkshopData.h"

namespace brawl::LevelEditor {

/// Reads, writes, lists and deletes map folders.
class SCRIPT WorkshopMapsLoader : public engine::Component {
public:
    SCRIPT static engine::Ref<WorkshopMapsLoader> get_Instance();

    void Created() override;

    /// Writes a level to a map folder, and also a picture if one is given. Creates the folder if necessary. If this
    /// fails, throws an exception and keeps the old files.
    static void StoreLevel(const std::string& dirPath, const CustomLevel& level, const std::string& picture = {});

    /// Returns the level in a map folder. If it can't be read, logs an error and returns null.
    SCRIPT static std::shared_ptr<CustomLevel> LoadLevelBinFile(const std::string& dirPath);
    /// Returns the level in a level file. If it can't be read, logs an error and returns null.
    SCRIPT std::shared_ptr<CustomLevel> LoadLevelInternal(const std::string& path);
    /// Returns the level in a map folder with its picture and date, or null if the level can't be read.
    SCRIPT std::shared_ptr<WorkshopData> LoadLevelData(const std::string& dirPath, const std::string& levelName);
    /// Returns the content of the map's PNG file, or an empty text if there is none.
    SCRIPT static std::string LoadLevelImageData(const std::string& dirPath);
    /// Returns the picture of a map for a menu. Returns null if there is none, or if it is damaged or too large. The
    /// caller must destroy the sprite.
    SCRIPT static engine::Ref<engine::Sprite> LoadLevelPicture(const std::string& dirPath);
    /// Returns a downloaded map by its number, or null if it can't be read.
    SCRIPT std::shared_ptr<CustomLevel> GetWorkshopMapOnDisk(uint64_t mapID);

    // --- Saving and loading the level in the editor
    /// Saves the level to a map folder and calls `onSaveFinished`. If this fails, returns false and keeps the old
    /// files.
    SCRIPT static bool SaveLevelData(const std::string& dirPath, const std::string& levelName,
                                     engine::Callback<> onSaveFinished, bool takeScreenShot);
    SCRIPT static bool SaveLevelCurrentData(const std::string& dirPath, const std::string& version,
                                            engine::Callback<> onSaveFinished);
    SCRIPT void SaveTempLevel(const std::string& levelName);
    SCRIPT void LoadTempLevel(const std::string& levelName);
    SCRIPT void DeleteTempLevel(const std::string& levelName);
    SCRIPT static void DeleteMapFiles(const std::string& dirPath);

    /// Returns the subfolders of a folder. Each entry consists of the full path, a "|" and the name of the subfolder.
    /// Throws if the folder doesn't exist.
    SCRIPT static std::vector<std::string> GetDirectories(const std::string& path);
    /// Returns the date of the last change, such as "2024-01-31", or an empty text if the folder contains no level.
    SCRIPT static std::string GetFileWriteDate(const std::string& dirPath);

    std::string m_WorkshopDirectory;
    std::string m_LocalMapsDirectory;
    std::string m_TeampMapsDirectory;

private:
    static engine::Ref<WorkshopMapsLoader> instance;
};

}  // namespace brawl::LevelEditor
