#pragma once
#include "engine/scene/Original.h"
#include "game/Engine.h"

namespace brawl::LevelEditor {

/// The appearance of a custom map.
struct SCRIPT ThemeProps {
    SCRIPT std::string ThemeName;
    bool ShallTile = false;
    engine::Original BackGroundObject;
    SCRIPT Ref<Material> GroundMaterial;  ///< material of the top layer of ground, such as grass or snow
    SCRIPT Ref<Material> ThemeMaterial;   ///< material of the ground below that layer
    std::vector<engine::Original> VegetationProps;
};

/// Contains the data of a theme. Each theme is a template with this component.
class SCRIPT ThemePropsMono : public Component {
public:
    SCRIPT int index = 0;
    SCRIPT ThemeProps data;
};

}  // namespace brawl::LevelEditor
