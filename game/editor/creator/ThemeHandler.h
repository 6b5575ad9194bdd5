#pragma once
#include "game/Engine.h"

namespace brawl::LevelEditor {

/// Gives the edited level its background and plants.
class SCRIPT ThemeHandler : public Component {
public:
    SCRIPT static Ref<ThemeHandler> get_Instance();
    void Created() override;
    void Start() override;

    SCRIPT void SetNewBackground(int index);
    /// By name, with new plants.
    SCRIPT void ChangeBackground(const std::string& name);
    SCRIPT void GenerateNewThemeProps();

private:
    void InitBackground();

    Ref<SceneObject> m_MapObject, m_BackGroundObject;
};

}  // namespace brawl::LevelEditor
