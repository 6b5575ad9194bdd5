#pragma once
#include "engine/scene/Original.h"
#include "game/Engine.h"

namespace brawl::LevelEditor {

/// How a home-made map looks.
struct SCRIPT ThemeProps {
    SCRIPT std::string ThemeName;
    bool ShallTile = false;
    engine::Original BackGroundObject;
    SCRIPT Ref<Material> GroundMaterial;  ///< of the layer on top of the ground: grass, snow
    SCRIPT Ref<Material> ThemeMaterial;   ///< of the ground itself
    std::vector<engine::Original> VegetationProps;
};

/// On a theme's file.
class SCRIPT ThemePropsMono : public Component {
public:
    SCRIPT int index = 0;
    SCRIPT ThemeProps data;
};

}  // namespace brawl::LevelEditor
