#pragma once

#include <string>

#include "engine/assets/TextAsset.h"
#include "engine/scene/Component.h"

namespace brawl {

/// A level of the content that a scene can put into a map folder.
class SCRIPT MapEditData : public engine::Component {
public:
    SCRIPT void SaveFiles(const std::string& levelName, const std::string& mapPath);

    SCRIPT engine::Ref<engine::TextAsset> bin;
};

/// Marks a category of maps.
class SCRIPT MapCategoryTAG : public engine::Component {};

}  // namespace brawl
