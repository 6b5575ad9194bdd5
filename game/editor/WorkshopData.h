#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "engine/types/Script.h"
#include "game/editor/CustomLevel.h"

namespace brawl::LevelEditor {

/// A map as it was read from its folder.
class SCRIPT WorkshopData {
public:
    WorkshopData();

    bool isNew;
    int state = 0;
    uint64_t publishedFileID = 0;
    std::string directoryPath;
    std::string levelName;
    std::string dataPath;
    std::string previewImagePath;
    std::string description;
    int64_t lastWriteDate = 0;  // of the level file; seconds since 1970
    std::string imageData;      // the picture as a PNG; empty when there is none
    std::shared_ptr<CustomLevel> levelData;

    SCRIPT std::string GetLastWriteDateStr() const;
};

}  // namespace brawl::LevelEditor
