/*
 * Saves, loads, lists and deletes the folders of maps. To save, the level in the editor goes from
 * LevelManager through SaveCurrentLevel to StoreLevel, which writes the files. To load,
 * LoadAndLogWarnings reads the level file, and the functions around it turn exceptions into log
 * entries and a null result. StoreLevel and the functions that delete folders pass their
 * exceptions on to the caller. Created must run first, because it sets the instance and creates
 * the parent folders.
 */
#include "game/editor/files/WorkshopMapsLoader.h"

#include <sys/stat.h>

#include <filesystem>
#include <optional>

#include "engine/console/Log.h"
#include "engine/scene/Time.h"
#include "engine/store/AtomicFile.h"
#include "game/editor/files/LevelFile.h"
#include "game/editor/files/MapPackage.h"
#include "game/editor/files/Utility.h"
#include "game/editor/level/LevelManager.h"
#include "game/editor/level/WorkshopLevelManager.h"

namespace brawl::LevelEditor {

namespace fs = std::filesystem;
using engine::Log;

namespace {

// 16 MiB, or 16,777,216 bytes. This limits the size of the file, while kMaxPictureSize limits the
// pixels.
constexpr size_t kMaxPictureBytes = size_t{16} << 20;

// Warnings don't prevent loading. Exceptions from LoadLevelFile pass through, and the callers log
// them.
std::shared_ptr<CustomLevel> LoadAndLogWarnings(const fs::path& file) {
    std::vector<std::string> warnings;
    auto level = LoadLevelFile(file, &warnings);
    for (const std::string& warning : warnings) Log::Warning("{}: {}", file.string(), warning);
    return level;
}

/// Returns when a file was changed, in seconds since 1970, or nothing if it doesn't exist.
std::optional<int64_t> GetWriteTime(const std::string& path) {
    struct stat file {};
    if (stat(path.c_str(), &file) != 0) return {};
    return file.st_mtime;
}

}  // namespace

engine::Ref<WorkshopMapsLoader> WorkshopMapsLoader::instance;

engine::Ref<WorkshopMapsLoader> WorkshopMapsLoader::get_Instance() { return instance; }

void WorkshopMapsLoader::Created() {
    instance = this;
    m_WorkshopDirectory = Utility::get_WorkshopMapsPath();
    m_LocalMapsDirectory = Utility::get_LocalMapsPath();
    m_TeampMapsDirectory = Utility::get_TempMapsPath();
    // GetDirectories would throw for a parent folder that doesn't exist.
    for (const auto& root : {m_WorkshopDirectory, m_LocalMapsDirectory, m_TeampMapsDirectory}) {
        fs::create_directories(root);
    }
}

void WorkshopMapsLoader::StoreLevel(const std::string& dirPath, const CustomLevel& level, const std::string& picture) {
    fs::path folder = Utility::GetValidatedMapFolder(dirPath);
    Utility::CreateAndFillMapFolder(folder, [&] {
        // Without a new picture, this stays empty and an existing picture isn't touched here.
        std::optional<engine::AtomicFile> image;
        if (!picture.empty()) {
            image.emplace(folder / Utility::pngFileName);
            image->Write(picture);
            image->Sync();
        }
        SaveLevelFile(folder / Utility::binFileName, level);
        // The picture is committed last. If SaveLevelFile throws, this line isn't reached, so a
        // new picture isn't committed without its level.
        if (image) image->Commit();
    });
}

std::shared_ptr<CustomLevel> WorkshopMapsLoader::LoadLevelBinFile(const std::string& dirPath) {
    // With an error code, is_directory doesn't throw, and a path that can't be examined counts as
    // missing.
    std::error_code unreadable;
    if (!fs::is_directory(dirPath, unreadable)) {
        Log::Error("加载地图失败，没有找到地图路径：{}", dirPath);
        return nullptr;
    }
    try {
        auto level = LoadAndLogWarnings(Utility::GetBinFilePath(dirPath));
        if (level) Log::Info("loadedLevel.MapType={}", level->MapType);
        return level;
    } catch (const std::exception& error) {
        Log::Error("An error occured while trying to load workshop maps: {}", error.what());
        return nullptr;
    }
}

// Takes the path of the file instead of its folder, because GetWorkshopMapOnDisk also accepts
// files with other names.
std::shared_ptr<CustomLevel> WorkshopMapsLoader::LoadLevelInternal(const std::string& path) {
    try {
        return LoadAndLogWarnings(path);
    } catch (const std::exception& error) {
        Log::Error("WorkshopMapsLoader::LoadLevelInternal exception: {}", error.what());
        return nullptr;
    }
}

std::shared_ptr<WorkshopData> WorkshopMapsLoader::LoadLevelData(const std::string& dirPath,
                                                                const std::string& levelName) {
    // The level is required, so nothing else is read if it can't be loaded. A missing picture only
    // leaves `imageData` empty.
    auto level = LoadLevelBinFile(dirPath);
    if (!level) return nullptr;
    auto data = std::make_shared<WorkshopData>();
    data->isNew = false;
    data->directoryPath = dirPath;
    data->levelName = levelName;
    data->dataPath = Utility::GetBinFilePath(dirPath);
    data->previewImagePath = Utility::GetPngFilePath(dirPath);
    data->description = "Woop woop";
    // The time is 0 if it can't be determined.
    data->lastWriteDate = GetWriteTime(data->dataPath).value_or(0);
    data->imageData = LoadLevelImageData(dirPath);
    data->levelData = level;
    Log::Info("Loaded Level: {}", dirPath);
    return data;
}

std::string WorkshopMapsLoader::LoadLevelImageData(const std::string& dirPath) {
    std::string path = Utility::GetPngFilePath(dirPath);
    try {
        // A missing picture is normal and isn't logged. If reading fails, a warning is logged, but
        // the result is the same empty text, so the map stays usable.
        return fs::exists(path) ? ReadFile(path, kMaxPictureBytes) : std::string();
    } catch (const std::exception& problem) {
        Log::Warning("{}: {}", path, problem.what());
        return {};
    }
}

engine::Ref<engine::Sprite> WorkshopMapsLoader::LoadLevelPicture(const std::string& dirPath) {
    std::string bytes = LoadLevelImageData(dirPath);
    if (bytes.empty()) return nullptr;
    try {
        // PNG files are compressed, so a small file can still contain a huge picture. Therefore,
        // the limit for pixels is needed in addition to the one for bytes.
        return engine::Sprite::FromPicture(bytes, kMaxPictureSize);
    } catch (const std::exception& problem) {
        Log::Warning("Can't read the picture of the map {}: {}", dirPath, problem.what());
        return nullptr;
    }
}

std::shared_ptr<CustomLevel> WorkshopMapsLoader::GetWorkshopMapOnDisk(uint64_t mapID) {
    double start = engine::Time::get_realtimeSinceStartup();
    Log::Info("Getting Workshop Map On Disk: {}", mapID);
    // The folder is named after the id, so the map 123 is in "WorkshopLevels/123".
    fs::path folder = fs::path(Utility::get_WorkshopMapsPath()) / std::to_string(mapID);
    if (!fs::is_directory(folder)) {
        Log::Error("Could NOt Find Map: {} On Disk, Has it been removed faulty by the user?", mapID);
        return nullptr;
    }
    // Maps from other programs can consist of a single file with any name.
    fs::path file = folder / Utility::binFileName;
    if (!fs::exists(file)) {
        std::vector<fs::path> files;
        for (const auto& entry : fs::directory_iterator(folder)) {
            if (entry.is_regular_file()) files.push_back(entry.path());
        }
        if (files.size() > 1) Log::Error("Several Files was found within a workshop Folder...");
        // With several files, the first one found is used, and the order of a directory_iterator
        // isn't specified. In an empty folder, `file` still names the missing Level.bin, and
        // LoadLevelInternal has to deal with it.
        if (!files.empty()) file = files.front();
    }
    Log::Info("Trying to get file from directory: {}", folder.string());
    auto level = LoadLevelInternal(file);
    if (!level) return nullptr;
    double now = engine::Time::get_realtimeSinceStartup();
    Log::Info("DeserializedMap: {} : {}", level->PlacedObjects.size(), now);
    Log::Info("Total Time: {} Seconds", now - start);
    return level;
}

// --- Saving and loading the level in the editor

static bool SaveCurrentLevel(const std::string& dirPath, const CustomLevel& level, const char* functionName,
                             bool withPicture) {
    try {
        // The picture is created inside the try block, so an exception there also leads to false.
        // An empty text tells StoreLevel to write no picture.
        WorkshopMapsLoader::StoreLevel(dirPath, level, withPicture ? LevelManager::CreateLevelImage() : "");
        return true;
    } catch (const std::exception& error) {
        Log::Error("WorkshopMapsLoader::{} exception: {}", functionName, error.what());
        return false;
    }
}

bool WorkshopMapsLoader::SaveLevelData(const std::string& dirPath, const std::string&,
                                       engine::Callback<> onSaveFinished, bool takeScreenShot) {
    auto level = LevelManager::get_Instance()->CreateLevelToSave();
    // If saving fails, `onSaveFinished` isn't called, and the caller learns of it only from the
    // result.
    if (!SaveCurrentLevel(dirPath, *level, "SaveLevelData", takeScreenShot)) return false;
    onSaveFinished();
    Log::Info("Succesully Saved Level with:{} Objects! And: {} Weapons! Directory:{}", level->PlacedObjects.size(),
              level->PlacedWeapons.size(), dirPath);
    return true;
}

bool WorkshopMapsLoader::SaveLevelCurrentData(const std::string& dirPath, const std::string& version,
                                              engine::Callback<> onSaveFinished) {
    auto level = LevelManager::get_Instance()->CreateLevelToSave();
    // The version must be set before saving, because it is part of the level that is written.
    level->Version = version;
    if (!SaveCurrentLevel(dirPath, *level, "SaveLevelCurrentData", true)) return false;
    onSaveFinished();
    Log::Info("Succesully Saved Level on path:{}", dirPath);
    return true;
}

void WorkshopMapsLoader::SaveTempLevel(const std::string& levelName) {
    // The result is ignored, so a failure shows up only in the log.
    SaveLevelData(Utility::get_TempMapsPath() + levelName, levelName, {}, false);
}

void WorkshopMapsLoader::LoadTempLevel(const std::string& levelName) {
    auto data = LoadLevelData(Utility::get_TempMapsPath() + levelName, levelName);
    // The editor is cleared only after the draft was loaded, so a failure keeps the current level.
    if (!data) return;
    LevelManager::get_Instance()->ClearLevel(false, true);
    WorkshopLevelManager::SetNewLoadedLevel(data->levelData);
}

void WorkshopMapsLoader::DeleteTempLevel(const std::string& levelName) {
    std::string path = Utility::get_TempMapsPath() + "/" + levelName;
    // The folder must be validated before remove_all, because the name could lead out of the
    // parent folder. If validation throws, nothing is deleted.
    fs::remove_all(Utility::GetValidatedMapFolder(path));
    Log::Info("Deleting Level: {}", path);
}

void WorkshopMapsLoader::DeleteMapFiles(const std::string& dirPath) {
    // A map that is already gone isn't an error. This returns before the validation, which would
    // throw for an empty path.
    if (dirPath.empty() || !fs::exists(dirPath)) return;
    fs::remove_all(Utility::GetValidatedMapFolder(dirPath));
    Log::Info("Deleted Map Directory: {}", dirPath);
}

std::vector<std::string> WorkshopMapsLoader::GetDirectories(const std::string& path) {
    std::vector<std::string> folders;
    for (const auto& entry : fs::directory_iterator(path, fs::directory_options::skip_permission_denied)) {
        if (!entry.is_directory()) continue;
        // Each text consists of the full path and the name, for example "/maps/Arena|Arena". Their
        // order isn't specified.
        folders.push_back(fs::absolute(entry.path()).lexically_normal().string() + "|" +
                          entry.path().filename().string());
    }
    return folders;
}

std::string WorkshopMapsLoader::GetFileWriteDate(const std::string& dirPath) {
    auto time = GetWriteTime(Utility::GetBinFilePath(dirPath));
    if (!time) return {};
    // This temporary object only serves to format the time in the same way as for loaded maps.
    WorkshopData data;
    data.lastWriteDate = *time;
    return data.GetLastWriteDateStr();
}

}  // namespace brawl::LevelEditor
