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

    /// Writes the level into a map folder, which is made when it is missing, and a picture, if there is a new one.
    /// Throws when that fails; a map that was there before is then untouched.
    static void StoreLevel(const std::string& dirPath, const CustomLevel& level, const std::string& picture = {});

    /// The level of a map folder; empty, with a line in the log, when it can't be read.
    SCRIPT static std::shared_ptr<CustomLevel> LoadLevelBinFile(const std::string& dirPath);
    /// The same for the path of a level file.
    SCRIPT std::shared_ptr<CustomLevel> LoadLevelInternal(const std::string& path);
    /// The level with its picture and date.
    SCRIPT std::shared_ptr<WorkshopData> LoadLevelData(const std::string& dirPath, const std::string& levelName);
    /// The picture's bytes; empty when there is none.
    SCRIPT static std::string LoadLevelImageData(const std::string& dirPath);
    /// The picture for a list, in an image that keeps it. Maps come from strangers: a picture that is damaged or too
    /// large counts as none.
    SCRIPT static engine::Ref<engine::Sprite> LoadLevelPicture(const std::string& dirPath);
    /// A shared map by its number.
    SCRIPT std::shared_ptr<CustomLevel> GetWorkshopMapOnDisk(uint64_t mapID);

    // --- The edited level
    /// False when it can't be written; the map that was there before is then untouched, and nobody is told.
    SCRIPT static bool SaveLevelData(const std::string& dirPath, const std::string& levelName,
                                     engine::Callback<> onSaveFinished, bool takeScreenShot);
    SCRIPT static bool SaveLevelCurrentData(const std::string& dirPath, const std::string& version,
                                            engine::Callback<> onSaveFinished);
    SCRIPT void SaveTempLevel(const std::string& levelName);
    SCRIPT void LoadTempLevel(const std::string& levelName);
    SCRIPT void DeleteTempLevel(const std::string& levelName);
    SCRIPT static void DeleteMapFiles(const std::string& dirPath);

    /// "full path|name" for each folder below the path.
    SCRIPT static std::vector<std::string> GetDirectories(const std::string& path);
    /// "2024-01-31"; empty when there is no level.
    SCRIPT static std::string GetFileWriteDate(const std::string& dirPath);

    std::string m_WorkshopDirectory;
    std::string m_LocalMapsDirectory;
    std::string m_TeampMapsDirectory;

private:
    static engine::Ref<WorkshopMapsLoader> instance;
};

}  // namespace brawl::LevelEditor
