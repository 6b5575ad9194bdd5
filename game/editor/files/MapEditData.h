#pragma once

#include <string>

#include "engine/assets/TextAsset.h"
#include "engine/scene/Component.h"

namespace brawl {

/// Contains a level that scripts can copy to a map folder. Only for external scripts and patches.
class SCRIPT MapEditData : public engine::Component {
public:
    /// Writes the level to the folder `levelName` in the folder `mapPath`, which must end with a slash.
    SCRIPT void SaveFiles(const std::string& levelName, const std::string& mapPath);

    SCRIPT engine::Ref<engine::TextAsset> bin;  ///< the level as JSON text or level file
};

/// Marks an object that represents a category of maps.
class SCRIPT MapCategoryTAG : public engine::Component {};

}  // namespace brawl
