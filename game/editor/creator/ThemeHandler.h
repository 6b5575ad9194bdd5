#pragma once
#include "game/Engine.h"

namespace brawl::LevelEditor {

/// Changes the theme of the edited level, which consists of a background, materials and plants.
class SCRIPT ThemeHandler : public Component {
public:
    SCRIPT static Ref<ThemeHandler> get_Instance();
    void Created() override;
    void Start() override;

    SCRIPT void SetNewBackground(int index);
    /// Selects a theme by its name, and creates new plants.
    SCRIPT void ChangeBackground(const std::string& name);
    SCRIPT void GenerateNewThemeProps();

private:
    void InitBackground();

    static Ref<ThemeHandler> instance;
    Ref<SceneObject> m_MapObject, m_BackGroundObject;
};

}  // namespace brawl::LevelEditor
