#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "engine/types/Script.h"
#include "game/editor/files/CustomLevel.h"

namespace brawl::LevelEditor {

/// The content of a map folder.
class SCRIPT WorkshopData {
public:
    WorkshopData();

    SCRIPT bool isNew;
    SCRIPT int state = 0;
    SCRIPT uint64_t publishedFileID = 0;
    SCRIPT std::string directoryPath;
    SCRIPT std::string levelName;
    SCRIPT std::string dataPath;  // path of the level file
    SCRIPT std::string previewImagePath;
    SCRIPT std::string description;
    SCRIPT int64_t lastWriteDate = 0;  // last change of the level, in seconds since 1970
    SCRIPT std::string imageData;      // content of the PNG file, or empty if there is none
    SCRIPT std::shared_ptr<CustomLevel> levelData;

    SCRIPT std::string GetLastWriteDateStr() const;
};

}  // namespace brawl::LevelEditor
